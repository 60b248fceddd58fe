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

/// Copies of an outline all round the axis, which share their points on the axis.
class Copies
{
public:
    Copies(const qd2dPolyLine<double>& outline, int count)
        : m_lines(qdRevolveProfileSrv<double>::Revolve(outline, qdRevolutionAxis::Z, count)),
          m_pointsPerCopy(outline.GetPoints().size() - 1)
    {
        for (std::size_t copy = 0; copy < m_lines.size(); ++copy)
            for (std::size_t i = 0; i < m_pointsPerCopy; ++i)
            {
                const bool isShared = copy > 0 && outline.GetPoints()[i].x == 0;
                m_indices.push_back(isShared ? m_indices[i] : static_cast<std::uint32_t>(m_points.size()));
                if (!isShared)
                    m_points.push_back(m_lines[copy].GetPoints()[i]);
            }
    }

    Mesh::Triangles Join() const
    {
        Mesh::Triangles triangles;
        for (std::size_t copy = 0; copy < m_lines.size(); ++copy)
            for (std::size_t i = 0; i < m_pointsPerCopy; ++i)
            {
                const std::uint32_t here = GetIndex(copy, i);
                const std::uint32_t above = GetIndex(copy, i + 1);
                const std::uint32_t beside = GetIndex(copy + 1, i);
                const std::uint32_t across = GetIndex(copy + 1, i + 1);
                if (here != beside)
                    triangles.push_back({.vertexIndices = {here, beside, above}});
                if (above != across)
                    triangles.push_back({.vertexIndices = {beside, across, above}});
            }
        return triangles;
    }

    const Mesh::Points& GetPoints() const { return m_points; }

private:
    std::uint32_t GetIndex(std::size_t copy, std::size_t point) const
    {
        return m_indices[copy % m_lines.size() * m_pointsPerCopy + point % m_pointsPerCopy];
    }

    std::vector<qd3dPolyLine<double>> m_lines;
    std::size_t m_pointsPerCopy; ///< without the first one again at the end
    std::vector<std::uint32_t> m_indices;
    Mesh::Points m_points;
};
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
    const Copies copies(outline, sideCount);
    const auto mesh = misc::MakeAutoPointer<Mesh>(copies.GetPoints(), copies.Join(), units);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
} // namespace cadcam
