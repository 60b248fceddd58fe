/*
 * Times planar geometry algorithms on inputs of growing size: intersecting, splitting, nesting,
 * decomposing, simplifying, locating and uniting. Most inputs come from one generated gear, used
 * as a contour with arcs, as a polygon of its corners, or together with a shifted copy that
 * crosses it. Inputs are built before the timed loop, and each function reports its size, from
 * which the library fits how the time grows.
 */
#include "geometry2d/booleans/BooleanOperation.h"
#include "geometry2d/intersect/qd2dIntersections.h"
#include "geometry2d/intersect/qd2dPointLocator.h"
#include "geometry2d/intersect/qd2dScanLine.h"
#include "geometry2d/intersect/qdBoundingBoxesTree.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/regions/qd2dNesting.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dTranslator.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "geometry2d/shaping/qdPointTransforms.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "geometry2d/split/qdSplitGeometries.h"

#include <benchmark/benchmark.h>

#include <cmath>

/// How the time of what compares everything with everything grows with the number of elements.
namespace
{
using namespace cadcam;
using Point = qdTPoint2d<double>;
using PolyLine = qd2dPolyLine<double>;
using Elements = std::vector<qd2dContour<double>::Element>;

/// A gear whose teeth alternate between lines and arcs.
qd2dContour<double> MakeGear(int count)
{
    // Corners lie on radius 45 and 50 in turn. An odd count puts the last and the first one both
    // on 45, as with the two gears of 5 that make 10 crossing elements.
    qd2dContour<double> gear;
    const auto getCorner = [count](int i)
    {
        const double angle = 2 * M_PI * (i % count) / count;
        return Point{std::cos(angle), std::sin(angle)} * (i % count % 2 ? 50 : 45);
    };
    // Elements 0 and 1 are lines, 2 and 3 arcs, and so on. The modulo in the corner's index lets
    // the last element end exactly where the first starts.
    for (int i = 0; i < count; ++i)
        if (i % 4 < 2)
            gear.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(getCorner(i), getCorner(i + 1)));
        else
        {
            const Point chord = getCorner(i + 1) - getCorner(i);
            // Two chord lengths off the chord's middle, at a right angle to it, so both ends are
            // equally far away: about 2.06 chord lengths, which gives a shallow arc.
            const Point center = (getCorner(i) + getCorner(i + 1)) / 2 + Point{-chord.y, chord.x} * 2;
            gear.AddGeometry(misc::MakeAutoPointer<qd2dArc<double>>(center, getCorner(i), getCorner(i + 1), false));
        }
    return gear;
}

// Takes only the start of each element, so arcs become their chords.
PolyLine MakePolygon(int count)
{
    PolyLine polygon;
    const qd2dContour<double> gear = MakeGear(count);
    for (const auto& element : gear.GetElements())
        polygon.AddPoint(element->GetStartPoint());
    polygon.Close();
    return polygon;
}

/// Two gears over each other.
Elements MakeCrossingElements(int count)
{
    // Half of the count for each gear, so that both together have as many elements as the
    // benchmark reports.
    const qd2dContour<double> gear = MakeGear(count / 2);
    return CollectElementCopies(std::vector{gear, qd2dTranslator::Translate(gear, {7, 3})});
}

void IntersectPairwise(benchmark::State& state)
{
    const Elements elements = MakeCrossingElements(static_cast<int>(state.range(0)));
    for (auto _ : state)
    {
        std::size_t count = 0;
        // Only pairs whose boxes overlap are intersected. Finding the boxes and the pairs is
        // timed, too.
        VisitOverlappingPairs(GetBoundingBoxes(elements), 0,
            [&](std::size_t i, std::size_t j) { count += IntersectGeometries(*elements[i], *elements[j]).size(); });
        benchmark::DoNotOptimize(count);
    }
    state.SetComplexityN(state.range(0));
}

void SplitGeometries(benchmark::State& state)
{
    const Elements elements = MakeCrossingElements(static_cast<int>(state.range(0)));
    for (auto _ : state)
        benchmark::DoNotOptimize(qdSplitGeometries::Split(elements, 1e-8));
    state.SetComplexityN(state.range(0));
}

