/*
 * Goes through the gaps between the intervals of each nail and keeps, for two different chunks
 * that face each other across one, the smallest gap and the chunk beyond it.
 */
#include "qdVerifierCore/src/chunks/MeasureChunkClearances.h"

#include "qdVerifierCore/src/nails/qdvListSurface.h"

namespace Verifier
{
namespace
{
void Limit(VerifierUtil::ChunkMovability& movability, float gap, std::int32_t obstacle)
{
    if (gap < movability.distance)
        movability = {gap, obstacle};
}
} // namespace

std::map<std::int32_t, ChunkClearance> MeasureChunkClearances(const qdvListSurface& board)
{
    std::map<std::int32_t, ChunkClearance> clearances;
    // Entries lie at even places and exits at odd ones. Heights 0, 4, 6, 9 of chunks 1, 1, 2, 2
    // give a gap of 2, up for 1 and down for 2.
    for (const qdvNail& nail : board.GetNails())
        for (std::size_t exit = 1; exit + 1 < nail.size(); exit += 2)
        {
            const std::int32_t lower = nail[exit].data.chunkId;
            const std::int32_t upper = nail[exit + 1].data.chunkId;
            if (lower == upper)
                continue;
            const float gap = nail[exit + 1].height - nail[exit].height;
            Limit(clearances[lower].up, gap, upper);
            Limit(clearances[upper].down, gap, lower);
        }
    return clearances;
}
} // namespace Verifier
