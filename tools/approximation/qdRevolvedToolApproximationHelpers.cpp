/*
 * Offsets a part's profile by treating it as an area. The profile is closed into a polygon,
 * mirrored if it reaches the axis, grown or shrunk, cut off at the axis and turned back into a
 * normed contour. Arcs become lines on the way.
 */
#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"

#include "geometry2d/regions/qd2dRegion.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"
#include "tools/revolved/qdGenericRevolvedTool.h"

#include <algorithm>
#include <cmath>

namespace cadcam::qdRevolvedToolApproximationHelpers
{
namespace
{
using Contour = qd2dContour<double>;

using qdRevolvedProfileNormalization::kProfileTolerance;

/// What the profile encloses, with its mirror image when it reaches the axis: an offset must not move it away from
/// there.
qd2dRegion GetSilhouette(const Contour& profile, double chordTolerance)
{
    const Contour normed = qdRevolvedProfileNormalization::ToNormedProfile(profile, kProfileTolerance);
    const qd2dPolygon half = qd2dGeometryPolygonizer<double>::Polygonize(normed, chordTolerance).GetPoints();
    // Shrunk by 1, a solid cylinder of radius 5 would run from x = 1 to 4 without its mirror
    // image; with it, the right half runs from 0 to 4. A ring from 2 to 5 correctly becomes 3 to 4
    // on its own.
    if (std::ranges::none_of(half, [](const auto& point) { return point.x <= kProfileTolerance; }))
        return MakeRegion({half});
    qd2dPolygon mirrored = half;
    for (auto& point : mirrored)
        point.x = -point.x;
    return MakeRegion({half, mirrored});
}

/// Without what lies left of the axis.
qd2dRegion GetRightHalf(const qd2dRegion& region)
{
    // Twice the largest coordinate makes the subtracted rectangle cover all that lies left of the
    // axis, and starting at 1 keeps its area above zero.
    double reach = 1;
    for (const qd2dPolygon& polygon : region)
        for (const auto& point : polygon)
            reach = std::max({reach, 2 * std::abs(point.x), 2 * std::abs(point.y)});
    return Combine(
        region, {{{-reach, -reach}, {0, -reach}, {0, reach}, {-reach, reach}}}, BooleanOperationType::Difference);
}
} // namespace

double GetBottom(const qdRevolvedTool& tool)
{
    const auto* genericTool = dynamic_cast<const qdGenericRevolvedTool*>(&tool);
    return genericTool ? genericTool->GetBottom() : 0;
}

Contour ApproximateContour(const Contour& profile, double chordTolerance, double offset)
{
    // Without an offset the profile comes back as it is, with its arcs and not normed.
    if (profile.IsEmpty() || std::abs(offset) <= kRounding)
        return profile;

    // Grow gets the negated offset because a positive one has to shrink the part.
    const qd2dRegion shapes = GetRightHalf(Grow(GetSilhouette(profile, chordTolerance), -offset, chordTolerance));
    if (shapes.empty())
        misc::ThrowException("profile tolerance larger than toolRadius");

    Contour result;
    for (const qd2dPolygon& shape : shapes) // several when parts between them are left out
    {
        qd2dPolyLine<double> outline(shape);
        outline.Close();
        result.AddGeometries(CreateContourFromPoints(outline));
    }
    // Shrinking can cut a part in two, as when a neck of radius 1 vanishes at offset 1.5. Pieces
    // that Normalize can't join, or a hole, end in this error, to which JoinShaftParts adds the
    // part's place.
    if (std::ranges::any_of(shapes, IsHole) || !qdRevolvedProfileNormalization::Normalize(result, kProfileTolerance))
        throw qdcadcamException(Error::ContoursNotConnected);
    return result;
}
} // namespace cadcam::qdRevolvedToolApproximationHelpers
