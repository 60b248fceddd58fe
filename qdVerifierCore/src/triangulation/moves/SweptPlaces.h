#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"

#include <algorithm>
#include <array>
#include <limits>
#include <map>
#include <memory>
#include <optional>
#include <span>
#include <tuple>
#include <unordered_map>
#include <vector>

namespace Verifier::Dual::Outline
{
struct Axis;
} // namespace Verifier::Dual::Outline

namespace Verifier
{
/// Computes from the moves (`ToolWays`) what they have left between the nails of a height field: how high the material
/// reaches, in which surface, and which move has cut that. It does so for places that lie evenly on a line of the grid:
/// 1. All places begin at the height of the uncut stock.
/// 2. The piece of a tool's path that may have cut deepest comes next. Places that it has passed below get lower.
/// 3. As soon as no other piece can have cut below the highest place, the result is complete.
///
/// An object keeps what it has computed, as neighbours ask for nearly the same. So each thread needs its own.
class SweptPlaces
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    static constexpr float kUnknown = 1e30f; ///< the height where no known move has been
    static constexpr float kWall = 0.35f;    ///< the normals of walls have a smaller Z
    static constexpr float kSlope = 0.5f; ///< the same for slopes so steep that nails are too far apart to light them

    /// The surface at one place of the line.
    struct Place
    {
        float height; ///< above the line
        Point normal;
        const ToolWays::Piece* way = nullptr; ///< the piece of a tool's path from which it was cut; null if it is uncut
        std::uint32_t moveWord = 0;           ///< the move that has cut it; 0 if it is uncut
    };
    using Places = std::array<Place, SI::GridColumns::kPadding>;

    /// A move that takes less than the tolerance from an earlier one's surface doesn't count, as at the nails.
    explicit SweptPlaces(const ToolWays* ways, float tolerance = 0) : m_ways(ways), m_tolerance(tolerance) {}

    bool HasMoves() const { return m_ways && m_ways->GetMoveCount() > 0; }
    bool Knows(std::uint32_t moveWord) const { return m_ways && !m_ways->FindCut(moveWord).pieces.empty(); }
    bool IsMilled(std::uint32_t moveWord) const { return m_ways && m_ways->FindCutter(moveWord); }
    const ToolWays* GetWays() const { return m_ways; }

    /// Whether the tip of an upright tool stayed above a height on a whole move.
    bool StayedAbove(std::uint32_t moveWord, float height) const
    {
        const auto isAbove = [height](const ToolWays::Piece& way) { return std::min(way.from.z, way.to.z) > height; };
        return Knows(moveWord) && std::ranges::all_of(m_ways->FindCut(moveWord).pieces, isAbove);
    }
    float GetUncutTop() const { return m_ways->GetUncutTop(); }

    /// A cache for the axis around which a move went; null until somebody has looked for it.
    std::shared_ptr<const Dual::Outline::Axis>& GetAxis(std::uint32_t moveWord) const { return m_axes[moveWord]; }

    /// Notes that somebody has asked how the moves go on up to this one.
    void NoteMove(std::uint64_t number) const { m_askedMoves = std::max(m_askedMoves, number + 1); }

    /// So many of the first moves were asked for that. What was found may change with any of them.
    std::uint64_t GetAskedMoves() const { return m_askedMoves; }

    /// Looks for the pieces around a space, so that `Lower` is faster for many lines there. It forgets the space when
    /// it is asked for a line outside, and enters others by itself where many pieces lie.
    void Enter(const geom::TAlignedBox3<float>& space);

    /// Lowers places, which lie evenly from `first` to `last`, to what the moves have left above that line.
    void Lower(const Point& first, const Point& last, Places& places);

    /// The same for places of the uncut stock, and for lines that neighbours ask for again. Valid until the next call.
    const Places& GetRow(const Point& first, const Point& last);

    /// Does the same for a stretch of the last line. That is faster, as only pieces found for the whole line count.
    void LowerAgain(const Point& first, const Point& last, Places& places);

    /// Returns an object for lines that begin near a point, at its height, and are up to one nail distance long. It has
    /// entered a small region there. That pays where most nails are asked for such lines.
    SweptPlaces& GetNear(const Point& point);

    /// Returns the move that has cut a wall on the last line: the first one that went down to its foot, but for a
    /// margin. `point` lies in the wall. `last`, which touched it last, counts if both moves have the same tool.
    std::uint32_t FindFirst(const Point& point, std::uint32_t last, float margin) const;

    /// The normal with which a steep surface is lit.
    struct Light
    {
        Point normal;
        bool isOfOnePass; ///< if not, it is that of the surface which several passes have cut, without their scallops
    };

    /// How far apart the places are that are lit. Along a steep wall, the nails of a height field may be as far above
    /// each other as they like.
    struct Cell
    {
        float width;
        float height = ToolWays::Box::kFar;
    };

    /// Returns the exact normal for lighting a point whose normal is roughly known, if the moves tell it. Scallops
    /// narrower than two cells are lit as one smooth surface. `only`: the cutter that has left the surface, if known.
    std::optional<Light> FindLight(
        const Point& point, const Point& normal, const Cell& cell, const ToolWays::Cutter* only = nullptr) const;

