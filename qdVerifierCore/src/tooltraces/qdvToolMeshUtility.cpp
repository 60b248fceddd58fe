#include "qdVerifierCore/src/tooltraces/qdvToolMeshUtility.h"

#include "foundation/qdNotBuiltYet.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "meshes/CreatePlanarMesh.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <set>

namespace Verifier::qdvToolMeshUtility
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;
using Point = cadcam::qdTPoint3d<double>;

/// The profile runs from the axis back to it, with the solid on its left.
Mesh RevolveProfile(const cadcam::qd2dPolyLine<double>& profile, double tolerance)
{
    constexpr int kFewestSides = 12;
    constexpr int kMostSides = 360;
    constexpr double kWholeTurn = 2 * std::numbers::pi;
    const auto& outline = profile.GetPoints();
    const double radius = outline.empty() ? 0 : std::ranges::max(outline, {}, &cadcam::qdTPoint2d<double>::x).x;
    const int sides = radius > tolerance
                          ? std::clamp(static_cast<int>(kWholeTurn / cadcam::GetArcStepAngle(tolerance, radius)),
                                kFewestSides, kMostSides)
                          : kFewestSides;

    Mesh::Points points;
    for (int side = 0; side < sides; ++side)
        for (const auto& point : outline)
        {
            const double angle = side * kWholeTurn / sides;
            points.push_back(static_cast<cadcam::qdTPoint3d<float>>(
                Point{point.x * std::cos(angle), point.x * std::sin(angle), point.y}));
        }

    Mesh::Triangles triangles;
    const auto count = static_cast<std::uint32_t>(outline.size());
    for (int side = 0; side < sides; ++side)
        for (std::uint32_t i = 0; i + 1 < count; ++i)
        {
            const std::uint32_t here = side * count + i;
            const std::uint32_t next = (side + 1) % sides * count + i;
            if (outline[i].x > 0)
                triangles.push_back({.vertexIndices = {here, next, here + 1}});
            if (outline[i + 1].x > 0)
                triangles.push_back({.vertexIndices = {next, next + 1, here + 1}});
        }
    Mesh mesh(points, triangles, measures::qdMeasurable::Units::Metric);
    mesh.UpdateAllTriangleNormals();
    return mesh;
}

/// Both ends of an extruded solid, joined by walls along the edges that only one triangle of an end has.
Mesh MakeExtrudedMesh(const cadcam::qdExtrudedSolidDefinition<double>& solid)
{
    const auto& profile = solid.GetPolygon();
    Mesh::Points points;
    Mesh::Triangles triangles;
    const bool isMirrored = profile.normal.y == 1; // by the way into the tool's frame
    const bool isInsideOut = (solid.GetExtrusionVector().z > 0) != isMirrored;
    const auto add = [&](Point a, Point b, Point c)
    {
        const auto first = static_cast<std::uint32_t>(points.size());
        for (const Point& corner : {a, isInsideOut ? c : b, isInsideOut ? b : c})
            points.push_back(static_cast<cadcam::qdTPoint3d<float>>(solid.ToTool(corner)));
        triangles.push_back({.vertexIndices = {first, first + 1, first + 2}});
    };

    const auto end = WMAdapter::CreatePlanarMeshFromContours(
        profile.outlines, profile.offset, solid.GetUnits(), false, WMAdapter::qdMeshPlane::Z);
    const Point& way = solid.GetExtrusionVector();
    const auto toKey = [](const Point& a, const Point& b) { return std::array{a.x, a.y, b.x, b.y}; };
    std::set<std::array<double, 4>> edges;
    const auto forEdges = [&end](const auto& use)
    {
        for (std::size_t i = 0; i < end->GetTrianglesCount(); ++i)
            for (std::uint32_t corner = 0; corner < 3; ++corner)
                use(end->GetTriangleVertex(i, corner), end->GetTriangleVertex(i, (corner + 1) % 3));
    };
    forEdges([&](const Point& a, const Point& b) { edges.insert(toKey(a, b)); });
    for (std::size_t i = 0; i < end->GetTrianglesCount(); ++i)
    {
        const Point& a = end->GetTriangleVertex(i, 0);
        const Point& b = end->GetTriangleVertex(i, 1);
        const Point& c = end->GetTriangleVertex(i, 2);
        add(a, b, c);
        add(a + way, c + way, b + way);
    }
    forEdges(
        [&](const Point& a, const Point& b)
        {
            if (edges.contains(toKey(b, a)))
                return;
            add(b, a, a + way);
            add(b, a + way, b + way);
        });
    Mesh mesh(points, triangles, measures::qdMeasurable::Units::Metric);
    mesh.UpdateAllTriangleNormals();
    return mesh;
}

class SolidMesher : public cadcam::qdSolidDefinitionVisitorGetter<double>
{
public:
    explicit SolidMesher(double tolerance) : m_tolerance(tolerance) {}

    void Visit(const cadcam::qdRevolvedSolidDefinition<double>& solid) override
    {
        mesh = misc::MakeAutoPointer<Mesh>(RevolveProfile(solid.GetPolygon(m_tolerance), m_tolerance));
    }
    void Visit(const cadcam::qdMeshSolidDefinition<double>& solid) override
    {
        mesh = misc::MakeAutoPointer<Mesh>(solid.GetUnits());
        Mesh::AssignFromDouble(solid.GetMesh(), *mesh);
    }
    void Visit(const cadcam::qdWireSolidDefinition<double>&) override { Refuse(); }
    void Visit(const cadcam::qdExtrudedSolidDefinition<double>& solid) override
    {
        mesh = misc::MakeAutoPointer<Mesh>(MakeExtrudedMesh(solid));
    }
    void Visit(const cadcam::qdContourTurningSolidDefinition<double>&) override { Refuse(); }
    void Visit(const cadcam::qdTurningSolidDefinition<double>&) override { Refuse(); }
    void Visit(const cadcam::qdSolidDefinition<double>&) override { Refuse(); }

    misc::qdAutoPointer<Mesh> mesh;

private:
    [[noreturn]] static void Refuse() { QD_NOT_BUILT_YET("meshes of wires"); }

    double m_tolerance;
};
} // namespace

misc::qdAutoPointer<Mesh> CreateToolElementMesh(const qdvToolElement& element, float tolerance, float offset)
{
    if (offset != 0)
        QD_NOT_BUILT_YET("meshes of grown and shrunk tool parts");
    SolidMesher mesher(tolerance);
    element.GetSolid().AcceptVisitor(mesher);

    const qdvTransform3d& transform = element.GetSolidTransform();
    for (auto& point : mesher.mesh->GetPoints())
        point = static_cast<cadcam::qdTPoint3d<float>>(transform.matrix.TransformPoint(Point(point)));
    return mesher.mesh;
}
} // namespace Verifier::qdvToolMeshUtility
