/*
 * Makes a mesh of an extruded solid, grown or shrunk on request. The outlines become polygons and
 * then one flat mesh, which serves for both end faces; the border of that mesh gives the walls.
 * Points are worked out in the solid's own coordinates and pass through ToTool last, when a
 * triangle is added.
 */
#include "tools/meshing/CreateExtrudedMesh.h"

#include "geometry2d/regions/qd2dRegion.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "meshes/CreatePlanarMesh.h"
#include "meshes/MeshBorder.h"
#include "meshes/qdTriangleAccumulator.h"
#include "qdverifiermath/Rounding.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"

#include <cmath>

namespace cadcam
{
namespace
{
using Point = qdTPoint3d<double>;
using Mesh = qdTMesh<double>;
using Solid = qdExtrudedSolidDefinition<double>;

std::vector<qd2dPolyLine<double>> GetOutlines(const Solid& solid, double tolerance, double growth)
{
    qd2dRegion outlines;
    for (const auto& contour : solid.GetContour().outlines)
        if (!contour.IsEmpty())
            outlines.push_back(qd2dGeometryPolygonizer<double>::Polygonize(contour, tolerance).GetPoints());
    outlines = MakeRegion(outlines);
    if (std::abs(growth) > kRounding)
        outlines = Grow(outlines, growth, tolerance);

    std::vector<qd2dPolyLine<double>> closed;
    for (qd2dPolygon& outline : outlines)
        closed.emplace_back(std::move(outline)).Close();
    return closed;
}
} // namespace

misc::qdAutoPointer<Mesh> CreateExtrudedMesh(const Solid& solid, double tolerance, double growth)
{
    const auto mesh = misc::MakeAutoPointer<Mesh>(solid.GetUnits());
    const Point& extrusion = solid.GetExtrusionVector();
    const double height = std::abs(extrusion.z);
    // Shrinking by 3 leaves nothing of a height of 5, and the mesh stays empty. The second test
    // keeps a flat solid with positive growth from dividing by zero below.
    if (height + 2 * growth <= kRounding || height <= kRounding)
        return mesh;

    // Both ends move along the extrusion until they are off by the growth in z: for height 10 and
    // growth 1 the solid runs from -0.1 to 1.1 times the vector.
    const Point start = extrusion * (-growth / height);
    const Point way = extrusion * (1 + 2 * growth / height);
    const auto end = WMAdapter::CreatePlanarMeshFromContours(GetOutlines(solid, tolerance, growth),
        solid.GetContour().offset, solid.GetUnits(), false, WMAdapter::qdMeshPlane::Z);

    // A negative triple product of the converted axes means that ToTool mirrors.
    const bool isMirrored = Dot(Cross(solid.ToTool({1, 0, 0}), solid.ToTool({0, 1, 0})), solid.ToTool({0, 0, 1})) < 0;
    // With an upward extrusion the start face is at the bottom and must look down, so its
    // triangles are turned over; mirroring turns them once more, and the two cancel out.
    const bool isInsideOut = (extrusion.z > 0) != isMirrored;
    qdTriangleAccumulator triangles(kMeshPrecision<double>);
    const auto add = [&](const Point& a, const Point& b, const Point& c)
    {
        triangles.AddTriangle(solid.ToTool(a + start), solid.ToTool((isInsideOut ? c : b) + start),
            solid.ToTool((isInsideOut ? b : c) + start));
    };
    for (std::size_t i = 0; i < end->GetTrianglesCount(); ++i)
    {
        const Point& a = end->GetTriangleVertex(i, 0);
        const Point& b = end->GetTriangleVertex(i, 1);
        const Point& c = end->GetTriangleVertex(i, 2);
        add(a, b, c);
        // The end face looks the other way from the start face, hence the swapped order.
        add(a + way, c + way, b + way);
    }
    // Each border side becomes a wall of two triangles. They use the flat mesh's own points, so
    // walls and end faces meet without gaps.
    for (const BorderSide& side : FindBorder(*end))
    {
        const Point& from = end->GetPoint(side.from);
        const Point& to = end->GetPoint(side.to);
        add(to, from, from + way);
        add(to, from + way, to + way);
    }
    mesh->SetFromBuilder(triangles);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
} // namespace cadcam
