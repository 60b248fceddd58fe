#pragma once

#include "qdVerifierCore/src/nails/FollowWall.h"
#include "qdVerifierCore/src/nails/qdvHeightField2d.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/fields/GridPart.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>
#include <utility>

namespace Verifier
{
class SweptPlaces;
class ToolWays;

/// Finds where the surface of a height field doesn't simply go on from one nail to the next: at a wall, at an edge, or
/// where its kind (mostly the colour) changes. The result is a `Line` for each pair of neighbouring nails:
///
///     upper nail ____. top             upper nail ____. top and foot
///             a wall |                         an edge `.
///               foot '____ lower nail                    `. lower nail
///
/// If the moves that have cut both nails are known, `SweptSection` computes exactly what lies between them. Else the
/// surfaces of both nails go on as planes, and how a wall runs past the nails around shows where it stands.
class FieldBorders
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    /// Where a border passes between two neighbouring nails.
    struct Line
    {
        /// A point of the surface.
        struct Place
        {
            Point position;
            Point normal;
        };

        /// The end of a nail's surface. If that is curved, two triangles meet at `bend`; else both points are one.
        struct End : Place
        {
            Place bend;
        };

        End top;
        End foot;
        Point normal;           ///< towards the lower nail, across the border; 0 where colours meet on a smooth surface
        std::uint32_t moveWord; ///< the move that has left the wall
        bool isBorder = false;  ///< if not, the surface goes on, and at most bends there
        bool isFollowed = false; ///< whether nails farther away were asked how the border runs
        bool hasMore = false;    ///< whether there is more between the nails, which only finer nails can show
        bool isRidge = false;    ///< whether it may be just the crest that passes side by side have left on a slope

        bool IsThere() const { return isBorder || top.normal != Point(); }
        bool IsWall() const { return top.position != foot.position; }

        /// Returns the normal with which a side of the border is lit: its own one, or at a ridge that of both sides.
        Point Light(const Point& own) const { return isRidge ? Normalized(top.normal + foot.normal) : own; }
    };

    /// The height of the lowest wall, in nail distances of the whole field.
    static constexpr float kLowestWall = 0.1f;

    /// `x` and `y` are the axes of the whole field, of which `field` may be a part that begins at the nail `first`. To
    /// follow a border, nails up to `sight` away are asked. Without `kinds` all of the surface is of one kind. `whole`:
    /// the borders of the whole field if this one has finer nails.
    FieldBorders(const qdvHeightField2d& field, GridPoint first, const qdvHeightField2d::Scaling& x,
        const qdvHeightField2d::Scaling& y, float lowestWall, std::int32_t sight,
        const GridPart<Dual::SurfaceKind>& kinds, const Dual::KindFinder& findKind,
        const FieldBorders* whole = nullptr);

    const FieldBorders& GetWhole() const { return m_whole ? *m_whole : *this; }

    std::size_t GetIndex(GridPoint nail) const { return m_field.GetIndex(nail.x - m_first.x, nail.y - m_first.y); }
    float GetFullHeight() const { return m_field.GetFullHeight(); }
    const qdvHeightField2d::Scaling& GetAxisX() const { return m_axisX; }
    const qdvHeightField2d::Scaling& GetAxisY() const { return m_axisY; }
    const Dual::KindFinder& GetKindFinder() const { return m_findKind; }
    float GetLowestWall() const { return m_lowestWall; }

    /// The height of the material at a nail; 0 where there is so little that its top and its base would coincide.
    float GetHeight(GridPoint nail) const { return GetHeight(GetIndex(nail)); }
    float GetHeight(std::size_t index) const
    {
        const float height = m_field.GetHeight(index);
        return height > m_leastHeight ? height : 0;
    }

    /// Returns the height, or the least one that counts as material if it is lower.
    float Fill(float height) const { return std::max(height, 2 * m_leastHeight); }

    const qdvHeightField2d::GeometryPointer& GetInitialGeometry() const { return m_field.GetInitialGeometry(); }
    Dual::SurfaceKind GetKind(GridPoint nail) const { return m_kinds.IsEmpty() ? Dual::kAnyKind : m_kinds[nail]; }

