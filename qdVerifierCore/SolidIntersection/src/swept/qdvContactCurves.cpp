#include "qdVerifierCore/SolidIntersection/src/swept/qdvContactCurves.h"

#include "qdVerifierCore/SolidIntersection/src/swept/RoundUp.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Verifier::SI
{
namespace
{
using Piece = qdvContactCurves::Piece;
using Vector = qdvContactCurves::Vector;

constexpr double kThinnest = 1e-9; ///< no nail lies within narrower pieces
constexpr double kFar = 1e30;
constexpr double kSteepest = 1e-12; ///< the smallest 1 - u² for slopes, which would be infinite for 0

double RootOfCircle(double u)
{
    return std::sqrt(std::max(1 - u * u, 0.0));
}
} // namespace

/// Computes the pieces of one curve, from the right of the path to its left.
///
/// A solid touches the surface that it leaves where its normal is at right angles to the path. These normals lie in one
/// plane. On the lower curve, for example, they turn from the right over down to the left:
///
///              .---.
///             |     |           seen along the path; the angles of the normals
///     180 <---|     |---> 0     are measured from the right
///              '---'
///                |
///                v 90
///
/// On a convex solid, each direction of a normal belongs to one wall, or to the rim of one disc. So the steps are:
///
/// 1. `FindTurns` computes the angles at which the contact passes from a rim to a wall or back.
/// 2. `FollowFeature` adds the pieces between two such angles. On a rim, a ball or a straight wall this is a single
///    piece, as the curve is a part of a circle or a line there.
/// 3. On a round wall that isn't a part of a ball, `Subdivide` halves the angle until the pieces are exact enough.
class qdvContactCurves::Builder
{
public:
    /// `outwards` is the unit vector at right angles to the path that points up for the upper curve, and down for the
    /// lower.
    Builder(const qdvConvexSolid& solid, const Vector& axis, const Vector& outwards, double tolerance,
        std::vector<Piece>& pieces)
        : m_solid(solid),
          m_axis(axis),
          m_outwards(outwards),
          m_alongPath(Cross(Vector{0, 1, 0}, m_outwards)),
          m_radials(MakeRadials(axis, outwards)),
          m_accuracy(std::max(1e-6 * solid.GetBoundingRadius(), tolerance)),
          m_pieces(pieces)
    {
    }

    void Build()
    {
        m_pieces.clear();
        const std::vector<double> turns = FindTurns();
        for (std::size_t i = 0; i + 1 < turns.size(); ++i)
        {
            // If a disc moves in its own plane, the contact jumps at this very angle, so it is left out.
            constexpr double kBeside = 1e-9;
            if (turns[i + 1] - turns[i] > 4 * kBeside)
                FollowFeature(turns[i] + kBeside, turns[i + 1] - kBeside);
        }
    }

private:
    using Direction = cadcam::qdTPoint2d<double>; ///< of length 1

    /// A contact with a round wall, whose surface is a part of a torus. It is found by the direction of the normal, and
    /// by the radial direction from the axis to the contact. Both turn from right to left, but mostly not evenly: one
    /// of them can turn nearly at once while the other one hardly changes.
    struct Contact
    {
        Direction normal; ///< its parts to the left, and along `m_outwards`
        Direction radial; ///< its parts along the two vectors of `Radials`
        Vector point;
    };

    /// Two unit vectors at right angles to the axis and to each other. The first one lies in the plane of the axis and
    /// the direction to the left.
    struct Radials
    {
        Vector first;
        Vector second;
        double left;        ///< the part of `first` to the left; `second` has none
        double outwards[2]; ///< the parts of both along `m_outwards`
    };

    /// If a disc moves in its own plane, except for rounding errors, its rim touches the surface with a whole chord in
    /// the direction of the path. The middle of the chord is taken as the contact, by setting `outwards[1]` to 0: so
    /// the fewest nails are left to the start and the end of the path.
    static Radials MakeRadials(const Vector& axis, const Vector& outwards)
    {
        constexpr double kSmallest = 1e-12;
        constexpr double kLevel = 1e-7;
        const double left = std::hypot(axis.x, axis.z);
        const Vector first = left > kSmallest ? Vector{-axis.x * axis.y / left, left, -axis.z * axis.y / left}
                                              : outwards; // which is at right angles to it then
        const Vector second = Cross(axis, first);
        const double facing = Dot(outwards, second);
        return {first, second, left, {Dot(outwards, first), std::abs(facing) < kLevel ? 0 : facing}};
    }

    Vector GetNormal(double angle) const { return Vector{0, -std::cos(angle), 0} + m_outwards * std::sin(angle); }

    /// The angles at which the contact passes from a rim to a wall or back, with 0 and half a turn around them.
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

        // The part of a normal along the axis is lean·cos(angle - steepest). Where it equals the sine of a wall's first
        // or last normal, the contact enters or leaves this wall.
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

    /// Adds the curve between two angles, where the contact stays on one rim or one wall.
    void FollowFeature(double from, double to)
    {
        constexpr double kInside = 0.4; // not the middle, where a wall parallel to the path may just be touched
        const double sine = Dot(GetNormal(from + (to - from) * kInside), m_axis);
        const auto& walls = m_solid.GetWalls();
        for (std::size_t i = 0; i < walls.size(); ++i)
        {
            if (sine < walls[i].lowerSine - cadcam::kRounding)
                return FollowRim(m_solid.GetDiscs()[i], from, to);
            if (walls[i].IsArc() && sine < walls[i].upperSine + cadcam::kRounding)
                return walls[i].centerDistance == 0
                           ? FollowBall(m_axis * walls[i].centerHeight, walls[i].arcRadius, from, to)
                           : FollowRing(walls[i], from, to);
        }
        FollowRim(m_solid.GetDiscs().back(), from, to);
    }

    static Direction GetDirection(double angle) { return {-std::cos(angle), std::sin(angle)}; }

    /// The radial direction from the axis to the contact that has this normal.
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
        const double width = m_radials.left; // how far a disc with the radius 1 reaches to the left
        if (!Join(getPoint(from), getPoint(to)) || width * disc.radius <= kThinnest)
            return;

        const double facing = m_radials.outwards[1];
        const double side = facing == 0 ? 0 : std::copysign(disc.radius, facing);
        Append(center, disc.radius * width, m_radials.first * disc.radius, m_radials.second * side);
        if (side != 0 && m_solid.GetFoot() > 0 && &disc == &m_solid.GetDiscs().front() &&
            m_solid.GetWalls().front().lowerSine <= 0)
            LimitTilt(disc.radius, from, to);
    }

    /// Limits the slope of the floor that the rim of a flat tip leaves, see `qdvConvexSolid::GetFoot`.
    void LimitTilt(double radius, double from, double to)
    {
        const double place = std::max(1 - m_solid.GetFoot() / radius, 0.0);
        const double turn = std::atan2(std::abs(Dot(m_alongPath, m_axis)) * place, RootOfCircle(place));
        const double middle = std::numbers::pi / 2 + std::atan2(-m_axis.y, -Dot(m_outwards, m_axis));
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

    /// The direction half way between two others. These may be opposite: their y have the same sign, and so has the
    /// result.
    static Direction Bisect(const Direction& first, const Direction& last)
    {
        if (Dot(first, last) > 0)
            return cadcam::Normalized(first + last);
        const Direction across = last - first;
        const double side = std::copysign(1.0, first.y + last.y) * std::copysign(1.0, across.x);
        return cadcam::Normalized(Direction{-across.y, across.x}) * side;
    }

    /// A contact between two others, half way by the normal or by the radial direction, whichever turns more.
    Contact GetMiddle(const qdvConvexSolid::Wall& wall, const Contact& first, const Contact& last) const
    {
        // No normal follows from a radial direction that stays the same, so that one must really turn more.
        if (!(Length(last.radial - first.radial) > Length(last.normal - first.normal)))
            return GetContact(wall, Bisect(first.normal, last.normal));
        const Direction radial = Bisect(first.radial, last.radial);
        const double side = std::copysign(1.0, radial.y);
        const Direction normal =
            cadcam::Normalized(Direction{side * (m_radials.outwards[1] * radial.x - m_radials.outwards[0] * radial.y),
                m_radials.left * std::abs(radial.y)});
        const bool isBefore = Cross(first.normal, normal) > 0; // in these coordinates, normals turn clockwise
        const bool isBehind = Cross(normal, last.normal) > 0;
        return GetContact(wall, isBefore ? first.normal : isBehind ? last.normal : normal, radial);
    }

    /// Follows the contact on a part of a torus.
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

    /// Appends a piece that runs through five contacts. If it isn't exact enough between these, or if the angle is
    /// large, both halves become pieces of their own.
    void Subdivide(
        const qdvConvexSolid::Wall& wall, const Contact& first, const Contact& middle, const Contact& last, int depth)
    {
        if (last.point.y - first.point.y <= kThinnest)
            return;
        const Contact lower = GetMiddle(wall, first, middle);
        const Contact upper = GetMiddle(wall, middle, last);
        constexpr double kLargestTurn = 0.39; // the sine of half the angle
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

    /// A part of an ellipse through three contacts: each coordinate is a sinusoid of an angle that runs over the whole
    /// turn. For a piece, the angle is then replaced by the coordinate beside the path. `sineOfHalf` belongs to half
    /// the turn.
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

    /// The error of a piece beside a contact. The error `outwards` moves the surface that is left behind. The error
    /// `along` the path is less important: it only changes which nails belong to the start or the end of the path, and
    /// near the contact they lose nearly the same there. So it may be larger, but not compared with the radius of the
    /// rounding.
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
        return {Dot(difference, m_outwards), Dot(difference, m_alongPath)};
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

    /// Sets the correction of a piece so that it also runs through two more contacts.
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

    /// Begins a piece with the given ends, and closes a gap to the previous piece by a straight one. Returns whether
    /// the new piece is wide enough for a nail.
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
    Vector m_outwards;
    Vector m_alongPath;
    Radials m_radials;
    double m_accuracy;
    std::vector<Piece>& m_pieces;
    double m_first = 0; ///< where the present piece begins, beside the path
    Vector m_end;       ///< where it ends, or else the previous one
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
    const Span* span = &m_spans.front(); // there are mostly few
    while (span->last < beside && span != &m_spans.back())
        ++span;
    return *span;
}

void qdvContactCurves::Compute(
    const qdvConvexSolid& solid, const Vector& axis, const Path& path, bool needsUpperCurve, double tolerance)
{
    const double length = std::hypot(path.length, path.rise);
    const Vector upwards{-path.rise / length, 0, path.length / length};
    Builder(solid, axis, -upwards, tolerance, m_lower).Build();
    if (needsUpperCurve)
        Builder(solid, axis, upwards, tolerance, m_upper).Build();
    const std::vector<Piece>& upper = needsUpperCurve ? m_upper : m_lower;
    const double slope = path.rise / path.length;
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
            Span& span = m_spans.emplace_back(first, last, m_lower[i], upper[j], Range<double>{});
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

/// Distances outside of the span, as for nails within the rounding margin, count as its ends. Most pieces have no bend.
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

/// Neighbouring nails mostly share a span, which allows for a vectorized loop.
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
    const Piece piece = sharedPiece; // a copy lets the compiler vectorize the loop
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
