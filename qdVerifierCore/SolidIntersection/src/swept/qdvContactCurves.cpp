#include "qdVerifierCore/SolidIntersection/src/swept/qdvContactCurves.h"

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
    Builder(const qdvConvexSolid& solid, const Vector& axis, const Vector& outwards, std::vector<Piece>& pieces)
        : m_solid(solid),
          m_axis(axis),
          m_outwards(outwards),
          m_alongWay(Cross(Vector{0, 1, 0}, m_outwards)),
          m_radials(MakeRadials(axis, outwards)),
          m_accuracy(1e-6 * solid.GetBoundingRadius()),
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
    /// A contact with a ring. The normal and its radial direction both turn from right to left, but often one of them
    /// does so almost at once: the radial direction when the axis stands square to the way, the normal's other part
    /// when it lies across.
    struct Contact
    {
        double angle;  ///< of the normal
        double radial; ///< of its radial direction about the axis, with the sign of that turn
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

    static Radials MakeRadials(const Vector& axis, const Vector& outwards)
    {
        constexpr double kSmallest = 1e-12;
        const double left = std::hypot(axis.x, axis.z);
        const Vector first = left > kSmallest ? Vector{-axis.x * axis.y / left, left, -axis.z * axis.y / left}
                                              : outwards; // which is square to it then
        const Vector second = Cross(axis, first);
        return {first, second, left, {Dot(outwards, first), Dot(outwards, second)}};
    }

    Vector GetNormal(double angle) const { return Vector{0, -std::cos(angle), 0} + m_outwards * std::sin(angle); }

    /// The angles at which the contact passes from a disc to a wall or back, between those of both ends.
    std::vector<double> FindTurns() const
    {
        constexpr double kHalfTurn = std::numbers::pi;
        std::vector<double> turns{0, kHalfTurn};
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
                return walls[i].centerDistance == 0 ? FollowBall(walls[i], from, to) : FollowRing(walls[i], from, to);
        }
        FollowRim(m_solid.GetDiscs().back(), from, to);
    }

    /// The axis' radial direction in which a normal points.
    Vector GetRadial(const Vector& normal) const { return cadcam::Normalized(normal - m_axis * Dot(normal, m_axis)); }

    void FollowRim(const qdvConvexSolid::Disc& disc, double from, double to)
    {
        const Vector center = m_axis * disc.height;
        const auto getPoint = [&](double angle) { return center + GetRadial(GetNormal(angle)) * disc.radius; };
        const double width = m_radials.left; // of a disc with radius 1, from its axis
        if (!Join(getPoint(from), getPoint(to)) || width * disc.radius <= kThinnest)
            return;

        // A disc that moves in its own plane touches with a whole chord, of which the middle leaves the fewest nails to
        // the ends of the way.
        constexpr double kLevel = 1e-7;
        const double facing = m_radials.outwards[1];
        const double side = std::abs(facing) < kLevel ? 0 : std::copysign(disc.radius, facing);
        Append(center, disc.radius * width, m_radials.first * disc.radius, m_radials.second * side);
    }

    void FollowBall(const qdvConvexSolid::Wall& wall, double from, double to)
    {
        const Vector center = m_axis * wall.centerHeight;
        const double radius = wall.arcRadius;
        if (Join(center + GetNormal(from) * radius, center + GetNormal(to) * radius))
            Append(center, radius, {0, radius, 0}, m_outwards * radius);
    }

    Contact GetContact(const qdvConvexSolid::Wall& wall, double angle) const
    {
        const double sine = std::sin(angle);
        const double radial =
            std::atan2(sine * m_radials.outwards[1], sine * m_radials.outwards[0] - std::cos(angle) * m_radials.left);
        return GetContact(wall, angle, radial);
    }

    Contact GetContact(const qdvConvexSolid::Wall& wall, double angle, double radial) const
    {
        return {angle, radial,
            m_axis * wall.centerHeight + GetNormal(angle) * wall.arcRadius +
                (m_radials.first * std::cos(radial) + m_radials.second * std::sin(radial)) * wall.centerDistance};
    }

    /// Half way between two contacts, by the direction that turns more.
    Contact GetMiddle(const qdvConvexSolid::Wall& wall, const Contact& first, const Contact& last) const
    {
        if (!TurnsRadially(first, last))
            return GetContact(wall, (first.angle + last.angle) / 2);
        const double radial = (first.radial + last.radial) / 2;
        const double side = std::copysign(1.0, std::sin(radial));
        const double angle = std::atan2(m_radials.left * std::abs(std::sin(radial)),
            side * (m_radials.outwards[0] * std::sin(radial) - m_radials.outwards[1] * std::cos(radial)));
        return GetContact(wall, std::clamp(angle, first.angle, last.angle), radial);
    }

    static bool TurnsRadially(const Contact& first, const Contact& last)
    {
        return std::abs(last.radial - first.radial) > last.angle - first.angle;
    }

    void FollowRing(const qdvConvexSolid::Wall& wall, double from, double to)
    {
        const Contact first = GetContact(wall, from);
        const Contact last = GetContact(wall, to);
        if (Join(first.point, last.point))
            Subdivide(wall, first, GetMiddle(wall, first, last), last, 0);
    }

    /// Appends a piece through three contacts, or divides it until pieces are close enough between them, too.
    void Subdivide(
        const qdvConvexSolid::Wall& wall, const Contact& first, const Contact& middle, const Contact& last, int depth)
    {
        if (last.point.y - first.point.y <= kThinnest)
            return;
        const Contact lower = GetMiddle(wall, first, middle);
        const Contact upper = GetMiddle(wall, middle, last);
        const double half =
            TurnsRadially(first, last) ? std::abs(last.radial - first.radial) / 2 : (last.angle - first.angle) / 2;
        constexpr double kLargestHalf = 0.4;
        constexpr int kDeepest = 12;
        if (half < kLargestHalf || depth == kDeepest)
        {
            const Piece piece = MakePiece(first, middle, last, half);
            if (depth == kDeepest || (IsNear(piece, lower.point) && IsNear(piece, upper.point)))
            {
                m_pieces.push_back(piece);
                return;
            }
        }
        Subdivide(wall, first, lower, middle, depth + 1);
        Subdivide(wall, middle, upper, last, depth + 1);
    }

    /// Every measure becomes a sinusoid of the turn through the three contacts; the one beside the way then gives the
    /// angle.
    Piece MakePiece(const Contact& first, const Contact& middle, const Contact& last, double half) const
    {
        const Vector cosinePart = (first.point + last.point - middle.point * 2) / (2 * (std::cos(half) - 1));
        const Vector sinePart = (last.point - first.point) / (2 * std::sin(half));
        const Vector center = middle.point - cosinePart;
        const double radius = std::hypot(cosinePart.y, sinePart.y);
        const double cosine = cosinePart.y / radius;
        const double sine = sinePart.y / radius;
        return MakePiece(first.point.y, last.point.y, center, radius, cosinePart * cosine + sinePart * sine,
            cosinePart * sine - sinePart * cosine);
    }

    static Piece MakePiece(double first, double last, const Vector& center, double radius, const Vector& linearPart,
        const Vector& rootPart)
    {
        Piece piece{first, last, center.y, 1 / radius, {center.x, linearPart.x, rootPart.x},
            {center.z, linearPart.z, rootPart.z}, 2, 0};
        if (rootPart.x != 0)
        {
            const double size = std::copysign(std::hypot(linearPart.x, rootPart.x), rootPart.x);
            piece.turn = linearPart.x / size;
            piece.turnLead = center.x + size;
        }
        return piece;
    }

    /// The heights of the surface follow from the outline alone. Where along the way the contact lies only decides
    /// which nails belong to the ends of the way, and near the contact that makes no difference.
    bool IsNear(const Piece& piece, const Vector& point) const
    {
        const double u = (point.y - piece.center) * piece.scale;
        const double root = RootOfCircle(u);
        const Vector difference = Vector{piece.lead.At(u, root), point.y, piece.height.At(u, root)} - point;
        constexpr double kRoughly = 1000;
        return std::abs(Dot(difference, m_outwards)) <= m_accuracy &&
               std::abs(Dot(difference, m_alongWay)) <= kRoughly * m_accuracy;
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

void qdvContactCurves::Compute(const qdvConvexSolid& solid, const Vector& axis, const Way& way, bool needsUpperCurve)
{
    const double length = std::hypot(way.length, way.rise);
    m_upwards = {-way.rise / length, 0, way.length / length};
    Builder(solid, axis, -m_upwards, m_lower).Build();
    if (needsUpperCurve)
        Builder(solid, axis, m_upwards, m_upper).Build();
    const std::vector<Piece>& upper = needsUpperCurve ? m_upper : m_lower;

    m_spans.clear();
    std::size_t i = 0;
    std::size_t j = 0;
    while (i < m_lower.size() && j < upper.size())
    {
        const double first = m_spans.empty() ? std::min(m_lower[i].first, upper[j].first) : m_spans.back().last;
        const double last = std::min(m_lower[i].last, upper[j].last);
        if (last > first)
            m_spans.push_back({first, last, m_lower[i], upper[j]});
        i += m_lower[i].last <= last;
        j += upper[j].last <= last;
    }
}

qdvContactCurves::Vector qdvContactCurves::GetNormal(const Piece& piece, double beside, bool isUpper) const
{
    const double u = (beside - piece.center) * piece.scale;
    constexpr double kUpright = 1e-6;
    const double root = std::max(RootOfCircle(u), kUpright);
    const auto across = [this](double lead, double height) { return m_upwards.x * lead + m_upwards.z * height; };
    const double linear = across(piece.lead.linear, piece.height.linear);
    const double curved = across(piece.lead.root, piece.height.root);
    // The outline's slope times the root, which is 0 where the outline is upright.
    const double slope = piece.scale * (linear * root - curved * u);
    const Vector normal{m_upwards.x * root, -slope, m_upwards.z * root};
    return isUpper ? normal : -normal;
}
} // namespace Verifier::SI