/// Half of the squares lie side by side, the others in them.
void ComputeNesting(benchmark::State& state)
{
    std::vector<PolyLine> squares;
    for (int i = 0; i < state.range(0); ++i)
    {
        PolyLine square({{-1, -1}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}});
        // Two squares in a row share a center, and 32 centers make a row. For example, 130 and 131
        // both lie at {10, 20}.
        const Point center{i / 2 % 32 * 10., i / 64 * 10.};
        // Even squares keep a half side of 1 and odd ones get 2, so each even one lies in its
        // successor. Centers are 10 apart, so different pairs don't touch.
        for (Point& point : square.GetPoints())
            point = center + point * (1 + i % 2);
        squares.push_back(square);
    }
    for (auto _ : state)
        benchmark::DoNotOptimize(qd2dNesting::ComputeParents(squares));
    state.SetComplexityN(state.range(0));
}

void DecomposeConvex(benchmark::State& state)
{
    const PolyLine polygon = MakePolygon(static_cast<int>(state.range(0)));
    for (auto _ : state)
    {
        std::vector<PolyLine> pieces;
        qd2dConvexDecomposition::Decompose(polygon, pieces);
        benchmark::DoNotOptimize(pieces);
    }
    state.SetComplexityN(state.range(0));
}

/// A straight line of many points, the worst case.
void EliminateParallelSegments(benchmark::State& state)
{
    PolyLine line;
    for (int i = 0; i < state.range(0); ++i)
        line.GetPoints().push_back({i * 0.1, i * 0.3});
    for (auto _ : state)
    {
        // The elimination changes its argument, so each iteration needs the full line again. This
        // copy is part of the time.
        PolyLine simplified = line;
        qdParallelSegmentsEliminator::Eliminate(simplified, 1e-9);
        benchmark::DoNotOptimize(simplified);
    }
    state.SetComplexityN(state.range(0));
}

void LocatePoint(benchmark::State& state)
{
    const qd2dPointLocator locator({MakeGear(static_cast<int>(state.range(0)))});
    double angle = 0;
    // The braces evaluate from left to right, so the sine sees the angle already advanced. The
    // points follow an ellipse that is well inside the gear at the sides and among its teeth, at
    // 48, at the top and bottom.
    for (auto _ : state)
        benchmark::DoNotOptimize(locator.GetLocation({30 * std::cos(angle += 0.1), 48 * std::sin(angle)}, 1e-9));
    state.SetComplexityN(state.range(0));
}

void CrossScanLine(benchmark::State& state)
{
    const qd2dContour<double> gear = MakeGear(static_cast<int>(state.range(0)));
    double height = 0;
    // Another height each time, always below 45, so that the result doesn't hang on a single
    // position.
    for (auto _ : state)
        benchmark::DoNotOptimize(FindScanLineCrossings<double>(gear, {0, std::fmod(height += 0.7, 45)}, {1, 0}));
    state.SetComplexityN(state.range(0));
}

void UnitePolygons(benchmark::State& state)
{
    const PolyLine polygon = MakePolygon(static_cast<int>(state.range(0)));
    PolyLine other = polygon;
    TranslatePolyLine(other, {7, 3});
    for (auto _ : state)
        benchmark::DoNotOptimize(BooleanOperation({polygon}, {other}, BooleanOperationType::Union));
    state.SetComplexityN(state.range(0));
}

void UniteContours(benchmark::State& state)
{
    const qd2dContour<double> gear = MakeGear(static_cast<int>(state.range(0)));
    const qd2dContour<double> other = qd2dTranslator::Translate(gear, {7, 3});
    for (auto _ : state)
        benchmark::DoNotOptimize(BooleanOperation(std::vector{gear}, {other}, BooleanOperationType::Union, 0.01));
    state.SetComplexityN(state.range(0));
}

// Without a given order the library picks the curve that fits best. This needs SetComplexityN in
// each function it is applied to.
void UseSizes(benchmark::internal::Benchmark* benchmark)
{
    benchmark->Arg(10)->Arg(100)->Arg(1000)->Unit(benchmark::kMicrosecond)->Complexity();
}
BENCHMARK(IntersectPairwise)->Apply(UseSizes);
BENCHMARK(SplitGeometries)->Apply(UseSizes);
BENCHMARK(UnitePolygons)->Apply(UseSizes);
BENCHMARK(UniteContours)->Apply(UseSizes);
BENCHMARK(ComputeNesting)->Apply(UseSizes);
BENCHMARK(EliminateParallelSegments)->Apply(UseSizes);
BENCHMARK(LocatePoint)->Apply(UseSizes);
BENCHMARK(CrossScanLine)->Apply(UseSizes);
// Has its own sizes, which stop at 300 instead of 1000.
BENCHMARK(DecomposeConvex)->Arg(10)->Arg(100)->Arg(300)->Unit(benchmark::kMicrosecond)->Complexity();
} // namespace
