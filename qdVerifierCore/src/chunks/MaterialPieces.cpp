/*
 * Keeps the pieces of a stock's material up to date by reading only the blocks of a grid that
 * changed, and lets the nails show chunk ids. An update notes the changed blocks, reads each into
 * its own pieces, finds the joints with the neighbouring blocks, and then unites all parts over
 * these joints into whole pieces. The ids handed in later are one per whole piece, in the order of
 * the last update, and reach the nail points through the tables that joining left behind. An empty
 * list of blocks means that nothing is known, so the next update reads everything.
 */
#include "qdVerifierCore/src/chunks/MaterialPieces.h"

#include "foundation/AtEnd.h"
#include "foundation/ParallelFor.h"
#include "foundation/qdvDsu.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/log/WorkWatch.h"

#include <algorithm>
#include <limits>
#include <span>
#include <string>
#include <tuple>
#include <utility>

namespace Verifier
{
namespace
{
constexpr std::uint32_t kNoPiece = ~0u;

bool IsValid(std::int32_t chunkId)
{
    constexpr std::int32_t kLast = std::numeric_limits<std::int32_t>::max() / 2; // leaves room for new ones
    return chunkId > 0 && chunkId <= kLast;
}
} // namespace

MaterialPieces& MaterialPieces::Of(qdvWorkpiece& workpiece)
{
    if (!workpiece.GetPieceMemory())
        workpiece.SetPieceMemory(std::make_unique<MaterialPieces>());
    // The cast holds only as long as nothing but a `MaterialPieces` is set as the memory of the
    // workpiece, which owns it.
    return static_cast<MaterialPieces&>(*workpiece.GetPieceMemory());
}

void MaterialPieces::Piece::Add(const Piece& other)
{
    surfacePointCount += other.surfacePointCount;
    volume += other.volume;
    box.Extend(other.box);
    if (chunkId == qdvVertexData::kNone || (other.chunkId != qdvVertexData::kNone && other.chunkId < chunkId))
        chunkId = other.chunkId;
    // Depth and place go together, and at equal depth the first stays. Whoever adds only points or
    // volume passes a depth of -1, which never wins and so leaves both alone.
    if (other.depth > depth)
        std::tie(depth, place) = std::tie(other.depth, other.place);
}

MaterialPieces::Block MaterialPieces::MakeBlock(const BlockMaterial& material)
{
    Block block{
        std::vector<PieceOfBlock>(material.pieceCount), material.isFull, material.borders, material.passages, {}};
    for (const NailStretch& stretch : material.stretches)
    {
        PieceOfBlock& piece = block.pieces[stretch.piece];
        piece.Add({0, stretch.volume, stretch.box, qdvVertexData::kNone, -1, {}});
        for (const int end : {0, 1})
        {
            if (!stretch.hasEnd[end])
                continue;
            const std::int32_t id = stretch.chunkIds[end];
            // Has to come before the point is added, which changes the count and perhaps the id.
            // Points with 5, 5 and 3 leave the piece with id 3 and `hasOneId` false; a single
            // invalid id makes it false as well.
            piece.hasOneId &= IsValid(id) && (piece.surfacePointCount == 0 || piece.chunkId == id);
            piece.Add({1, 0, {}, IsValid(id) ? id : qdvVertexData::kNone, -1, {}});
        }
    }
    for (const NailStretch& stretch : material.stretches) // now that the boxes are known
    {
        PieceOfBlock& piece = block.pieces[stretch.piece];
        constexpr float kLittle = 0.01f; // share of its length, so that the longest counts in a single row of nails
        const float length = stretch.box.max[stretch.direction] - stretch.box.min[stretch.direction];
        const auto middle = stretch.box.GetCenter();
        // Length times the distance to the nearer side of the piece's box, on both other axes. A
        // stretch of length 10 that lies 2 and 3 away from them gets 10 * 2.1 * 3.1 = 65.1; with 0
        // and 3 it still gets 10 * 0.1 * 3.1 = 3.1 instead of 0.
        float depth = length;
        for (const std::uint32_t axis : {(stretch.direction + 1) % 3, (stretch.direction + 2) % 3})
            depth *=
                std::min(middle[axis] - piece.box.min[axis], piece.box.max[axis] - middle[axis]) + kLittle * length;
        piece.Add({0, 0, {}, qdvVertexData::kNone, depth, middle});
    }
    return block;
}

std::vector<std::pair<std::uint32_t, std::uint32_t>> MaterialPieces::FindJoints(
    const Block& below, const Block& block, int axis)
{
    std::vector<std::pair<std::uint32_t, std::uint32_t>> joints;
    if (below.pieces.empty() || block.pieces.empty())
        return joints;
    if (below.isFull && block.isFull)
        return {{0, 0}};
    const BlockMaterial::Border& a = below.borders[axis][1];
    const BlockMaterial::Border& b = block.borders[axis][0];
    // A full block stands in with its piece 0 at each place, so the list of the other block alone
    // gives the count.
    const auto getCount = [&](const auto& from, const auto& to) {
        return below.isFull ? to.size() : block.isFull ? from.size() : std::min(from.size(), to.size());
    };
    for (std::size_t i = 0; i < getCount(a, b); ++i)
    {
        const std::pair joint{below.isFull ? 0 : a[i], block.isFull ? 0 : b[i]};
        // Drops only repeats in a row, to keep the list short; the sort below catches the rest.
        // Borders 0 0 1 and 2 2 2 give the joints (0, 2) and (1, 2).
        if (joints.empty() || joints.back() != joint)
            joints.push_back(joint);
    }
    const auto& from = below.passages[axis][1];
    const auto& to = block.passages[axis][0];
    for (std::size_t i = 0; i < getCount(from, to); ++i)
    {
        const BlockMaterial::Passage lower = below.isFull ? BlockMaterial::Passage{0, false} : from[i];
        const BlockMaterial::Passage upper = block.isFull ? BlockMaterial::Passage{0, false} : to[i];
        if (lower.isAlone || upper.isAlone)
            joints.emplace_back(lower.piece, upper.piece);
    }
    std::ranges::sort(joints);
    joints.erase(std::ranges::unique(joints).begin(), joints.end());
    return joints;
}

void MaterialPieces::ReadBlocks(
    qdvWorkpiece& workpiece, const std::vector<std::int32_t>& blocks, qdKinetraVerifierProgressHandler* progressHandler)
{
    const auto count = static_cast<std::int32_t>(blocks.size());
    WorkWatch watch(progressHandler, count);
    // Each task writes just its own block, so the numbers must differ and `m_blocks` must have its
    // size already.
    misc::ParallelFor(count,
        [&](std::int32_t i)
        {
            if (watch.GoesOn())
                m_blocks[blocks[i]] =
                    MakeBlock(FindBlockMaterial(workpiece, *m_grid, m_grid->GetAll().GetPlace(blocks[i])));
        });
    watch.Finish();

    const Dual::BlockRange& all = m_grid->GetAll();
    // A new block comes without joints, and its pieces may be numbered anew, so both its joints
    // with the block below and those that the block above keeps have to be found again. This waits
    // until the blocks are read, since it compares two at a time.
    for (const std::int32_t index : blocks)
        for (int axis = 0; axis < 3; ++axis)
            for (const std::int32_t upper : {index, index + GetStep(axis)})
                if (upper < all.GetCount() && all.GetPlace(upper)[axis] > 0)
                    m_blocks[upper].joints[axis] = FindJoints(m_blocks[upper - GetStep(axis)], m_blocks[upper], axis);
}

ChangedSpace MaterialPieces::NoteChanges(qdvWorkpiece& workpiece)
{
    ChangedSpace changed = workpiece.GetSpaceChangedSince(m_lastChange);
    if (m_blocks.empty())
    {
        m_grid = std::make_unique<MaterialBlocks>(workpiece);
        changed = {kEverywhere};
    }
    if (changed.box.IsValid())
        m_grid->FindBlocks(changed.box)
            .ForEach([&](const Dual::Place& block) { m_changedBlocks.insert(m_grid->GetAll().GetNumber(block)); });
    m_blocks.resize(m_grid->GetAll().GetCount());
    m_lastChange = workpiece.GetChangeCount(); // now that nothing can fail any more
    return changed;
}

const std::vector<MaterialPieces::Piece>& MaterialPieces::Update(
    qdvWorkpiece& workpiece, qdKinetraVerifierProgressHandler* progressHandler)
try
{
    // An update that the host asks for while it is being shown another one finds the flag set. It
    // runs without the handler, and `end` puts the flag back to what it was before.
    const bool wasShown = std::exchange(m_isShown, m_isShown || progressHandler);
    const misc::AtEnd end([this, wasShown] { m_isShown = wasShown; });
    NoteChanges(workpiece);
    ReadBlocks(workpiece, {m_changedBlocks.begin(), m_changedBlocks.end()}, wasShown ? nullptr : progressHandler);
    m_changedBlocks.clear();
    Join();
    return m_pieces;
}
catch (...)
{
    // `end` has already run here, so the flag tells about an outer update, not about this one.
    if (!m_isShown)       // else the update that the host sees goes on, and reads the same blocks
        m_blocks.clear(); // or the changes that were noted would seem to be known
    throw;
}

void MaterialPieces::Join()
{
    // Numbers the parts of all blocks one after the other: blocks with 2, 0 and 3 pieces start at
    // 0, 2 and 2.
    m_firstPieces.clear();
    std::uint32_t count = 0;
    for (const Block& block : m_blocks)
    {
        m_firstPieces.push_back(count);
        count += static_cast<std::uint32_t>(block.pieces.size());
    }
    qdvDsu sets(count);
    for (std::size_t i = 0; i < m_blocks.size(); ++i)
        for (int axis = 0; axis < 3; ++axis)
            for (const auto& [below, own] : m_blocks[i].joints[axis])
                sets.Unite(m_firstPieces[i - GetStep(axis)] + below, m_firstPieces[i] + own);

    m_pieces.clear();
    m_wholePieces.assign(count, kNoPiece);
    std::uint32_t number = 0;
    for (const Block& block : m_blocks)
        for (const Piece& part : block.pieces)
        {
            // `Find` must give the smallest number of a set, so that its entry is filled before
            // others use it. The sets {0, 3}, {1} and {2, 4} become the pieces 0, 1 and 2, and
            // `m_wholePieces` is 0 1 2 0 2.
            const std::uint32_t first = sets.Find(number); // the first part of the piece comes first
            if (first == number)
            {
                m_wholePieces[number] = static_cast<std::uint32_t>(m_pieces.size());
                m_pieces.emplace_back();
            }
            m_wholePieces[number] = m_wholePieces[first];
            m_pieces[m_wholePieces[number++]].Add(part);
        }
}

/// Uncut nails all show the same points. They go with the chunk that they belonged to, or else with the largest one;
/// only the others need points of their own. If no nail is uncut any more, the id stays: when the host goes back, some
/// come back with it. Returns whether they show another id than the blocks know.
bool MaterialPieces::MarkFullNails(qdvWorkpiece& workpiece, const std::vector<std::int32_t>& ids) const
{
    bool isOther = false;
    for (qdvBoard* const board : workpiece.GetBoards())
    {
        const std::span<qdvSurfaceElement> points = board->GetSharedPoints();
        if (points.empty() || m_pieces.empty())
            continue;
        const std::int32_t oldId = points.front().data.chunkId;
        // The old id counts before the size: with old id 7, a piece with id 7 and 50 points beats
        // one with id 3 and 900.
        const auto getOrder = [oldId](const Piece& piece)
        { return std::pair(piece.chunkId == oldId, piece.surfacePointCount); };
        const std::int32_t id = ids[std::ranges::max_element(m_pieces, {}, getOrder) - m_pieces.begin()];
        if (id == oldId || !board->HasUncutNails())
            continue;
        for (qdvSurfaceElement& point : points)
            point.data.chunkId = id;
        isOther = true;
    }
    return isOther;
}

void MaterialPieces::AddShapes(qdvDebugDrawGroup& group) const
{
    using Group = qdvDebugDrawGroup;
    constexpr Group::Color kWhite{1, 1, 1, 1};
    const Group::Color colors[] = {Group::kRed, Group::kGreen, Group::kBlue};
    std::uint32_t number = 0;
    for (std::size_t i = 0; i < m_blocks.size(); ++i)
    {
        // Counts pieces without a box too, so a label is the part's index in `m_wholePieces` plus
        // one.
        for (const Piece& piece : m_blocks[i].pieces)
            if (++number; piece.box.IsValid())
                group.AddText(piece.box.GetCenter(), std::to_wstring(number), kWhite);
        for (int axis = 0; axis < 3; ++axis)
            for (const auto& [below, own] : m_blocks[i].joints[axis])
            {
                const auto& from = m_blocks[i - GetStep(axis)].pieces[below].box;
                const auto& to = m_blocks[i].pieces[own].box;
                if (from.IsValid() && to.IsValid())
                    group.AddLine(from.GetCenter(), to.GetCenter(), colors[axis]);
            }
    }
}

/// Whether all nail points of a block show the ids of its pieces.
bool MaterialPieces::ShowsIds(std::size_t block, const std::vector<std::int32_t>& ids) const
{
    std::size_t number = 0;
    return std::ranges::all_of(m_blocks[block].pieces,
        [&](const PieceOfBlock& piece)
        {
            const std::int32_t id = GetId(block, number++, ids);
            return piece.surfacePointCount == 0 || (piece.hasOneId && piece.chunkId == id);
        });
}

/// The stretches of a block, each with a piece that gets its id. Which one it belongs to only matters, and takes long
/// to find, where several chunks meet.
std::vector<NailStretch> MaterialPieces::FindStretchesOfIds(
    const qdvWorkpiece& workpiece, std::size_t block, const std::vector<std::int32_t>& ids) const
{
    const Dual::Place place = m_grid->GetAll().GetPlace(static_cast<std::int32_t>(block));
    // One difference is enough for the slow way: with ids 4, 4, 9 it matters which stretch belongs
    // to which piece, with 4, 4, 4 it doesn't.
    for (std::size_t piece = 1; piece < m_blocks[block].pieces.size(); ++piece)
        if (GetId(block, piece, ids) != GetId(block, 0, ids))
            return FindBlockMaterial(workpiece, *m_grid, place).stretches;
    return FindStretches(workpiece, *m_grid, place);
}

void MaterialPieces::ShowIds(qdvWorkpiece& workpiece, std::size_t block, const std::vector<NailStretch>& stretches,
    const std::vector<std::int32_t>& ids)
{
    for (const NailStretch& stretch : stretches)
        for (const int end : {0, 1})
            if (const std::int32_t id = GetId(block, stretch.piece, ids);
                stretch.hasEnd[end] && stretch.chunkIds[end] != id)
                workpiece.GetBoard(stretch.direction).SetChunkId(stretch.nail, stretch.entry + end, id);
    // Writes down what the nails show now, so `ShowsIds` can answer for these ids without reading
    // the block again.
    std::vector<PieceOfBlock>& pieces = m_blocks[block].pieces;
    for (std::size_t piece = 0; piece < pieces.size(); ++piece)
        if (pieces[piece].surfacePointCount > 0)
        {
            pieces[piece].chunkId = GetId(block, piece, ids);
            pieces[piece].hasOneId = true;
        }
}

/// Blocks are read on several threads, but written one after the other: they share nails.
bool MaterialPieces::SetChunkIds(qdvWorkpiece& workpiece, const std::vector<std::int32_t>& ids)
{
    constexpr std::size_t kBlocksAtOnce = 256; // in memory
    // Comes first, because new ids on shared points make what the blocks remember out of date;
    // then all blocks are read, whatever `ShowsIds` would say.
    const bool areAllOther = MarkFullNails(workpiece, ids);
    std::vector<std::int32_t> blocks;
    for (std::int32_t block = 0; block < std::ssize(m_blocks); ++block)
        if (areAllOther || !ShowsIds(block, ids))
            blocks.push_back(block);
    // Each batch is written before the next one is read, so only its own stretches are held: 600
    // blocks go in batches of 256, 256 and 88.
    for (std::size_t first = 0; first < blocks.size(); first += kBlocksAtOnce)
    {
        const auto some = std::span(blocks).subspan(first, std::min(kBlocksAtOnce, blocks.size() - first));
        std::vector<std::vector<NailStretch>> stretches(some.size());
        misc::ParallelFor(static_cast<std::int32_t>(some.size()),
            [&](std::int32_t i) { stretches[i] = FindStretchesOfIds(workpiece, some[i], ids); });
        for (std::size_t i = 0; i < some.size(); ++i)
            ShowIds(workpiece, some[i], stretches[i], ids);
    }
    return !blocks.empty();
}
} // namespace Verifier
