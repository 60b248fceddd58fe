#include "geometry2d/intersect/qd2dScanLine.h"

#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dElementVisitor.h"
#include "geometry2d/qd2dLine.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>

namespace cadcam
{
namespace
{
template <class T>
using Crossings = std::vector<qd2dScanLineCrossing<T>>;

/// A part of an element that doesn't cross the line.
template <class T>
struct Stretch
{
    int side; ///< 1 to the left of the line, -1 to its right, 0 on it
    qd2dScanLineCrossing<T> start;
    qd2dScanLineCrossing<T> end;
};

template <class T>
class StretchCollector : public qd2dElementVisitor<T>
{
public:
    using Point = qdTPoint2d<T>;

    StretchCollector(const Point& origin, const Point& direction, T tolerance)
        : m_origin(origin), m_direction(direction), m_tolerance(tolerance)
    {
    }

    using qd2dElementVisitor<T>::Visit;

    void Visit(const qd2dLine<T>& line) override
    {
        const T start = GetHeight(line.GetStartPoint());
        const T end = GetHeight(line.GetEndPoint());
        const T cut = start * end < 0 ? start / (start - end) : 1;
        const Point direction = Normalized(line.GetEndPoint() - line.GetStartPoint());
        Collect(line, cut, 1, [&](const Point&) { return direction; });
    }

    void Visit(const qd2dArc<T>& arc) override
    {
        const T height = GetHeight(arc.GetCenter());
        const T squaredHalfChord = arc.GetRadius() * arc.GetRadius() - height * height;
        const Point foot = arc.GetCenter() - Point{-m_direction.y, m_direction.x} * height;
        const Point halfChord = m_direction * std::sqrt(std::max<T>(0, squaredHalfChord));
        const auto getCut = [&](const Point& point)
        {
            const T cut = arc.GetSweepTo(point) / arc.GetSweepAngle();
            return squaredHalfChord > 0 && 0 < cut && cut < 1 ? cut : 1;
        };
        const auto [firstCut, secondCut] = std::minmax({getCut(foot - halfChord), getCut(foot + halfChord)});
        const T turn = arc.IsClockwise() ? T(-1) : T(1);
        Collect(arc, firstCut, secondCut,
            [&](const Point& point)
            {
                const Point outwards = Normalized(point - arc.GetCenter());
                return Point{-outwards.y, outwards.x} * turn;
            });
    }

    void Visit(const qd2dPoint<T>&) override {}

    T GetPosition(const Point& point) const { return Dot(point - m_origin, m_direction); }

    std::vector<Stretch<T>> stretches;

private:
    T GetHeight(const Point& point) const { return Cross(m_direction, point - m_origin); }

    int GetSide(const Point& point) const
    {
        const T height = GetHeight(point);
        return std::abs(height) <= m_tolerance ? 0 : height > 0 ? 1 : -1;
    }

    /// The element is cut at two parameters in ascending order; 1 stands for none.
    template <class Kind>
    void Collect(const Kind& element, T firstCut, T secondCut, const auto& getDirection)
    {
        if (element.GetLength() == 0)
            return;
        const auto getCrossing = [&](T parameter)
        {
            const Point point = qdGeometryEvaluator::GetPointFromParameter(element, parameter);
            return qd2dScanLineCrossing<T>{point, getDirection(point)};
        };
        T from = 0;
        for (const T to : {firstCut, secondCut, T(1)})
        {
            if (to == from)
                continue;
            const Point middle = qdGeometryEvaluator::GetPointFromParameter(element, (from + to) / 2);
            stretches.push_back({GetSide(middle), getCrossing(from), getCrossing(to)});
            from = to;
        }
    }

    Point m_origin;
    Point m_direction;
    T m_tolerance;
};

/// Where the contour comes to one side of the line or leaves it. Seen so, what lies on the line is on the other side,
/// and a contour that ends where it starts always gives an even number.
template <class T>
Crossings<T> FindCrossingsOfSide(const std::vector<Stretch<T>>& stretches, int side)
{
    Crossings<T> crossings;
    const Stretch<T>* before = &stretches.back();
    for (const Stretch<T>& stretch : stretches)
    {
        if (stretch.side == side && before->side != side)
            crossings.push_back(stretch.start);
        if (stretch.side != side && before->side == side)
            crossings.push_back(before->end);
        before = &stretch;
    }
    return crossings;
}

template <class T>
struct Interval
{
    qd2dScanLineCrossing<T> entry;
    qd2dScanLineCrossing<T> exit;
};

/// Joins intervals that overlap or touch, and leaves out single points.
template <class T>
Crossings<T> Unite(std::vector<Interval<T>> intervals, T tolerance, const auto& getPosition)
{
    std::erase_if(intervals, [&](const Interval<T>& interval)
        { return getPosition(interval.exit) - getPosition(interval.entry) <= tolerance; });
    std::ranges::stable_sort(intervals, {}, [&](const Interval<T>& interval) { return getPosition(interval.entry); });
    Crossings<T> united;
    for (const Interval<T>& interval : intervals)
    {
        if (united.empty() || getPosition(interval.entry) > getPosition(united.back()) + tolerance)
            united.insert(united.end(), {interval.entry, interval.exit});
        else if (getPosition(interval.exit) > getPosition(united.back()))
            united.back() = interval.exit;
    }
    return united;
}
} // namespace

template <class T>
std::vector<qd2dScanLineCrossing<T>> FindScanLineCrossings(
    const qd2dContour<T>& contour, const qdTPoint2d<T>& origin, const qdTPoint2d<T>& direction)
{
    const T tolerance = Verifier::Math::Epsilon<T>() * qdScaleCalculator<T>::GetScale(contour);
    StretchCollector<T> collector(origin, Normalized(direction), tolerance);
    contour.AcceptVisitor(collector);
    if (collector.stretches.empty())
        return {};

    // Both sides tell the same, but for edges on the line and for points that touch it.
    const auto getPosition = [&](const qd2dScanLineCrossing<T>& crossing)
    { return collector.GetPosition(crossing.point); };
    std::vector<Interval<T>> intervals;
    for (const int side : {1, -1})
    {
        Crossings<T> crossings = FindCrossingsOfSide(collector.stretches, side);
        std::ranges::stable_sort(crossings, {}, getPosition);
        for (std::size_t i = 1; i < crossings.size(); i += 2)
            intervals.push_back({crossings[i - 1], crossings[i]});
    }
    return Unite(std::move(intervals), tolerance, getPosition);
}

template std::vector<qd2dScanLineCrossing<float>> FindScanLineCrossings(
    const qd2dContour<float>&, const qdTPoint2d<float>&, const qdTPoint2d<float>&);
template std::vector<qd2dScanLineCrossing<double>> FindScanLineCrossings(
    const qd2dContour<double>&, const qdTPoint2d<double>&, const qdTPoint2d<double>&);
} // namespace cadcam
