#pragma once

#include "qdVerifierCore/SolidIntersection/src/swept/qdvUprightSweep.h"
#include "qdVerifierCore/src/triangulation/ToolWays.h"

#include <array>
#include <map>
#include <tuple>
#include <utility>
#include <vector>

namespace Verifier
{
/// What all moves have left between nails. It keeps what it has found, for one thread.
class SweptPlaces
{
public:
    using Point = cadcam::qdTPoint3d<float>;

    static constexpr float kUnknown = 1e30f; ///< the height where no known move has been

    struct Place
    {
        float height;
        Point normal;
        Point inside{};             ///< from there to the tool's way
        std::uint32_t moveWord = 0; ///< of the move that has left it, if one has
    };
    using Places = std::array<Place, SI::GridColumns::kPadding>;

    explicit SweptPlaces(const ToolWays* ways) : m_ways(ways) {}

    bool Knows(std::uint32_t moveWord) const { return m_ways && m_ways->Has(moveWord); }
    float GetUncutTop() const { return m_ways->GetUncutTop(); }

    /// Lowers places, which lie evenly along a line of the grid, to what the moves have left there. Heights count from
    /// the line, below which nothing is left.
    void Lower(const Point& first, const Point& last, Places& places);

    /// The same for a stretch of the last line, to what has left its places.
    void LowerAgain(const Point& first, const Point& last, Places& places);

private:
    using Cutter = ToolWays::Cutter;
    using Box = ToolWays::Box;

    /// A piece of a way that may have left a place so low.
    struct Source
    {
        float height;
        const Cutter* cutter;
        const ToolWays::Piece* piece;

        /// Where several have left the same, it counts as that of the first one, whatever else there is.
        friend bool operator<(const Source& a, const Source& b)
        {
            return std::tie(a.height, a.piece->moveWord, a.piece) < std::tie(b.height, b.piece->moveWord, b.piece);
        }
    };

    void LookAround(const Box& line);
    void Lower(const Cutter& cutter, const ToolWays::Piece& piece, Places& places);

    const ToolWays* m_ways;
    std::map<const Cutter*, std::vector<SI::qdvUprightSweep>> m_sweeps; ///< of its solids, on their last way
    Box m_area;
    std::vector<std::pair<const Cutter*, ToolWays::Piece>> m_near; ///< all that reach into the area
    std::vector<Source> m_sources;                                 ///< of the places
    Point m_first;
    Point m_last;
};
} // namespace Verifier
