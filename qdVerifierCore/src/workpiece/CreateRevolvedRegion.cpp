#include "qdVerifierCore/src/workpiece/CreateRevolvedRegion.h"

#include "geometry2d/intersect/qd2dSelfIntersectionChecker.h"
#include "geometry2d/measure/qdScaleCalculator.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dPoint.h"
#include "geometry2d/qd2dPolyLine.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Verifier
{
namespace
{
using Contour = cadcam::qd2dContour<float>;

/// The distance up to which two points count as one. It covers decimals that people round to, and the rounding of
/// floats far from the origin, but keeps small steps of a large profile.
float GetTolerance(const Contour& profile)
{
    constexpr float kShare = 1e-5f; // as a share of the profile's size
    constexpr float kRounded = 0.01f;
    constexpr float kRoundedShare = 1e-6f;
    const float size = cadcam::qdScaleCalculator<float>::GetScale(profile);
    return std::min(kShare * size, std::max(kRounded, kRoundedShare * size));
}

Contour CloseOutline(const Contour& profile)
{
    const float tolerance = GetTolerance(profile);
    if (!profile.IsValid(tolerance))
        throw qdVerifierException(qdVerifierException::Gap);
    Contour outline = cadcam::qd2dContourGapCloser::CloseGaps(profile, tolerance, true);
    if (outline.IsEmpty())
        throw qdVerifierException(qdVerifierException::Gap);
    if (cadcam::qd2dSelfIntersectionChecker::HasSelfIntersections(outline))
        throw qdVerifierException(qdVerifierException::SelfIntersection);

    const auto start = outline.GetStartPoint();
    const auto end = outline.GetEndPoint();
    const bool isClosed = Length(end - start) <= tolerance;
    if (!isClosed && !(std::abs(start.y) <= tolerance && std::abs(end.y) <= tolerance))
        throw qdVerifierException(qdVerifierException::OpenOffAxis);
    if (!(outline.GetBoundingBox().GetMinimum().y >= -tolerance))
        throw qdVerifierException(qdVerifierException::BelowAxis);
    return outline;
}

void AddProfile(const Contour& profile, SI::qdvRevolvedRegion& region)
{
    using Geometry = cadcam::qd2dGeometry<float>;
    bool hasCurves = false;
    std::vector<const Contour*> contours;
    for (const Contour::Element& element : profile.GetElements())
        misc::Visit<Geometry>(
            *element, &Geometry::AcceptVisitor, [&](const cadcam::qd2dLine<float>&) { hasCurves = true; },
            [&](const cadcam::qd2dArc<float>&) { hasCurves = true; },
            [&](const Contour& contour) { contours.push_back(&contour); },
            [](const Geometry&) { throw qdVerifierException(qdVerifierException::InvalidElement); });
    if (!hasCurves)
    {
        for (const Contour* contour : contours)
            AddProfile(*contour, region);
        return;
    }
    if (!contours.empty())
        throw qdVerifierException(qdVerifierException::MixedElements);
    region.Add(CloseOutline(profile));
}
} // namespace

SI::qdvRevolvedRegion CreateRevolvedRegion(const Contour& profile)
{
    SI::qdvRevolvedRegion region;
    AddProfile(profile, region);
    return region;
}
} // namespace Verifier
