#include "qdVerifierCore/SolidIntersection/src/revolved/CutAboutAnyAxis.h"

#include "qdVerifierCore/SolidIntersection/src/GetCutNormal.h"
#include "qdVerifierCore/SolidIntersection/src/ListSurfaceWriter.h"
#include "qdVerifierCore/SolidIntersection/src/revolved/UniteIntervals.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvSpindleAxis.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <vector>

namespace Verifier::SI
{
namespace
{
using Trapezoid = cadcam::qd2dTrapezoid;
using Point = cadcam::qdTPoint2d<double>;
using Vector = qdvSpindleAxis::Vector;

constexpr double kGrazing = 1e-6; ///< the cosine of a direction that passes no side
constexpr float kMargin = 1e-4f;  ///< of the distance between nails, for those on the border

/// A nail seen from the axis: from a point into a direction of length 1.
struct Nail
{
    Vector origin;
    Vector direction;
};

/// A cone without its tip, or with it: all that is as near to the axis as a line that rises or falls beside it.
struct Cone
{
    Cone(const Trapezoid& piece, double radiusAtFirst, double radiusAtLast)
        : first(piece.first), radius(radiusAtFirst), slope((radiusAtLast - radiusAtFirst) / (piece.last - piece.first))
    {
    }

    double GetRadius(double place) const { return radius + slope * (place - first); }
    Point GetNormal() const { return Normalized(Point{-slope, 1}); }

    double first;
    double radius; ///< at the first place
    double slope;
};

/// Of the region, once it is turned about the axis.
struct Piece
{
    explicit Piece(const Trapezoid& piece)
        : first(piece.first),
          last(piece.last),
          lowest(std::min(piece.lowFirst, piece.lowLast)),
          outer(piece, piece.highFirst, piece.highLast),
          inner(piece, piece.lowFirst, piece.lowLast)
    {
    }

    double first;
    double last;
    double lowest;
    Cone outer;
    Cone inner;
};

struct End
{
    double height;
    const Piece* piece; ///< whose side is there
};

struct Stretch
{
    End low;
    End high;
};

/// Appends to the bounds where a nail passes the surface of a cone, as far as it is extended both ways.
void FindCrossings(const Nail& nail, const Cone& cone, std::vector<double>& heights)
{
    const auto& [o, d] = nail;
    const double radius = cone.GetRadius(o.x);
    const double growth = cone.slope * d.x;
    const double a = d.y * d.y + d.z * d.z - growth * growth;
    const double b = o.y * d.y + o.z * d.z - radius * growth;
    const double c = o.y * o.y + o.z * o.z - radius * radius;
    const double discriminant = b * b - a * c;
    if (discriminant < 0)
        return;
    const double q = -(b + std::copysign(std::sqrt(discriminant), b));
    if (a != 0)
        heights.push_back(q / a);
    if (q != 0)
        heights.push_back(c / q);
}

/// What the material of a nail keeps within: two places on the axis and a distance from it.
struct Reach
{
    Reach(const Nail& nail, const qdvNail& points)
    {
        const Vector from = nail.origin + nail.direction * points.front().height;
        const Vector to = nail.origin + nail.direction * points.back().height;
        places = MakeRange(from.x, to.x);
        radius = std::sqrt(std::max(from.y * from.y + from.z * from.z, to.y * to.y + to.z * to.z));
    }

    /// Calls `meet` with the pieces that are no farther away than the margin.
    void ForPieces(std::span<const Piece> region, double margin, const auto& meet) const
    {
        const auto first = std::ranges::lower_bound(region, places.first - margin, {}, &Piece::last);
        for (auto piece = first; piece != region.end() && piece->first <= places.last + margin; ++piece)
            if (piece->lowest <= radius + margin)
                meet(*piece);
    }

    Range<double> places;
    double radius;
};

/// Finds what a nail has in common with a turned trapezoid.
class StretchFinder
{
public:
    /// Nails that are no farther from a piece than the margin belong to it.
    explicit StretchFinder(double margin) : m_margin(margin) {}

