#pragma once

#include "qdVerifierCore/src/triangulation/reduction/ReduceSurface.h"
#include "qdVerifierCore/src/triangulation/reduction/SurfaceFans.h"

#include <deque>
#include <limits>
#include <vector>

namespace Verifier::Dual
{
constexpr float kNever = std::numeric_limits<float>::infinity();
constexpr float kUnwatched = 1.0f / 64; ///< of the tolerance: what lies nearer needn't be watched

/// Finds out how the surface would change if a vertex moved to one of its neighbours. Keeps its memory for the next
/// one.
///
/// Places of the first surface tell how far it would move: the vertex itself, and those that `KeepPlaces` has left with
/// the triangles around it when other vertices went.
class VertexTrial
{
public:
    /// A place of the first surface, kept with the triangle that is nearest to it now.
    struct KeptPlace
    {
        Vector position;
        KeptPlace* next; ///< of the same triangle
    };

    /// The best neighbour to which a vertex can move.
    struct Choice
    {
        float cost = kNever; ///< how far the surface moves
        std::uint32_t target = SurfaceFans::kNone;
    };

    struct NewTriangle
    {
        std::uint32_t triangle; ///< whose place it takes
        std::array<Vector, 3> corners;
        Vector normal;
    };

    /// `keptPlaces` has the first one of each triangle.
    VertexTrial(const SurfaceFans& fans, const SurfaceTolerance& tolerance, const TriangleCheck& mayCome,
        std::vector<KeptPlace*>& keptPlaces)
        : m_fans(fans), m_tolerance(tolerance), m_mayCome(mayCome), m_keptPlaces(keptPlaces)
    {
    }

    /// Leaves the surface as it is, so several trials may choose at the same time. A vertex that must stay has no
    /// target.
    Choice Choose(std::uint32_t vertex);

    /// The triangles around the last vertex, and those that its choice leaves of them, in their order.
    const Fan& GetFan() const { return m_fan; }
    const std::vector<NewTriangle>& GetTriangles() const { return m_triangles; }

    /// Leaves the places around the last vertex with the new triangles, now that it has gone at this cost. They are
    /// valid as long as this object.
    void KeepPlaces(float cost);

private:
    struct PlaceOfFan
    {
        Vector position;
        Vector normal;
        KeptPlace* kept = nullptr;
    };
    struct Nearest
    {
        float squaredDistance = kNever;
        std::uint32_t triangle = SurfaceFans::kNone;
    };

    bool TakeFan(std::uint32_t vertex);
    bool IsFlat() const;
    float GetReach(const Vector& place) const;
    bool FindTriangles(std::uint32_t target);
    float Measure(std::uint32_t target, float reach);
    float MeasureSides(std::uint32_t under) const;
    Nearest FindNearest(const Vector& place, const Vector& normal) const;
    void AddMiddlesOfEdges();

    const SurfaceFans& m_fans;
    const SurfaceTolerance& m_tolerance;
    const TriangleCheck& m_mayCome;
    std::vector<KeptPlace*>& m_keptPlaces;
    std::deque<KeptPlace> m_ownPlaces; ///< which this object has made

    Vector m_vertex;
    Fan m_fan;
    bool m_isFlat = false;            ///< the surface around the vertex
    std::vector<PlaceOfFan> m_places; ///< those of its triangles, and the vertex
    std::vector<std::pair<float, std::uint32_t>> m_targets;
    std::vector<NewTriangle> m_triangles;
};
} // namespace Verifier::Dual
