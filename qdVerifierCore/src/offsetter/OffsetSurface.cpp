#include "qdVerifierCore/src/offsetter/OffsetSurface.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <optional>
#include <span>
#include <vector>

namespace Verifier
{
namespace
{
using Point = OffsetSurface::Point;

struct Plane
{
    Point normal; ///< of length 1
    double height;

    double GetHeight(const Point& place) const { return Dot(normal, place) - height; }
};

/// The nearest place that no plane has below it, on the way square to some directions. If a plane doesn't have the
/// nearest place of those before it above, then the one that is sought lies on that plane.
std::optional<Point> FindAbove(const Point& start, std::span<const Plane> planes, std::span<const Point> fixed = {})
{
    constexpr double kOnPlane = 1e-9;
    std::optional<Point> place = start;
    for (std::size_t i = 0; i < planes.size() && place; ++i)
    {
        if (planes[i].GetHeight(*place) >= -kOnPlane)
            continue;
        Point way = planes[i].normal;
        for (const Point& direction : fixed)
            way -= direction * Dot(direction, way);
        const double square = Dot(way, way);
        if (square < kOnPlane)
            return {};
        std::vector<Point> more(fixed.begin(), fixed.end());
        more.push_back(way / std::sqrt(square));
        place = FindAbove(start - way * (planes[i].GetHeight(start) / square), planes.first(i), more);
    }
    return place;
}
} // namespace

/// Step by step, each triangle that comes too near is replaced by the plane that it would touch from here.
Point OffsetSurface::FindNearest(const Point& start) const
{
    constexpr int kMostSteps = 60;
    const double onSurface = 5e-7 * m_distance;
    const double still = 1e-5 * m_distance;
    std::vector<const cadcam::TriangleTree::Triangle*> near;
    std::vector<Plane> planes;
    Point found = start;
    double error = std::numeric_limits<double>::max();
    double reach = 0; // nothing of the target lies within so much of the start
    Point from = start;
    Point place = start;
    for (int i = 0; i < kMostSteps; ++i)
    {
        const auto nearest = m_target.FindNearest(place);
        if (i == 0)
            reach = nearest->distance;
        if (i == 0 && nearest->distance > m_distance)
            from = nearest->point + (start - nearest->point) * (m_distance / nearest->distance);
        if (Length(place - start) > reach + nearest->distance) // it may lie on the other side
            break;
        if (std::ranges::find(near, nearest->triangle) == near.end())
            near.push_back(nearest->triangle);
        planes.clear();
        for (const auto* triangle : near)
        {
            const Point point = triangle->GetNearestPoint(place);
            const Point normal = Normalized(place - point);
            planes.push_back({normal, Dot(normal, point) + m_distance});
        }
        if (const double strays = std::max(onSurface, std::abs(nearest->distance - m_distance)); strays <= error)
        {
            error = strays;
            found = place;
        }
        const auto next = FindAbove(from, planes);
        if (!next || (error <= onSurface && found == place && Length(*next - place) <= still))
            break;
        place = *next;
    }
    return found;
}

std::optional<double> OffsetSurface::FindDepth(const Point& place, const Point& direction, double reach) const
{
    constexpr int kMostSteps = 60;
    const double onSurface = 1e-5 * m_distance;
    double depth = 0;
    for (int i = 0; i < kMostSteps && depth <= reach; ++i)
    {
        const double free = Measure(place + direction * depth).nearest.distance - m_distance; // in all directions
        if (free <= onSurface)
            return depth;
        depth += free;
    }
    return {};
}

double OffsetSurface::GetLargestError(const std::array<Point, 3>& corners, double least) const
{
    constexpr int kHalvings = 22;
    constexpr double kSlack = 0.02;
    const double tooFar =
        FindTooFar({Measure(corners[0]), Measure(corners[1]), Measure(corners[2])}, least, least * kSlack, kHalvings);
    const auto tooNear = m_target.FindNearest(corners, m_distance - least);
    return std::max(tooFar, tooNear ? m_distance - tooNear->distance : 0);
}

/// By how much the places between the corners are too far from the target, if that is more than what is known.
double OffsetSurface::FindTooFar(const std::array<Corner, 3>& corners, double known, double slack, int halvings) const
{
    double most = std::numeric_limits<double>::max();
    for (const Corner& corner : corners)
    {
        // No place is farther from a triangle than the farthest corner.
        known = std::max(known, corner.nearest.distance - m_distance);
        double farthest = 0;
        for (const Corner& other : corners)
            farthest = std::max(farthest, Length(other.place - corner.nearest.triangle->GetNearestPoint(other.place)));
        most = std::min(most, farthest - m_distance);
    }
    if (most <= known + slack || halvings == 0)
        return std::max(most, known);
    const auto getLength = [&](int i) { return Length(corners[(i + 1) % 3].place - corners[i].place); };
    const int longest = std::ranges::max({0, 1, 2}, {}, getLength);
    const Corner& start = corners[longest];
    const Corner& end = corners[(longest + 1) % 3];
    const Corner& opposite = corners[(longest + 2) % 3];
    const Corner middle = Measure((start.place + end.place) / 2);
    known = FindTooFar({start, middle, opposite}, known, slack, halvings - 1);
    return FindTooFar({middle, end, opposite}, known, slack, halvings - 1);
}
} // namespace Verifier
