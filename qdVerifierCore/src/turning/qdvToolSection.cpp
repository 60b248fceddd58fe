/*
 * Turns the description of a tool element into a plane section: outlines as a region, and the
 * directions of the plane in the frame of the tool. Revolved elements have their profile mirrored
 * about the axis, extruded ones have their contours taken over. Both then pass through the same
 * step, which applies the offset and tests for convexity. Round parts without a hole are also
 * divided into convex solids, given by corners and edges. An element that fits neither kind yields
 * a section with the shape None.
 */
#include "qdVerifierCore/src/turning/qdvToolSection.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "qdVerifierCore/SolidIntersection/src/swept/ConvexSolidsOfProfile.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <tuple>

namespace Verifier
{
namespace
{
cadcam::qd2dPolygon Polygonize(const cadcam::qd2dContour<double>& contour, double tolerance)
{
    return cadcam::qd2dGeometryPolygonizer<double>::Polygonize(contour, tolerance).GetPoints();
}

/// The profile and its mirror image on the other side of the axis. A profile that is open is closed at both ends.
std::vector<cadcam::qd2dPolygon> MirrorProfile(const cadcam::qd2dPolygon& profile)
{
    // Mirroring alone would reverse the sense of rotation; taking the points backwards restores
    // it, so both outlines run the same way.
    cadcam::qd2dPolygon mirrored(profile.rbegin(), profile.rend());
    for (auto& point : mirrored)
        point.x = -point.x;
    if (!profile.empty() && profile.front() == profile.back())
        return {profile, mirrored};
    // An open profile goes out on one side and back on the other: (0,0), (5,0), (5,9), (0,9) is
    // followed by (0,9), (-5,9), (-5,0), (0,0).
    mirrored.insert(mirrored.begin(), profile.begin(), profile.end());
    return {mirrored};
}

void SetRegion(
    qdvToolSection& section, const std::vector<cadcam::qd2dPolygon>& outlines, double offset, double tolerance)
{
    section.region = cadcam::MakeRegion(outlines);
    if (offset != 0)
        section.region = cadcam::Grow(section.region, offset, tolerance);
    // Judged after the offset, since growing or shrinking can change the outlines. A region
    // without outlines counts as convex.
    section.isConvex = std::ranges::all_of(section.region, [](const cadcam::qd2dPolygon& polygon)
        { return !cadcam::IsHole(polygon) && cadcam::IsConvex(cadcam::qd2dPolyLine<double>(polygon)); });
}

/// Rings of corners, one for each disc. They lie on all four sides of the tool, too, so that it leaves no film where it
/// only just comes to the end of a bar.
qdvToolSection::Solid MakeCorners(const SI::qdvConvexSolid& solid, double tolerance)
{
    constexpr std::uint32_t kFewestSides = 8;
    const double stepAngle = cadcam::GetArcStepAngle(tolerance, std::max(solid.GetLargestRadius(), tolerance));
    // Rounding up per quarter turn makes the count a multiple of 4, which puts corners at 0, 90,
    // 180 and 270 degrees. A step of 0.3 gives ceil(5.24) = 6, so 24 sides.
    const auto sides = 4 * static_cast<std::uint32_t>(std::ceil(std::numbers::pi / 2 / stepAngle));
    const std::uint32_t sideCount = std::max(sides, kFewestSides);
    qdvToolSection::Solid result;
    std::uint32_t lastCount = 0;
    for (const auto& [radius, height] : solid.GetDiscs())
    {
        const auto first = static_cast<std::uint32_t>(result.corners.size());
        // A disc of radius 0 is the tip of a cone and needs one corner only.
        const std::uint32_t count = radius > 0 ? sideCount : 1;
        for (std::uint32_t i = 0; i < count; ++i)
        {
            const double angle = 2 * std::numbers::pi * i / sideCount;
            result.corners.push_back({radius * std::cos(angle), radius * std::sin(angle), height + solid.GetMiddle()});
            result.edges.emplace_back(first + i, first + (i + 1) % count);
        }
        // Joins this ring to the previous one, whose corners end just before `first`. The
        // remainders let a single corner meet a whole ring: after a tip, a ring of 8 gets the
        // edges 0-1 to 0-8.
        if (first > 0)
            for (std::uint32_t i = 0; i < std::max(count, lastCount); ++i)
                result.edges.emplace_back(first - lastCount + i % lastCount, first + i % count);
        lastCount = count;
    }
    return result;
}

qdvToolSection CreateFlatSection(
    const cadcam::qdExtrudedSolidDefinition<double>& solid, double offset, double tolerance)
{
    const auto& extrusion = solid.GetExtrusionVector();
    // Only an extrusion straight along the normal of the contour keeps the same outline at every
    // height; a slanted one gets the shape None.
    if (extrusion.x != 0 || extrusion.y != 0)
        return {};
    qdvToolSection section;
    section.shape = qdvToolSection::Shape::Flat;
    section.right = solid.ToTool({1, 0, 0});
    section.up = solid.ToTool({0, 1, 0});
    section.normal = solid.ToTool({0, 0, 1});
    const double plane = solid.GetContour().offset;
    // The extrusion may point either way: from plane 2 with z = -5, the part lies between -3 and
    // 2. The offset isn't included here.
    std::tie(section.lowest, section.highest) = std::minmax({plane, plane + extrusion.z});
    section.offset = offset;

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
    SetRegion(section, MirrorProfile(Polygonize(profile, tolerance)), offset, tolerance);
    // The region is complete by now, but `solids` stays empty for a part with a hole.
    if (profile.HasHole())
        return section;
    cadcam::qd2dContour<double> outlines;
    for (const cadcam::qd2dPolygon& polygon : section.region)
    {
        const auto outline = misc::MakeAutoPointer<cadcam::qd2dPolyLine<double>>(polygon);
        outline->Close();
        outlines.AddGeometry(outline);
    }
    // These solids come from the region after the offset, so they are already grown or shrunk.
    for (const SI::qdvConvexSolid& solid : SI::DivideProfile(outlines, tolerance, 0))
        section.solids.push_back(MakeCorners(solid, tolerance));
    return section;
}
} // namespace

qdvToolSection CreateToolSection(
    const qdvToolElement& element, const qdvAdditionalToolData& toolData, double offset, double tolerance)
{
    const qdvToolElementId id = element.GetId();
    // Profile data takes precedence if an element has both kinds.
    if (toolData.HasToolElementProfileData(id))
        return CreateRoundSection(toolData.GetToolElementProfileData(id), offset, tolerance);
    if (!toolData.HasExtrudedToolElementData(id))
        return {};
    qdvToolSection section = CreateFlatSection(toolData.GetExtrudedToolElementData(id), offset, tolerance);
    // Only this branch takes the element's position; a round section keeps its default origin.
    section.origin = element.GetSolidTransform().position;
    return section;
}
} // namespace Verifier
