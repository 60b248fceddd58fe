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

struct End
{
    double height;
    Point normal; ///< out of the region
};

struct Stretch
{
    End low;
    End high;
};

/// A cone without its tip, or with it: all that is as near to the axis as a line that rises or falls beside it.
struct Cone
{
    double first;
    double last;
    double radius; ///< at the first place
    double slope;

    Point GetNormal() const { return Normalized(Point{-slope, 1}); }
};

/// Appends to the bounds where a nail passes the surface of a cone, as far as it is extended both ways.
void FindCrossings(const Nail& nail, const Cone& cone, std::vector<double>& heights)
{
    const auto& [o, d] = nail;
    const double radius = cone.radius + cone.slope * (o.x - cone.first);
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

    bool Meets(const Trapezoid& piece, double margin) const
    {
        return piece.first <= places.last + margin && piece.last >= places.first - margin &&
               std::min(piece.lowFirst, piece.lowLast) <= radius + margin;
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

    void Append(const Nail& nail, const Trapezoid& piece, std::vector<Stretch>& stretches)
    {
        const double length = piece.last - piece.first;
        const Cone outer{piece.first, piece.last, piece.highFirst, (piece.highLast - piece.highFirst) / length};
        const Cone inner{piece.first, piece.last, piece.lowFirst, (piece.lowLast - piece.lowFirst) / length};
        const auto& [o, d] = nail;
        constexpr double kAcross = 1e-12;
        const bool isAcross = std::abs(d.x) < kAcross;
        if (isAcross && !(o.x >= piece.first - m_margin && o.x <= piece.last + m_margin))
            return;

        m_heights.clear();
        FindCrossings(nail, outer, m_heights);
        FindCrossings(nail, inner, m_heights);
        if (!isAcross)
        {
            const Range<double> slab = MakeRange((piece.first - o.x) / d.x, (piece.last - o.x) / d.x);
            std::erase_if(m_heights, [&](double height) { return !(height > slab.first && height < slab.last); });
            m_heights.insert(m_heights.end(), {slab.first, slab.last});
        }
        std::ranges::sort(m_heights);

        const auto getEnd = [&](double height, bool isHigh) {
            return End{height, GetNormal(nail, height, isHigh, outer, inner)};
        };
        bool isOpen = false;
        for (std::size_t i = 0; i + 1 < m_heights.size(); ++i)
        {
            if (!IsInside(nail, (m_heights[i] + m_heights[i + 1]) / 2, outer, inner))
            {
                isOpen = false;
                continue;
            }
            if (!isOpen)
                stretches.push_back({getEnd(m_heights[i], false), {}});
            stretches.back().high = getEnd(m_heights[i + 1], true);
            isOpen = true;
        }
    }

private:
    static Point GetPlace(const Nail& nail, double height)
    {
        const Vector point = nail.origin + nail.direction * height;
        return {point.x, std::hypot(point.y, point.z)};
    }

    static double GetRadius(const Cone& cone, double place) { return cone.radius + cone.slope * (place - cone.first); }

    static bool IsInside(const Nail& nail, double height, const Cone& outer, const Cone& inner)
    {
        const Point place = GetPlace(nail, height);
        return place.y <= GetRadius(outer, place.x) && place.y >= GetRadius(inner, place.x);
    }

    /// Of the nearest side through which the nail can leave there.
    static Point GetNormal(const Nail& nail, double height, bool isHigh, const Cone& outer, const Cone& inner)
    {
        const Point place = GetPlace(nail, height);
        const Vector point = nail.origin + nail.direction * height;
        const double across = point.y * nail.direction.y + point.z * nail.direction.z;
        const Point way{nail.direction.x, place.y > 0 ? across / place.y : 0};
        struct Side
        {
            double distance;
            Point normal;
        };
        const std::array<Side, 4> sides{{
            {std::abs(place.y - GetRadius(outer, place.x)), outer.GetNormal()},
            {std::abs(place.y - GetRadius(inner, place.x)), -inner.GetNormal()},
            {std::abs(place.x - outer.first), {-1, 0}},
            {std::abs(place.x - outer.last), {1, 0}},
        }};
        const Side* nearest = nullptr;
        for (const Side& side : sides)
            if (Dot(side.normal, way) * (isHigh ? 1 : -1) > kGrazing &&
                !(nearest && nearest->distance <= side.distance))
                nearest = &side;
        return nearest ? nearest->normal : isHigh ? way : -way;
    }

    double m_margin;
    std::vector<double> m_heights;
};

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

    Vector GetNormal(const Nail& nail, const End& end) const
    {
        const Vector place = nail.origin + nail.direction * end.height;
        const double radius = std::hypot(place.y, place.z);
        const double scale = radius > 0 ? end.normal.y / radius : 0;
        const Vector normal = m_axis.TurnFromSpindle({end.normal.x, place.y * scale, place.z * scale});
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
cadcam::qd3dBoundingBox<float> GetBox(std::span<const Trapezoid> region, const qdvSpindleAxis& axis)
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
                for (const Trapezoid& piece : region)
                    if (reach.Meets(piece, margin + board.GetNailTolerance()))
                        finder.Append(nail, piece, stretches);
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
                        { return GetCutNormal(view.GetNormal(nail, isUpper ? high : low), isUpper); });
                }
            }
        });
    return changed;
}
} // namespace Verifier::SI
