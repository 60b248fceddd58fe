#include "qdVerifierCore/src/turning/qdvToolSection.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "geometry2d/split/qd2dConvexDecomposition.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <tuple>

namespace Verifier
{
namespace
{
using Polygon = qdvToolSection::Polygon;

Polygon Polygonize(const cadcam::qd2dContour<double>& contour, double tolerance)
{
    Polygon polygon = cadcam::qd2dGeometryPolygonizer<double>::Polygonize(contour, tolerance).GetPoints();
    if (polygon.size() > 1 && polygon.front() == polygon.back())
        polygon.pop_back();
    return polygon;
}

/// The profile and its mirror image on the other side of the axis. A profile that is open is closed at both ends.
Polygon MirrorProfile(const Polygon& profile)
{
    Polygon polygon = profile;
    for (auto point = profile.rbegin(); point != profile.rend(); ++point)
        if (point->x != 0)
            polygon.push_back({-point->x, point->y});
    return polygon;
}

std::vector<Polygon> Grow(const std::vector<Polygon>& polygons, double offset, double tolerance)
{
    double largest = std::abs(offset);
    for (const Polygon& polygon : polygons)
        for (const auto& point : polygon)
            largest = std::max({largest, std::abs(point.x), std::abs(point.y)});
    cadcam::qd2dPolygonSet set(2 * largest);
    for (const Polygon& polygon : polygons)
        set.Add(polygon);
    set.Grow(offset, tolerance);
    return set.GetPolygons();
}

qdvToolSection::Outline MakeOutline(Polygon polygon)
{
    cadcam::qd2dPolyLine<double> closed(std::move(polygon));
    closed.Close();
    if (closed.GetSignedArea() < 0)
        closed.Reverse();
    const bool isConvex = cadcam::IsConvex(closed);
    closed.GetPoints().pop_back();
    return {std::move(closed.GetPoints()), isConvex};
}

void SetOutlines(qdvToolSection& section, std::vector<Polygon> polygons, double offset, double tolerance)
{
    if (offset != 0)
        polygons = Grow(polygons, offset, tolerance);
    for (Polygon& polygon : polygons)
        if (polygon.size() > 2)
            section.outlines.push_back(MakeOutline(std::move(polygon)));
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
    std::tie(section.lowest, section.highest) = std::minmax({plane, plane + extrusion.z});
    section.offset = offset;

    std::vector<Polygon> polygons;
    for (const auto& contour : solid.GetContour().outlines)
        polygons.push_back(Polygonize(contour, tolerance));
    SetOutlines(section, std::move(polygons), offset, tolerance);
    return section;
}

qdvToolSection CreateRoundSection(const qdvRevolvedToolElementProfileData& profile, double offset, double tolerance)
{
    qdvToolSection section;
    section.shape = qdvToolSection::Shape::Round;
    section.right = {1, 0, 0};
    section.up = {0, 0, 1};
    SetOutlines(section, {MirrorProfile(Polygonize(profile, tolerance))}, offset, tolerance);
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
    qdvToolSection section = CreateFlatSection(*toolData.GetExtrudedToolElementData(id).solid, offset, tolerance);
    section.origin = element.GetSolidTransform().position;
    return section;
}
} // namespace Verifier
