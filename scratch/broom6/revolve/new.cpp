#include "tools/meshing/CreateRevolvedMesh.h"

#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "meshes/qdRevolveProfileSrv.h"
#include "meshes/qdTriangleAccumulator.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using Mesh = qdTMesh<double>;

/// The closed outline, counter-clockwise, or nothing when it encloses nothing. Points that nearly lie on the axis are
/// put there: circles so small would give needles.
qd2dPolyLine<double> GetClosedOutline(const qd2dPolyLine<double>& outline)
{
    constexpr double kOnAxis = 1e-5;
    constexpr std::size_t kFewestPoints = 3;
    qd2dPolyLine<double> closed;
    for (const auto& point : outline.GetPoints())
        closed.AddPoint({point.x > kOnAxis ? point.x : 0, point.y});
    if (closed.GetPoints().size() < kFewestPoints)
        return {};

    closed.Close();
    const double area = closed.GetSignedArea();
    if (area < 0)
        closed.Reverse();
    return area == 0 ? qd2dPolyLine<double>() : closed;
}
/// As few as keep the tolerance, since the engine sweeps every one of them, and as wide along the axes and the
/// diagonals as the outline is: there tools make walls.
int GetSideCount(const qd2dPolyLine<double>& outline, double tolerance)
{
    constexpr double kDirections = 8;
    constexpr double kFewest = 16;
    constexpr double kMost = 2000;
    const double radius = outline.GetBoundingBox().GetMaxX();
    if (!(radius > tolerance))
        return static_cast<int>(kFewest);
    const double turn = 2 * std::numbers::pi / kDirections;
    const double count = kDirections * std::ceil(turn / GetArcStepAngle(tolerance, radius));
    return static_cast<int>(std::clamp(count, kFewest, kMost));
}
} // namespace

misc::qdAutoPointer<Mesh> CreateRevolvedMesh(
    const qd2dPolyLine<double>& outline, double tolerance, measures::qdMeasurable::Units units)
{
    const qd2dPolyLine<double> closed = GetClosedOutline(outline);
    return closed.GetPoints().empty() ? misc::MakeAutoPointer<Mesh>(units)
                                      : RevolveOutline(closed, GetSideCount(closed, tolerance), units);
}

misc::qdAutoPointer<Mesh> RevolveOutline(
    const qd2dPolyLine<double>& outline, int sideCount, measures::qdMeasurable::Units units)
{
    const auto copies = qdRevolveProfileSrv<double>::Revolve(outline, qdRevolutionAxis::Z, sideCount);
    qdTriangleAccumulator triangles(kMeshPrecision<double>);
    for (std::size_t copy = 0; copy < copies.size(); ++copy)
    {
        const auto& here = copies[copy].GetPoints();
        const auto& beside = copies[(copy + 1) % copies.size()].GetPoints();
        for (std::size_t i = 1; i < here.size(); ++i)
        {
            triangles.AddTriangle(here[i - 1], beside[i - 1], here[i]);
            triangles.AddTriangle(beside[i - 1], beside[i], here[i]);
        }
    }
    const auto mesh = misc::MakeAutoPointer<Mesh>(units);
    mesh->SetFromBuilder(triangles);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
} // namespace cadcam
