#include "qdVerifierCore/src/engagement/qdvCuttingResults.h"

#include "qdVerifierCore/src/simulation/qdvCoordinateSelector.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalMoveParameters.h"
#include "qdVerifierCore/src/workpiece/qdvVertexData.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <algorithm>

namespace Verifier
{
void qdvCuttingResults::Set(
    const Parts& parts, const std::array<Entries*, 3>& entries, const cadcam::qdTPoint3d<float>& lowest)
{
    const bool isWanted = std::ranges::any_of(entries, [](const Entries* list) { return list != nullptr; });
    m_parts = isWanted ? parts : Parts{};
    m_entries = entries;
    m_lowest = lowest;
}

void qdvCuttingResults::BeginMove(
    const qdvToolMove&, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace&)
{
    m_move = parameters.moveNumber;
    m_moveId = parameters.moveId;
}

void qdvCuttingResults::SetCoordinateSelector(const qdvCoordinateSelector& selector)
{
    m_nailDirection = selector.GetIndex();
}

void qdvCuttingResults::NailChanged(
    std::uint32_t i, std::uint32_t j, float heightOffset, const qdvNailChange& change, const qdvNailChange&)
{
    Entries* const entries = m_entries[m_nailDirection];
    const float lowest = m_lowest[static_cast<int>(m_nailDirection)];
    const float lower = std::max(lowest, change.low + heightOffset);
    const float upper = std::max(lowest, change.high + heightOffset);
    if (entries && lower != upper)
        entries->push_back({static_cast<std::int32_t>(i), static_cast<std::int32_t>(j), m_move, m_moveId,
            change.lowData->normal, change.highData->normal, lower, upper, static_cast<std::uint32_t>(change.kind)});
}
} // namespace Verifier
