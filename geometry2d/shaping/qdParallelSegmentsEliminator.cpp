#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"

#include "foundation/Require.h"
#include "geometry2d/fitting/qd2dArcMerger.h"
#include "geometry2d/measure/qd2dLength.h"
#include "geometry2d/measure/qdMinSquaredDistance.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/shaping/qd2dContourUtils.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace cadcam::qdParallelSegmentsEliminator
{
namespace
{
using Contour = qd2dContour<double>;
using Elements = std::vector<Contour::Element>;

template <class T>
bool IsNearChord(const qdTPoint2d<T>& point, const qdTPoint2d<T>& start, const qdTPoint2d<T>& end, T tolerance)
{
    return qdMinSquaredDistance::CalculateToSegment(point, start, end).squaredDistance <= tolerance * tolerance;
}

/// The last point to which a segment can lead from the first one. Each point before it leaves the segment some
/// directions in which it passes near enough.
template <class T>
std::size_t FindEndOfRun(std::span<const qdTPoint2d<T>> points, T tolerance)
{
    qdTPoint2d<T> rightmost;
    qdTPoint2d<T> leftmost;
    T farthest = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
    {
        const qdTPoint2d<T> way = points[i] - points.front();
        const T length = Length(way);
        const bool isAhead = length >= farthest && Dot(rightmost + leftmost, way) >= 0;
        if (i > 1 && !(isAhead && Cross(rightmost, way) >= 0 && Cross(way, leftmost) >= 0))
            return i - 1;
        farthest = length;
        if (length <= tolerance)
            continue;
        const T sine = tolerance / length;
        const qdTPoint2d<T> along = way * (std::sqrt(1 - sine * sine) / length);
        const qdTPoint2d<T> aside = qdTPoint2d<T>{-way.y, way.x} * (sine / length);
        if (Cross(rightmost, along - aside) >= 0)
            rightmost = along - aside;
        if (Cross(along + aside, leftmost) >= 0)
            leftmost = along + aside;
    }
    return points.size() - 1;
}

template <class T>
std::vector<qdTPoint2d<T>> Simplify(const std::vector<qdTPoint2d<T>>& points, T tolerance)
{
    std::vector<qdTPoint2d<T>> kept{points.front()};
    for (std::size_t i = 0; i + 1 < points.size();)
    {
        i += FindEndOfRun<T>(std::span(points).subspan(i), tolerance);
        kept.push_back(points[i]);
    }
    return kept;
}

/// Whether the closed polyline stays near enough without the point where it starts. What was left out beside this point
/// counts, too.
template <class T>
bool IsStartNeedless(
    const std::vector<qdTPoint2d<T>>& points, const std::vector<qdTPoint2d<T>>& simplified, T tolerance)
{
    const qdTPoint2d<T>& before = simplified.end()[-2];
    const qdTPoint2d<T>& after = simplified[1];
    const auto isNear = [&](const qdTPoint2d<T>& point) { return IsNearChord(point, before, after, tolerance); };
    return std::all_of(points.begin(), std::find(points.begin(), points.end(), after), isNear) &&
           std::all_of(points.rbegin(), std::find(points.rbegin(), points.rend(), before), isNear);
}

bool IsFlat(const qd2dGeometry<double>& element, double tolerance)
{
    const auto* arc = dynamic_cast<const qd2dArc<double>*>(&element);
    return !arc || IsNearChord(arc->GetMiddlePoint(), arc->GetStartPoint(), arc->GetEndPoint(), tolerance);
}

Contour SimplifyStraightRuns(const Elements& elements, double tolerance)
{
    Contour simplified;
    qd2dPolyLine<double> run;
    const auto endRun = [&]
    {
        Eliminate(run, tolerance);
        simplified.AddGeometries(CreateContourFromPoints(run));
        run = {};
    };
    for (const Contour::Element& element : elements)
    {
        if (!IsFlat(*element, tolerance))
        {
            endRun();
            simplified.AddGeometry(element);
            continue;
        }
        if (run.GetPoints().empty())
            run.GetPoints().push_back(element->GetStartPoint());
        run.GetPoints().push_back(element->GetEndPoint());
    }
    endRun();
    return simplified;
}
} // namespace

template <class T>
void Eliminate(qd2dPolyLine<T>& polyLine, std::type_identity_t<T> tolerance)
{
    constexpr std::size_t kTriangle = 4;
    if (polyLine.GetPoints().size() < 3)
        return;
    auto points = Simplify<T>(polyLine.GetPoints(), tolerance);
    if (polyLine.IsClosed())
    {
        if (points.size() > kTriangle && IsStartNeedless<T>(polyLine.GetPoints(), points, tolerance))
        {
            points.erase(points.begin());
            points.back() = points.front();
        }
        if (points.size() < kTriangle)
            return; // it would enclose nothing any more
    }
    polyLine.GetPoints() = std::move(points);
}

void Eliminate(Contour& contour, double tolerance)
{
    if (contour.IsEmpty())
        return;
    misc::Require(
        contour.IsValid(0), "cadcam::qdParallelSegmentsEliminator::Eliminate: Can't eliminate non continuous contour.");
    if (IsZeroLength(contour))
        return;

    const Contour source =
        qd2dContourGapCloser::CloseGaps(qd2dContourFlattener<double>::Flatten(contour), kNoLength<double>, true);
    Elements elements(source.GetElements().begin(), source.GetElements().end());
    qd2dArcMerger::MergeArcs(elements, tolerance);
    contour = SimplifyStraightRuns(elements, tolerance);
}

template void Eliminate(qd2dPolyLine<float>&, float);
template void Eliminate(qd2dPolyLine<double>&, double);
} // namespace cadcam::qdParallelSegmentsEliminator
