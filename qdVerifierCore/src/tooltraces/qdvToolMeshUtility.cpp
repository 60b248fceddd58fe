#include "qdVerifierCore/src/tooltraces/qdvToolMeshUtility.h"

#include "foundation/qdNotBuiltYet.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"
#include "tools/parts/qdMeshSolidDefinition.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"

#include <algorithm>
#include <cmath>
#include <numbers>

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
    void Visit(const cadcam::qdContourTurningSolidDefinition<double>&) override { Refuse(); }
    void Visit(const cadcam::qdTurningSolidDefinition<double>&) override { Refuse(); }
    void Visit(const cadcam::qdExtrudedSolidDefinition<double>&) override { Refuse(); }
    void Visit(const cadcam::qdSolidDefinition<double>&) override { Refuse(); }

    misc::qdAutoPointer<Mesh> mesh;

private:
    [[noreturn]] static void Refuse() { QD_NOT_BUILT_YET("meshes of wires and extruded tool parts"); }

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