    /// Nails without material belong to no chunk. The surface reaches up to them, and belongs to that of a nail beside
    /// them.
    qdvVertexData GetData(GridPoint nail) const
    {
        qdvVertexData data = m_field.GetVertexData(GetIndex(nail));
        if (GetHeight(nail) <= 0)
            data.chunkId = FindChunkBeside(nail);
        return data;
    }

    /// The data that a nail would have if it ended in a surface that the given move has cut.
    qdvVertexData GetData(GridPoint nail, std::uint32_t moveWord) const { return WithMove(GetData(nail), moveWord); }
    static qdvVertexData WithMove(qdvVertexData data, std::uint32_t moveWord);

    /// The normal of the surface in which a nail ends. Steps that are finer than the nails count as one slope.
    Point GetNormal(GridPoint nail) const;

    /// Whether surfaces with these normals meet at an edge.
    bool IsSharp(const Point& a, const Point& b) const { return Dot(a, b) < 1 - m_leastTurn; }

    /// Whether a nail isn't as high as its neighbours' mean. If two nails are, there is no wall between them.
    bool Bends(GridPoint nail) const { return Bends(nail, {1, 0}) || Bends(nail, {0, 1}); }

    /// Whether a nail ends in a floor.
    bool IsLevel(GridPoint nail) const { return GetFall(nail) < kLevel; }
    bool IsOneFloor(GridPoint a, GridPoint b) const
    {
        return std::abs(GetHeight(a) - GetHeight(b)) <= m_lowestWall && IsLevel(a) && IsLevel(b);
    }

    /// Whether two nails end on steps, one above the other. Regular ones may let all nails around end in one plane.
    bool AreOnSteps(GridPoint a, GridPoint b) const
    {
        constexpr float kSteep = 0.2f;  // the fall of stairs that surely aren't a floor
        constexpr float kLedge = 0.05f; // the fall of their steps, as along a helix
        const float fall = std::abs(GetHeight(a) - GetHeight(b));
        const float steepest = fall > kSteep * Length(GetWay(b - a)) ? kLedge : kLevel;
        return fall > m_lowestWall && GetFall(a) < steepest && GetFall(b) < steepest;
    }

    /// Whether the surface also falls before the upper nail or behind the lower one, as on slopes. It doesn't at single
    /// steps and grooves.
    bool IsOnSlope(GridPoint upper, GridPoint lower) const
    {
        const GridPoint way = lower - upper;
        const auto falls = [this](GridPoint a, GridPoint b)
        { return IsInField(a) && IsInField(b) && GetHeight(a) - GetHeight(b) > m_lowestWall; };
        return falls(upper - way, upper) || falls(lower, lower + way);
    }

    /// Whether a nail ends in a floor, and as high as another nail but for the tolerance of cuts.
    bool IsLevelWith(GridPoint nail, GridPoint other) const
    {
        return IsLevel(nail) && std::abs(GetHeight(nail) - GetHeight(other)) <= m_field.GetNailTolerance();
    }

    /// Whether two nails may end in one smooth face, which may be curved and have scallops. `ofFall`: how much more
    /// uneven it may be on steep faces, as a share of the difference in height.
    bool IsOneFace(GridPoint a, GridPoint b, float ofFall = 0) const
    {
        constexpr float kLeastCosine = 0.95f;
        constexpr float kUneven = 0.4f; // how far a curved face leaves its plane, by distance and turn of the normal
        const Point from = GetOwnNormal(a);
        const Point to = GetOwnNormal(b);
        const Point way = GetStep(a, b);
        const float low = std::max(m_lowestWall, ofFall * std::abs(way.z));
        if (from == to) // as most are
            return std::abs(Dot(way, from)) < low;
        return Dot(from, to) > kLeastCosine && std::min(std::abs(Dot(way, from)), std::abs(Dot(way, from + to)) / 2) <
                                                   low + kUneven * Length(way) * Length(from - to);
    }

    /// Whether the surface at a point must end before it reaches a nail: that one ends nowhere, or far below it.
    bool IsBeyondRim(GridPoint nail, const Point& point, const Point& normal) const
    {
        constexpr float kFar = 12; // nail distances; grooves of threads are less deep
        return GetKind(nail) == Dual::kHidden || Dot(normal, point - GetTop(nail)) > kFar * m_axisX.spacing;
    }

