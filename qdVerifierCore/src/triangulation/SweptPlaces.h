#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdVerifierCore/src/triangulation/ToolWays.h"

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
/// What all moves have left between nails. It keeps what it has found, for one thread.
class SweptPlaces
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    static constexpr float kUnknown = 1e30f; ///< the height where no known move has been
    static constexpr float kWall = 0.35f;    ///< normals of steep surfaces rise less
    static constexpr float kSlope = 0.5f; ///< the same of those that nails don't light evenly, as these lie far apart

    struct Place
    {
        float height;
        Point normal;
        const ToolWays::Piece* way = nullptr; ///< on which a tool has left it, if one has
        std::uint32_t moveWord = 0;           ///< of the move
    };
    using Places = std::array<Place, SI::GridColumns::kPadding>;

    /// What later moves hardly change belongs to the first one, as at nails with that tolerance.
    explicit SweptPlaces(const ToolWays* ways, float tolerance = 0) : m_ways(ways), m_tolerance(tolerance) {}

    bool HasMoves() const { return m_ways && m_ways->GetMoveCount() > 0; }
    bool Knows(std::uint32_t moveWord) const { return m_ways && !m_ways->FindCut(moveWord).pieces.empty(); }
    const ToolWays* GetWays() const { return m_ways; }
    float GetUncutTop() const { return m_ways->GetUncutTop(); }

    /// Around which a move went, or null until somebody has looked: all that it has left asks for it.
    std::shared_ptr<const Dual::Outline::Axis>& GetAxis(std::uint32_t moveWord) const { return m_axes[moveWord]; }

    /// Lowers places, which lie evenly along a line of the grid, to what the moves have left there. Heights count from
    /// the line, below which nothing is left.
    void Lower(const Point& first, const Point& last, Places& places);

    /// The same for a stretch of the last line, to what has left its places.
    void LowerAgain(const Point& first, const Point& last, Places& places);

    /// Which move has left a wall on the last line, beside a place in it: of those that went down to its foot, but for
    /// a margin, the first one; else the last one itself, if that has the same tool.
    std::uint32_t FindFirst(const Point& place, std::uint32_t last, float margin) const;

    /// How a steep surface lies.
    struct Light
    {
        Point normal;
        bool isOfOnePass; ///< else several have left it together, and scallops between them
    };

    /// That of the tool there is known, nearly.
    std::optional<Light> FindLight(const Point& place, const Point& normal, float spacing) const;

    /// What a hollow arc of a tool has left on a piece of its way. Nails meet only a few places of a small one.
    struct Rounding
    {
        const cadcam::qd2dArc<double>* arc;
        ToolWays::Piece way;
        std::uint32_t moveWord;

        /// The nearest place on it, with the normal, and whether that isn't on its border.
        std::tuple<Point, Point, bool> FindNearest(const Point& place) const;
    };

    bool HasRoundings() const { return m_ways && m_ways->HasHollows(); }

    /// On which a place lies, but for a margin in nail distances: that of the move, or else of a later one. There must
    /// be some.
    std::optional<Rounding> FindRounding(
        const Point& place, const Point& normal, std::uint32_t moveWord, float margin = 0.1f) const;

private:
    using Cutter = ToolWays::Cutter;
    using Box = ToolWays::Box;

    /// A piece of a way that may have left a place so low, or a box that holds some.
    struct Source
    {
        float height;
        std::uint32_t moveWord; ///< none of a box
        const ToolWays::Group* group;
        const Cutter* cutter;
        std::size_t level; ///< of the box
        std::size_t index; ///< of the box, or of the piece

        /// Where several have left the same, it counts as that of the first one, whatever else there is.
        friend bool operator>(const Source& a, const Source& b)
        {
            return std::tie(a.height, a.moveWord, a.index) > std::tie(b.height, b.moveWord, b.index);
        }
    };

    bool LightBetween(std::span<const ToolWays::Piece> pieces, const ToolWays::Piece& own, const Point& from,
        float radius, float spacing, Light& light) const;
    void Open(const Source& box);
    bool FindNext(float top);
    void Lower(const Cutter& cutter, const ToolWays::Piece& piece, Places& places);

    const ToolWays* m_ways;
    float m_tolerance;
    mutable std::unordered_map<std::uint32_t, std::shared_ptr<const Dual::Outline::Axis>> m_axes;
    std::map<const Cutter*, std::vector<SI::qdvUprightSweep>> m_sweeps; ///< of its solids, on their last way
    Box m_line;
    std::vector<Source> m_next;    ///< a heap, the lowest one first
    std::vector<Source> m_sources; ///< pieces, as they came from there
    Point m_first;
    Point m_last;
};
} // namespace Verifier
