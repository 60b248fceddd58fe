#include "geometry2d/regions/qd2dRegion.h"

#include "foundation/Require.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"

#include <polyclipping/clipper.hpp>

#include <algorithm>
#include <cmath>
#include <new>

namespace cadcam
{
namespace
{
using namespace ClipperLib;

/// Has its lines where coordinates are whole numbers times a power of 2, so that numbers survive the way there and
/// back.
class Grid
{
public:
    /// No coordinate is larger than that.
    explicit Grid(double largest)
    {
        misc::Require(std::isfinite(largest), "A polygon has a corner that is nowhere.");
        m_exponent = kBits - std::ilogb(std::max(largest, 1e-9));
    }

    Path ToGrid(const qd2dPolygon& polygon) const
    {
        const auto toGrid = [this](double place) { return std::llround(ToGrid(place)); };
        Path path;
        path.reserve(polygon.size());
        for (const auto& point : polygon)
            path.emplace_back(toGrid(point.x), toGrid(point.y));
        return path;
    }
    double ToGrid(double length) const { return std::ldexp(length, m_exponent); }

    Paths ToGrid(const qd2dRegion& region) const
    {
        Paths paths;
        paths.reserve(region.size());
        for (const qd2dPolygon& polygon : region)
            paths.push_back(ToGrid(polygon));
        return paths;
    }

    /// Lies beyond all polygons, and is so large that something is always left of it.
    static Path GetFarSquare()
    {
        constexpr cInt kLow = 2 * kLargest;
        constexpr cInt kHigh = 8 * kLargest;
        return {{kLow, kLow}, {kHigh, kLow}, {kHigh, kHigh}, {kLow, kHigh}};
    }

    /// Each outline is followed by its holes. Leaves out what lies beyond all polygons.
    qd2dRegion FromGrid(const PolyTree& tree) const
    {
        qd2dRegion region;
        for (const PolyNode* node = tree.GetFirst(); node; node = node->GetNext())
            if (!node->IsHole() && node->Contour.front().X <= kLargest)
            {
                region.push_back(FromGrid(node->Contour));
                for (const PolyNode* hole : node->Childs)
                    region.push_back(FromGrid(hole->Contour));
            }
        return region;
    }

private:
    static constexpr int kBits = 50; ///< the library computes in double precision between the lines
    static constexpr cInt kLargest = cInt(1) << (kBits + 1);

    qd2dPolygon FromGrid(const Path& path) const
    {
        const auto fromGrid = [this](cInt place) { return std::ldexp(static_cast<double>(place), -m_exponent); };
        qd2dPolygon polygon;
        polygon.reserve(path.size());
        for (const IntPoint& point : path)
            polygon.push_back({fromGrid(point.X), fromGrid(point.Y)});
        return polygon;
    }

