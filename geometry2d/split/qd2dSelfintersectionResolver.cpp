#include "geometry2d/split/qd2dSelfintersectionResolver.h"

#include "foundation/qdException.h"
#include "geometry2d/intersect/qd2dSegmentIntersections.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/qd2dVectorAngles.h"
#include "geometry2d/split/qdSplitGeometries.h"
#include "qdverifiermath/Normalize.h"

#include <algorithm>
#include <map>
#include <numbers>

namespace cadcam::qd2dSelfintersectionResolver
{
namespace
{
using Point = qdTPoint2d<double>;
using PolyLine = qd2dPolyLine<double>;
using Pieces = std::vector<qd2dContour<double>::Element>;

/// The corners of a closed polyline, each once.
using Loop = std::vector<Point>;

/// Lengths up to this one count as none.
constexpr double kTolerance = 1e-8;

struct PointOrder
{
    bool operator()(const Point& a, const Point& b) const { return std::pair(a.x, a.y) < std::pair(b.x, b.y); }
};

const Point& GetPrevious(const Loop& loop, std::size_t index)
{
    return loop[(index + loop.size() - 1) % loop.size()];
}
const Point& GetNext(const Loop& loop, std::size_t index)
{
    return loop[(index + 1) % loop.size()];
}

/// Whether a segment at the corner is very short, or the shorter one runs back along the other.
bool IsSpikeOrTooShort(const Point& previous, const Point& corner, const Point& next)
{
    const double before = Length(corner - previous);
    const double after = Length(next - corner);
    const double squaredGap = after > before
                                  ? qdMinSquaredDistance::CalculateToSegment(previous, corner, next).squaredDistance
                                  : qdMinSquaredDistance::CalculateToSegment(next, previous, corner).squaredDistance;
    return std::min(before, after) <= kTolerance || squaredGap <= kTolerance * kTolerance;
}

/// Empty when fewer than three corners are left.
Loop MakeCleanLoop(const PolyLine& polyLine)
{
    if (!polyLine.IsClosed())
        misc::ThrowException("cadcam::qd2dSelfintersectionResolver::PrepareInput: Can't process open polyLine.");

    Loop loop(polyLine.GetPoints().begin(), polyLine.GetPoints().end() - 1);
    std::size_t index = 0;
    for (std::size_t soundInARow = 0; loop.size() >= 3 && soundInARow < loop.size();)
    {
        index %= loop.size();
        if (IsSpikeOrTooShort(GetPrevious(loop, index), loop[index], GetNext(loop, index)))
        {
            loop.erase(loop.begin() + index);
            soundInARow = 0; // its neighbours have new neighbours
        }
        else
        {
            ++soundInARow;
            ++index;
        }
    }
    return loop.size() < 3 ? Loop() : loop;
}

PolyLine MakePolyLine(Loop loop)
{
    loop.push_back(Point(loop.front()));
    return PolyLine(std::move(loop));
}

Pieces SplitAtCrossings(const PolyLine& polyLine)
{
    Pieces segments;
    for (auto line = polyLine.BeginLines(); line != polyLine.EndLines(); ++line)
        segments.push_back(misc::MakeAutoPointer<qd2dLine<double>>(*line));
    return qdSplitGeometries::Split(segments, kTolerance);
}

/// The pieces as ways between the places where they meet. As they come from a closed polyline, an even number of ways
/// leads to each place, also after a loop has been taken out.
class WayGraph
{
public:
    explicit WayGraph(const Pieces& pieces)
    {
        for (const auto& piece : pieces)
            if (piece->GetStartPoint() != piece->GetEndPoint())
            {
                ++m_ways[piece->GetStartPoint()][piece->GetEndPoint()];
                ++m_ways[piece->GetEndPoint()][piece->GetStartPoint()];
            }
    }

    bool IsEmpty() const { return m_ways.empty(); }

    /// Whether no place is passed twice.
    bool IsSimple() const
    {
        return std::ranges::all_of(m_ways,
            [](const auto& place)
            {
                const Neighbours& neighbours = place.second;
                return neighbours.size() == 2 && neighbours.begin()->second == 1 && neighbours.rbegin()->second == 1;
            });
    }

    /// Starts at the leftmost place and always turns as far to the right as it can.
    Loop TakeOuterLoop()
    {
        const Point start = m_ways.begin()->first;
        Loop loop;
        Point previous = start - Point{1, 0};
        Point here = start;
        do
        {
            loop.push_back(here);
            const Point next = FindNext(previous, here);
            RemoveWay(here, next);
            RemoveWay(next, here);
            previous = here;
            here = next;
        } while (here != start);
        return loop;
    }

private:
    /// To each neighbour, how many pieces lead there.
    using Neighbours = std::map<Point, int, PointOrder>;

