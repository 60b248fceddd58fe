#pragma once

#include "qdVerifierCore/src/triangulation/blocks/StockSurface.h"
#include "qdVerifierCore/src/triangulation/fields/qdvROAMPatchGrid.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

#include <algorithm>
#include <optional>
#include <span>

namespace Verifier
{
/// The surface of a stock for pictures, in pieces that fit together. After a change of the stock, only the pieces that
/// the change has reached are made anew. The object belongs to the state of the stock for which it was created.
class qdvSurfacePieces
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    /// For hosts that want few triangles. Then the whole surface is one piece.
    struct Reduction
    {
        float tolerance;
        std::int32_t triangleCount; ///< the wanted number, whatever the tolerance is; 0 for none
        /// Whether triangles are saved as if all were of one kind, so that borders between kinds move.
        bool ignoresKinds;

        friend bool operator==(const Reduction&, const Reduction&) = default;
    };

    virtual ~qdvSurfacePieces() = default;

    /// The number of pieces, which stays the same as long as the stock exists.
    virtual std::int32_t GetCount() const = 0;

    /// The space around a piece outside of which no change of the stock changes the piece, unless its division into
    /// triangles changes.
    virtual AlignedBox GetSpace(std::int32_t piece) const = 0;

    /// Where the piece lies.
    virtual AlignedBox GetBox(std::int32_t piece) const { return GetSpace(piece); }

    /// Drops those blocks of a piece that changes have reached, from `known`, which has them from the last time.
    /// `division` is that of its last surface. Returns whether all of the piece still holds, so that it needn't be
    /// made.
    using KnownBlocks = Dual::StockSurface::KnownBlocks;
    virtual bool DropChanged(
        std::int32_t piece, KnownBlocks&, std::uint64_t /* division */, std::span<const AlignedBox> changes) const
    {
        const AlignedBox space = GetSpace(piece);
        return std::ranges::none_of(changes, [&](const AlignedBox& change) { return change.Overlaps(space); });
    }

    /// Makes the surface of a piece. Several threads may call it. When it is interrupted, `known` keeps the blocks that
    /// are done.
    virtual Dual::Surface Make(
        std::int32_t piece, KnownBlocks& known, qdKinetraVerifierProgressHandler* interruption = nullptr) const = 0;

    /// - `tolerance`: as for `qdvTriangulator`.
    /// - `share`, `reduction`: not for height fields, which have one grid only and aren't reduced.
    /// - `changed`: in a height field, only pieces that have changed there, or whose division has, may be made.
    /// - `toolWays`: if given, the moves tell what lies between the nails.
    /// - `patches`: what is known of a height field from the last picture. It is brought up to date, and saves time.
    static std::unique_ptr<qdvSurfacePieces> Create(qdvWorkpiece& workpiece, float tolerance,
        const Dual::KindFinder& findKind = {}, const Dual::GridShare& share = {},
        const std::optional<Reduction>& reduction = {}, const AlignedBox& changed = kEverywhere,
        const ToolWays* toolWays = nullptr, Roam::qdvROAMPatchGrid::KnownPatches* patches = nullptr);
};
} // namespace Verifier