    /// The height of the lowest step beside a nail that must be seen. Only level floors have such low steps.
    float GetLeastStep(GridPoint nail) const
    {
        return IsLevel(nail) ? m_lowestWall : std::numeric_limits<float>::infinity();
    }

    /// Whether two neighbours of different kinds end in surfaces that meet at an angle, and not in one round surface.
    bool HasCrease(GridPoint a, GridPoint b) const;

    /// Whether there may be a border or a bend between neighbours.
    bool IsBetween(GridPoint a, GridPoint b) const;

    /// Whether a thin wall or a narrow slot may lie between nails that end on one floor.
    bool MayHideWall(std::initializer_list<GridPoint> nails, const ToolWays* ways) const;

    /// Whether a nail is the upper one of two neighbours, to which the top of the line between them belongs.
    bool IsUpper(GridPoint nail, GridPoint other) const
    {
        const float fall = GetHeight(nail) - GetHeight(other);
        return fall > 0 || (fall == 0 && nail.x + nail.y < other.x + other.y);
    }

    /// Whether one nail ends far above the other one, as on a steep wall.
    bool IsSteep(GridPoint a, GridPoint b, float least = 2) const // in nail distances
    {
        return std::abs(GetHeight(a) - GetHeight(b)) > least * m_spacing.x;
    }

    /// Where two colours meet on a steep wall, returns the two heights between which their border runs. All nails along
    /// the border together tell it: from one to the next the wall may fall by far more.
    std::optional<std::pair<float, float>> FindLevels(GridPoint upper, GridPoint lower) const;

    /// Finds the line between two neighbouring nails. Their order doesn't matter.
    Line Find(GridPoint a, GridPoint b, SweptPlaces& swept) const;

    /// The height at which a plane passes a point, given a point of the plane and its normal.
    float GoOn(const Line::Place& from, const Point& to) const;

    /// Whether two opposite corners of a cell are higher than both others.
    bool IsSaddle(GridPoint cell) const;

    /// Whether an edge of a cell lies in a side of the stock. Edges are numbered counter-clockwise from the first nail.
    bool IsSide(GridPoint cell, int edge) const
    {
        return std::array{cell.y == 0, cell.x + 2 == m_axisX.count, cell.y + 2 == m_axisY.count, cell.x == 0}[edge];
    }

    Point GetTop(GridPoint nail) const { return GetBase(nail) + Point{0, 0, GetHeight(nail)}; }
    Point GetBase(GridPoint nail) const { return GetWay(nail) + m_start; }

    /// The foot of a nail, exactly where cuts are computed: slightly beside the grid line.
    Point GetFoot(GridPoint nail) const
    {
        return {m_axisX.GetCoordinate(nail.x), m_axisY.GetCoordinate(nail.y), m_field.GetBase()};
    }

    /// Returns the end that a nail at a point would have in the uncut stock. Its height is 0 where there was none.
    using UncutEnd = qdvHeightField2d::UncutEnd;
    UncutEnd FindUncut(const Point& foot) const;

    /// Whether the uncut stock filled a point. Its shape tells that if it is a cylinder, else the nearest nail.
    bool WasFilled(const Point& point, GridPoint nearest) const
    {
        return m_round ? Length(point - m_round->middle) < m_round->radius
                       : GetHeight(nearest) > 0 || GetData(nearest).HasMove();
    }

private:
    /// The outline of a stock that is an upright cylinder.
    struct Circle
    {
        Point middle; ///< at the base
        float radius;
    };

    /// The surface in which a nail ends.
    struct End
    {
        GridPoint nail;
        Point normal;
    };

    struct Course;

