/*
 * Repeats the moves of a simulation on a small stock with a finer grid. The constructor copies
 * what is needed from the whole stock, and Run then makes an uncut part and simulates the copied
 * moves on it. ReadMaterial fetches the coarse material around the box, which RemoveLostChunks
 * compares with the part to take away what the whole stock no longer has.
 */
#include "qdVerifierCore/src/refine/PartSimulation.h"

#include "foundation/Interruption.h"
#include "qdVerifierCore/src/chunks/ChunkOperations.h"
#include "qdVerifierCore/src/chunks/DeleteOrKeepChunksEvent.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
PartSimulation::PartSimulation(const qdvExtFieldWorkpiece& whole, const qdvSimulationList& simulation,
    std::uint64_t moveCount, const std::function<void()>& giveWay)
    : m_simulation(simulation.Clone(giveWay)),
      m_moveCount(moveCount),
      m_isBlock(whole.HasLevelNails()),
      m_epsilon(whole.GetEpsilon()),
      m_precision(whole.GetPrecision()),
      m_axes(whole.GetNailAxes()),
      m_workspace(whole.GetSpace()),
      m_filling(whole.GetFilling()),
      m_geometry(whole.GetInitialGeometry().Clone())
{
}

PartSimulation::Stock PartSimulation::Run(
    const AlignedBox& box, std::int32_t factor, const std::function<bool()>& isWanted) const
{
    Interruption interruption([&] { return !isWanted(); });
    const Stock part = MakeUncut(box, factor, &interruption);
    qdvMultipleMoveSimulation::SimulateAgain(m_simulation, 0, m_moveCount, *part, true, false, &interruption);
    // The interruption is a local object, so the part that is returned mustn't keep a pointer to
    // it.
    part->SetProgressHandler(nullptr);
    return part;
}

PartSimulation::Stock PartSimulation::MakeUncut(
    const AlignedBox& box, std::int32_t factor, qdKinetraVerifierProgressHandler* progressHandler) const
{
    std::array<VerifierUtil::qdFieldCoordinateScaling, 3> axes = m_axes;
    AlignedBox space = m_workspace; // nails end where the grid does
    // Without level nails just X and Y are refined, and Z keeps the axis of the whole stock.
    for (int i = 0; i < (m_isBlock ? 3 : 2); ++i)
    {
        const std::int32_t first = std::max(SI::FindNearestLine(m_axes[i], box.min[i]) - 1, 0);
        const std::int32_t last = std::min(SI::FindNearestLine(m_axes[i], box.max[i]) + 1, m_axes[i].count - 1);
        const float spacing = m_axes[i].spacing / static_cast<float>(factor);
        const std::int32_t steps = (last - first) * factor;
        axes[i] = {steps + 1, spacing, static_cast<float>(steps) * spacing, m_axes[i].GetLine(first)};
        space.min[i] = std::max(space.min[i], axes[i].start - spacing / 2);
        space.max[i] = std::min(space.max[i], axes[i].start + axes[i].length + spacing / 2);
    }
    const auto part = misc::MakeAutoPointer<qdvExtFieldWorkpiece>();
    part->Set3Ortho(m_isBlock);
    part->SetFilling(m_filling);
    part->SetWholePrecision(m_precision);
    part->SetProgressHandler(progressHandler);
    part->InitializeWorldFromScaling(axes, space, m_precision / static_cast<float>(factor));
    part->FillWith(m_geometry->Clone(), m_epsilon);
    return part;
}

float PartSimulation::EstimateMemory(const RefineRegion& region) const
{
    constexpr float kBytesPerNail = 200; // for two points and some triangles
    if (region.factor < 2)
        return 0;
    // Counts nails along the sides of the box. A box of 10 by 10 by 5 with precision 0.5 and
    // factor 2 gives 40, 40 and 20, so 1600 upright nails or 320000 bytes; a block has 3200 nails
    // in its three directions.
    const auto nails = region.box.GetSize() * (static_cast<float>(region.factor) / m_precision);
    const float upright = nails.x * nails.y;
    return kBytesPerNail * (m_isBlock ? upright + nails.y * nails.z + nails.z * nails.x : upright);
}

/// Whether chunks were deleted from the whole stock.
bool PartSimulation::HasLostChunks() const
{
    return std::ranges::any_of(m_simulation.GetEventList().GetItems(),
        [](const IndexedReplayEvent& item) { return dynamic_cast<const DeleteOrKeepChunksEvent*>(item.event.Get()); });
}

std::vector<qdvMaterialBoard> PartSimulation::ReadMaterial(qdvExtFieldWorkpiece& whole, const AlignedBox& box) const
{
    constexpr float kReach = 4; // parts extend beyond their boxes, and the coarse stock extends farthest
    // The namespace must be named, as this method would otherwise hide the free function.
    return Verifier::ReadMaterial(whole, box.Grown(kReach * m_precision));
}

bool PartSimulation::RemoveLostChunks(qdvExtFieldWorkpiece& part, const AlignedBox& box,
    const std::vector<qdvMaterialBoard>& whole, const std::function<bool()>& isWanted) const
{
    bool wereHeld = false;
    // The extra run uses factor 1, the spacing of the whole stock, on a box grown by one
    // precision. It repeats the moves, so it takes time and can be interrupted through isWanted as
    // well.
    if (HasLostChunks() && qdDebugSettings::GetBreakOffChunks())
        wereHeld = BreakOffChunks(part, whole, *Run(box.Grown(m_precision), 1, isWanted));
    else if (HasLostChunks())
        RemoveMissingChunks(part, whole);
    // Runs whether or not chunks were deleted, and after their removal.
    RemoveUnknownPieces(part, whole, m_workspace);
    return wereHeld;
}
} // namespace Verifier
