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
/// Simulates parts of a stock with finer grids. It keeps what the stock is made of, so the host may go on meanwhile.
class PartSimulation
{
public:
    using Stock = misc::qdAutoPointer<qdvExtFieldWorkpiece>;
    using AlignedBox = geom::TAlignedBox3<float>;

    /// While it copies the moves, it often calls `giveWay`, which may let others add some.
    PartSimulation(
        const qdvExtFieldWorkpiece& whole, const qdvSimulationList& simulation, std::uint64_t moveCount,
        const std::function<void()>& giveWay = [] {});

    /// With so many nails for each one of the whole stock. The part goes on beyond the box up to the next of those.
    /// Throws `qdAbortedOperationException` when it isn't wanted any more.
    Stock Run(const AlignedBox& box, std::int32_t factor, const std::function<bool()>& isWanted) const;

    /// The same before the first move.
    Stock MakeUncut(
        const AlignedBox& box, std::int32_t factor, qdKinetraVerifierProgressHandler* progressHandler = nullptr) const;

    std::uint64_t GetMoveCount() const { return m_moveCount; }

    /// How many bytes the part takes with its picture.
    float EstimateMemory(const RefineRegion& region) const;

    /// Whether chunks were taken out of the whole stock. They are still in the parts.
    bool HasLostChunks() const;

    /// What tells of them: the material of the whole stock around a part.
    std::vector<qdvMaterialBoard> ReadMaterial(qdvExtFieldWorkpiece& whole, const AlignedBox& box) const;

    /// Takes them out of the part with that box. Returns whether they were held by something thin, which the whole
    /// stock doesn't see.
    bool RemoveLostChunks(qdvExtFieldWorkpiece& part, const AlignedBox& box, const std::vector<qdvMaterialBoard>& whole,
        const std::function<bool()>& isWanted) const;

private:
    const qdvSimulationList m_simulation;
    const std::uint64_t m_moveCount;
    const bool m_isBlock;
    const float m_epsilon;
    const float m_precision;
    const std::array<VerifierUtil::qdFieldCoordinateScaling, 3> m_axes; ///< that of Z also has upright nails only
    const AlignedBox m_workspace;
    const qdvExtFieldWorkpiece::Filling m_filling;
    const misc::qdAutoPointer<VerifierUtil::qdvInitStockGeometry> m_geometry;
};
} // namespace Verifier
