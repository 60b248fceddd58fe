#include "qdVerifierCore/SolidIntersection/src/swept/qdvContactCurves.h"

#include "qdVerifierCore/SolidIntersection/src/swept/RoundUp.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier::SI
{
namespace
{
using Piece = qdvContactCurves::Piece;
using Vector = qdvContactCurves::Vector;

constexpr double kThinnest = 1e-9; ///< narrower pieces hold no nail
constexpr double kFar = 1e30;
constexpr double kSteepest = 1e-12; ///< the square of the root where a surface counts as upright

double RootOfCircle(double u)
{
    return std::sqrt(std::max(1 - u * u, 0.0));
}
} // namespace

/// Follows an outline from right to left of the way, by the direction of its normal: from 0 (to the right) over half a
/// turn, below or above the solid.
class qdvContactCurves::Builder
{
public:
    /// The direction is square to the way, upwards or downwards.
    Builder(
        const qdvConvexSolid& solid, const Vector& axis, const Vector& outwards, double off, std::vector<Piece>& pieces)
        : m_solid(solid),
          m_axis(axis),
          m_outwards(outwards),
          m_alongWay(Cross(Vector{0, 1, 0}, m_outwards)),
          m_radials(MakeRadials(axis, outwards)),
          m_accuracy(std::max(1e-6 * solid.GetBoundingRadius(), off)),
          m_pieces(pieces)
    {
    }

    void Build()
    {
        m_pieces.clear();
        const std::vector<double> turns = FindTurns();
        for (std::size_t i = 0; i + 1 < turns.size(); ++i)
        {
            // Where a disc moves in its own plane, the contact jumps at the turn itself.
            constexpr double kBeside = 1e-9;
            if (turns[i + 1] - turns[i] > 4 * kBeside)
                FollowFeature(turns[i] + kBeside, turns[i + 1] - kBeside);
        }
    }

private:
    using Direction = cadcam::qdTPoint2d<double>; ///< of length 1

    /// A contact with a ring. The normal and its radial direction both turn from right to left, but often one of them
    /// does so almost at once: the radial direction when the axis stands square to the way, the normal's other part
    /// when it lies across.
    struct Contact
    {
        Direction normal; ///< to the left, and to the middle of the outline
        Direction radial; ///< by both radials
        Vector point;
    };

    /// Two directions square to the axis, the first one in a plane with the axis and the left.
    struct Radials
    {
        Vector first;
        Vector second;
        double left;        ///< the first one's part of the left
        double outwards[2]; ///< their parts of the middle of the outline
    };

    /// A disc that moves in its own plane, but for rounding, touches with a whole chord, of which the middle leaves the
    /// fewest nails to the ends of the way. Then the outline's middle has no part of the second radial, so that all
    /// contacts are found alike.
    static Radials MakeRadials(const Vector& axis, const Vector& outwards)
    {
        constexpr double kSmallest = 1e-12;
        constexpr double kLevel = 1e-7;
        const double left = std::hypot(axis.x, axis.z);
        const Vector first = left > kSmallest ? Vector{-axis.x * axis.y / left, left, -axis.z * axis.y / left}
                                              : outwards; // which is square to it then
        const Vector second = Cross(axis, first);
        const double facing = Dot(outwards, second);
        return {first, second, left, {Dot(outwards, first), std::abs(facing) < kLevel ? 0 : facing}};
    }

    Vector GetNormal(double angle) const { return Vector{0, -std::cos(angle), 0} + m_outwards * std::sin(angle); }

    /// The angles at which the contact passes from a disc to a wall or back, between those of both ends.
    std::vector<double> FindTurns() const
    {
        constexpr double kHalfTurn = std::numbers::pi;
        std::vector<double> turns;
        turns.reserve(2 + 6 * m_solid.GetWalls().size());
        turns = {0, kHalfTurn};
        const auto add = [&turns](double angle)
        {
            const double positive = angle < 0 ? angle + 2 * kHalfTurn : angle;
            if (positive > 0 && positive < kHalfTurn)
                turns.push_back(positive);
        };

        // Normals lean along the axis by lean·cos(angle - steepest).
        const double up = Dot(m_outwards, m_axis);
        const double lean = std::hypot(m_axis.y, up);
        const double steepest = std::atan2(up, -m_axis.y);
        const auto addSine = [&](double sine)
        {
            if (std::abs(sine) >= lean)
                return;
            const double distance = std::acos(sine / lean);
            add(steepest - distance);
            add(steepest + distance);
        };
        for (const auto& wall : m_solid.GetWalls())
        {
            addSine(wall.lowerSine);
            if (!wall.IsArc())
                continue;
            addSine(wall.upperSine);
            if (wall.centerDistance != 0)
            {
                add(steepest);
                add(steepest + kHalfTurn);
            }
        }
        std::ranges::sort(turns);
        return turns;
    }

    /// Between two angles the contact stays on one disc's rim or on one wall.
    void FollowFeature(double from, double to)
    {
        constexpr double kInside = 0.4; // in the middle a wall along the way may just be touched
        const double sine = Dot(GetNormal(from + (to - from) * kInside), m_axis);
        const auto& walls = m_solid.GetWalls();
        for (std::size_t i = 0; i < walls.size(); ++i)
        {
            constexpr double kRounding = 1e-12;
            if (sine < walls[i].lowerSine - kRounding)
                return FollowRim(m_solid.GetDiscs()[i], from, to);
            if (walls[i].IsArc() && sine < walls[i].upperSine + kRounding)
                return walls[i].centerDistance == 0
                           ? FollowBall(m_axis * walls[i].centerHeight, walls[i].arcRadius, from, to)
                           : FollowRing(walls[i], from, to);
        }
        FollowRim(m_solid.GetDiscs().back(), from, to);
    }

    static Direction GetDirection(double angle) { return {-std::cos(angle), std::sin(angle)}; }

    /// The radial direction in which a normal points.
    Direction GetRadial(const Direction& normal) const
    {
        return cadcam::Normalized(
            Direction{normal.x * m_radials.left + normal.y * m_radials.outwards[0], normal.y * m_radials.outwards[1]});
    }
    Vector GetVector(const Direction& radial) const { return m_radials.first * radial.x + m_radials.second * radial.y; }

    void FollowRim(const qdvConvexSolid::Disc& disc, double from, double to)
    {
        const Vector center = m_axis * disc.height;
        const auto getPoint = [&](double angle)
        { return center + GetVector(GetRadial(GetDirection(angle))) * disc.radius; };
        const double width = m_radials.left; // of a disc with radius 1, from its axis
        if (!Join(getPoint(from), getPoint(to)) || width * disc.radius <= kThinnest)
            return;

        const double facing = m_radials.outwards[1];
        const double side = facing == 0 ? 0 : std::copysign(disc.radius, facing);
        Append(center, disc.radius * width, m_radials.first * disc.radius, m_radials.second * side);
        if (side != 0 && m_solid.GetFoot() > 0 && &disc == &m_solid.GetDiscs().front() &&
            m_solid.GetWalls().front().lowerSine <= 0)
            LimitTilt(disc.radius, from, to);
    }

    /// The floor that a tip's rim leaves gets steep next to the tool's sides, and yet meets what they leave in an edge.
    void LimitTilt(double radius, double from, double to)
    {
        const double place = std::max(1 - m_solid.GetFoot() / radius, 0.0);
        const double turn = std::atan2(std::abs(Dot(m_alongWay, m_axis)) * place, RootOfCircle(place));
        const double middle = std::numbers::pi / 2 + std::atan2(-m_axis.y, -Dot(m_outwards, m_axis)); // of the floor
        const auto getTilt = [&](double angle) { return 1 / (std::tan(std::clamp(angle, from, to)) * m_outwards.z); };
        m_pieces.back().tilts = MakeRange(getTilt(middle - turn), getTilt(middle + turn));
    }

    void FollowBall(const Vector& center, double radius, double from, double to)
    {
        if (Join(center + GetNormal(from) * radius, center + GetNormal(to) * radius))
            Append(center, radius, {0, radius, 0}, m_outwards * radius);
    }

    Contact GetContact(const qdvConvexSolid::Wall& wall, const Direction& normal) const
    {
        return GetContact(wall, normal, GetRadial(normal));
    }

    Contact GetContact(const qdvConvexSolid::Wall& wall, const Direction& normal, const Direction& radial) const
    {
        return {normal, radial,
            m_axis * wall.centerHeight + (Vector{0, normal.x, 0} + m_outwards * normal.y) * wall.arcRadius +
                GetVector(radial) * wall.centerDistance};
    }

    /// Half way between two directions whose second parts have the same sign. They may be opposite.
    static Direction Bisect(const Direction& first, const Direction& last)
    {
        if (Dot(first, last) > 0)
            return cadcam::Normalized(first + last);
        const Direction across = last - first;
        const double side = std::copysign(1.0, first.y + last.y) * std::copysign(1.0, across.x);
        return cadcam::Normalized(Direction{-across.y, across.x}) * side;
    }

    /// Half way between two contacts, by the direction that turns more.
    Contact GetMiddle(const qdvConvexSolid::Wall& wall, const Contact& first, const Contact& last) const
    {
        // A radial direction that stays the same tells nothing of the normal, so rounding must not take it for a turn.
        if (!(Length(last.radial - first.radial) > Length(last.normal - first.normal)))
            return GetContact(wall, Bisect(first.normal, last.normal));
        const Direction radial = Bisect(first.radial, last.radial);
        const double side = std::copysign(1.0, radial.y);
        const Direction normal =
            cadcam::Normalized(Direction{side * (m_radials.outwards[1] * radial.x - m_radials.outwards[0] * radial.y),
                m_radials.left * std::abs(radial.y)});
        const bool isBefore = Cross(first.normal, normal) > 0; // from right to left is clockwise
        const bool isBehind = Cross(normal, last.normal) > 0;
        return GetContact(wall, isBefore ? first.normal : isBehind ? last.normal : normal, radial);
    }

    void FollowRing(const qdvConvexSolid::Wall& wall, double from, double to)
    {
        const Contact first = GetContact(wall, GetDirection(from));
        const Contact last = GetContact(wall, GetDirection(to));
        if (Length(last.radial - first.radial) < kThinnest)
            FollowBall(first.point - (Vector{0, first.normal.x, 0} + m_outwards * first.normal.y) * wall.arcRadius,
                wall.arcRadius, from, to);
        else if (Join(first.point, last.point))
            Subdivide(wall, first, GetMiddle(wall, first, last), last, 0);
    }

    /// Appends a piece through five contacts, or divides it until pieces are close enough between them, too.
    void Subdivide(
        const qdvConvexSolid::Wall& wall, const Contact& first, const Contact& middle, const Contact& last, int depth)
    {
        if (last.point.y - first.point.y <= kThinnest)
            return;
        const Contact lower = GetMiddle(wall, first, middle);
        const Contact upper = GetMiddle(wall, middle, last);
        constexpr double kLargestTurn = 0.39; // the sine of its half
        constexpr int kDeepest = 12;
        const double turn = std::max(Length(last.normal - first.normal), Length(last.radial - first.radial)) / 2;
        if (turn < kLargestTurn || depth == kDeepest)
        {
            Piece piece = MakePiece(first.point, middle.point, last.point, turn);
            if (depth < kDeepest)
                Bend(piece, lower.point, upper.point);
            if (depth == kDeepest || (IsNear(piece, wall, GetMiddle(wall, first, lower).point) &&
                                         IsNear(piece, wall, GetMiddle(wall, upper, last).point)))
                return m_pieces.push_back(piece);
        }
        Subdivide(wall, first, lower, middle, depth + 1);
        Subdivide(wall, middle, upper, last, depth + 1);
    }

    /// Every measure becomes a sinusoid of the turn through the three contacts; the one beside the way then gives the
    /// angle. The sine is that of half the turn.
    static Piece MakePiece(const Vector& first, const Vector& middle, const Vector& last, double sineOfHalf)
    {
        const double rise = sineOfHalf * sineOfHalf / (1 + RootOfCircle(sineOfHalf));
        const Vector cosinePart = (middle * 2 - first - last) / (2 * rise);
        const Vector sinePart = (last - first) / (2 * sineOfHalf);
        const Vector center = middle - cosinePart;
        const double radius = std::sqrt(cosinePart.y * cosinePart.y + sinePart.y * sinePart.y);
        const double cosine = cosinePart.y / radius;
        const double sine = sinePart.y / radius;
        Piece piece = MakePiece(first.y, last.y, center, radius, cosinePart * cosine + sinePart * sine,
            cosinePart * sine - sinePart * cosine);
        piece.bend = {sine / sineOfHalf, -cosine / sineOfHalf};
        return piece;
    }

    static Piece MakePiece(double first, double last, const Vector& center, double radius, const Vector& linearPart,
        const Vector& rootPart)
    {
        Piece piece{first, last, center.y, 1 / radius, {center.x, linearPart.x, rootPart.x},
            {center.z, linearPart.z, rootPart.z}, {}, 2, 0};
        if (rootPart.x != 0)
        {
            const double size = std::copysign(std::hypot(linearPart.x, rootPart.x), rootPart.x);
            piece.turn = linearPart.x / size;
            piece.turnLead = center.x + size;
        }
        return piece;
    }

    /// How far a piece is off the contact at a point. The heights of the surface follow from the outline alone. Where
    /// along the way the contact lies only decides which nails belong to the ends of the way, and near the contact that
    /// makes no difference: near as seen from the rounding, or the solid may miss at an end what it takes behind it.
    struct Deviation
    {
        double outwards;
        double along;
    };

    Deviation Measure(const Piece& piece, const Vector& point) const
    {
        const double u = (point.y - piece.center) * piece.scale;
        const double root = RootOfCircle(u);
        const Vector difference = Vector{piece.lead.At(u, root), point.y, piece.GetHeight(u, root)} - point;
        return {Dot(difference, m_outwards), Dot(difference, m_alongWay)};
    }

    bool IsNear(const Piece& piece, const qdvConvexSolid::Wall& wall, const Vector& point) const
    {
        constexpr double kRoughly = 1000;
        constexpr double kShareOfRounding = 0.01;
        const Deviation deviation = Measure(piece, point);
        return std::abs(deviation.outwards) <= m_accuracy &&
               std::abs(deviation.along) <=
                   std::clamp(kShareOfRounding * wall.arcRadius, m_accuracy, kRoughly * m_accuracy);
    }

    /// Leads the outline through two more contacts.
    void Bend(Piece& piece, const Vector& lower, const Vector& upper) const
    {
        const auto findFactor = [&](const Vector& point, double& place)
        {
            const double u = (point.y - piece.center) * piece.scale;
            place = piece.bend.GetPlace(u, RootOfCircle(u));
            return -Measure(piece, point).outwards / (m_outwards.z * place * (1 - place * place));
        };
        double first = 0;
        double last = 0;
        const double firstFactor = findFactor(lower, first);
        const double lastFactor = findFactor(upper, last);
        piece.bend.slope = (lastFactor - firstFactor) / (last - first);
        piece.bend.constant = firstFactor - piece.bend.slope * first;
    }

    /// Bridges the gap to the piece before with a straight one. Returns whether the new piece, whose ends are given,
    /// is wide enough to hold nails.
    bool Join(const Vector& first, const Vector& last)
    {
        if (const double gap = first.y - m_end.y; m_hasEnd && gap > kThinnest)
            m_pieces.push_back(
                MakePiece(m_end.y, first.y, (m_end + first) / 2, gap / 2, (first - m_end) / 2, Vector{}));
        m_first = first.y;
        m_end = last;
        m_hasEnd = true;
        return last.y - first.y > kThinnest;
    }

    void Append(const Vector& center, double radius, const Vector& linearPart, const Vector& rootPart)
    {
        m_pieces.push_back(MakePiece(m_first, m_end.y, center, radius, linearPart, rootPart));
    }

    const qdvConvexSolid& m_solid;
    Vector m_axis;
    Vector m_outwards; ///< of the outline's middle, square to the way
    Vector m_alongWay;
    Radials m_radials;
    double m_accuracy;
    std::vector<Piece>& m_pieces;
    double m_first = 0; ///< of the piece at work
    Vector m_end;       ///< where the last piece ends
    bool m_hasEnd = false;
};

Range<double> qdvContactCurves::Piece::GetLeads(const Range<double>& beside) const
{
    const double from = std::max((std::max(beside.first, first) - center) * scale, -1.0);
    const double to = std::min((std::min(beside.last, last) - center) * scale, 1.0);
    const double firstLead = lead.At(from, RootOfCircle(from));
    const double lastLead = to > from ? lead.At(to, RootOfCircle(to)) : firstLead;
    Range<double> leads = MakeRange(firstLead, lastLead);
    if (turn > from && turn < to)
        leads = {std::min(leads.first, turnLead), std::max(leads.last, turnLead)};
    return leads;
}

Range<double> qdvContactCurves::Span::GetLeads(const Range<double>& beside) const
{
    const Range<double> a = lower.GetLeads(beside);
    const Range<double> b = upper.GetLeads(beside);
    return {std::min(a.first, b.first), std::max(a.last, b.last)};
}

std::span<const qdvContactCurves::Span> qdvContactCurves::FindSpans(const Range<double>& beside) const
{
    const auto first = std::ranges::lower_bound(m_spans, beside.first, {}, &Span::last);
    const auto next = std::upper_bound(
        first, m_spans.end(), beside.last, [](double place, const Span& span) { return place < span.first; });
    return {first, next};
}

const qdvContactCurves::Span& qdvContactCurves::FindSpan(double beside) const
{
    const Span* span = &m_spans.front(); // mostly one of few
    while (span->last < beside && span != &m_spans.back())
        ++span;
    return *span;
}

void qdvContactCurves::Compute(
    const qdvConvexSolid& solid, const Vector& axis, const Way& way, bool needsUpperCurve, double off)
{
    const double length = std::hypot(way.length, way.rise);
    const Vector upwards{-way.rise / length, 0, way.length / length};
    Builder(solid, axis, -upwards, off, m_lower).Build();
    if (needsUpperCurve)
        Builder(solid, axis, upwards, off, m_upper).Build();
    const std::vector<Piece>& upper = needsUpperCurve ? m_upper : m_lower;
    const double slope = way.rise / way.length;
    for (std::vector<Piece>* pieces : {&m_lower, &m_upper})
        for (Piece& piece : *pieces)
            piece.tilt = {piece.scale * (piece.height.linear - slope * piece.lead.linear),
                piece.scale * (piece.height.root - slope * piece.lead.root)};

    m_spans.clear();
    std::size_t i = 0;
    std::size_t j = 0;
    while (i < m_lower.size() && j < upper.size())
    {
        const double first = m_spans.empty() ? std::min(m_lower[i].first, upper[j].first) : m_spans.back().last;
        const double last = std::min(m_lower[i].last, upper[j].last);
        if (last > first)
        {
            Span& span = m_spans.emplace_back(Span{first, last, m_lower[i], upper[j], {}});
            span.leads = span.GetLeads({first, last});
        }
        i += m_lower[i].last <= last;
        j += upper[j].last <= last;
    }
}

namespace
{
inline Range<double> GetEnds(const qdvContactCurves::Contacts::Lane& places, std::int32_t count)
{
    double first = places[0];
    double last = places[0];
#pragma omp simd reduction(min : first) reduction(max : last)
    for (std::int32_t i = 0; i < count; ++i)
    {
        first = places[i] < first ? places[i] : first;
        last = places[i] > last ? places[i] : last;
    }
    return {first, last};
}

/// The overlap leads out of the span. Most pieces have no bend.
template <bool kIsBent = true>
inline qdvContactCurves::Contact FindContact(double first, double last, const Piece& piece, double place)
{
    const double above = place > first ? place : first;
    const double beside = above < last ? above : last;
    const double u = (beside - piece.center) * piece.scale;
    const double square = 1 - u * u;
    const double root = std::sqrt(square > kSteepest ? square : kSteepest);
    const double tilt = piece.tilt.linear - piece.tilt.root * u / root;
    const auto [least, most] = piece.tilts;
    const double height = kIsBent ? piece.GetHeight(u, root) : piece.height.At(u, root);
    return {piece.lead.At(u, root), height, tilt < least ? least : tilt < most ? tilt : most};
}
} // namespace

qdvContactCurves::Contact qdvContactCurves::Find(double beside, bool isUpper) const
{
    const Span& span = FindSpan(beside);
    return FindContact(span.first, span.last, isUpper ? span.upper : span.lower, beside);
}

/// Neighbours mostly share a span, for which the compiler takes several at once.
__attribute__((target_clones("avx2", "default"))) void qdvContactCurves::Find(
    const Contacts::Lane& besides, std::int32_t count, bool isUpper, Contacts& contacts) const
{
    const Range<double> places = m_spans.size() > 1 ? GetEnds(besides, count) : Range<double>{};
    const Span* span = &FindSpan(places.first);
    if (places.last <= span->last || span == &m_spans.back())
        return Find(*span, isUpper ? span->upper : span->lower, besides, {0, count}, contacts);
    for (std::int32_t first = 0, next; first < count; first = next)
    {
        while (besides[first] < span->first && span != &m_spans.front())
            --span;
        while (besides[first] > span->last && span != &m_spans.back())
            ++span;
        const double from = span == &m_spans.front() ? -kFar : span->first;
        const double to = span == &m_spans.back() ? kFar : span->last;
        next = first + 1;
        while (next < count && besides[next] >= from && besides[next] <= to)
            ++next;
        const Piece& piece = isUpper ? span->upper : span->lower;
        constexpr std::int32_t kFew = 2;
        if (next - first > kFew)
            Find(*span, piece, besides, {first, next}, contacts);
        else
            for (std::int32_t i = first; i < next; ++i)
                contacts.Set(i, FindContact(span->first, span->last, piece, besides[i]));
    }
}

__attribute__((target_clones("avx2", "default"))) void qdvContactCurves::Find(const Span& span,
    const Piece& sharedPiece, const Contacts::Lane& besides, const SI::Range<std::int32_t>& lanes, Contacts& contacts)
{
    const Piece piece = sharedPiece; // the compiler knows that nothing changes it
    const double first = span.first;
    const double last = span.last;
    const std::int32_t end = std::min(lanes.first + RoundUp(lanes.last - lanes.first), GridColumns::kPadding);
    if (piece.bend.constant == 0 && piece.bend.slope == 0)
    {
#pragma omp simd
        for (std::int32_t i = lanes.first; i < end; ++i)
            contacts.Set(i, FindContact<false>(first, last, piece, besides[i]));
        return;
    }
#pragma omp simd
    for (std::int32_t i = lanes.first; i < end; ++i)
        contacts.Set(i, FindContact(first, last, piece, besides[i]));
}
} // namespace Verifier::SI
