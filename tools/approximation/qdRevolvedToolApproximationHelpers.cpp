#include "tools/approximation/qdRevolvedToolApproximationHelpers.h"

#include "foundation/qdcadcamException.h"
#include "geometry2d/regions/qd2dRegion.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "tools/profiles/qdRevolvedProfileNormalization.h"
#include "tools/revolved/qdGenericRevolvedTool.h"

#include <cmath>
#include <ranges>

namespace cadcam::qdRevolvedToolApproximationHelpers
{
namespace
{
using Contour = qd2dContour<double>;

constexpr double kProfileTolerance = 1e-5;

/// The profile as a closed polygon. One that starts and ends on the axis is joined to its mirror image, so that an
/// offset leaves its ends there.
qd2dPolyLine<double> GetSilhouette(const Contour& profile, double chordTolerance)
{
    const Contour normed = qdRevolvedProfileNormalization::ToNormedProfile(profile, kProfileTolerance);
    auto silhouette = qd2dGeometryPolygonizer<double>::Polygonize(normed, chordTolerance);
    if (silhouette.IsClosed())
        return silhouette;
    const auto half = silhouette.GetPoints();
    for (const auto& point : half | std::views::reverse)
        silhouette.AddPoint({-point.x, point.y});
    silhouette.Close();
    return silhouette;
}
} // namespace

double GetBottom(const qdRevolvedTool& tool)
{
    const auto* genericTool = dynamic_cast<const qdGenericRevolvedTool*>(&tool);
    return genericTool ? genericTool->GetBottom() : 0;
}

Contour ApproximateContour(const Contour& profile, double chordTolerance, double offset)
{
    constexpr double kEpsilon = 1e-12;
    if (profile.IsEmpty() || std::abs(offset) <= kEpsilon)
        return profile;

    const qd2dRegion silhouette = MakeRegion({GetSilhouette(profile, chordTolerance).GetPoints()});
    const qd2dRegion shapes = Grow(silhouette, -offset, chordTolerance);
    if (shapes.empty())
        misc::ThrowException("profile tolerance larger than toolRadius");
    constexpr std::uint32_t kNoSingleContour = 2179;
    if (shapes.size() != 1)
        throw qdcadcamException(kNoSingleContour);

    // The normed form ends at the axis, so the mirrored half goes again.
    qd2dPolyLine<double> outline(shapes.front());
    outline.Close();
    return qdRevolvedProfileNormalization::ToNormedProfile(CreateContourFromPoints(outline), kProfileTolerance);
}
} // namespace cadcam::qdRevolvedToolApproximationHelpers
