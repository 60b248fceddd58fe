#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <cstdint>
#include <map>
#include <set>
#include <vector>

namespace Verifier
{
/// Finds the chunks of a stock, its separate pieces of material, and numbers them from 1 on. Every nail point of the
/// stock tells the chunk that it belongs to, which is how a chunk keeps its id when the stock is cut.
class qdvChunkDetection
{
public:
    struct Chunk
    {
        std::int32_t id;
        std::uint64_t surfacePointCount; ///< on its nails
        double volume;
        geom::TAlignedBox3<float> box;
        cadcam::qdTPoint3d<float> place; ///< on one of its nails, and inside it
    };

    /// Added up since they were taken the last time.
    struct Counters
    {
        std::uint64_t before = 0;
        std::uint64_t now = 0;
        std::uint64_t created = 0;
        std::uint64_t removed = 0;
    };

    enum class Numbering
    {
        /// The largest part of an old chunk keeps its id. What is new gets ids above all others, the largest first.
        KeepIds,
        /// From 1 on, the largest first.
        Renew
    };

    /// Chunks of next to no nail, and films. Who only keeps or restores ids must not change the stock.
    enum class Splinters
    {
        Go,
        Stay
    };

    struct Result
    {
        bool tookSplinters;
        bool hasOtherIds; ///< than after the last update
    };

    /// Looks at what has changed in the stock since somebody has last looked for its chunks. Those that keep their ids
    /// can get other ones in exchange; what isn't named then gets ids above these.
    Result Update(qdvWorkpiece& workpiece, Numbering numbering, const std::map<std::int32_t, std::int32_t>& newIds = {},
        Splinters fate = Splinters::Go);

    /// Whether the last change has surely neither parted nor taken a chunk. Only an update tells what they are like.
    bool HasSameChunks(qdvWorkpiece& workpiece) const;

    /// Whether chunks have come or gone since the counters were taken.
    bool HasNews() const { return m_counters.created + m_counters.removed > 0; }

    /// Chunks that have these ids lie there, too: who names them by their places goes on with the same.
    void KeepPlaces(const std::map<std::int32_t, cadcam::qdTPoint3d<float>>& places);

    /// Nobody wants to know of any.
    void Clear();

    /// As of the last update, by id.
    const std::vector<Chunk>& GetChunks() const { return m_chunks; }
    bool HasChunk(std::int32_t id) const { return std::ranges::binary_search(m_chunks, id, {}, &Chunk::id); }
    Counters TakeCounters() { return std::exchange(m_counters, {m_counters.now, m_counters.now, 0, 0}); }

    /// Chunks keep it with their ids, also while the stock is without them. Returns whether that changes anything.
    bool SetVisible(std::int32_t id, bool isVisible);
    void ShowAll() { m_hiddenChunks.clear(); }
    const std::set<std::int32_t>& GetHiddenChunks() const { return m_hiddenChunks; }
    void SetHiddenChunks(const std::set<std::int32_t>& ids) { m_hiddenChunks = ids; }

private:
    std::vector<Chunk> m_chunks;
    Counters m_counters;
    std::set<std::int32_t> m_hiddenChunks;
};
} // namespace Verifier
