#include "tools/profiles/qdRevolvedProfileValidation.h"

#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include "geometry2d/shaping/qd2dContourFlattener.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/shaping/qdArcCreation.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/profiles/qdProfileElements.h"
#include "tools/profiles/qdRevolvedProfileCleaning.h"

#include <algorithm>
#include <cmath>

namespace cadcam::qdRevolvedProfileValidation
{
namespace
{
using Point = qdTPoint2d<double>;
using Contour = qd2dContour<double>;
using PolyLine = qd2dPolyLine<double>;

constexpr double kGapTolerance = 1e-5;
constexpr double kPolygonTolerance = 0.01f;
constexpr double kEpsilon = 1e-12;

Contour Flatten(const Contour& profile)
{
    return qd2dContourFlattener<double>::Flatten(profile);
}

PolyLine CloseAlong(const PolyLine& polyLine, double x)
{
    if (polyLine.GetPoints().empty() || polyLine.IsClosed())
        return polyLine;

    PolyLine closed = polyLine;
    for (const Point& end : {polyLine.GetEndPoint(), polyLine.GetStartPoint()})
        if (std::abs(end.x - x) > kGapTolerance)
            closed.AddPoint({x, end.y});
    closed.Close();
    return closed;
}

/// Whether a closed profile begins with the lowest of its elements nearest to the axis.
bool StartsLowerLeft(const Contour& profile, double tolerance)
{
    const auto& elements = profile.GetElements();
    return qdRevolvedProfileNormalization::FindStartElement(profile, tolerance) == elements.begin();
}
} // namespace

bool IsNormalized(const Contour& profile, double tolerance)
{
    return profile.IsEmpty() || (!IsSelfIntersecting(profile) && !ContainsNestedGeometry(profile) &&
                                    !HasNegativeX(profile, tolerance) && IsNotDegenerated(profile, tolerance) &&
                                    !HasConsecutiveParallelLines(profile, tolerance) && IsCounterClockwise(profile) &&
                                    HasProperStart(profile, tolerance) && !HasDegeneratedSegments(profile, tolerance));
}

bool IsSelfIntersecting(const Contour& profile)
{
    using namespace qdRevolvedProfileNormalization;
    if (!EnclosesArea(profile))
        return false;
    Contour cleaned = ContainsNestedGeometry(profile) ? Flatten(profile) : profile;
    CloseGapsInPlace(cleaned, kGapTolerance);
    CleanProfile(cleaned, kGapTolerance, qdSpikes::RemoveAll);
    return qd2dSelfIntersectionChecker::HasSelfIntersections(
        qd2dGeometryPolygonizer<double>::Polygonize(cleaned, kPolygonTolerance));
}

bool IsNotDegenerated(const qd2dGeometry<double>& geometry, double tolerance)
{
    if (!geometry.IsValid(0))
        return false;
    const Point gap = geometry.GetEndPoint() - geometry.GetStartPoint();
    return gap == Point{} || Dot(gap, gap) > tolerance * tolerance;
}

bool IsDegenerated(const qd2dGeometry<double>& geometry, double tolerance)
{
    return !IsNotDegenerated(geometry, tolerance);
}

bool HasNegativeX(const qd2dGeometry<double>& geometry, double tolerance)
{
    return geometry.GetBoundingBox().GetMinX() < -tolerance;
}

bool HasLineOnAxis(const Contour& profile, double tolerance)
{
    if (profile.IsEmpty() || std::abs(profile.GetBoundingBox().GetMinX()) > tolerance)
        return false;
    const Contour flat = Flatten(profile);
    return std::ranges::any_of(
        flat.GetElements(), [tolerance](const auto& element) { return IsLineOnAxis(*element, tolerance); });
}

bool AreParallelLines(const qd2dGeometry<double>& a, const qd2dGeometry<double>& b, double tolerance)
{
    const auto getDirection = [](const qd2dGeometry<double>& line)
    { return line.GetEndPoint() - line.GetStartPoint(); };
    return IsLine(a) && IsLine(b) && std::abs(Cross(getDirection(a), getDirection(b))) <= tolerance;
}

bool HasConsecutiveParallelLines(const Contour& profile, double tolerance)
{
    const Contour flat = Flatten(profile);
    const auto areParallel = [tolerance](const auto& a, const auto& b) { return AreParallelLines(*a, *b, tolerance); };
    return std::ranges::adjacent_find(flat.GetElements(), areParallel) != flat.GetElements().end();
}

bool IsDescendingInPositiveX(const Contour& profile)
{
    const auto descends = [](const Contour::Element& element)
    {
        const Point start = element->GetStartPoint();
        const Point end = element->GetEndPoint();
        return start.x >= 0 && end.x >= 0 && end.y <= start.y + kEpsilon;
    };
    return std::ranges::all_of(profile.GetElements(), descends);
}

bool HasProperStart(const Contour& profile, double tolerance)
{
    if (profile.IsEmpty())
        return false;
    if (profile.IsClosed())
        return !HasLineOnAxis(profile, tolerance) && StartsLowerLeft(profile, tolerance);

    const Point start = profile.GetStartPoint();
    const Point end = profile.GetEndPoint();
    return std::abs(start.x) <= tolerance && std::abs(end.x) <= tolerance && end.y > start.y + tolerance;
}

bool IsClockwise(const Contour& profile)
{
    return !profile.IsEmpty() && IsClockwisePolyline(ToPolyline(profile));
}

bool IsCounterClockwise(const Contour& profile)
{
    if (profile.IsEmpty())
        return false;
    const PolyLine polyLine = ToPolyline(profile);
    const std::size_t count = polyLine.GetPoints().size();
    return count == 1 || (count > 1 && !IsClockwisePolyline(polyLine));
}

bool IsClockwisePolyline(const PolyLine& polyLine)
{
    constexpr double kNoArea = 1e-6f;
    const auto& points = polyLine.GetPoints();
    if (points.size() > 2)
        return CloseLeftOfProfile(polyLine).GetSignedArea() < -kNoArea;
    if (points.empty())
        return false;

    const Point step = points.back() - points.front();
    return (step.x >= -kEpsilon && step.y <= kEpsilon) || (step.x <= kEpsilon && step.y >= -kEpsilon);
}

bool EnclosesArea(const Contour& profile)
{
    return !profile.IsEmpty() && GetFanArea(CloseAlongAxis(ToPolyline(profile))) > kEpsilon;
}

double GetFanArea(const PolyLine& polyLine)
{
    constexpr std::uint32_t kOpenHasNoArea = 2192;
    const auto& points = polyLine.GetPoints();
    if (points.size() < 2)
        return 0;
    if (!polyLine.IsClosed())
        throw qdcadcamException(kOpenHasNoArea);

    double doubledArea = 0;
    for (std::size_t i = 1; i < points.size(); ++i)
        doubledArea += std::abs(Cross(points[i - 1], points[i]));
    return doubledArea / 2;
}

PolyLine ToPolyline(const Contour& profile)
{
    if (!ContainsPoint(profile))
        return qd2dGeometryPolygonizer<double>::Polygonize(profile, kPolygonTolerance);
    return qd2dGeometryPolygonizer<double>::Polygonize(
        qd2dContourGapCloser::CloseGaps(profile, kGapTolerance, true), kPolygonTolerance);
}

PolyLine CloseAlongAxis(const PolyLine& polyLine)
{
    return CloseAlong(polyLine, 0);
}

PolyLine CloseLeftOfProfile(const PolyLine& polyLine)
{
    return CloseAlong(polyLine, std::min(polyLine.GetBoundingBox().GetMinX() - 1, -1.0));
}
} // namespace cadcam::qdRevolvedProfileValidation