    bool IsInField(GridPoint nail) const
    {
        const auto isInside = [](std::int32_t line, std::int32_t count)
        { return static_cast<std::uint32_t>(line) < static_cast<std::uint32_t>(count); };
        return isInside(nail.x - m_first.x, m_field.GetAxisX().count) &&
               isInside(nail.y - m_first.y, m_field.GetAxisY().count);
    }
    std::int32_t FindChunkBeside(GridPoint nail) const;
    bool IsFilled(GridPoint nail) const { return IsInField(nail) && GetHeight(nail) > 0; }
    UncutEnd GetUncut(GridPoint nail) const;
    UncutEnd FindUncut(const UncutEnd& a, const UncutEnd& b, const Point& way, float share) const;
    bool Bends(GridPoint nail, GridPoint way) const
    {
        const std::size_t index = GetIndex(nail);
        const std::size_t step = GetIndex(nail + way) - index;
        return IsInField(nail + way) && IsInField(nail - way) &&
               std::abs(GetHeight(index - step) - 2 * GetHeight(index) + GetHeight(index + step)) > m_leastBend;
    }

    /// The normal that the nail has stored. It may be that of a wall beside the nail; then it isn't 1 long.
    const Point& GetKnownNormal(GridPoint nail) const { return m_field.GetNormal(GetIndex(nail)); }

    /// How steeply the surface falls there, along X or Y.
    float GetFall(GridPoint nail) const
    {
        const Point& normal = GetKnownNormal(nail);
        const float aside = std::max(std::abs(normal.x), std::abs(normal.y));
        return normal.z > 0 ? aside / normal.z : std::numeric_limits<float>::infinity();
    }
    Point GetOwnNormal(GridPoint nail) const
    {
        constexpr float kWall = 1e-5f; // a smaller Z means a wall beside the nail
        const Point& normal = GetKnownNormal(nail);
        const bool isLevel = normal == kUp || normal.z < kWall || GetHeight(nail) == 0;
        return isLevel ? kUp : normal / Length(normal);
    }
    End GetKnownEnd(GridPoint nail) const;

    /// Limits a height to the range from the base to the top of the stock.
    float Limit(float height) const { return std::clamp(height, m_leastHeight, m_field.GetFullHeight()); }

    bool IsInHollow(GridPoint a, GridPoint b) const;
    bool IsWall(const End& a, const End& b) const;
    bool IsSmooth(const End& a, const End& b) const { return !IsSharp(a.normal, b.normal) && !IsWall(a, b); }
    std::optional<Line> FindSwept(GridPoint upper, GridPoint lower, SweptPlaces& swept) const;
    Line MakeSmoothLine(const Course& course) const;
    Line MakeBorder(const Course& course) const;
    Line MakeSmoothLine(const End& top, const End& foot) const;
    Line MakeLine(GridPoint upper, GridPoint lower, const Point& normal, Line::End top, Line::End foot, bool isFollowed,
        bool isBorder = true) const;
    WallPassage FollowKind(GridPoint upper, GridPoint lower) const;
    std::optional<WallPassage> FindUncutWall(GridPoint upper, GridPoint lower) const;
    WallPassage FollowWall(GridPoint upper, GridPoint lower) const;
    Point GetWay(GridPoint way) const
    {
        return {m_spacing.x * static_cast<float>(way.x), m_spacing.y * static_cast<float>(way.y), 0};
    }
    Point GetStep(GridPoint from, GridPoint to) const
    {
        return GetWay(to - from) + Point{0, 0, GetHeight(to) - GetHeight(from)};
    }

    static constexpr Point kUp{0, 0, 1};
    static constexpr float kLevel = 1e-3f; ///< the fall of floors is less

    const qdvHeightField2d& m_field;
    GridPoint m_first; ///< nail of the field
    qdvHeightField2d::Scaling m_axisX;
    qdvHeightField2d::Scaling m_axisY;
    Point m_start; ///< of the grid's lines
    Point m_spacing;
    const GridPart<Dual::SurfaceKind>& m_kinds; ///< of the nails
    Dual::KindFinder m_findKind;
    float m_leastHeight;
    float m_leastTurn; ///< of the normals at an edge: 1 - the cosine of the angle
    float m_lowestWall;
    std::int32_t m_sight;
    float m_leastBend; ///< how far a nail at an edge or wall is at least from the mean height of its neighbours, twice
    std::optional<Circle> m_round;
    const FieldBorders* m_whole;
};
} // namespace Verifier