    void Append(const Nail& nail, const Piece& piece, std::vector<Stretch>& stretches)
    {
        const auto& [o, d] = nail;
        constexpr double kAcross = 1e-12;
        const bool isAcross = std::abs(d.x) < kAcross;
        if (isAcross && !(o.x >= piece.first - m_margin && o.x <= piece.last + m_margin))
            return;

        m_heights.clear();
        FindCrossings(nail, piece.outer, m_heights);
        FindCrossings(nail, piece.inner, m_heights);
        if (!isAcross)
        {
            const Range<double> slab = MakeRange((piece.first - o.x) / d.x, (piece.last - o.x) / d.x);
            std::erase_if(m_heights, [&](double height) { return !(height > slab.first && height < slab.last); });
            m_heights.insert(m_heights.end(), {slab.first, slab.last});
        }
        std::ranges::sort(m_heights);

        bool isOpen = false;
        for (std::size_t i = 0; i + 1 < m_heights.size(); ++i)
        {
            if (!IsInside(nail, (m_heights[i] + m_heights[i + 1]) / 2, piece))
            {
                isOpen = false;
                continue;
            }
            if (!isOpen)
                stretches.push_back({{m_heights[i], &piece}, {}});
            stretches.back().high = {m_heights[i + 1], &piece};
            isOpen = true;
        }
    }

private:
    static bool IsInside(const Nail& nail, double height, const Piece& piece)
    {
        const Vector point = nail.origin + nail.direction * height;
        const double radius = std::sqrt(point.y * point.y + point.z * point.z);
        return radius <= piece.outer.GetRadius(point.x) && radius >= piece.inner.GetRadius(point.x);
    }

    double m_margin;
    std::vector<double> m_heights;
};

/// Out of the region, by the nearest side through which the nail can leave there.
Point FindNormal(const Nail& nail, const End& end, bool isHigh)
{
    const auto& [first, last, lowest, outer, inner] = *end.piece;
    const Vector point = nail.origin + nail.direction * end.height;
    const double radius = std::hypot(point.y, point.z);
    const double across = point.y * nail.direction.y + point.z * nail.direction.z;
    const Point way{nail.direction.x, radius > 0 ? across / radius : 0};
    struct Side
    {
        double distance;
        Point normal;
    };
    const std::array<Side, 4> sides{{
        {std::abs(radius - outer.GetRadius(point.x)), outer.GetNormal()},
        {std::abs(radius - inner.GetRadius(point.x)), -inner.GetNormal()},
        {std::abs(point.x - first), {-1, 0}},
        {std::abs(point.x - last), {1, 0}},
    }};
    const Side* nearest = nullptr;
    for (const Side& side : sides)
        if (Dot(side.normal, way) * (isHigh ? 1 : -1) > kGrazing && !(nearest && nearest->distance <= side.distance))
            nearest = &side;
    return nearest ? nearest->normal : isHigh ? way : -way;
}

/// Neighbours touch, up to rounding.
void Unite(std::vector<Stretch>& stretches, double tolerance)
{
    UniteIntervals(stretches, tolerance, [](const auto& end) { return end.height; });
}

/// The axis and its region, seen from one board.
class BoardView
{
public:
    BoardView(const qdvListSurface& board, const qdvSpindleAxis& axis)
        : m_board(board), m_axis(axis), m_direction(axis.TurnToSpindle(ToStock({0, 0, 1})))
    {
    }

    Nail GetNail(std::int32_t i, std::int32_t j) const
    {
        const Vector foot{
            m_board.GetFirstAxis().GetCoordinate(i), m_board.GetSecondAxis().GetCoordinate(j), m_board.GetBase()};
        return {m_axis.ToSpindle(ToStock(foot)), m_direction};
    }

    Vector GetNormal(const Nail& nail, const End& end, bool isHigh) const
    {
        const Point outwards = FindNormal(nail, end, isHigh);
        const Vector place = nail.origin + nail.direction * end.height;
        const double radius = std::hypot(place.y, place.z);
        const double scale = radius > 0 ? outwards.y / radius : 0;
        const Vector normal = m_axis.TurnFromSpindle({outwards.x, place.y * scale, place.z * scale});
        return Vector(util::ToNewZ(m_board.GetDirection(), cadcam::qdTPoint3d<float>(normal)));
    }

