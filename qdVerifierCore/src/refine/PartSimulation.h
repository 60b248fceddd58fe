#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/refine/PlanRefinement.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <functional>

namespace VerifierUtil
{
class qdvInitStockGeometry;
}

namespace Verifier
{
/// Simulates parts of a stock with finer grids. It keeps what the stock is made of, so the host may go on meanwhile.
class PartSimulation
{
public:
    using Stock = misc::qdAutoPointer<qdvExtFieldWorkpiece>;

    PartSimulation(const qdvExtFieldWorkpiece& whole, const qdvSimulationList& simulation, std::uint64_t moveCount);

    /// Throws `qdAbortedOperationException` when the part isn't wanted any more.
    Stock Run(const RefineRegion& region, const std::function<bool()>& isWanted) const;

    /// The same before the first move.
    Stock MakeUncut(const RefineRegion& region) const;

    /// The cut part with the grid of the whole stock.
    Stock RunCoarse(const geom::TAlignedBox3<float>& box, const std::function<bool()>& isWanted) const;

    /// How many bytes the part takes with its picture.
    float EstimateMemory(const RefineRegion& region) const;

    /// Whether not only moves have made the stock what it is.
    bool HasEvents() const { return !m_simulation.GetEventList().GetItems().empty(); }

    /// Whether it has lost chunks that a finer grid may find to be held by something thin.
    bool HasLostChunks() const;

private:
    void Fill(qdvExtFieldWorkpiece& part, const RefineRegion& region) const;

    template <class Prepare>
    Stock Run(const std::function<bool()>& isWanted, const Prepare& prepare) const;

    const qdvSimulationList m_simulation;
    const std::uint64_t m_moveCount;
    const bool m_isBlock;
    const float m_epsilon;
    const float m_precision;
    const std::array<VerifierUtil::qdFieldCoordinateScaling, 3> m_axes;
    const misc::qdAutoPointer<VerifierUtil::qdvInitStockGeometry> m_geometry;
};
} // namespace Verifier
