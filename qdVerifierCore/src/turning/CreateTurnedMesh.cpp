/*
 * Turns closed outlines into one triangle mesh. Each outline point, with x along the axis and y as
 * the radius, becomes a ring of vertices, and neighbouring rings are joined by quads of two
 * triangles. All outlines gather in the same point and triangle lists, from which the mesh is made
 * at the end.
 */
#include "qdVerifierCore/src/turning/CreateTurnedMesh.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"

#include <cmath>
#include <cstdint>
#include <numbers>

namespace Verifier
{
namespace
{
using Mesh = cadcam::qdTMesh<float>;

class TurnedMesh
{
public:
    TurnedMesh(VerifierUtil::TurningRotaryAxis axis, int stepCount)
        : m_axis(static_cast<std::uint32_t>(axis)), m_stepCount(static_cast<std::uint32_t>(stepCount))
    {
    }

    void Add(const cadcam::qd2dPolyLine<double>& outline)
    {
        // A closed outline repeats its first point at the end, so the last one is dropped and the
        // modulo below closes the loop. The outline must not be empty, as the count is unsigned.
        const std::size_t count = outline.GetPoints().size() - 1;
        std::vector<Ring> rings;
        for (std::size_t i = 0; i < count; ++i)
            rings.push_back(AddRing(outline.GetPoints()[i]));
        for (std::size_t i = 0; i < count; ++i)
            for (std::uint32_t step = 0; step < m_stepCount; ++step)
                AddFace(rings[i], rings[(i + 1) % count], step);
    }

    misc::qdAutoPointer<Mesh> Create() const
    {
        return misc::MakeAutoPointer<Mesh>(m_points, m_triangles, measures::qdMeasurable::Units::Metric);
    }

private:
    /// Where a point of the outline passes; on the axis it stays where it is.
    struct Ring
    {
        // Index into `m_points`; it continues from earlier outlines, so several of them can share
        // one list.
        std::uint32_t first;
        bool isPoint;
    };

    Ring AddRing(const cadcam::qdTPoint2d<double>& point)
    {
        const Ring ring{static_cast<std::uint32_t>(m_points.size()), !(point.y > 0)};
        for (std::uint32_t step = 0; step < (ring.isPoint ? 1 : m_stepCount); ++step)
        {
            // With 4 steps the angles are 0, 90, 180 and 270 degrees. The full turn gets no vertex
            // of its own, since `GetPoint` wraps around to the first.
            const double angle = 2 * std::numbers::pi * step / m_stepCount;
            m_points.push_back(util::FromNewZ(m_axis, util::Vector(cadcam::qdTPoint3d<double>{point.y * std::cos(angle),
                                                          point.y * std::sin(angle), point.x})));
        }
        return ring;
    }

    std::uint32_t GetPoint(const Ring& ring, std::uint32_t step) const
    {
        return ring.isPoint ? ring.first : ring.first + step % m_stepCount;
    }

    void AddFace(const Ring& from, const Ring& to, std::uint32_t step)
    {
        const std::uint32_t a = GetPoint(from, step);
        const std::uint32_t b = GetPoint(to, step);
        const std::uint32_t c = GetPoint(to, step + 1);
        const std::uint32_t d = GetPoint(from, step + 1);
        // If `to` lies on the axis, b and c are the same vertex and this triangle would have no
        // area. The same holds for a and d below if `from` does, so a side along the axis adds no
        // faces at all.
        if (!to.isPoint)
            AddTriangle(a, b, c);
        if (!from.isPoint)
            AddTriangle(a, c, d);
    }

    void AddTriangle(std::uint32_t a, std::uint32_t b, std::uint32_t c)
    {
        m_triangles.push_back(
            {.vertexIndices = {a, b, c}, .normal = GetFaceNormal(m_points[a], m_points[b], m_points[c])});
    }

    std::uint32_t m_axis;
    std::uint32_t m_stepCount;
    Mesh::Points m_points;
    Mesh::Triangles m_triangles;
};
} // namespace

misc::qdAutoPointer<Mesh> CreateTurnedMesh(
    const std::vector<cadcam::qd2dPolyLine<double>>& outlines, VerifierUtil::TurningRotaryAxis axis, int stepCount)
{
    TurnedMesh mesh(axis, stepCount);
    for (const cadcam::qd2dPolyLine<double>& outline : outlines)
        mesh.Add(outline);
    return mesh.Create();
}
} // namespace Verifier
