#include "qdVerifierGeom/ConvexDistance.h"

#include <algorithm>
#include <limits>

namespace Verifier::geom
{
namespace
{
using Point = cadcam::qdTPoint3d<double>;
using Share = NearestOfConvex::Share;

/// The way from a corner of the other body to one of the body.
struct Way
{
    Point vector;
    std::uint32_t corner;
};

/// Up to four ways, and the shortest that lies between them.
struct Simplex
{
    std::array<Way, 4> ways;
    std::array<double, 4> shares{};
    int count = 0;
    Point shortest;
};

/// The shares of points in what lies nearest to 0 on the plane or line through them. Nothing when it isn't between
/// them, or when fewer of them span the same.
std::optional<std::array<double, 4>> FindShares(std::span<const Point> points)
{
    constexpr double kFlat = 1e-14;
    const Point& origin = points.front();
    const auto finish = [&](std::array<double, 4> shares) -> std::optional<std::array<double, 4>>
    {
        shares[0] = 1 - shares[1] - shares[2] - shares[3];
        const bool isBetween = std::ranges::min(shares) >= 0;
        return isBetween ? std::optional(shares) : std::nullopt;
    };
    if (points.size() == 1)
        return finish({});
    const Point a = points[1] - origin;
    const double aa = Dot(a, a);
    if (points.size() == 2)
        return aa > 0 ? finish({0, -Dot(origin, a) / aa}) : std::nullopt;
    const Point b = points[2] - origin;
    const double bb = Dot(b, b);
    const Point normal = Cross(a, b);
    const double area = Dot(normal, normal);
    if (!(area > kFlat * aa * bb))
        return std::nullopt;
    if (points.size() == 3)
        return finish({0, -Dot(Cross(origin, b), normal) / area, -Dot(Cross(a, origin), normal) / area});
    const Point c = points[3] - origin;
    const double volume = Dot(normal, c);
    if (!(volume * volume > kFlat * area * Dot(c, c)))
        return std::nullopt;
    return finish(
        {0, -Dot(Cross(b, c), origin) / volume, -Dot(Cross(c, a), origin) / volume, -Dot(normal, origin) / volume});
}

/// With the last way, all of the others that are of use are among the new ones.
Simplex Shorten(const Simplex& all)
{
    Simplex best;
    double smallest = std::numeric_limits<double>::max();
    const int last = all.count - 1;
    for (int others = 0; others < 1 << last; ++others)
    {
        Simplex some;
        std::array<Point, 4> points;
        const auto add = [&](const Way& way)
        {
            points[some.count] = way.vector;
            some.ways[some.count++] = way;
        };
        add(all.ways[last]);
        for (int i = 0; i < last; ++i)
            if (others & 1 << i)
                add(all.ways[i]);
        const auto shares = FindShares(std::span(points).first(some.count));
        if (!shares)
            continue;
        some.shares = *shares;
        for (int i = 0; i < some.count; ++i)
            some.shortest += points[i] * some.shares[i];
        if (some.count == 4)
            some.shortest = {};
        if (const double square = Dot(some.shortest, some.shortest); square < smallest)
        {
            smallest = square;
            best = some;
        }
    }
    return best;
}

std::uint32_t FindFarthest(std::span<const Point> points, const Point& direction)
{
    std::uint32_t farthest = 0;
    double most = Dot(points[0], direction);
    for (std::uint32_t i = 1; i < points.size(); ++i)
        if (const double reach = Dot(points[i], direction); reach > most)
        {
            most = reach;
            farthest = i;
        }
    return farthest;
}
} // namespace

/// All ways from points of the other body to points of the body make a convex body, too. What lies between a few of its
/// corners comes ever nearer to 0.
std::optional<NearestOfConvex> FindNearestOfConvex(
    std::span<const Point> body, std::span<const Point> other, double limit)
{
    constexpr int kMostSteps = 64;
    constexpr double kSame = 1e-12;
    Simplex simplex;
    simplex.ways[0] = {body[0] - other[0], 0};
    simplex.shares[0] = 1;
    simplex.count = 1;
    simplex.shortest = simplex.ways[0].vector;
    for (int step = 0; step < kMostSteps; ++step)
    {
        const Point& shortest = simplex.shortest;
        const double square = Dot(shortest, shortest);
        if (square == 0)
            break;
        const std::uint32_t corner = FindFarthest(body, -shortest);
        const Way next{body[corner] - other[FindFarthest(other, shortest)], corner};
        const double least = Dot(next.vector, shortest); // times the length of the shortest way: none is shorter
        if (least > 0 && least * least >= limit * limit * square)
            return std::nullopt;
        if (square - least <= kSame * square)
            break;
        Simplex larger = simplex;
        larger.ways[larger.count++] = next;
        const Simplex shorter = Shorten(larger);
        if (!(Dot(shorter.shortest, shorter.shortest) < square))
            break;
        simplex = shorter;
    }

    NearestOfConvex nearest{Length(simplex.shortest), {}};
    if (nearest.distance >= limit)
        return std::nullopt;
    for (int i = 0; i < simplex.count; ++i)
        nearest.shares[i] = {simplex.ways[i].corner, simplex.shares[i]};
    return nearest;
}
} // namespace Verifier::geom
