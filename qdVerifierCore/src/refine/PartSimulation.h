#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierCore/src/refine/PlanRefinement.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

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

    /// Whether not only moves have made the stock what it is.
    bool HasEvents() const { return !m_simulation.GetEventList().GetItems().empty(); }

private:
    const qdvSimulationList m_simulation;
    const std::uint64_t m_moveCount;
    const bool m_isBlock;
    const float m_epsilon;
    const float m_precision;
    const misc::qdAutoPointer<VerifierUtil::qdvInitStockGeometry> m_geometry;
};
} // namespace Verifier
