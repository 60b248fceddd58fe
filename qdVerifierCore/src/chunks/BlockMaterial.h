#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/triangulation/blocks/EqualBlocks.h"
#include "qdVerifierCore/src/triangulation/crossings/PlaceSet.h"

#include <array>
#include <cstddef>
#include <cstdint>
#include <utility>
#include <vector>

namespace Verifier
{
/// Material on a nail, as far as it lies in a block.
struct NailStretch
{
    std::uint32_t direction; ///< of the nail
    std::size_t nail;
    std::uint32_t entry; ///< the place on the nail of the point where the material begins; it ends at the next one
    std::array<bool, 2> hasEnd;           ///< or it goes on in another block
    std::array<std::int32_t, 2> chunkIds; ///< that its ends show
    geom::TAlignedBox3<float> box;
    double volume; ///< that it stands for
    std::uint32_t piece = 0;
};

/// The blocks of the stock's grid in which pieces of material are looked for. They also know the layers of grid points
/// next to their own. Stocks whose nails all run along Z have a single layer of blocks.
class MaterialBlocks : public Dual::EqualBlocks
{
public:
    static constexpr std::int32_t kSize = Dual::PlaceSet::kSide - 2; ///< in grid points

    explicit MaterialBlocks(qdvWorkpiece& workpiece);

    /// Those that a change within the box reaches. A nail tells of the places next to it, which may lie in the next
    /// block's margin.
    Dual::BlockRange FindBlocks(const AlignedBox& box) const { return EqualBlocks::FindBlocks(box, 2.5); }

    /// The part of a nail's axis that belongs to a block. Beyond the outermost ones there is nothing else.
    std::pair<float, float> GetRange(const Dual::Place& block, int axis) const;
};

/// What a block holds.
struct BlockMaterial
{
    /// The pieces where two blocks know the same material. Both list it in the same order.
    using Border = std::vector<std::uint32_t>;

    std::vector<NailStretch> stretches;
    std::uint32_t pieceCount = 0;
    bool isFull = false; ///< it's all material, and has no borders

    /// With the blocks below and above, by axis.
    std::array<std::array<Border, 2>, 3> borders;

    /// A nail whose material goes on beyond a border.
    struct Passage
    {
        std::uint32_t piece;
        bool isAlone; ///< the block knows no other material there, but the next one may
    };
    std::array<std::array<std::vector<Passage>, 2>, 3> passages;
};

/// The material on the nails in a block, before somebody knows its pieces. Several threads may ask.
std::vector<NailStretch> FindStretches(
    const qdvWorkpiece& workpiece, const MaterialBlocks& blocks, const Dual::Place& block);

/// Finds the pieces of material in a block. Pieces that hang together elsewhere only are different ones here.
/// Several threads may do so.
BlockMaterial FindBlockMaterial(const qdvWorkpiece& workpiece, const MaterialBlocks& blocks, const Dual::Place& block);
} // namespace Verifier
