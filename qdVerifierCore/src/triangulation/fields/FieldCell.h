#pragma once

#include "qdVerifierCore/src/triangulation/fields/FieldBorders.h"

#include <array>
#include <functional>
#include <optional>
#include <span>
#include <vector>

namespace Verifier
{
/// A corner of a triangle in the surface of a height field.
struct FieldCorner
{
    enum class Place
    {
        Top, ///< on the nail, at its top
        Base,
        Between ///< between nails
    };

    FieldBorders::Point position;
    GridPoint nail; ///< the nail to whose material the corner belongs
    Place place;
    FieldBorders::Point normal{};            ///< 0 if it is that of the nail
    bool isOnTop = false;                    ///< whether it lies in the surface in which the nail ends
    std::optional<GridPoint> foot{};         ///< the nail below a wall
    std::optional<std::uint32_t> moveWord{}; ///< the move that has cut the surface, if it isn't that of the nail
    bool goesOn = false;   ///< whether the surface is smooth there, or has only the ridge of a scallop
    bool isOfSeam = false; ///< whether the triangle has no area, and just tells how its first side is divided
};
using FieldTriangle = std::array<FieldCorner, 3>;
using FieldTriangleHandler = std::function<void(const FieldTriangle&)>;

FieldCorner MakeTop(const FieldBorders& borders, GridPoint nail);
FieldCorner MakeBase(const FieldBorders& borders, GridPoint nail, const FieldBorders::Point& normal);

/// Divides a polygon into triangles that all have its first corner.
void AddFan(std::span<const FieldCorner> corners, const FieldTriangleHandler& handle);

/// Adds a side of the stock between two nails. Its upper edge runs from `to` to `from`, through the points of `border`.
void AddSide(const FieldBorders& borders, GridPoint from, GridPoint to, std::span<const FieldBorders::Point> border,
    const FieldTriangleHandler& handle);

/// Makes the surface of a height field between four nails, if borders pass there:
/// 1. `FieldLines` tells where borders cross the edges of the cell.
/// 2. Two of these lines that belong to one border are joined, or all borders meet in a point inside.
/// 3. Each nail's surface reaches up to the borders. Walls are added where these surfaces end at different heights.
///
///      3__2__2      Corners (the nails) and edges are numbered counter-clockwise;
///     3|_____|1     edge 0 leads from corner 0 to corner 1. Here a border joins the
///      |__0__|      lines on the edges 1 and 3: two parts, with a wall between them.
///      0     1
class FieldCell
{
public:
    /// `first` is corner 0, with the lowest X and Y. `lines` tells where borders cross the edges.
    FieldCell(
        const FieldBorders& borders, GridPoint first, const std::array<std::optional<FieldBorders::Line>, 4>& lines);

    void AddTriangles(const FieldTriangleHandler& handle) const;

    /// Adds the side of the stock below an edge.
    void AddSide(int edge, const FieldTriangleHandler& handle) const;

private:
    using Point = FieldBorders::Point;

    static constexpr int kNone = -1;
    static constexpr std::size_t kMostCorners = 16; ///< which polygons have, nearly always

    /// A vertex in the outline of a part: the nail at a corner, or where the border crosses an edge beside it.
    struct Stop
    {
        int corner;
        int edge; ///< `kNone` for the nail
    };

    static int GetNext(int corner) { return (corner + 1) % 4; }
    static int GetLast(int corner) { return (corner + 3) % 4; }
    bool IsFilled(int corner) const { return m_heights[corner] > 0; }
    bool HasBorder(int edge) const { return m_lines[edge] && m_lines[edge]->isBorder; }
    void JoinLines();
    bool FindCorner(FieldBorders::Line& from, FieldBorders::Line& to) const;
    const FieldBorders::Line::End& GetEnd(int edge, int corner) const;
    Point FindCenter(int corner, const std::array<bool, 4>& divides) const;
    void FindCenters();
    template <class IsCrossed, class Use>
    void ForEachPart(const IsCrossed& isCrossed, const Use& use) const;
    void AddRound(std::vector<FieldCorner>& corners, const FieldTriangleHandler& handle) const;
    int GetUpper(int edge) const { return m_heights[GetNext(edge)] > m_heights[edge] ? GetNext(edge) : edge; }
    int FindSource(int wall) const;
    void AddWall(int edge, const FieldTriangleHandler& handle) const;

    const FieldBorders& m_borders;
    std::array<GridPoint, 4> m_nails;
    std::array<float, 4> m_heights;
    std::array<std::optional<FieldBorders::Line>, 4> m_lines; ///< where borders cross the edges
    std::array<int, 4> m_others{};    ///< to which edge the border leads that crosses an edge, if there is no center
    std::optional<Point> m_center;    ///< where all borders meet, if they do, at the height of the base
    std::array<Point, 4> m_centers{}; ///< the same point at the height of each corner's surface
};
} // namespace Verifier