    /// Turns back only where there is no other way.
    Point FindNext(const Point& previous, const Point& here) const
    {
        const auto getTurn = [&](const auto& way)
        {
            const double turn = GetSignedAngle(here - previous, way.first - here);
            const bool isReversal = way.first == previous || turn < kTolerance - std::numbers::pi;
            return isReversal ? std::numbers::pi : turn;
        };
        return std::ranges::min_element(m_ways.at(here), {}, getTurn)->first;
    }

    void RemoveWay(const Point& from, const Point& to)
    {
        const auto place = m_ways.find(from);
        const auto way = place->second.find(to);
        if (--way->second == 0)
            place->second.erase(way);
        if (place->second.empty())
            m_ways.erase(place);
    }

    std::map<Point, Neighbours, PointOrder> m_ways; ///< from each place that still has some
};

/// Whether the segment crosses a side of the loop; touching doesn't count.
bool IsCrossed(const Loop& loop, const Point& start, const Point& end)
{
    const auto isInner = [](double parameter) { return parameter > 1e-12 && parameter < 1 - 1e-12; };
    const qd2dLine<double> segment(start, end);
    for (std::size_t i = 0; i < loop.size(); ++i)
    {
        double onSegment = 0;
        double onSide = 0;
        if (GetLinesIntersectionParameters(segment, {loop[i], GetNext(loop, i)}, onSegment, onSide) &&
            isInner(onSegment) && isInner(onSide))
            return true;
    }
    return false;
}

/// Moves a corner to where its sides run apart, straight or leaning to one of them; to the right where nothing turns.
/// Returns whether that was possible without a crossing.
bool TryMoveCorner(Loop& loop, std::size_t index, double shift)
{
    constexpr std::pair<double, double> kWeights[] = {{1, 1}, {2, 1}, {1, 2}};
    const Point old = loop[index];
    const Point previous = GetPrevious(loop, index);
    const Point next = GetNext(loop, index);
    const Point toPrevious = Normalize(previous - old);
    const Point toNext = Normalize(next - old);
    const bool isStraight = Length(toPrevious + toNext) <= kTolerance;
    for (const auto& [previousWeight, nextWeight] : kWeights)
    {
        const Point direction =
            isStraight ? Point{toNext.y, -toNext.x} : toPrevious * previousWeight + toNext * nextWeight;
        const Point moved = old + Normalize(direction) * shift;
        loop[index] = moved;
        if (!IsCrossed(loop, old, moved) && !IsCrossed(loop, previous, moved) && !IsCrossed(loop, moved, next))
            return true;
    }
    loop[index] = old;
    return false;
}

/// Moves corners apart that lie in the same place, in one loop or in two.
void ShiftTouchingPoints(std::vector<Loop>& loops, double shift)
{
    struct Corner
    {
        Loop* loop;
        std::size_t index;
    };
    std::map<Point, Corner, PointOrder> corners;
    for (Loop& loop : loops)
        for (std::size_t i = 0; i < loop.size(); ++i)
        {
            const auto [twin, isAlone] = corners.try_emplace(loop[i], Corner{&loop, i});
            if (isAlone)
                continue;
            const bool hasTwinMoved = TryMoveCorner(*twin->second.loop, twin->second.index, shift);
            const bool hasMoved = TryMoveCorner(loop, i, shift);
            if (!hasTwinMoved && !hasMoved)
                misc::ThrowException("cadcam::qd2dSelfintersectionResolver::Resolve: Cannot shift touching points");
            if (hasTwinMoved && hasMoved)
                corners.erase(twin);
            else if (hasTwinMoved)
                twin->second = {&loop, i};
        }
}
} // namespace

std::vector<PolyLine> ResolvePolyLines(const PolyLine& polyLine, double shift)
{
    const Loop clean = MakeCleanLoop(polyLine);
    if (clean.empty())
        return {};
    const PolyLine cleanPolyLine = MakePolyLine(clean);
    WayGraph graph(SplitAtCrossings(cleanPolyLine));
    if (graph.IsSimple())
        return {cleanPolyLine};

    std::vector<Loop> loops;
    while (!graph.IsEmpty())
        if (Loop loop = graph.TakeOuterLoop(); loop.size() > 2) // else a stretch that is run through there and back
            loops.push_back(std::move(loop));
    if (shift != 0)
        ShiftTouchingPoints(loops, shift);

    std::vector<PolyLine> resolved;
    std::ranges::transform(loops, std::back_inserter(resolved), MakePolyLine);
    return resolved;
}

PolyLine ResolvePolyLine(const PolyLine& polyLine, double shift)
{
    const std::vector<PolyLine> resolved = ResolvePolyLines(polyLine, shift);
    return resolved.empty() ? PolyLine() : resolved.front();
}
} // namespace cadcam::qd2dSelfintersectionResolver
