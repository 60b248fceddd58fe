#include "qdVerifierCore/src/refine/PartSimulation.h"

#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/qdvInitStockGeometry.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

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
      m_axes(whole.GetScaling()),
      m_geometry(whole.GetInitialGeometry().Clone())
{
}

PartSimulation::Stock PartSimulation::Run(const RefineRegion& region, const std::function<bool()>& isWanted) const
{
    return Run(isWanted, [&](qdvExtFieldWorkpiece& part) { Fill(part, region); });
}

PartSimulation::Stock PartSimulation::MakeUncut(const RefineRegion& region) const
{
    const auto part = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
    part->Set3Ortho(m_isBlock);
    Fill(*part, region);
    return part;
}

void PartSimulation::Fill(qdvExtFieldWorkpiece& part, const RefineRegion& region) const
{
    part.Initialize(
        *m_geometry, m_epsilon, {region.box.min, region.box.max}, m_precision / static_cast<float>(region.factor), {});
}

PartSimulation::Stock PartSimulation::RunCoarse(
    const geom::TAlignedBox3<float>& box, const std::function<bool()>& isWanted) const
{
    constexpr std::int32_t kMargin = 2; // nails
    std::array<VerifierUtil::qdFieldCoordinateScaling, 3> axes;
    for (int i = 0; i < 3; ++i)
    {
        const std::int32_t last = m_axes[i].count - 1;
        const std::int32_t first = std::max(SI::FindNearestLine(m_axes[i], box.min[i]) - kMargin, 0);
        const std::int32_t end = std::min(SI::FindNearestLine(m_axes[i], box.max[i]) + kMargin, last);
        axes[i] = {end - first + 1, m_axes[i].spacing, static_cast<float>(end - first) * m_axes[i].spacing,
            m_axes[i].GetLine(first)};
    }
    return Run(isWanted,
        [&](qdvExtFieldWorkpiece& part)
        {
            part.InitializeWorldFromScaling(axes, {}, m_precision);
            part.SetInitialGeometryPointer(m_geometry->Clone());
            part.AddVolume(*m_geometry, m_epsilon);
        });
}

float PartSimulation::EstimateMemory(const RefineRegion& region) const
{
    constexpr float kBytesPerNail = 200; // most end in the surface once, and some triangles show it
    if (region.factor < 2)
        return 0;
    const auto nails = region.box.GetSize() * (static_cast<float>(region.factor) / m_precision);
    const float upright = nails.x * nails.y;
    return kBytesPerNail * (m_isBlock ? upright + nails.y * nails.z + nails.z * nails.x : upright);
}

bool PartSimulation::HasLostChunks() const
{
    return m_isBlock && qdDebugSettings::GetBreakOffChunks() &&
           std::ranges::any_of(m_simulation.GetEventList().GetItems(), [](const IndexedReplayEvent& item)
               { return dynamic_cast<const DeleteOrKeepChunksEvent*>(item.event.Get()); });
}

template <class Prepare>
PartSimulation::Stock PartSimulation::Run(const std::function<bool()>& isWanted, const Prepare& prepare) const
{
    Interruption interruption(isWanted);
    const auto part = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
    part->Set3Ortho(m_isBlock);
    part->SetProgressHandler(&interruption);
    prepare(*part);
    qdvMultipleMoveSimulation::SimulateAgain(m_simulation, 0, m_moveCount, *part, true, false, &interruption);
    part->SetProgressHandler(nullptr);
    return part;
}
} // namespace Verifier
