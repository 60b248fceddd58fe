#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"

#include <array>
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
/// Computes from the moves (`ToolWays`) what they have left at places between the nails: how high the material reaches,
/// in which surface, and which move has left that. It keeps what it has found, and belongs to one thread.
class SweptPlaces
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    static constexpr float kUnknown = 1e30f; ///< the height where no known move has been
    static constexpr float kWall = 0.35f;    ///< normals of steep surfaces rise less than that
    /// The same for slopes that nails can't light evenly, as they are far apart there.
    static constexpr float kSlope = 0.5f;

    struct Place
    {
        float height;
        Point normal;
        const ToolWays::Piece* way = nullptr; ///< the piece of a way on which a tool has left it, if one has
        std::uint32_t moveWord = 0;           ///< the move that has left it
    };
    using Places = std::array<Place, SI::GridColumns::kPadding>;

    /// If a later move takes less than the tolerance from a place, the earlier move counts as the one that has left it,
    /// as at the nails.
    explicit SweptPlaces(const ToolWays* ways, float tolerance = 0) : m_ways(ways), m_tolerance(tolerance) {}

    bool HasMoves() const { return m_ways && m_ways->GetMoveCount() > 0; }
    bool Knows(std::uint32_t moveWord) const { return m_ways && !m_ways->FindCut(moveWord).pieces.empty(); }
    bool IsMilled(std::uint32_t moveWord) const { return m_ways && m_ways->FindCutter(moveWord); }
    const ToolWays* GetWays() const { return m_ways; }
    float GetUncutTop() const { return m_ways->GetUncutTop(); }

    /// The axis around which a move went, or null until somebody has looked for it. It is kept here, since everything
    /// that the move has left asks for it.
    std::shared_ptr<const Dual::Outline::Axis>& GetAxis(std::uint32_t moveWord) const { return m_axes[moveWord]; }

    /// Lowers places, which lie evenly along a line of the grid, to what the moves have left there. Heights count from
    /// the line; below it nothing is left.
    void Lower(const Point& first, const Point& last, Places& places);

    /// Does the same for a stretch of the last line, but only with the moves that have left something there.
    void LowerAgain(const Point& first, const Point& last, Places& places);

    /// Returns which move has left a wall on the last line, beside a place in it. That is the first move that went down
    /// to the foot of the wall, but for a margin; or `last` itself, if that has the same tool.
    std::uint32_t FindFirst(const Point& place, std::uint32_t last, float margin) const;

    /// The normal with which a steep surface is lit.
    struct Light
    {
        Point normal;
        bool isOfOnePass; ///< if not, several passes have left it together, with scallops between them
    };

    /// The normal must be known nearly. Returns nothing where the moves don't tell more.
    std::optional<Light> FindLight(const Point& place, const Point& normal, float spacing) const;

    /// A small rounding: what a hollow arc in the outline of a tool has left on a piece of its way. Nails meet only a
    /// few places of it.
    struct Rounding
    {
        const cadcam::qd2dArc<double>* arc;
        ToolWays::Piece way;
        std::uint32_t moveWord;

        /// The nearest place on the rounding, the normal there, and whether that place isn't on its border.
        std::tuple<Point, Point, bool> FindNearest(const Point& place) const;
    };

    bool HasRoundings() const { return m_ways && m_ways->HasHollows(); }

    /// The rounding on which a place lies, but for a margin in nail distances: that of the given move, or else of a
    /// later one. May be called only if there are some.
    std::optional<Rounding> FindRounding(
        const Point& place, const Point& normal, std::uint32_t moveWord, float margin = 0.1f) const;

private:
    using Cutter = ToolWays::Cutter;
    using Box = ToolWays::Box;

    /// A piece of a way that may have left a place as low as `height`, or a box that holds such pieces.
    struct Source
    {
        float height;
        std::uint32_t moveWord; ///< unused for a box
        const ToolWays::Group* group;
        const Cutter* cutter;
        std::size_t level; ///< of the box
        std::size_t index; ///< of the box, or of the piece

        /// Among those that have left the same height, the first move counts, whatever else there is.
        friend bool operator>(const Source& a, const Source& b)
        {
            return std::tie(a.height, a.moveWord, a.index) > std::tie(b.height, b.moveWord, b.index);
        }
    };

    using Pieces = std::vector<const ToolWays::Piece*>;

    const Pieces& FindNear(const ToolWays::Group& group, const Point& tip, float reach, float spacing) const;
    bool LightBetween(const Pieces& pieces, const ToolWays::Piece& own, const Point& from, float radius, float spacing,
        Light& light) const;
    void Open(const Source& box);
    bool FindNext(float top);
    void Lower(const Source& source, Places& places);

    const ToolWays* m_ways;
    float m_tolerance;
    mutable std::unordered_map<std::uint32_t, std::shared_ptr<const Dual::Outline::Axis>> m_axes;
    /// For each solid of a cutter, the sweeps on its last ways.
    std::map<const Cutter*, std::vector<SI::qdvUprightSweep>> m_sweeps;
    /// For each group and reach in nail distances, the pieces around the last tip that was asked for, and some more.
    mutable std::map<std::pair<const ToolWays::Group*, float>, std::pair<Box, std::vector<ToolWays::Piece>>> m_near;
    mutable Pieces m_found; ///< of these
    Box m_line;
    std::vector<Source> m_next;    ///< a heap, the lowest one first
    std::vector<Source> m_sources; ///< pieces, as they came from there
    Point m_first;
    Point m_last;
};
} // namespace Verifier
