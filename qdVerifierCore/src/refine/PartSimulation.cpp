#include "qdVerifierCore/src/refine/PartSimulation.h"

#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/qdvInitStockGeometry.h"

namespace Verifier
{
namespace
{
/// Stops a simulation that is of no use any more.
class Interruption : public qdKinetraVerifierProgressHandler
{
public:
    explicit Interruption(const std::function<bool()>& isWanted) : m_isWanted(isWanted) {}

    bool IsAborted() override { return !m_isWanted(); }
    void SetCount(std::int32_t) override {}
    void SetPosition(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}

private:
    const std::function<bool()>& m_isWanted;
};
} // namespace

PartSimulation::PartSimulation(
    const qdvExtFieldWorkpiece& whole, const qdvSimulationList& simulation, std::uint64_t moveCount)
    : m_simulation(simulation.Clone()),
      m_moveCount(moveCount),
      m_isBlock(whole.Is3Ortho()),
      m_epsilon(whole.GetEpsilon()),
      m_precision(whole.GetPrecision()),
      m_geometry(whole.GetInitialGeometry().Clone())
{
}

PartSimulation::Stock PartSimulation::Run(const RefineRegion& region, const std::function<bool()>& isWanted) const
{
    Interruption interruption(isWanted);
    const auto part = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
    part->Set3Ortho(m_isBlock);
    part->SetProgressHandler(&interruption);
    part->Initialize(
        *m_geometry, m_epsilon, {region.box.min, region.box.max}, m_precision / static_cast<float>(region.factor), {});
    qdvMultipleMoveSimulation::SimulateAgain(m_simulation, m_moveCount, *part, true, false, &interruption);
    part->SetProgressHandler(nullptr);
    return part;
}
} // namespace Verifier
