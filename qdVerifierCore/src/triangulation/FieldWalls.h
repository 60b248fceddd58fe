#pragma once

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/triangulation/FollowWall.h"
#include "qdVerifierCore/src/triangulation/qdvROAMPatchGrid.h"

#include <array>
#include <optional>

namespace Verifier
{
/// Where the walls of a height field stand. Two nails only tell that there is one between them, but how it runs past
/// the nails around tells its place, so that round walls look round.
class FieldWalls
{
public:
    using Point = cadcam::qdTPoint3d<float>;
    using GridPoint = Roam::GridPoint;

    explicit FieldWalls(const qdvHeightField2d& field) : m_field(field) {}

    /// Whether any two of the nails are neighbours with a wall between them.
    bool StandBetween(const std::array<GridPoint, 3>& nails) const;
    bool StandBetween(const std::array<Point, 3>& places) const;

    /// Corners of the surface lie on nails. Those beside a wall move to it.
    Point Move(const Point& corner) const;

    /// Out of the material, of the wall to which the corner moves; none where that doesn't go on to both sides.
    /// The normal of a triangle there tells the sides of the stock, which are flat.
    std::optional<Point> FindNormal(const Point& corner, const Point& normal) const;

    /// Where the nearest nail ends. Large triangles pass there only nearly.
    Point FindEnd(const Point& place) const;

private:
    /// A wall beside a nail.
    struct Wall
    {
        GridPoint way; ///< to the neighbour behind it
        NailWall place;
    };

    bool IsBetween(GridPoint a, GridPoint b) const;
    std::optional<Wall> FindWall(GridPoint nail, GridPoint along) const;

    GridPoint FindNail(const Point& place) const;
    bool IsInField(GridPoint nail) const;
    float GetHeight(GridPoint nail) const;
    Point GetNormal(GridPoint nail) const;
    Point GetSlope(GridPoint nail) const;
    Point GetWay(GridPoint way) const;

    const qdvHeightField2d& m_field;
};
} // namespace Verifier
