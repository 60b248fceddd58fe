#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

#include <array>
#include <optional>
#include <span>
#include <unordered_map>
#include <vector>

namespace Verifier
{
/// Finds the normals with which the corners of a surface's triangles are lit: smoothly where the surface goes on around
/// the corner, and sharply at edges. Only for nails in several directions; height fields have normals already.
/// 1. `Find` averages the normals of those triangles around a corner that lie on the same side of an edge.
/// 2. The caller asks the nails for the exact normal near that one (`FindSmoothNormal`).
/// 3. `Fit` takes back what the triangle is too large for.
///
/// Nails may be as far apart as a small fillet is wide. Then its triangles meet as sharply as those at an edge, and
/// only their surroundings tell both apart:
///
///    ______                 ____
///          |                    `.          At an edge the surface turns once. In a fillet it
///          |  edge                \ fillet   has turned the same way before, and goes on to.
///          |                      |
class CornerNormals
{
public:
    using Point = Dual::Vector;

    struct Around
    {
        Point normal;
        Point beyond{}; ///< the parameter `beyond` of `FindSmoothNormal`
        float radius{}; ///< its parameter `radius`
    };

    /// `tolerance`: how far the surface may lie from the nails.
    CornerNormals(const Dual::Surface& surface, const PictureEdges& edges, float tolerance, const qdvWorkpiece& stock);

    /// Returns the rough normal of a corner, from the triangles around it.
    Around Find(std::size_t triangle, int corner);

    /// Returns the normal of a corner, given the exact ones of all three. The larger a triangle, the less such a
    /// surface can turn on it, and faces that are even up to their rims keep one light.
    Point Fit(std::size_t triangle, int corner, const std::array<Point, 3>& normals) const;

private:
    static constexpr float kFlat = 0.99f;   ///< the cosine between normals of a surface that hardly turns
    static constexpr float kBefore = 0.15f; ///< how much of a turn a fillet has made before, at least

    struct Face
    {
        Point normal;
        float area;
    };

    /// A flat face, or a cylinder or cone around the spindle's axis. One normal tells those of all its places.
    struct EvenFace
    {
        Point normal;
        float outwards; ///< the normal's part away from the spindle's axis, or 0 if it is flat
    };

    std::span<const std::uint32_t> GetTrianglesAt(std::uint32_t vertex) const;
    void FindTriangles();
    void FindEvenFaces();
    bool IsOf(const EvenFace& face, std::size_t triangle) const;
    inline Point GetNormal(const EvenFace& face, Point place) const;
    std::optional<EvenFace> FindEvenBeside(std::size_t triangle, std::uint32_t vertex) const;
    Point LookAround(std::size_t triangle) const;
    const Point& GetShown(std::size_t triangle) const;
    bool AreOfFillet(std::uint32_t vertex, std::size_t triangle, std::size_t other) const;
    const std::vector<std::array<Point, 2>>& FindEnds(std::uint32_t vertex) const;
    bool IsOnBlade(std::uint32_t vertex, std::size_t triangle, std::size_t other) const;
    bool MeetBluntly(std::uint32_t vertex, const Point& one, const Point& other) const;
    bool MeetInEdge(std::uint32_t vertex, const std::array<Point, 2>& normals) const;
    float GetTurnBefore(std::size_t triangle, std::size_t other, const Point& turn, bool isHollow) const;
    float GetTurnBefore(std::size_t triangle, const Point& turn, bool isHollow) const;
    Point GetMiddle(std::size_t triangle) const;

    const Dual::Surface& m_surface;
    const PictureEdges& m_edges;
    float m_tolerance;
    const qdvWorkpiece& m_stock;
    float m_precision;
    int m_axis;                                        ///< of the spindle
    std::vector<Face> m_faces;                         ///< of the triangles
    mutable std::vector<std::optional<Point>> m_shown; ///< what `LookAround` returns, once somebody has asked
    std::vector<std::uint32_t> m_firstOfVertex;        ///< in the list below; the last entry is its end
    std::vector<std::uint32_t> m_triangles;            ///< by vertex
    std::vector<bool> m_isInside;                      ///< whether vertices lie inside the surface, not at its border
    std::vector<std::optional<EvenFace>> m_evenFaces;  ///< of triangles
    /// For each vertex the answer of `IsOnBlade`, once somebody has asked.
    std::vector<std::optional<bool>> m_isOnBlade;
    /// For each vertex without an edge what `Find` returns there, once somebody has asked.
    std::vector<std::optional<Around>> m_ofAll;
    /// The results of `FindEnds` and `GetTurnBefore`, which all triangles around a vertex ask for.
    mutable std::vector<std::optional<std::vector<std::array<Point, 2>>>> m_ends;
    mutable std::unordered_map<std::uint64_t, float> m_turnsBefore;
};
} // namespace Verifier
