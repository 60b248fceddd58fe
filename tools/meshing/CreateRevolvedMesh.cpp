#include "tools/meshing/CreateRevolvedMesh.h"

#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "meshes/qdRevolveProfileSrv.h"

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
    const std::size_t pointsPerCopy = outline.GetPoints().size() - 1; // without the first one again at the end
    Mesh::Points points;
    std::vector<std::uint32_t> indices; // the copies share their points on the axis
    for (std::size_t copy = 0; copy < copies.size(); ++copy)
        for (std::size_t i = 0; i < pointsPerCopy; ++i)
        {
            const bool isShared = copy > 0 && outline.GetPoints()[i].x == 0;
            indices.push_back(isShared ? indices[i] : static_cast<std::uint32_t>(points.size()));
            if (!isShared)
                points.push_back(copies[copy].GetPoints()[i]);
        }

    const auto getIndex = [&](std::size_t copy, std::size_t point)
    { return indices[copy % copies.size() * pointsPerCopy + point % pointsPerCopy]; };
    Mesh::Triangles triangles;
    for (std::size_t copy = 0; copy < copies.size(); ++copy)
        for (std::size_t i = 0; i < pointsPerCopy; ++i)
        {
            const std::uint32_t here = getIndex(copy, i);
            const std::uint32_t above = getIndex(copy, i + 1);
            const std::uint32_t beside = getIndex(copy + 1, i);
            const std::uint32_t across = getIndex(copy + 1, i + 1);
            if (here != beside)
                triangles.push_back({.vertexIndices = {here, beside, above}});
            if (above != across)
                triangles.push_back({.vertexIndices = {beside, across, above}});
        }
    const auto mesh = misc::MakeAutoPointer<Mesh>(points, triangles, units);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
} // namespace cadcam
