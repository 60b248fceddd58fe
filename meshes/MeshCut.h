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
    void SetLevel(double level, double tolerance = 0);

    /// The plane would cut flat sides to pieces that lie in it but rise and fall a little, by no more than the
    /// tolerance. This puts each of them wholly on the side of the plane where most of it is, or in the plane, if most
    /// is right there. Slopes, which go through the plane, stay as they are.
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

    using Triangle = std::array<std::uint32_t, 3>;

    enum class Place : std::uint8_t
    {
        AsItLies,
        Below,
        Above
    };

    /// Triangles that are nearly parallel to the plane and hang together.
    struct FlatSide
    {
        double lowest;
        double highest;
        double above = 0; ///< area above the plane, less the rest, of triangles that stay within the range of heights
        std::vector<std::uint32_t> corners{};
    };

    bool IsAbove(std::uint32_t point) const
    {
        return m_places[point] == Place::AsItLies ? m_heights[point] > m_plane.highestInPlane
                                                  : m_places[point] == Place::Above;
    }

    /// Calls `use` for the triangles that reach into a range of heights, and for some others.
    template <class Use>
    void ForTrianglesAt(double low, double high, const Use& use) const;
    std::vector<FlatSide> FindFlatSides(double low, double high) const;
    Passage FindPassage(const Triangle& corners) const;
    Point GetCrossing(const Edge& edge) const
    {
        return m_plane.GetCrossing(m_points[edge.first], m_points[edge.second]);
    }
    std::vector<Outline> FindChains() const;

    double m_length; ///< of the normal as given
    CutPlane m_plane;
    std::vector<Point> m_points;
    std::vector<Triangle> m_triangles;
    std::vector<double> m_heights;                      ///< of the points along the normal
    std::vector<std::pair<double, double>> m_runRanges; ///< the heights of some triangles at a time
    std::vector<Place> m_places;                        ///< where points count as lying
    double m_tolerance = 0;                             ///< so far from the plane they don't count as they lie
};
} // namespace cadcam
