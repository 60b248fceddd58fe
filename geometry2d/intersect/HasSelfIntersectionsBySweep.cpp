/*
 * Looks for crossings among many segments by moving an upright line over them from left to right.
 * AddSegments turns each segment to run along with the sweep and files it under its start point.
 * FindsCrossing then takes the points in order, removes the segments that end there, inserts those
 * that start there and tests pairs that have become neighbours. The segments under the sweep line
 * are ordered by their height at m_position, which they read through a pointer, so the position
 * has to move on before they are looked up or changed.
 */
#include "geometry2d/intersect/HasSelfIntersectionsBySweep.h"

#include "geometry2d/intersect/HasInnerIntersection.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <map>
#include <set>
#include <utility>

namespace cadcam
{
namespace
{
using Verifier::Math::Epsilon;

/// From left to right, and downwards along an upright line.
struct qdSweepEventLess
{
    template <class T>
    bool operator()(const qdTPoint2d<T>& a, const qdTPoint2d<T>& b) const
    {
        return a.x < b.x || (a.x == b.x && a.y > b.y);
    }
};

/// A segment that the upright sweep line cuts at the moment.
template <class T>
struct qdSweepSegment
{
    qd2dLine<T> segment;
    const qdTPoint2d<T>* position; ///< of the sweep, which moves on
    int index;                     ///< tells segments apart that start at one point

    T GetHeight() const
    {
        const qdTPoint2d<T> start = segment.GetStartPoint();
        const qdTPoint2d<T> end = segment.GetEndPoint();
        // An upright segment has no single height, so it takes that of the position. This also
        // keeps the division below from meeting a zero width.
        if (start.x == end.x)
            return position->y;
        if (position->x == end.x)
            return end.y; // exactly, so that the segment is found where it ends
        return (position->x - start.x) * (end.y - start.y) / (end.x - start.x) + start.y;
    }

    bool Holds(const qdTPoint2d<T>& point) const
    {
        const qdTPoint2d<T> start = segment.GetStartPoint();
        const qdTPoint2d<T> end = segment.GetEndPoint();
        const auto [low, high] = std::minmax(start.y, end.y);
        // Compares slopes by cross products, which needs no division. The range in y matters for
        // an upright segment, where every point with the same x passes the first test.
        return (end.y - start.y) * (point.x - start.x) == (point.y - start.y) * (end.x - start.x) &&
               start.x <= point.x && point.x <= end.x && low <= point.y && point.y <= high;
    }
};

/// From top to bottom, which stays true as long as no segments cross.
template <class T>
struct qdSweepSegmentLess
{
    using is_transparent = void;

    bool operator()(const qdSweepSegment<T>& a, const qdSweepSegment<T>& b) const
    {
        const T heightA = a.GetHeight();
        const T heightB = b.GetHeight();
        // A set would drop the second of two equal entries, so the index decides between equal
        // heights: the segment inserted first counts as the upper one.
        return heightA > heightB || (heightA == heightB && a.index < b.index);
    }
    // Lets lower_bound take a bare height and find the topmost segment that isn't above it.
    bool operator()(const qdSweepSegment<T>& segment, T height) const { return segment.GetHeight() > height; }
};

template <class T>
class Sweep
{
public:
    /// False when two segments in a row are the same.
    bool AddSegments(std::vector<qd2dLine<T>>& segments)
    {
        const qd2dLine<T>* previous = nullptr;
        for (qd2dLine<T>& segment : segments)
        {
            // Has to come before the comparison below, so that a segment running back over the
            // previous one counts as the same.
            if (qdSweepEventLess()(segment.GetEndPoint(), segment.GetStartPoint()))
                segment.Reverse();
            if (previous && previous->GetStartPoint() == segment.GetStartPoint() &&
                previous->GetEndPoint() == segment.GetEndPoint())
                return false;
            m_events[segment.GetStartPoint()].push_back(segment);
            // Only makes the sweep stop here; segments already filed under this point stay.
            m_events[segment.GetEndPoint()];
            previous = &segment;
        }
        return true;
    }

    bool FindsCrossing()
    {
        while (!m_events.empty())
        {
            const auto event = m_events.extract(m_events.begin());
            m_position = event.key();
            if (MeetsAt(event.mapped()))
                return true;
        }
        return false;
    }

private:
    using Status = std::set<qdSweepSegment<T>, qdSweepSegmentLess<T>>;
    using Position = typename Status::const_iterator;

    bool MeetsAt(std::vector<qd2dLine<T>> starting)
    {
        std::size_t endingCount = 0;
        // Two segments may share a point, as at the joint of a chain. A third one there counts as
        // a meeting.
        if (!RemoveEnding(endingCount) || endingCount + starting.size() > 2)
            return true;
        // Removal has made the segments above and below the gap neighbours; lower_bound gives the
        // lower of them.
        if (starting.empty())
            return MeetsAbove(m_status.lower_bound(m_position.y));

        const auto getDirection = [](const qd2dLine<T>& line) { return line.GetEndPoint() - line.GetStartPoint(); };
        // Both have the same height here, so the upper one must go in first to get the smaller
        // index. For the directions (1, 0) and (1, 1) the cross product is 1, so they change
        // places.
        if (starting.size() == 2 && Cross(getDirection(starting[0]), getDirection(starting[1])) > 0)
            std::swap(starting[0], starting[1]);
        const Position upper = Insert(starting.front());
        const Position lower = starting.size() == 2 ? Insert(starting.back()) : upper;
        return MeetsAbove(upper) || MeetsAbove(std::next(lower));
    }

    /// False when a segment goes on beyond the position: then another one touches it here.
    bool RemoveEnding(std::size_t& count)
    {
        const T lowest = m_position.y - Epsilon<T>();
        // Computed heights are rounded, so a band of Epsilon to both sides is searched, and Holds
        // decides for each segment in it.
        auto segment = m_status.lower_bound(m_position.y + Epsilon<T>());
        while (segment != m_status.end() && segment->GetHeight() >= lowest)
        {
            if (!segment->Holds(m_position))
            {
                ++segment;
                continue;
            }
            if (Length(segment->segment.GetEndPoint() - m_position) > Epsilon<T>())
                return false;
            segment = m_status.erase(segment);
            ++count;
        }
        return true;
    }

    Position Insert(const qd2dLine<T>& segment) { return m_status.insert({segment, &m_position, ++m_index}).first; }

    bool MeetsAbove(Position segment) const
    {
        // The topmost segment has no neighbour above, and the end stands for no segment at all.
        return segment != m_status.end() && segment != m_status.begin() &&
               HasInnerIntersection<T>(std::prev(segment)->segment, segment->segment);
    }

    std::map<qdTPoint2d<T>, std::vector<qd2dLine<T>>, qdSweepEventLess>
        m_events; ///< with the segments that start there
    Status m_status;
    qdTPoint2d<T> m_position;
    int m_index = 0;
};
} // namespace

template <class T>
bool HasSelfIntersectionsBySweep(std::vector<qd2dLine<T>> segments)
{
    // AddSegments has to come first, as it fills the events. A repeated segment already counts as
    // an intersection, and then no sweep follows.
    Sweep<T> sweep;
    return !sweep.AddSegments(segments) || sweep.FindsCrossing();
}

template bool HasSelfIntersectionsBySweep(std::vector<qd2dLine<float>>);
template bool HasSelfIntersectionsBySweep(std::vector<qd2dLine<double>>);
} // namespace cadcam