    int m_exponent;
};

double GetLargestCoordinate(const qd2dRegion& region)
{
    double largest = 0;
    for (const qd2dPolygon& polygon : region)
        for (const auto& point : polygon)
            for (const double place : {point.x, point.y})
                if (!(std::abs(place) <= largest)) // also when it is no number
                    largest = std::abs(place);
    return largest;
}

/// The library catches its own lack of memory, and doesn't tell of it in any other way.
void RequireSuccess(bool hasSucceeded)
{
    if (!hasSucceeded)
        throw std::bad_alloc();
}

Paths CombinePaths(const Paths& first, const Paths& second, ClipType operation, PolyFillType inside = pftPositive)
{
    Clipper clipper;
    const bool hasFirst = clipper.AddPaths(first, ptSubject, true);
    const bool hasSecond = clipper.AddPaths(second, ptClip, true);
    Paths combined;
    if (hasFirst || hasSecond)
        RequireSuccess(clipper.Execute(operation, combined, inside, inside));
    return combined;
}

/// Parts what only touches. To do so while putting all together takes minutes where many corners lie on others.
qd2dRegion PartTouching(const Paths& combined, const Grid& grid)
{
    Clipper clipper(ioStrictlySimple);
    PolyTree result;
    if (clipper.AddPaths(combined, ptSubject, true))
        RequireSuccess(clipper.Execute(ctUnion, result, pftPositive, pftPositive));
    return grid.FromGrid(result);
}

qd2dRegion Execute(
    const qd2dRegion& first, const qd2dRegion& second, ClipType operation, PolyFillType inside = pftPositive)
{
    const Grid grid(std::max(GetLargestCoordinate(first), GetLargestCoordinate(second)));
    return PartTouching(CombinePaths(grid.ToGrid(first), grid.ToGrid(second), operation, inside), grid);
}

/// A few at once, and then what comes of them.
Paths UnitePaths(std::span<const Paths> regions)
{
    constexpr std::size_t kFew = 4;
    if (regions.size() == 1)
        return regions.front();
    Paths all;
    const auto add = [&all](const Paths& paths) { all.insert(all.end(), paths.begin(), paths.end()); };
    if (regions.size() <= kFew)
        std::ranges::for_each(regions, add);
    else
        for (const auto half : {regions.first(regions.size() / 2), regions.subspan(regions.size() / 2)})
            add(UnitePaths(half));
    return CombinePaths(all, {}, ctUnion);
}

qd2dRegion GrowPaths(Paths paths, double distance, double tolerance, const Grid& grid)
{
    constexpr double kMiterLimit = 2; // of corners that aren't round
    // The first path that has the corner with the largest y tells the library which way outlines run. It may be a hole.
    std::ranges::partition(paths, Orientation);
    PolyTree result;
    const auto grow = [&]
    {
        ClipperOffset offset(kMiterLimit, std::max(grid.ToGrid(tolerance), 1.));
        offset.AddPaths(paths, jtRound, etClosedPolygon);
        offset.Execute(result, grid.ToGrid(distance));
    };
    grow();
    if (distance < 0 && result.Total() == 0) // either nothing is left of them, or memory was lacking
    {
        paths.push_back(Grid::GetFarSquare());
        grow();
    }
    const auto hasArea = [](const Path& path) { return Area(path) > 0; };
    RequireSuccess(result.Total() > 0 || std::ranges::none_of(paths, hasArea));
    return grid.FromGrid(result);
}
} // namespace

bool IsHole(const qd2dPolygon& polygon)
{
    double area = 0;
    for (std::size_t i = 0; i < polygon.size(); ++i)
        area += Cross(polygon[i] - polygon[0], polygon[(i + 1) % polygon.size()] - polygon[0]);
    return area < 0;
}

qd2dRegion MakeRegion(const std::vector<qd2dPolygon>& outlines)
{
    // Where the library itself counts odd and even, polygons that touch may come out running the wrong way.
    qd2dRegion region;
    for (const qd2dPolygon& outline : outlines)
        region = Unite(
            Combine(region, Execute({outline}, {}, ctUnion, pftNonZero), BooleanOperationType::SymmetricDifference));
    return region;
}

qd2dRegion Unite(const qd2dRegion& regions)
{
    return Execute(regions, {}, ctUnion);
}

qd2dRegion Unite(std::span<const qd2dRegion> regions)
{
    if (regions.size() == 1)
        return regions.front();
    double largest = 0;
    for (const qd2dRegion& region : regions)
        largest = std::max(largest, GetLargestCoordinate(region));
    const Grid grid(largest);
    std::vector<Paths> paths;
    for (const qd2dRegion& region : regions)
        paths.push_back(grid.ToGrid(region));
    return PartTouching(UnitePaths(paths), grid);
}

qd2dRegion Combine(const qd2dRegion& first, const qd2dRegion& second, BooleanOperationType operation)
{
    switch (operation)
    {
    case BooleanOperationType::Intersection:
        return Execute(first, second, ctIntersection);
    case BooleanOperationType::Difference:
        return Execute(first, second, ctDifference);
    case BooleanOperationType::SymmetricDifference:
    {
        qd2dRegion both = Execute(first, second, ctDifference);
        std::ranges::move(Execute(second, first, ctDifference, pftPositive), std::back_inserter(both));
        return both;
    }
    case BooleanOperationType::Union:
        return Execute(first, second, ctUnion);
    }
    misc::ThrowException("Operation is not defined.");
}

qd2dRegion Grow(const qd2dRegion& region, double distance, double tolerance)
{
    const Grid grid(GetLargestCoordinate(region) + std::abs(distance));
    return GrowPaths(grid.ToGrid(region), distance, tolerance, grid);
}

qd2dRegion Cover(const qd2dRegion& outlines, const qd2dRegion& limits, double margin, double tolerance)
{
    const Grid grid(std::max(GetLargestCoordinate(outlines), GetLargestCoordinate(limits)) + margin);
    const Paths covered = CombinePaths(grid.ToGrid(outlines), grid.ToGrid(limits), ctIntersection);
    return GrowPaths(covered, margin, tolerance, grid);
}

qd2dRegion Simplify(const qd2dRegion& region, double tolerance)
{
    qd2dRegion simple;
    for (const qd2dPolygon& polygon : region)
    {
        qd2dPolyLine<double> corners(polygon);
        qdParallelSegmentsEliminator::Eliminate(corners, tolerance);
        simple.push_back(std::move(corners.GetPoints()));
    }
    return Unite(simple);
}

std::vector<qd2dTrapezoid> SplitIntoTrapezoids(const qd2dRegion& region)
{
    struct Side
    {
        qdTPoint2d<double> from;
        qdTPoint2d<double> to;

        double GetHeight(double place) const
        {
            const double share = (place - from.x) / (to.x - from.x);
            return std::lerp(from.y, to.y, std::clamp(share, 0., 1.));
        }
    };
    std::vector<Side> sides;
    std::vector<double> corners;
    for (const qd2dPolygon& polygon : region)
        for (std::size_t i = 0; i < polygon.size(); ++i)
        {
            const auto& a = polygon[i];
            const auto& b = polygon[(i + 1) % polygon.size()];
            corners.push_back(a.x);
            if (a.x != b.x)
                sides.push_back(a.x < b.x ? Side{a, b} : Side{b, a});
        }
    std::ranges::sort(corners);
    std::ranges::sort(sides, {}, [](const Side& side) { return side.from.x; });

    constexpr double kNarrowest = 1e-9; // of the region's size: what is narrower would have no slope
    const double narrowest = kNarrowest * GetLargestCoordinate(region);
    std::vector<qd2dTrapezoid> trapezoids;
    std::vector<Side> passed;
    auto next = sides.begin();
    for (std::size_t i = 0, k = 1; k < corners.size(); ++k)
    {
        const double first = corners[i];
        const double last = corners[k];
        if (last - first <= narrowest)
            continue;
        i = k;
        // Between the two no side begins, ends or crosses another, so every second one is a lower side.
        const double middle = (first + last) / 2;
        std::erase_if(passed, [middle](const Side& side) { return side.to.x <= middle; });
        for (; next != sides.end() && next->from.x < middle; ++next)
            if (next->to.x > middle)
                passed.push_back(*next);
        std::ranges::sort(passed, {}, [middle](const Side& side) { return side.GetHeight(middle); });
        for (std::size_t side = 0; side + 1 < passed.size(); side += 2)
            trapezoids.push_back({first, last, passed[side].GetHeight(first), passed[side].GetHeight(last),
                passed[side + 1].GetHeight(first), passed[side + 1].GetHeight(last)});
    }
    return trapezoids;
}
} // namespace cadcam
