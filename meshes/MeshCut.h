#pragma once

#include "meshes/qdTMesh.h"
#include "meshes/qdTriangleAccumulator.h"

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

namespace cadcam
{
/// A mesh and a plane across it, which can be moved. What lies in the plane counts as below it, so that the outlines of
/// a closed mesh are closed.
class MeshCut
{
public:
    using Point = qdTPoint3d<double>;
    using Outline = std::vector<Point>; ///< its first point stands at its end again

    /// The normal is one with a direction.
    MeshCut(const qdTMesh<double>& mesh, const Point& normal);

    /// The plane holds the points whose product with the normal is the level. What lies no farther above it than the
    /// tolerance is in the plane, too, so that it doesn't cut a flat side to pieces.
    void SetLevel(double level, double tolerance = 0)
    {
        m_level = level / m_length;
        m_highestInPlane = m_level + tolerance;
    }

    /// Where the mesh passes the plane; seen from where the normal points to, counter-clockwise around the inside.
    /// Lines that end at holes in the mesh are joined by the shortest ways.
    std::vector<Outline> FindOutlines() const;

    /// The triangles above the plane, and the pieces of others. Their ends are the points of the outlines.
    template <class T>
    void AddTrianglesAbove(qdTMeshBuilder<T>& triangles) const;

private:
    using Edge = std::pair<std::uint32_t, std::uint32_t>; ///< from below to above

    /// The edges of a triangle that pass the plane: where it goes down behind a corner, and where it comes up again.
    struct Passage
    {
        Edge down;
        Edge up;
    };

    bool IsAbove(std::uint32_t point) const { return m_heights[point] > m_highestInPlane; }
    Passage FindPassage(const std::array<std::uint32_t, 3>& corners) const;
    Point GetCrossing(const Edge& edge) const;
    std::vector<Outline> FindChains() const;

    double m_length; ///< of the normal as given
    Point m_normal;
    double m_level = 0;
    double m_highestInPlane = 0;
    std::vector<Point> m_points;
    std::vector<std::array<std::uint32_t, 3>> m_triangles;
    std::vector<double> m_heights; ///< of the points along the normal
};
} // namespace cadcam
