/*
 * Finds how low moves of upright tools have cut at places along a grid line. For a move, the way
 * is split into straight pieces and the outlines are turned into convex solids; both are kept for
 * later calls. Each solid is then swept along each piece that comes near the line, and a place
 * takes over the height, the normal and the move wherever the sweep is lower. Starting from the
 * given moves, the search also tries their neighbours in the sequence.
 */
#include "qdVerifierCore/src/triangulation/SweptPlaces.h"

#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <utility>

namespace Verifier
{
namespace
{
/// In nail distances. So far ways and outlines may be from the straight pieces that stand for them.
constexpr float kDeviation = 0.005f;
} // namespace

// Expects `moveWords` in ascending order, as a word below `end` counts as covered. Returns false
// once a given move has no usable way, and places may already be lowered by then. Neighbours
// without a way only count as misses.
bool SweptPlaces::Lower(std::span<const std::uint32_t> moveWords, std::uint32_t lastWord, const Point& first,
    const Point& last, Places& places)
{
    constexpr std::uint32_t kNext = 4; // of the words of one part
    constexpr int kMisses = 8;
    const auto lower = [&](std::uint32_t word) { return Lower(FindMove(word), first, last, places); };
    std::uint32_t end = 0;
    for (const std::uint32_t word : moveWords)
    {
        if (word < end)
            continue;
        if (FindMove(word).way.empty())
            return false;
        lower(word);
        std::uint32_t before = word;
        // Goes back until eight moves in a row lower nothing, but stays above `end`, which has
        // been tried before. With `end` = 40 and `word` = 60 it tries at most 56, 52, 48 and 44.
        for (int misses = 0; misses < kMisses && before >= end + 2 * kNext;)
        {
            before -= kNext;
            misses = lower(before) ? 0 : misses + 1;
        }
        end = word;
        for (int misses = 0; misses < kMisses && end < lastWord;)
        {
            end += kNext;
            misses = lower(end) ? 0 : misses + 1;
        }
    }
    return true;
}

// Asks for a move only once. One without outlines keeps an empty entry and isn't asked for again.
// Places point to these entries, so an entry has to stay where it is while places are in use.
SweptPlaces::Move& SweptPlaces::FindMove(std::uint32_t moveWord)
{
    const auto [move, isNew] = m_moves.try_emplace(moveWord);
    if (isNew)
        if (const CuttingMove cut = m_findMove(moveWord); !cut.outlines.empty())
            move->second = {FindWay(*cut.trace), &FindSolids(cut)};
    return move->second;
}

std::vector<SweptPlaces::Vector> SweptPlaces::FindWay(const qdvToolTrace& trace) const
{
    constexpr float kUpright = 1e-6f;
    constexpr int kMostPieces = 1024;
    const auto isStraight = [&](int count) // the first one
    {
        const auto getPoint = [&](int i) { return trace.GetPositionAt(0.5f * i / count).position; };
        return Length((getPoint(0) + getPoint(2)) / 2 - getPoint(1)) < kDeviation * m_spacing;
    };
    int count = 1;
    // Doubles the number of pieces until the middle of the first piece lies close enough to its
    // chord. The test with twice the count catches ways whose middle lies on the chord by chance,
    // as in an S. Only the first piece is tested and stands for the others.
    while (count < kMostPieces && !(isStraight(count) && isStraight(2 * count)))
        count *= 2;
    std::vector<Vector> way;
    for (int i = 0; i <= count; ++i)
    {
        const auto frame = trace.GetPositionAt(static_cast<float>(i) / count);
        // A tilted or inverted axis at any sample makes the whole way empty, as the sweeps here
        // are only for upright tools.
        if (const Point axis = frame.GetAxis(); std::max(std::abs(axis.x), std::abs(axis.y)) > kUpright || axis.z < 0)
            return {};
        way.emplace_back(frame.position);
    }
    return way;
}

std::vector<SweptPlaces::Solid>& SweptPlaces::FindSolids(const CuttingMove& cut)
{
    // Moves with the same outlines share their solids, so these are made once.
    const auto [known, isNew] = m_solids.try_emplace(cut.outlines);
    if (isNew)
        for (const auto* const outline : cut.outlines)
            for (SI::qdvConvexSolid& solid : SI::MakeSolidsOfElement(*outline, 0, 0, kDeviation * m_spacing))
                known->second.push_back({std::move(solid)});
    return known->second;
}

/// Returns whether any was higher. Sweeps know neighbours along the first axis, so lines along the other one are
/// mirrored.
bool SweptPlaces::Lower(Move& move, const Point& first, const Point& last, Places& places)
{
    constexpr double kFar = 2.0 * kUnknown;
    const bool isMirrored = first.x == last.x;
    const auto mirror = [&](auto place)
    {
        if (isMirrored)
            std::swap(place.x, place.y);
        return place;
    };
    const Vector start = mirror(Vector(first));
    const double length = mirror(last - first).x;
    const auto [least, most] = std::minmax({start.x, start.x + length});
    SI::qdvUprightSweep::Lane columns;
    for (std::size_t i = 0; i < columns.size(); ++i)
        columns[i] = start.x + length * static_cast<double>(i) / (columns.size() - 1);
    bool isLower = false;
    // A move without a way has no pieces, so its `solids` are never followed.
    for (std::size_t i = 0; i + 1 < move.way.size(); ++i)
        for (auto& [solid, sweep] : *move.solids)
        {
            const Vector from = mirror(move.way[i]) - Vector(0, 0, start.z);
            const Vector to = mirror(move.way[i + 1]) - Vector(0, 0, start.z);
            const double radius = solid.GetLargestRadius();
            // Skips pieces that, even widened by the radius of the solid, don't reach the line.
            if (std::min(from.x, to.x) > most + radius || std::max(from.x, to.x) < least - radius ||
                std::min(from.y, to.y) > start.y + radius || std::max(from.y, to.y) < start.y - radius)
                continue;
            const Vector middle(0, 0, solid.GetMiddle());
            sweep.SetWay(solid, {0, 0, 1}, from + middle, to + middle, false);
            SI::qdvUprightSweep::Ends ends;
            sweep.FindEnds(
                sweep.GetRow(start.y), columns.data(), SI::GridColumns::kPadding, {-kFar, kFar}, false, ends);
            const Vector way(to.x - from.x, to.y - from.y, 0);
            // A plunge has no length in the plane. The lower limit keeps the division finite, and
            // the share below becomes 0.
            const double share = 1 / std::max(Dot(way, way), std::numeric_limits<double>::min());
            for (std::int32_t k = 0; k < SI::GridColumns::kPadding; ++k)
            {
                // Where heights are equal, the move that came first keeps the place.
                if (!(ends.heights[k] < places[k].height))
                    continue;
                isLower = true;
                // The third value leads from the place to the nearest point of the piece, in the
                // plane. With `beside` = (-4, 3) and `way` = (10, 0) the share is 40 / 100 = 0.4,
                // which gives (0, 3).
                const Vector beside(from.x - columns[k], from.y - start.y, 0);
                places[k] = {static_cast<float>(ends.heights[k]), mirror(ends.GetRise(k).GetNormal(false)),
                    mirror(Point(beside + way * std::clamp(-Dot(beside, way) * share, 0.0, 1.0))), &move};
            }
        }
    return isLower;
}
} // namespace Verifier
