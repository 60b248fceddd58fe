#pragma once

#include "meshes/qdTMesh.h"

#include <array>
#include <cstdint>
#include <utility>
#include <vector>

namespace cadcam
{
/// A plane that cuts triangles. What lies in it counts as below.
struct CutPlane
{
    using Point = qdTPoint3d<double>;

    Point normal;              ///< of length 1
    double level = 0;          ///< the product of the normal with the plane's points
    double highestInPlane = 0; ///< the level of what still counts as in the plane

    double GetLevel(const Point& point) const { return Dot(point, normal); }
    bool IsAbove(const Point& point) const { return GetLevel(point) > highestInPlane; }
    Point GetCrossing(const Point& below, const Point& above) const;

    /// Takes away what of a polygon isn't above.
    void Cut(std::vector<Point>& polygon) const;
};

/// A mesh and a plane across it, which can be moved. As what lies in the plane counts as below it, the outlines of a
/// closed mesh are closed.
class MeshCut
{
public:
    using Point = CutPlane::Point;
    using Outline = std::vector<Point>; ///< its first point stands at its end again

    /// The normal is one with a direction.
    MeshCut(const qdTMesh<double>& mesh, const Point& normal);

    /// The plane holds the points whose product with the normal is the level. What lies no farther above it than the
    /// tolerance is in the plane, too, so that it doesn't cut a flat side to pieces.
    void SetLevel(double level, double tolerance = 0)
    {
        m_plane.level = level / m_length;
        m_plane.highestInPlane = m_plane.level + tolerance;
    }

    /// Raises what counts as in the plane to the top of flat sides that lie there but for the tolerance. Otherwise the
    /// plane would cut them to pieces.
    void SpareFlatSides(double tolerance);

    /// Where the mesh passes the plane; seen from where the normal points to, counter-clockwise around the inside.
    /// Lines that end at holes in the mesh are joined by the shortest ways.
    std::vector<Outline> FindOutlines() const;

    /// Cuts polygons of the mesh off at the outlines.
    const CutPlane& GetPlane() const { return m_plane; }

private:
    using Edge = std::pair<std::uint32_t, std::uint32_t>; ///< from below to above

    /// The edges of a triangle that pass the plane: where it goes down behind a corner, and where it comes up again.
    struct Passage
    {
        Edge down;
        Edge up;
    };

    bool IsAbove(std::uint32_t point) const { return m_heights[point] > m_plane.highestInPlane; }
    Passage FindPassage(const std::array<std::uint32_t, 3>& corners) const;
    Point GetCrossing(const Edge& edge) const
    {
        return m_plane.GetCrossing(m_points[edge.first], m_points[edge.second]);
    }
    std::vector<Outline> FindChains() const;

    double m_length; ///< of the normal as given
    CutPlane m_plane;
    std::vector<Point> m_points;
    std::vector<std::array<std::uint32_t, 3>> m_triangles;
    std::vector<double> m_heights; ///< of the points along the normal
};
} // namespace cadcam
