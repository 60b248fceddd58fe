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
    GridPoint nail; ///< the nail whose material has this corner
    Place place;
    FieldBorders::Point normal{};            ///< 0 if it is that of the nail
    bool isOnTop = false;                    ///< whether the nail ends in that surface
    std::optional<GridPoint> foot{};         ///< the nail below a wall
    std::optional<std::uint32_t> moveWord{}; ///< the move that has left the surface, if it isn't that of the nail
    bool goesOn = false; ///< whether the surface goes on there between the nails, past a bend or a ridge
};
using FieldTriangle = std::array<FieldCorner, 3>;
using FieldTriangleHandler = std::function<void(const FieldTriangle&)>;

FieldCorner MakeTop(const FieldBorders& borders, GridPoint nail);
FieldCorner MakeBase(const FieldBorders& borders, GridPoint nail, const FieldBorders::Point& normal);

/// Adds the triangles of a polygon, all with its first corner.
void AddFan(std::span<const FieldCorner> corners, const FieldTriangleHandler& handle);

/// Adds a side of the stock, below the way from one nail to another. `border` has places that the edge above passes on
/// the way back.
void AddSide(const FieldBorders& borders, GridPoint from, GridPoint to, std::span<const FieldBorders::Point> border,
    const FieldTriangleHandler& handle);

/// The surface of a height field between four nails, if borders pass between them. It is made so:
/// 1. Where borders cross the edges of the cell is known from `FieldLines`.
/// 2. Two borders that cross the cell are joined in pairs, or all meet in a corner inside.
/// 3. Each nail keeps its own surface up to the borders. Walls are added between surfaces of different heights.
///
/// So even a wall as thin as one nail has two sides.
class FieldCell
{
public:
    /// `first` is the nail with the lowest X and Y. Edges are numbered counter-clockwise from there. `lines` tells
    /// where borders cross them.
    FieldCell(
        const FieldBorders& borders, GridPoint first, const std::array<std::optional<FieldBorders::Line>, 4>& lines);

    void AddTriangles(const FieldTriangleHandler& handle) const;

    /// Adds the side of the stock below an edge.
    void AddSide(int edge, const FieldTriangleHandler& handle) const;

private:
    using Point = FieldBorders::Point;

    static constexpr int kNone = -1;
    static constexpr std::size_t kMostCorners = 16; ///< that a part of the cell has, nearly always
    struct Stop
    {
        int corner;
        int edge;
    };

    static int GetNext(int corner) { return (corner + 1) % 4; }
    static int GetLast(int corner) { return (corner + 3) % 4; }
    bool IsFilled(int corner) const { return m_heights[corner] > 0; }
    bool HasBorder(int edge) const { return m_lines[edge] && m_lines[edge]->isBorder; }
    void JoinLines();
    bool FindCorner(FieldBorders::Line& from, FieldBorders::Line& to) const;
    const FieldBorders::Line::End& GetEnd(int edge, int corner) const;
    Point FindCenter(int corner, const std::array<bool, 4>& divides) const; ///< by edges between parts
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
    std::array<int, 4> m_others{};    ///< the edge to which the border of each edge leads, unless all meet
    std::optional<Point> m_center;    ///< where all borders meet, at the height of the base
    std::array<Point, 4> m_centers{}; ///< the same place, at the height of the surface of each corner
};
} // namespace Verifier
