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
/// the corner, and sharply at edges. It is for surfaces from nails in several directions; those of height fields know
/// the normals of their vertices.
class CornerNormals
{
public:
    using Point = Dual::Vector;

    struct Around
    {
        Point normal;
        Point beyond{}; ///< for `FindSmoothNormal`, which explains it
        float radius{}; ///< the same
    };

    /// `tolerance`: how far the surface may lie from the nails.
    CornerNormals(const Dual::Surface& surface, const PictureEdges& edges, float tolerance, const qdvWorkpiece& stock);

    /// Returns the rough normal of a corner, as the triangles around tell it.
    Around Find(std::size_t triangle, int corner);

    /// Fits a normal to a triangle: the larger the triangle, the less such a surface can turn on it. Even faces have
    /// one light up to their rims. `normals` are those of all three corners.
    Point Fit(std::size_t triangle, int corner, const std::array<Point, 3>& normals) const;

private:
    static constexpr float kFlat = 0.99f;   ///< the cosine between normals where surfaces hardly turn
    static constexpr float kBefore = 0.15f; ///< of a turn: so far a fillet has turned on the other side of its strips

    struct Face
    {
        Point normal;
        float area;
    };

    /// Flat, or turned in a straight line, so that one normal tells all others.
    struct EvenFace
    {
        Point normal;
        float outwards; ///< the normal's part away from the spindle's axis, or 0 if it is flat
    };

    std::span<const std::uint32_t> GetTrianglesAt(std::uint32_t vertex) const;
    void FindTriangles();
    void FindEvenFaces();
    bool IsOf(const EvenFace& face, std::size_t triangle) const;
    bool IsEvenAround(std::size_t triangle, const EvenFace& face) const;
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
    mutable std::vector<std::optional<Point>> m_shown; ///< the normals with which they look, once somebody has asked
    std::vector<std::uint32_t> m_firstOfVertex;        ///< in the list below; the last entry is its end
    std::vector<std::uint32_t> m_triangles;            ///< by vertex
    std::vector<bool> m_isInside;                      ///< vertices; others lie at the border of the surface
    std::vector<std::optional<EvenFace>> m_evenFaces;  ///< of triangles
    /// Vertices, once somebody has asked.
    std::vector<std::optional<bool>> m_isOnBlade;
    /// What nails say beside vertices, and how triangles turn before others, once somebody has asked: all triangles
    /// around a vertex do.
    mutable std::vector<std::optional<std::vector<std::array<Point, 2>>>> m_ends;
    mutable std::unordered_map<std::uint64_t, float> m_turnsBefore;
};
} // namespace Verifier
