#include "tools/meshing/CreateRevolvedMesh.h"

#include "meshes/qdRevolveProfileSrv.h"
#include "tools/meshing/AddBand.h"

namespace cadcam
{
namespace
{
/// The closed outline, counter-clockwise, or nothing when it encloses nothing. Points that nearly lie on the axis are
/// put there: circles so small would give needles.
qd2dPolyLine<double> GetClosedOutline(const qd2dPolyLine<double>& outline)
{
    constexpr double kOnAxis = 1e-5;
    constexpr std::size_t kFewestPoints = 3;
    if (outline.GetPoints().empty())
        return {};

    const bool isOpen = !outline.IsClosed();
    qd2dPolyLine<double> closed;
    if (isOpen)
        closed.AddPoint({0, outline.GetStartPoint().y});
    for (const auto& point : outline.GetPoints())
        closed.AddPoint({point.x > kOnAxis ? point.x : 0, point.y});
    if (isOpen)
        closed.AddPoint({0, outline.GetEndPoint().y});
    if (closed.GetPoints().size() < kFewestPoints)
        return {};

    closed.Close();
    const double area = closed.GetSignedArea();
    if (area < 0)
        closed.Reverse();
    return area == 0 ? qd2dPolyLine<double>() : closed;
}
} // namespace

misc::qdAutoPointer<qdTMesh<double>> CreateRevolvedMesh(
    const qd2dPolyLine<double>& outline, double tolerance, measures::qdMeasurable::Units units)
{
    const auto mesh = misc::MakeAutoPointer<qdTMesh<double>>(units);
    const qd2dPolyLine<double> closed = GetClosedOutline(outline);
    if (closed.GetPoints().empty())
        return mesh;

    const auto copies = qdRevolveProfileSrv<double>(tolerance).Revolve(closed, qdRevolutionAxis::Z);
    qdTriangleAccumulator triangles(kMeshPrecision<double>);
    for (std::size_t i = 0; i < copies.size(); ++i)
        AddBand(triangles, copies[i].GetPoints(), copies[(i + 1) % copies.size()].GetPoints());
    mesh->SetFromBuilder(triangles);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
} // namespace cadcam
