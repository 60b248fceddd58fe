/*
 * Turns the pieces of material found in a stock into a numbered list of chunks, and keeps ids,
 * visibility and counters in step with it. An update sorts the pieces, settles their ids, writes
 * these back to the stock and only then drops splinters. The list stays sorted by id because
 * lookups search it by bisection. Changes are noted in a memory that belongs to the workpiece,
 * which is thrown away on any exception.
 */
#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"

#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/chunks/FindOnlyChunk.h"
#include "qdVerifierCore/src/chunks/MaterialPieces.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cmath>
#include <tuple>
#include <utility>

namespace Verifier
{
namespace
{
using Piece = MaterialPieces::Piece;

/// Larger ones come first, then those nearer to the lower corner of the stock.
bool IsBefore(const Piece& a, const Piece& b)
{
    const auto getKey = [](const Piece& piece)
    {
        const auto& [low, high] = piece.box;
        return std::tuple(low.x, low.y, low.z, high.x, high.y, high.z);
    };
    // The count decides first; the box corners only settle ties, coordinate by coordinate, so that
    // the order doesn't hang on how the pieces were listed.
    if (a.surfacePointCount != b.surfacePointCount)
        return a.surfacePointCount > b.surfacePointCount;
    return getKey(a) < getKey(b);
}

/// Lets every chunk go on in its largest piece. What is new gets ids above all others, and nobody has hidden it yet.
std::vector<std::int32_t> KeepIds(
    const std::vector<Piece>& pieces, const std::vector<std::size_t>& order, std::set<std::int32_t>& hiddenChunks)
{
    std::vector<std::int32_t> ids(pieces.size(), qdvVertexData::kNone);
    std::set<std::int32_t> taken;
    // Pieces come in order of size, so the first one to claim an id is the largest part of the old
    // chunk. With old ids 2, 2 and none in this order, the pieces get 2, 3 and 4.
    for (const std::size_t piece : order)
        if (const std::int32_t id = pieces[piece].chunkId; id != qdvVertexData::kNone && taken.insert(id).second)
            ids[piece] = id;
    std::int32_t lastId = taken.empty() ? 0 : *taken.rbegin();
    // `lastId` looks only at ids that are still in use, so the number of a vanished chunk can come
    // back. Its hidden mark must go then, or the new chunk would inherit it.
    for (const std::size_t piece : order)
        if (ids[piece] == qdvVertexData::kNone)
            hiddenChunks.erase(ids[piece] = ++lastId);
    return ids;
}

// The place in the order gives the id. Pieces that the order leaves out keep `kNone`.
std::vector<std::int32_t> NumberAnew(const std::vector<Piece>& pieces, const std::vector<std::size_t>& order)
{
    std::vector<std::int32_t> ids(pieces.size(), qdvVertexData::kNone);
    for (std::size_t i = 0; i < order.size(); ++i)
        ids[order[i]] = static_cast<std::int32_t>(i) + 1;
    return ids;
}

std::vector<std::int32_t> Exchange(std::vector<std::int32_t> ids, const std::vector<std::size_t>& order,
    const std::map<std::int32_t, std::int32_t>& newIds)
{
    // Unnamed pieces count on from the highest new id, which keeps them clear of all ids given in
    // exchange. With 1 to 5 and 2 to 3, the kept ids 1, 2 and 4 become 5, 3 and 6.
    std::int32_t lastId = 0;
    for (const auto& [oldId, newId] : newIds)
        lastId = std::max(lastId, newId);
    for (const std::size_t piece : order)
    {
        const auto found = newIds.find(ids[piece]);
        ids[piece] = found == newIds.end() ? ++lastId : found->second;
    }
    return ids;
}

bool IsSplinter(const Piece& piece)
{
    // Every interval on a nail has two ends, so this is at most two intervals.
    constexpr std::uint64_t kMostPoints = 4;
    return piece.surfacePointCount <= kMostPoints;
}

/// What stays as a skin where tools nearly touch each other's walls, however far it goes.
bool IsFilm(const Piece& piece, double nailDistance)
{
    constexpr double kThickest = 0.02; // in nail distances
    const double nailCount = static_cast<double>(piece.surfacePointCount) / 2;
    // The limit grows with the number of intervals, so a wide film is still found. For 200 points
    // at a nail distance of 0.5 it is 0.02 * 100 * 0.125 = 0.25.
    return piece.volume < kThickest * nailCount * std::pow(nailDistance, 3);
}
} // namespace

qdvChunkDetection::Result qdvChunkDetection::Update(
    qdvWorkpiece& workpiece, Numbering numbering, const std::map<std::int32_t, std::int32_t>& newIds, Splinters fate)
try
{
    MaterialPieces& material = MaterialPieces::Of(workpiece);
    const std::vector<Piece>& pieces = material.Update(workpiece);
    std::vector<std::size_t> order;
    // Pieces without a surface point get no place in the order, and so no id and no chunk.
    for (std::size_t i = 0; i < pieces.size(); ++i)
        if (pieces[i].surfacePointCount > 0)
            order.push_back(i);
    std::ranges::sort(order, [&](std::size_t a, std::size_t b) { return IsBefore(pieces[a], pieces[b]); });

    // Needed for new numbering, too: the counters and hidden marks below follow a chunk by its
    // kept id, whatever id it has afterwards.
    const std::vector<std::int32_t> keptIds = KeepIds(pieces, order, m_hiddenChunks);
    const std::vector<std::int32_t> ids = numbering == Numbering::Renew ? NumberAnew(pieces, order)
                                          : newIds.empty()              ? keptIds
                                                                        : Exchange(keptIds, order, newIds);
    const bool hasOtherIds = material.SetChunkIds(workpiece, ids);

    const bool removesSplinters = qdDebugSettings::GetRemoveSplinterChunks() != 0;
    std::vector<Chunk> chunks;
    std::set<std::int32_t> splinters;
    std::set<std::int32_t> hiddenChunks;
    std::uint64_t keptCount = 0;
    for (const std::size_t i : order)
    {
        const Piece& piece = pieces[i];
        // The first piece is the largest and is never taken for a film, but it can still be a
        // splinter.
        if (removesSplinters && (IsSplinter(piece) || (i != order.front() && IsFilm(piece, workpiece.GetPrecision()))))
        {
            splinters.insert(ids[i]);
            continue;
        }
        // `HasChunk` still searches the chunks of the last update here, so `m_chunks` must not be
        // replaced before this loop ends.
        keptCount += HasChunk(keptIds[i]);
        if (m_hiddenChunks.contains(keptIds[i]))
            hiddenChunks.insert(ids[i]);
        chunks.push_back({ids[i], piece.surfacePointCount, piece.volume, workpiece.GetReach(piece.box), piece.place});
    }
    // With unchanged ids the old set stays, along with marks of chunks that the stock is without
    // at the moment. Otherwise those marks would name wrong chunks, and only the translated ones
    // go on.
    if (ids != keptIds)
        m_hiddenChunks = std::move(hiddenChunks);
    // Kept ids are distinct, so `keptCount` exceeds neither size and the differences can't wrap
    // around. With 3 chunks before, 2 of them kept and 4 now, 1 was removed and 2 were created.
    m_counters.removed += m_chunks.size() - keptCount;
    m_counters.created += chunks.size() - keptCount;
    m_counters.now = chunks.size();
    m_chunks = std::move(chunks);
    // `HasChunk` relies on this order.
    std::ranges::sort(m_chunks, {}, &Chunk::id);

    // Splinters are missing from the list even if they stay in the stock.
    if (fate == Splinters::Stay)
        return {false, hasOtherIds};
    const bool tookSplinters = !splinters.empty() && RemoveChunks(workpiece, splinters, ChunkSelection::These);
    if (!splinters.empty())
        LogLine() << "Splinter removal: Managed to remove " << (tookSplinters ? splinters.size() : 0) << "/"
                  << splinters.size() << " splinters from a total of " << order.size() << " chunks ";
    return {tookSplinters, hasOtherIds};
}
catch (...)
{
    workpiece.SetPieceMemory({}); // or the changes that were noted would seem to be known
    throw;
}

// Without a changed box nothing can differ. Otherwise the change must lie in one known chunk, and
// no box of another chunk may overlap it; since boxes are coarser than the material, a false
// result only means that an update has to tell.
bool qdvChunkDetection::HasSameChunks(qdvWorkpiece& workpiece) const
try
{
    const ChangedSpace changed = MaterialPieces::Of(workpiece).NoteChanges(workpiece);
    if (!changed.box.IsValid())
        return true;
    const std::int32_t chunkId = FindOnlyChunk(workpiece, changed);
    return HasChunk(chunkId) && std::ranges::none_of(m_chunks, [&](const Chunk& chunk)
                                    { return chunk.id != chunkId && changed.box.Overlaps(chunk.box); });
}
catch (...)
{
    workpiece.SetPieceMemory({}); // as above
    throw;
}

void qdvChunkDetection::KeepPlaces(const std::map<std::int32_t, cadcam::qdTPoint3d<float>>& places)
{
    for (Chunk& chunk : m_chunks)
        if (const auto known = places.find(chunk.id); known != places.end())
            chunk.place = known->second;
}

// Hidden marks outlive this; `ShowAll` drops them.
void qdvChunkDetection::Clear()
{
    m_chunks.clear();
    m_counters = {};
}

bool qdvChunkDetection::SetVisible(std::int32_t id, bool isVisible)
{
    // Showing works for any id with a mark, also for a chunk that is gone, while hiding needs one
    // that exists now.
    return isVisible ? m_hiddenChunks.erase(id) != 0 : HasChunk(id) && m_hiddenChunks.insert(id).second;
}
} // namespace Verifier
