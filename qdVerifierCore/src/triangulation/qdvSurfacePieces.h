#pragma once

#include "qdVerifierCore/src/triangulation/StockSurface.h"
#include "qdVerifierCore/src/triangulation/qdvROAMPatchGrid.h"
#include "qdVerifierCore/src/triangulation/qdvTriangulator.h"

#include <optional>
#include <span>

namespace Verifier
{
/// The surface of a stock in pieces that close it together. Whoever shows a stock while it changes makes only those
/// anew that the change has reached. They belong to the state of the stock for which they were created.
class qdvSurfacePieces
{
public:
    using AlignedBox = geom::TAlignedBox3<float>;

    /// For hosts that want few triangles rather than pieces: all of the surface is one.
    struct Reduction
    {
        float tolerance;
        std::int32_t triangleCount; ///< that is wanted, whatever the tolerance is; 0 for none
        bool ignoresKinds;          ///< then their borders stray

        friend bool operator==(const Reduction&, const Reduction&) = default;
    };

    virtual ~qdvSurfacePieces() = default;

    /// The same for all states of a stock.
    virtual std::int32_t GetCount() const = 0;

    /// What changes outside of it doesn't change the piece, as long as its division stays.
    virtual AlignedBox GetSpace(std::int32_t piece) const = 0;

    /// Where the piece lies.
    virtual AlignedBox GetBox(std::int32_t piece) const { return GetSpace(piece); }

    /// What is left of the piece from the last time, when its surface told its division. Changes of its space since
    /// then have to be told first. Returns whether that is all of it, so that it needn't be made.
    using KnownBlocks = Dual::StockSurface::KnownBlocks;
    virtual bool DropChanged(
        std::int32_t, KnownBlocks&, std::uint64_t /* division */, std::span<const AlignedBox> changes) const
    {
        return changes.empty();
    }

    /// May be called by several threads. When it is interrupted, the blocks keep what was done.
    virtual Dual::Surface Make(
        std::int32_t piece, KnownBlocks& known, qdKinetraVerifierProgressHandler* interruption = nullptr) const = 0;

    /// The tolerance is that of triangulators. Height fields have one grid only, and they aren't reduced. Only pieces
    /// that have changed there, or whose division has, may be made. Their moves tell more of their surface. What
    /// is known of the patches of a field from then on saves time.
    static std::unique_ptr<qdvSurfacePieces> Create(qdvWorkpiece& workpiece, float tolerance,
        const Dual::KindFinder& findKind = {}, const Dual::GridShare& share = {},
        const std::optional<Reduction>& reduction = {}, const AlignedBox& changed = kEverywhere,
        const ToolWays* toolWays = nullptr, Roam::qdvROAMPatchGrid::KnownPatches* patches = nullptr);
};
} // namespace Verifier
