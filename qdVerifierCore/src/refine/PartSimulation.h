#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/chunks/qdvMaterialBoard.h"
#include "qdVerifierCore/src/refine/PlanRefinement.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/Declarations.h"

#include <functional>

namespace Verifier
{
/// Simulates parts of a stock with finer grids. It copies the stock's definition and the moves, so the host may
/// continue meanwhile.
class PartSimulation
{
public:
    using Stock = misc::qdAutoPointer<qdvExtFieldWorkpiece>;
    using AlignedBox = geom::TAlignedBox3<float>;

    /// While it copies the moves, it often calls `giveWay`, during which moves may be added.
    PartSimulation(
        const qdvExtFieldWorkpiece& whole, const qdvSimulationList& simulation, std::uint64_t moveCount,
        const std::function<void()>& giveWay = [] {});

    /// Simulates a part, with nails `factor` times as close as in the whole stock. The part extends beyond the box to
    /// the next nails of the whole stock. Throws `qdAbortedOperationException` if it isn't wanted any more.
    Stock Run(const AlignedBox& box, std::int32_t factor, const std::function<bool()>& isWanted) const;

    /// The same without any move.
    Stock MakeUncut(
        const AlignedBox& box, std::int32_t factor, qdKinetraVerifierProgressHandler* progressHandler = nullptr) const;

    std::uint64_t GetMoveCount() const { return m_moveCount; }

    /// The memory that the part and its picture need, in bytes.
    float EstimateMemory(const RefineRegion& region) const;

    /// The material of the whole stock around a part, which shows what the part mustn't have.
    std::vector<qdvMaterialBoard> ReadMaterial(qdvExtFieldWorkpiece& whole, const AlignedBox& box) const;

    /// Takes away what the part with this box has beyond that: chunks that were deleted, and loose pieces that stand
    /// between the nails of the whole stock. Returns whether deleted chunks were still connected by something so thin
    /// that the whole stock doesn't show it.
    bool RemoveLostChunks(qdvExtFieldWorkpiece& part, const AlignedBox& box, const std::vector<qdvMaterialBoard>& whole,
        const std::function<bool()>& isWanted) const;

private:
    bool HasLostChunks() const;

    const qdvSimulationList m_simulation;
    const std::uint64_t m_moveCount;
    const bool m_isBlock;
    const float m_epsilon;
    const float m_precision;
    /// Also that of Z, if there are only vertical nails.
    const std::array<VerifierUtil::qdFieldCoordinateScaling, 3> m_axes;
    const AlignedBox m_workspace;
    const qdvExtFieldWorkpiece::Filling m_filling;
    const misc::qdAutoPointer<VerifierUtil::qdvInitStockGeometry> m_geometry;
};
} // namespace Verifier