    /// Whether any tool has a rounding. Others leave no walls that `FindLightOfWall` knows.
    bool LightsWalls() const { return m_ways && m_ways->HasRoundedCutters(); }

    /// The same as `FindLight`, if `LightsWalls`, for a steep wall that a move has left in a board of upright nails,
    /// whose cells are as high as wide. The wall may seem to hang over a little.
    std::optional<Point> FindLightOfWall(
        const Point& point, const Point& normal, std::uint32_t moveWord, float spacing) const;

    /// The rounded edge that a hollow arc in a tool's outline cuts on a piece of its path. Few nails meet small ones.
    struct Rounding
    {
        const cadcam::qd2dArc<double>* arc;
        ToolWays::Piece way;
        std::uint32_t moveWord;

        /// The nearest point of the rounding, its normal, and whether it lies within the rounding, not at its border.
        std::tuple<Point, Point, bool> FindNearest(const Point& point) const;
    };

    bool HasRoundings() const { return m_ways && m_ways->HasHollows(); }

    /// The rounding within `margin` nail distances of a point, if `HasRoundings`: of the given move or a later one.
    std::optional<Rounding> FindRounding(
        const Point& point, const Point& normal, std::uint32_t moveWord, float margin = 0.1f) const;

private:
    using Cutter = ToolWays::Cutter;
    using Box = ToolWays::Box;

    /// A piece of a tool's path that may have cut down to `height`, or a box with such pieces.
    struct Source
    {
        static constexpr std::uint32_t kAll = std::numeric_limits<std::uint32_t>::max();

        float height;
        std::uint32_t moveWord = 0; ///< 0 for a box
        std::uint32_t index = 0;    ///< of the box, or of the piece
        std::uint32_t level = kAll; ///< of the box; `kAll` for the one around all of the group or stretch
        const ToolWays::Group* group;
        const Cutter* cutter;
        const ToolWays::Stretch* stretch = nullptr; ///< null for a box around stretches
        const ToolWays::Piece* piece = nullptr;     ///< null for a box
        float gap = 0;                              ///< between the piece and `m_middle`, seen from above, at least
        std::array<float, 2> outwards{};            ///< how much that grows along X and Y, at least

        /// The deepest one comes first. Of those that are as deep, the first move does, whichever boxes there are.
        friend bool operator>(const Source& a, const Source& b)
        {
            return std::tie(a.height, a.moveWord, a.index) > std::tie(b.height, b.moveWord, b.index);
        }
    };

    /// The pieces around a space with many lines, the deepest ones first. Their heights hold for the whole space.
    struct Space
    {
        Box box;
        std::vector<Source> pieces;
    };

    struct HashLine
    {
        std::size_t operator()(const std::pair<Point, Point>& line) const;
    };

    /// A piece on which a tool has passed a point, and where its tip was nearest.
    struct Pass
    {
        const ToolWays::Piece* piece;
        Point tip;
    };
    using Passes = std::vector<Pass>;

    const Passes& FindNear(
        const ToolWays::Group& group, const Point& tip, const Point& point, float radius, const Cell& cell) const;
    void LightBetween(const Passes& passes, const Pass& own, float radius, const Cell& cell, Light& light) const;
    Box FindReach(const Cutter& cutter) const;
    Source MakeSource(const Source& stretch, const ToolWays::Piece& piece, std::size_t index, float reach) const;
    bool Misses(const Source& piece, const Point& place, float reach) const;
    void Add(const Source& next);
    void AddOfSpace(float top);
    void Open(const Source& box);
    bool FindNext(float top);
    void Lower(const Source& source, Places& places);

    const ToolWays* m_ways;
    float m_tolerance;
    std::map<std::pair<float, float>, std::unique_ptr<SweptPlaces>> m_regions; ///< see `GetNear`
    mutable std::unordered_map<std::uint32_t, std::shared_ptr<const Dual::Outline::Axis>> m_axes;
    mutable std::uint64_t m_askedMoves = 0;
    /// For each solid of a cutter, what it sweeps on the pieces that were used last.
    std::map<const Cutter*, std::vector<SI::qdvUprightSweep>> m_sweeps;
    /// The last result of `FindNear` for each group, from a somewhat larger box, which is given with it.
    mutable std::map<const ToolWays::Group*, std::pair<Box, std::vector<std::pair<Box, ToolWays::Piece>>>> m_near;
    mutable Passes m_found; ///< what `FindNear` returns
    Box m_line;             ///< around the line of the last call of `Lower`
    std::unordered_map<std::pair<Point, Point>, Places, HashLine> m_rows; ///< what `GetRow` knows
    std::optional<Space> m_space;                                         ///< in which the last line lies
    std::size_t m_nextInSpace = 0; ///< the first of its pieces that hasn't been looked at
    Point m_middle;                ///< of the space, or of the line if it lies in none
    float m_top = 0;               ///< of the uncut stock above the line: tools that stayed higher have cut nothing
    std::vector<Source> m_next;    ///< a heap of what hasn't been looked at, the deepest one first
    std::vector<Source> m_sources; ///< the pieces that have come from there, in their order
    Point m_first;                 ///< of the line, or the stretch of it, whose places are being lowered
    Point m_last;
};
} // namespace Verifier
