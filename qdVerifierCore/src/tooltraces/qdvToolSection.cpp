/*
 * Turns the description of a tool part into a plane outline. The stored data decide the way: a
 * revolved profile is joined with its mirror image to a round section, an extruded solid gives its
 * own outlines, and an element with neither gets a section without a shape. Both ways replace arcs
 * by lines first and end in `SetRegion`, which applies the offset and then judges how convex the
 * result is.
 */
#include "qdVerifierCore/src/tooltraces/qdvToolSection.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"

#include <algorithm>
#include <tuple>

namespace Verifier
{
namespace
{
cadcam::qd2dPolygon Polygonize(const cadcam::qd2dContour<double>& contour, double tolerance)
{
    return cadcam::qd2dGeometryPolygonizer<double>::Polygonize(contour, tolerance).GetPoints();
}

/// The profile together with its mirror image on the other side of the axis. Open profiles are closed at both ends.
std::vector<cadcam::qd2dPolygon> MirrorProfile(const cadcam::qd2dPolygon& profile)
{
    // Mirroring turns the sense of rotation around, and the reversed order restores it. It also
    // lets the image go on where an open profile ends: (0, 0), (5, 0), (5, 10) is followed by (-5,
    // 10), (-5, 0), (0, 0).
    cadcam::qd2dPolygon mirrored(profile.rbegin(), profile.rend());
    for (auto& point : mirrored)
        point.x = -point.x;
    // A closed profile and its image are two separate outlines. An empty profile takes the other
    // way and gives one empty outline.
    if (!profile.empty() && profile.front() == profile.back())
        return {profile, mirrored};
    mirrored.insert(mirrored.begin(), profile.begin(), profile.end());
    return {mirrored};
}

void SetRegion(
    qdvToolSection& section, const std::vector<cadcam::qd2dPolygon>& outlines, double offset, double tolerance)
{
    section.region = cadcam::MakeRegion(outlines);
    if (offset != 0)
        section.region = cadcam::Grow(section.region, offset, tolerance);
    // Asked after growing, since the offset can change the shape. Several convex outlines pass as
    // well, and so does an empty region.
    section.isConvex = std::ranges::all_of(section.region, [](const cadcam::qd2dPolygon& polygon)
        { return !cadcam::IsHole(polygon) && cadcam::IsConvex(cadcam::qd2dPolyLine<double>(polygon)); });
}

qdvToolSection CreateFlatSection(
    const cadcam::qdExtrudedSolidDefinition<double>& solid, double offset, double tolerance)
{
    const auto& extrusion = solid.GetExtrusionVector();
    if (extrusion.x != 0 || extrusion.y != 0)
        return {};
    qdvToolSection section;
    section.shape = qdvToolSection::Shape::Flat;
    section.right = solid.ToTool({1, 0, 0});
    section.up = solid.ToTool({0, 1, 0});
    section.normal = solid.ToTool({0, 0, 1});
    const double plane = solid.GetContour().offset;
    // The extrusion may go down: a plane at 2 and an extrusion of -5 give -3 and 2. The offset
    // isn't added here.
    std::tie(section.lowest, section.highest) = std::minmax({plane, plane + extrusion.z});

    std::vector<cadcam::qd2dPolygon> outlines;
    for (const auto& contour : solid.GetContour().outlines)
        outlines.push_back(Polygonize(contour, tolerance));
    SetRegion(section, outlines, offset, tolerance);
    return section;
}

qdvToolSection CreateRoundSection(const qdvRevolvedToolElementProfileData& profile, double offset, double tolerance)
{
    qdvToolSection section;
    section.shape = qdvToolSection::Shape::Round;
    section.right = {1, 0, 0};
    section.up = {0, 0, 1};
    const cadcam::qd2dPolygon corners = Polygonize(profile, tolerance);
    // Corners that never go down leave no hollow: heights of 0, 0, 10 pass, while 0, 0, 10, 10, 2
    // turn back into the part.
    section.isFilled = std::ranges::is_sorted(corners, {}, &qdvToolSection::Point::y);
    SetRegion(section, MirrorProfile(corners), offset, tolerance);
    return section;
}
} // namespace

qdvToolSection CreateToolSection(
    const qdvToolElement& element, const qdvAdditionalToolData& toolData, double offset, double tolerance)
{
    const qdvToolElementId id = element.GetId();
    if (toolData.HasToolElementProfileData(id))
        return CreateRoundSection(toolData.GetToolElementProfileData(id), offset, tolerance);
    if (!toolData.HasExtrudedToolElementData(id))
        return {};
    qdvToolSection section = CreateFlatSection(toolData.GetExtrudedToolElementData(id), offset, tolerance);
    section.origin = element.GetSolidTransform().position;
    return section;
}
} // namespace Verifier
