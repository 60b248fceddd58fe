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
#include <set>
#include <vector>

namespace Verifier
{
namespace
{
using Checker = cadcam::qd2dSelfIntersectionChecker;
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

/// Brings what is farther from 0 than the reach to within twice of it, in the same order.
float BringNear(double place, double reach)
{
    const double beyond = std::max(std::abs(place) - reach, 0.0);
    const double distance = std::min(std::abs(place), reach) + reach * beyond / (reach + beyond);
    return static_cast<float>(std::copysign(distance, place));
}

/// Hosts write places far away when they mean "everywhere", and tolerances would grow with them. So these come nearer.
/// An outline with arcs out there stays as it is.
Contour BringNear(const Contour& outline, double reach)
{
    using Scale = cadcam::qdScaleCalculator<float>;
    using Line = cadcam::qd2dLine<float>;
    using Point = cadcam::qdTPoint2d<double>;
    if (Scale::GetScale(outline) <= reach)
        return outline;
    const auto bringNear = [reach](const Point& point) {
        return Line::Point{BringNear(point.x, reach), BringNear(point.y, reach)};
    };
    Contour result;
    for (const Contour::Element& element : outline.GetElements())
    {
        if (!dynamic_cast<const Line*>(&*element))
        {
            if (Scale::GetScale(*element) > reach)
                return outline;
            result.AddGeometry(element);
            continue;
        }
        const Point from(element->GetStartPoint());
        const Point to(element->GetEndPoint());
        std::set<double> corners{1}; // as shares of the line: it bends where it passes the reach
        for (const int axis : {0, 1})
            for (const double border : {-reach, reach})
                if ((from[axis] < border) != (to[axis] < border))
                    corners.insert((border - from[axis]) / (to[axis] - from[axis]));
        Line::Point last = bringNear(from);
        for (const double share : corners)
        {
            const Line::Point next = bringNear(from * (1 - share) + to * share);
            result.AddGeometry(misc::MakeAutoPointer<Line>(last, next));
            last = next;
        }
    }
    return result;
}

Contour CloseGaps(const Contour& profile)
{
    return cadcam::qd2dContourGapCloser::CloseGaps(profile, GetTolerance(profile), true);
}

Contour CloseOutline(const Contour& profile, double reach)
{
    const Contour near = BringNear(profile, reach);
    const float tolerance = GetTolerance(near);
    if (!near.IsValid(tolerance))
        throw qdVerifierException(qdVerifierException::Gap);
    const Contour outline = CloseGaps(near);
    if (outline.IsEmpty())
        throw qdVerifierException(qdVerifierException::Gap);
    // Lines that came nearer may meet others out there, which does no harm.
    if (Checker::HasSelfIntersections(outline) && Checker::HasSelfIntersections(CloseGaps(profile)))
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

void AddProfile(const Contour& profile, double reach, SI::qdvRevolvedRegion& region)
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
            AddProfile(*contour, reach, region);
        return;
    }
    if (!contours.empty())
        throw qdVerifierException(qdVerifierException::MixedElements);
    region.Add(CloseOutline(profile, reach));
}
} // namespace

SI::qdvRevolvedRegion CreateRevolvedRegion(const Contour& profile, double reach)
{
    SI::qdvRevolvedRegion region;
    AddProfile(profile, reach, region);
    return region;
}
} // namespace Verifier
