#pragma once

#include "qdVerifierCore/src/chunks/BlockMaterial.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"

#include <memory>
#include <set>

namespace Verifier
{
/// The separate pieces of a stock's material. They are found in blocks of its grid and then joined, so a change costs
/// what it reaches.
class MaterialPieces : public qdvPieceMemory
{
public:
    /// Those that the stock remembers.
    static MaterialPieces& Of(qdvWorkpiece& workpiece);

    struct Piece
    {
        std::uint64_t surfacePointCount = 0; ///< on its nails
        double volume = 0;
        geom::TAlignedBox3<float> box;
        std::int32_t chunkId = qdvVertexData::kNone; ///< the smallest one that its nail points show
        float depth = -1;                            ///< the longer and nearer to the middle, the deeper is a stretch
        cadcam::qdTPoint3d<float> place;             ///< the middle of the deepest one, so that other nails find it

        void Add(const Piece& other);
    };

    /// Returns where the stock has changed since the last call. The next update looks there.
    ChangedSpace NoteChanges(qdvWorkpiece& workpiece);

    /// Looks at what has changed in the stock since the last call. Some pieces have no nail points: they only lie
    /// beside a block that knows them. The host may stop it, see `WorkWatch`; the next call looks again then. What the
    /// host asks while it sees the work is answered in silence.
    const std::vector<Piece>& Update(
        qdvWorkpiece& workpiece, qdKinetraVerifierProgressHandler* progressHandler = nullptr);

    /// Lets the nail points show new ids, one for each of the pieces. Returns whether any are others than before.
    bool SetChunkIds(qdvWorkpiece& workpiece, const std::vector<std::int32_t>& ids);

    /// For debugging: numbers the pieces of all blocks, and shows which ones hang together along X (red), Y (green) and
    /// Z (blue).
    void AddShapes(qdvDebugDrawGroup& group) const;

private:
    struct PieceOfBlock : Piece
    {
        bool hasOneId = true; ///< on all of its nail points
    };
    struct Block
    {
        std::vector<PieceOfBlock> pieces;
        bool isFull = false;
        std::array<std::array<BlockMaterial::Border, 2>, 3> borders;
        std::array<std::array<std::vector<BlockMaterial::Passage>, 2>, 3> passages;
        std::array<std::vector<std::pair<std::uint32_t, std::uint32_t>>, 3> joints; ///< with the block below, by axis
    };

    static Block MakeBlock(const BlockMaterial& material);
    static std::vector<std::pair<std::uint32_t, std::uint32_t>> FindJoints(
        const Block& below, const Block& block, int axis);
    void ReadBlocks(qdvWorkpiece& workpiece, const std::vector<std::int32_t>& blocks,
        qdKinetraVerifierProgressHandler* progressHandler);
    void Join();
    std::int32_t GetStep(int axis) const { return m_grid->GetAll().GetNumber(Dual::GetNext({}, axis)); } ///< upwards
    std::int32_t GetId(std::size_t block, std::size_t piece, const std::vector<std::int32_t>& ids) const
    {
        return ids[m_wholePieces[m_firstPieces[block] + piece]];
    }
    bool ShowsIds(std::size_t block, const std::vector<std::int32_t>& ids) const;
    std::vector<NailStretch> FindStretchesOfIds(
        const qdvWorkpiece& workpiece, std::size_t block, const std::vector<std::int32_t>& ids) const;
    void ShowIds(qdvWorkpiece& workpiece, std::size_t block, const std::vector<NailStretch>& stretches,
        const std::vector<std::int32_t>& ids);
    bool MarkFullNails(qdvWorkpiece& workpiece, const std::vector<std::int32_t>& ids) const;

    std::unique_ptr<const MaterialBlocks> m_grid;
    std::uint64_t m_lastChange = 0; ///< of the stock, when somebody asked
    std::vector<Block> m_blocks;
    std::set<std::int32_t> m_changedBlocks;   ///< since they were read
    std::vector<std::uint32_t> m_firstPieces; ///< of each block, when those of all blocks follow each other
    std::vector<std::uint32_t> m_wholePieces; ///< the piece of the stock that each of them belongs to
    std::vector<Piece> m_pieces;
    bool m_isShown = false; ///< whether the host is being shown an update
};
} // namespace Verifier
