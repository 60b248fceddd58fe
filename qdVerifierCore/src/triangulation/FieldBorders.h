#pragma once

#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/triangulation/FollowWall.h"
#include "qdVerifierCore/src/triangulation/GridPart.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
/// Where the surface of a height field doesn't just go on from one nail to the next: at walls, at edges, and where it
/// changes its kind.
class FieldBorders
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// A place on a border. At a wall it is an upright line.
    struct Line
    {
        Point top;
        Point foot;
        Point normal; ///< towards the lower nail, square to the border; none where colours meet on a smooth surface

        bool IsWall() const { return top.z != foot.z; }
    };

    /// Without kinds all of the surface is alike.
    FieldBorders(const qdvHeightField2d& field, const GridPart<Dual::SurfaceKind>& kinds);

    /// Of the material at a nail; 0 where its top and its base would lie in one place.
    float GetHeight(GridPoint nail) const
    {
        const float height = m_field.GetHeight(m_field.GetIndex(nail.x, nail.y));
        return height > m_leastHeight ? height : 0;
    }
    Dual::SurfaceKind GetKind(GridPoint nail) const { return m_kinds.IsEmpty() ? Dual::kAnyKind : m_kinds[nail]; }

    /// Of the surface in which a nail ends.
    Point GetNormal(GridPoint nail) const;

    /// Whether surfaces with these normals meet at an edge.
    bool IsSharp(const Point& a, const Point& b) const { return Dot(a, b) < 1 - m_leastTurn; }

    /// Whether the nails end so nearly in a line around these neighbours that there can't be an edge or a wall between
    /// them. That is so in most places, and heights tell it faster than normals.
    bool IsStraight(GridPoint a, GridPoint b) const
    {
        const std::size_t index = m_field.GetIndex(a.x, a.y);
        const auto step = static_cast<std::ptrdiff_t>(m_field.GetIndex(b.x, b.y) - index);
        const float* const height = &m_field.GetHeights()[index];
        const auto bends = [&](const float* nail)
        { return std::abs(nail[-step] - 2 * *nail + nail[step]) > m_leastBend; };
        return !(IsInField(a + a - b) && bends(height)) && !(IsInField(b + b - a) && bends(height + step));
    }

    /// Whether there is a border between neighbours.
    bool IsBetween(GridPoint a, GridPoint b) const;

    /// The same from both sides.
    Line Find(GridPoint a, GridPoint b) const;

    /// The height of a nail's surface at one place, when it is known at another one.
    float GoOn(GridPoint nail, const Point& from, const Point& to) const;

    /// Whether less than half of the nails around a cell reach above a height.
    bool AreFewAbove(GridPoint first, float height) const;

    Point GetTop(GridPoint nail) const { return GetBase(nail) + Point{0, 0, GetHeight(nail)}; }
    Point GetBase(GridPoint nail) const;

private:
    bool IsInField(GridPoint nail) const
    {
        return std::min(nail.x, nail.y) >= 0 && nail.x < m_field.GetAxisX().count && nail.y < m_field.GetAxisY().count;
    }
    bool IsEdge(GridPoint a, GridPoint b) const;
    bool IsWall(GridPoint upper, GridPoint lower) const;
    bool IsOnSlope(GridPoint upper, GridPoint lower) const;
    Line FindWall(GridPoint upper, GridPoint lower) const;
    Line FindMeeting(GridPoint upper, GridPoint lower) const;
    Line MakeLine(GridPoint upper, GridPoint lower, float place, const Point& normal, float rise, float lowRise) const;
    WallPassage FollowKind(GridPoint upper, GridPoint lower) const;
    WallPassage FollowWall(GridPoint upper, GridPoint lower) const;
    Point MeasureSlope(GridPoint nail) const;
    Point GetGradient(GridPoint nail) const;
    float GetRise(GridPoint nail, const Point& way) const;
    Point GetSlope(GridPoint nail) const;
    Point GetWay(GridPoint way) const;

    const qdvHeightField2d& m_field;
    const GridPart<Dual::SurfaceKind>& m_kinds; ///< of the nails
    float m_leastHeight;
    float m_leastTurn; ///< of an edge
    float m_lowestWall;
    float m_leastBend; ///< from nail to nail, at an edge or beside a wall
};
} // namespace Verifier
