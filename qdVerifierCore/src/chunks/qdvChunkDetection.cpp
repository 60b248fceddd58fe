#include "qdVerifierCore/src/chunks/qdvChunkDetection.h"

#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/chunks/JoinTouchingMaterial.h"
#include "qdVerifierCore/src/workpiece/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvVertexData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierGeom/ToAlignedBox.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <limits>
#include <map>
#include <set>
#include <tuple>
#include <utility>

namespace Verifier
{
namespace
{
using Chunk = qdvChunkDetection::Chunk;
using Point = cadcam::qdTPoint3d<float>;

constexpr std::uint32_t kNoPiece = ~0u;

/// A chunk on the way to its id.
struct Piece
{
    Chunk chunk{qdvVertexData::kNone, 0, 0, {}};
    std::int32_t oldId = qdvVertexData::kNone; ///< the smallest one in its material
};

/// The pieces, and for every interval, numbered through all boards, the one it belongs to.
struct Pieces
{
    std::vector<Piece> pieces;
    std::vector<std::uint32_t> ofIntervals;
};

/// How much of the stock's volume a nail stands for, as in `qdvVolumeComputation`.
double GetNailArea(const qdvMaterialBoard& board, std::int32_t i, std::int32_t j)
{
    const double area = static_cast<double>(board.firstAxis.spacing) * board.secondAxis.spacing;
    const bool isOnBorder = i == 0 || j == 0 || i == board.firstAxis.count - 1 || j == board.secondAxis.count - 1;
    return board.isHeightField && isOnBorder ? area / 2 : area;
}

void AddInterval(Piece& piece, const qdvMaterialBoard& board, std::int32_t i, std::int32_t j,
    const qdvMaterialBoard::Interval& interval, double area)
{
    Chunk& chunk = piece.chunk;
    chunk.surfacePointCount += board.isHeightField ? 1 : 2;
    chunk.volume += area * (static_cast<double>(interval.high) - interval.low);

    const float x = board.firstAxis.GetCoordinate(i);
    const float y = board.secondAxis.GetCoordinate(j);
    chunk.box.Extend(util::FromNewZ(board.direction, Point{x, y, interval.low}));
    chunk.box.Extend(util::FromNewZ(board.direction, Point{x, y, interval.high}));

    constexpr std::int32_t kLastId = std::numeric_limits<std::int32_t>::max() / 2; // leaves room for new ones
    if (interval.chunkId > 0 && interval.chunkId <= kLastId &&
        (piece.oldId == qdvVertexData::kNone || interval.chunkId < piece.oldId))
        piece.oldId = interval.chunkId;
}

std::size_t CountIntervals(const std::vector<qdvMaterialBoard>& boards)
{
    std::size_t count = 0;
    for (const qdvMaterialBoard& board : boards)
        count += board.intervals.size();
    return count;
}

Pieces FindPieces(const std::vector<qdvMaterialBoard>& boards)
{
    qdvDsu sets(CountIntervals(boards));
    JoinTouchingMaterial(boards, sets);

    Pieces result;
    result.ofIntervals.resize(CountIntervals(boards), kNoPiece);
    std::uint32_t number = 0;
    for (const qdvMaterialBoard& board : boards)
        for (std::int32_t j = board.nails.y0; j < board.nails.y1; ++j)
            for (std::int32_t i = board.nails.x0; i < board.nails.x1; ++i)
            {
                const double area = GetNailArea(board, i, j) / static_cast<double>(boards.size());
                for (const qdvMaterialBoard::Interval& interval : board.GetIntervals(i, j))
                {
                    const std::uint32_t first = sets.Find(number); // the first interval of the piece comes first
                    if (first == number)
                    {
                        result.ofIntervals[number] = static_cast<std::uint32_t>(result.pieces.size());
                        result.pieces.emplace_back();
                    }
                    const std::uint32_t piece = result.ofIntervals[first];
                    result.ofIntervals[number++] = piece;
                    AddInterval(result.pieces[piece], board, i, j, interval, area);
                }
            }
    return result;
}

/// Larger chunks come first, then those nearer to the lower corner of the stock.
bool IsBefore(const Piece* a, const Piece* b)
{
    const auto getKey = [](const Chunk& chunk)
    {
        const Point& low = chunk.box.GetMinimum();
        const Point& high = chunk.box.GetMaximum();
        return std::tuple(low.x, low.y, low.z, high.x, high.y, high.z);
    };
    if (a->chunk.surfacePointCount != b->chunk.surfacePointCount)
        return a->chunk.surfacePointCount > b->chunk.surfacePointCount;
    return getKey(a->chunk) < getKey(b->chunk);
}

/// Lets every chunk go on in its largest part. The pieces come by size.
void KeepOldIds(const std::vector<Piece*>& pieces)
{
    std::set<std::int32_t> taken;
    for (Piece* piece : pieces)
        if (piece->oldId != qdvVertexData::kNone && taken.insert(piece->oldId).second)
            piece->chunk.id = piece->oldId;
}

void NumberNewPieces(const std::vector<Piece*>& pieces, std::int32_t lastId)
{
    for (const Piece* piece : pieces)
        lastId = std::max(lastId, piece->chunk.id);
    for (Piece* piece : pieces)
        if (piece->chunk.id == qdvVertexData::kNone)
            piece->chunk.id = ++lastId;
}

void TellStock(qdvWorkpiece& workpiece, std::vector<qdvMaterialBoard>& boards, const Pieces& found)
{
    std::size_t number = 0;
    for (qdvMaterialBoard& board : boards)
        for (qdvMaterialBoard::Interval& interval : board.intervals)
            interval.chunkId = found.pieces[found.ofIntervals[number++]].chunk.id;
    WriteChunkIds(workpiece, boards);
}

bool IsSplinter(const Chunk& chunk)
{
    constexpr std::uint64_t kMostPoints = 4;
    return chunk.surfacePointCount <= kMostPoints && qdDebugSettings::GetRemoveSplinterChunks() != 0;
}
} // namespace

bool qdvChunkDetection::Update(qdvWorkpiece& workpiece, Numbering numbering)
{
    m_wasUpdated = true;
    std::vector<qdvMaterialBoard> boards = ReadMaterial(workpiece);
    Pieces found = FindPieces(boards);
    std::vector<Piece*> pieces;
    for (Piece& piece : found.pieces)
        pieces.push_back(&piece);
    std::ranges::sort(pieces, IsBefore);

    KeepOldIds(pieces);
    std::size_t keptCount = 0;
    for (const Piece* piece : pieces)
        if (!IsSplinter(piece->chunk) && HasChunk(piece->chunk.id))
            ++keptCount;
    if (numbering == Numbering::Renew)
    {
        for (Piece* piece : pieces)
            piece->chunk.id = qdvVertexData::kNone;
        m_hiddenChunks.clear();
    }
    NumberNewPieces(pieces, m_hiddenChunks.empty() ? 0 : *m_hiddenChunks.rbegin());
    TellStock(workpiece, boards, found);

    m_counters.removed += m_chunks.size() - keptCount;
    m_chunks.clear();
    std::set<std::int32_t> splinters;
    for (const Piece* piece : pieces)
        if (IsSplinter(piece->chunk))
            splinters.insert(piece->chunk.id);
        else
            m_chunks.push_back(piece->chunk);
    std::ranges::sort(m_chunks, {}, &Chunk::id);
    m_counters.created += m_chunks.size() - keptCount;
    m_counters.now = m_chunks.size();

    return !splinters.empty() && !RemoveChunks(workpiece, splinters, ChunkSelection::These).empty();
}

bool qdvChunkDetection::AreIntact(qdvWorkpiece& workpiece, geom::TAlignedBox3<float> cut) const
{
    if (!m_wasUpdated)
        return false;
    const float margin = 2 * workpiece.GetPrecision(); // the outer nails are as they were
    cut.min -= Point{margin, margin, margin};
    cut.max += Point{margin, margin, margin};

    const std::vector<qdvMaterialBoard> boards = ReadMaterial(workpiece, cut);
    qdvDsu sets(CountIntervals(boards));
    JoinTouchingMaterial(boards, sets);
    std::map<std::int32_t, std::uint32_t> setOfChunk;
    std::set<std::uint32_t> joinedSets; ///< each may be of one chunk only
    std::uint32_t number = 0;
    for (const qdvMaterialBoard& board : boards)
        for (const qdvMaterialBoard::Interval& interval : board.intervals)
        {
            const std::uint32_t set = sets.Find(number++);
            const auto [chunk, isNew] = setOfChunk.emplace(interval.chunkId, set);
            if (chunk->second != set || (isNew && (!HasChunk(interval.chunkId) || !joinedSets.insert(set).second)))
                return false;
        }

    const auto isStillThere = [&](const Chunk& chunk)
    { return setOfChunk.contains(chunk.id) || !cut.Overlaps(geom::ToAlignedBox(chunk.box)); };
    return std::ranges::all_of(m_chunks, isStillThere);
}

bool qdvChunkDetection::HasChunk(std::int32_t id) const
{
    return std::ranges::binary_search(m_chunks, id, {}, &Chunk::id);
}

bool qdvChunkDetection::SetVisible(std::int32_t id, bool isVisible)
{
    return isVisible ? m_hiddenChunks.erase(id) != 0 : HasChunk(id) && m_hiddenChunks.insert(id).second;
}

qdvChunkDetection::Counters qdvChunkDetection::TakeCounters()
{
    return std::exchange(m_counters, {m_counters.now, m_counters.now, 0, 0});
}
} // namespace Verifier