    /// In the picture, in the colour of the board.
    void Show(const Nail& nail, const End& end) const
    {
        using Group = qdvDebugDrawGroup;
        constexpr Group::Color kColors[] = {Group::kRed, Group::kGreen, Group::kBlue};
        constexpr float kSize = 3;
        const Vector place = m_axis.FromSpindle(nail.origin + nail.direction * end.height);
        Group::Get("eccentricPoints").AddPoint(Group::Place(place), kSize, kColors[m_board.GetDirection()]);
    }

private:
    Vector ToStock(const Vector& vector) const
    {
        const int x = static_cast<int>(m_board.GetDirection() + 1) % 3;
        Vector turned;
        turned[x] = vector.x;
        turned[(x + 1) % 3] = vector.y;
        turned[(x + 2) % 3] = vector.z;
        return turned;
    }

    const qdvListSurface& m_board;
    const qdvSpindleAxis& m_axis;
    Vector m_direction;
};

/// A box around all of the region, turned about the axis.
geom::TAlignedBox3<float> GetBox(std::span<const Trapezoid> region, const qdvSpindleAxis& axis)
{
    double first = 3e38;
    double last = -3e38;
    double radius = 0;
    for (const Trapezoid& piece : region)
    {
        first = std::min(first, piece.first);
        last = std::max(last, piece.last);
        radius = std::max({radius, piece.highFirst, piece.highLast});
    }
    return axis.GetBoxAroundCylinder(first, last, radius);
}
} // namespace

bool CutAboutAnyAxis(std::span<const Trapezoid> region, const qdvSpindleAxis& axis, qdvListSurface& board,
    const qdvMoveConstantVertexData& stamp, const IntersectorCallContext& context)
{
    if (region.empty())
        return false;
    const auto around = GetBox(region, axis);
    const auto box = board.ToBoard(around);
    const float margin = kMargin * board.GetFirstAxis().spacing;
    const auto findLines = [margin](const qdvListSurface::Scaling& lines, float first, float last) {
        return FindLines(lines, {first - margin, last + margin});
    };
    const Range<std::int32_t> columns = findLines(board.GetFirstAxis(), box.min.x, box.max.x);

    const bool showsEnds = qdDebugSettings::GetDebugEccentricPoints();
    const std::vector<Piece> pieces(region.begin(), region.end());
    const BoardView view(board, axis);
    ListSurfaceWriter writer(board, stamp, context);
    StretchFinder finder(margin);
    std::vector<Stretch> stretches;
    bool changed = false;
    ForRowsOfSlice(board.GetSecondAxis(), context.interleaving, findLines(board.GetSecondAxis(), box.min.y, box.max.y),
        [&](std::int32_t j, float)
        {
            for (std::int32_t i = columns.first; i <= columns.last; ++i)
            {
                if (!writer.CanChangeAbove(board.GetNail(i, j), -3e38f))
                    continue;
                const Nail nail = view.GetNail(i, j);
                stretches.clear();
                const Reach reach(nail, board.GetNail(i, j));
                reach.ForPieces(pieces, margin + board.GetNailTolerance(),
                    [&](const Piece& piece) { finder.Append(nail, piece, stretches); });
                Unite(stretches, board.GetNailTolerance());
                for (const auto& [low, high] : stretches)
                {
                    const auto lowest = static_cast<float>(low.height);
                    const auto highest = static_cast<float>(high.height);
                    if (!writer.CanChange(board.GetNail(i, j), lowest, highest))
                        continue;
                    if (showsEnds)
                        for (const End& end : {low, high})
                            view.Show(nail, end);
                    changed |= writer.Change(i, j, lowest, highest,
                        [&](bool isUpper)
                        { return GetCutNormal(view.GetNormal(nail, isUpper ? high : low, isUpper), isUpper); });
                }
            }
        });
    return changed;
}
} // namespace Verifier::SI
