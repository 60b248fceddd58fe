#pragma once

#include "qdVerifierCore/src/triangulation/FieldBorders.h"

#include <array>
#include <functional>
#include <optional>
#include <span>

namespace Verifier
{
/// Of a triangle in the surface of a height field.
struct FieldCorner
{
    enum class Place
    {
        Top, ///< of the nail
        Base,
        Between ///< nails
    };

    FieldBorders::Point position;
    GridPoint nail; ///< that has the material
    Place place;
    FieldBorders::Point normal{};            ///< unless it is that of the nail
    bool isOnTop = false;                    ///< whether the nail ends in that surface
    std::optional<GridPoint> foot{};         ///< the nail below a wall
    std::optional<std::uint32_t> moveWord{}; ///< of what has left the surface, if that isn't the nail's
};
using FieldTriangle = std::array<FieldCorner, 3>;
using FieldTriangleHandler = std::function<void(const FieldTriangle&)>;

FieldCorner MakeTop(const FieldBorders& borders, GridPoint nail);
FieldCorner MakeBase(const FieldBorders& borders, GridPoint nail, const FieldBorders::Point& normal);

/// Around the first corner.
void AddFan(std::span<const FieldCorner> corners, const FieldTriangleHandler& handle);

/// Of the stock, below the way from one nail to another. The surface may pass places of a border on the way back.
void AddSide(const FieldBorders& borders, GridPoint from, GridPoint to, std::span<const FieldBorders::Point> border,
    const FieldTriangleHandler& handle);

/// The surface of a height field between four nails with borders between them. Each nail keeps its surface up to there,
/// so that also what is as thin as a nail has two sides.
class FieldCell
{
public:
    /// With the nail and the next ones along both axes. Its edges go around counter-clockwise from that nail. Borders
    /// cross some of them in lines.
    FieldCell(
        const FieldBorders& borders, GridPoint first, const std::array<std::optional<FieldBorders::Line>, 4>& lines);

    void AddTriangles(const FieldTriangleHandler& handle) const;

    /// That of the stock below an edge.
    void AddSide(int edge, const FieldTriangleHandler& handle) const;

private:
    using Point = FieldBorders::Point;

    static constexpr int kNone = -1;
    struct Stop
    {
        int corner;
        int edge;
    };

    static int GetNext(int corner) { return (corner + 1) % 4; }
    static int GetLast(int corner) { return (corner + 3) % 4; }
    bool IsFilled(int corner) const { return m_heights[corner] > 0; }
    void FindBorders();
    void JoinLines();
    const FieldBorders::Line::End& GetEnd(int edge, int corner) const;
    Point FindCenter(int corner) const;
    template <class IsCrossed, class Use>
    void ForEachPart(const IsCrossed& isCrossed, const Use& use) const;
    int GetUpper(int edge) const { return m_heights[GetNext(edge)] > m_heights[edge] ? GetNext(edge) : edge; }
    void AddWall(int edge, const FieldTriangleHandler& handle) const;

    const FieldBorders& m_borders;
    std::array<GridPoint, 4> m_nails;
    std::array<float, 4> m_heights;
    std::array<std::optional<FieldBorders::Line>, 4> m_lines; ///< where borders cross the edges
    std::array<bool, 4> m_hasBorder{};                        ///< whether they are borders between parts
    std::array<int, 4> m_others{};                            ///< the edge to which a border goes on, unless all meet
    std::optional<Point> m_center;                            ///< where they do, at the base
    std::array<Point, 4> m_centers{}; ///< the same place in the surfaces of the parts to which the corners belong
};
} // namespace Verifier
