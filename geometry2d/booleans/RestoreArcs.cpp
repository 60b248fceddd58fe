#include "geometry2d/booleans/RestoreArcs.h"

#include "geometry2d/measure/qdGeometryEvaluator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "geometry2d/qd2dVectorAngles.h"
#include "geometry2d/qdGeometryCopy.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using Arc = qd2dArc<double>;

std::vector<Arc> CollectArcs(const std::vector<Contour>& contours)
{
    std::vector<Arc> arcs;
    for (const Contour& contour : contours)
        for (const auto& element : contour.GetElements())
            if (const auto* arc = dynamic_cast<const Arc*>(element.Get()); arc && arc->GetLength() > 0)
                arcs.push_back(*arc);
    return arcs;
}

bool IsOnArc(const Arc& arc, const Point& point)
{
    constexpr double kTolerance = 1e-12;
    return qdGeometryEvaluator::IsPointOnGeometry(arc, point, kTolerance);
}

/// The radians from start to end about the arc's centre, the short way; 0 unless the line is a chord of the arc that
/// lies within the tolerance of it. A real edge may join two points of an arc, too.
double GetChordAngle(const Arc& arc, const Point& start, const Point& end, double tolerance)
{
    const Point center = arc.GetCenter();
    const double angle = GetSignedAngle(start - center, end - center);
    const double height = arc.GetRadius() * (1 - std::cos(angle / 2));
    const Point toMiddle = (start + end) / 2 - center;
    const double distance = Length(toMiddle);
    if (height > tolerance * 1.001 || distance == 0 || !IsOnArc(arc, start) || !IsOnArc(arc, end) ||
        !IsOnArc(arc, center + toMiddle * (arc.GetRadius() / distance)))
        return 0;
    return angle;
}

/// Chords of one arc that follow each other in one direction.
struct Run
{
    const Arc* arc = nullptr;
    Point start;
    Point end;
    double angle = 0;

    Contour::Element MakeArc() const
    {
        if (std::abs(angle) > std::numbers::pi && IsSamePoint(start, end))
            return misc::MakeAutoPointer<Arc>(arc->GetCenter(), arc->GetRadius(),
                GetPolarAngleDeg(start - arc->GetCenter()), std::copysign(360., angle), start, end);
        return misc::MakeAutoPointer<Arc>(arc->GetCenter(), start, end, angle < 0);
    }
};

Contour RestoreArcsInContour(const Contour& contour, const std::vector<Arc>& arcs, double tolerance)
{
    Contour restored;
    Run run;
    const auto endRun = [&]
    {
        if (run.arc)
            restored.AddGeometry(run.MakeArc());
        run = {};
    };

    for (const auto& element : contour.GetElements())
    {
        const Point start = element->GetStartPoint();
        const Point end = element->GetEndPoint();
        const auto getAngle = [&](const Arc& arc) { return GetChordAngle(arc, start, end, tolerance); };
        const double angle = run.arc ? getAngle(*run.arc) : 0;
        if (angle * run.angle > 0)
        {
            run.end = end;
            run.angle += angle;
            continue;
        }

        endRun();
        const auto arc = std::ranges::find_if(arcs, [&](const Arc& candidate) { return getAngle(candidate) != 0; });
        if (arc != arcs.end())
            run = {&*arc, start, end, getAngle(*arc)};
        else
            restored.AddGeometry(qdGeometryCopy::Copy(*element));
    }
    endRun();
    return restored;
}
} // namespace

std::vector<Contour> RestoreArcs(
    const std::vector<Contour>& contours, const std::vector<Contour>& sources, double tolerance)
{
    const std::vector<Arc> arcs = CollectArcs(sources);
    std::vector<Contour> restored;
    for (const Contour& contour : contours)
        restored.push_back(RestoreArcsInContour(contour, arcs, tolerance));
    return restored;
}
} // namespace cadcam
