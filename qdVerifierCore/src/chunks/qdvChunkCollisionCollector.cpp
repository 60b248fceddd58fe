/*
 * Pairs the moves of the host with the chunks that the tool touches in them. Simulation opens an
 * entry for each move, then the tool element picks the part whose set takes the ids found on
 * changed nails. Reporting takes from the front of both queues, so moves must be handed in and
 * simulated in the same order.
 */
#include "qdVerifierCore/src/chunks/qdvChunkCollisionCollector.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <utility>

namespace Verifier
{
std::vector<VerifierUtil::ToolChunkCollisions> qdvChunkCollisionCollector::GetCollisions() const
{
    const auto toList = [](const Chunks& chunks) { return std::vector(chunks.begin(), chunks.end()); };
    std::vector<VerifierUtil::ToolChunkCollisions> result;
    for (const auto& [flute, shaft, arbor, holder] : m_report)
        result.push_back({toList(flute), toList(shaft), toList(arbor), toList(holder)});
    // Moves after the last entry touched nothing that was noted; they get empty lists here, so
    // that the result has one element per reported move.
    result.resize(m_reportCount);
    return result;
}

void qdvChunkCollisionCollector::StartReport()
{
    m_report.clear();
    m_reportCount = 0;
}

void qdvChunkCollisionCollector::Report(std::uint64_t count)
{
    for (const std::uint64_t end = m_reportCount + count; m_reportCount < end; ++m_reportCount)
    {
        // At least `count` moves must have been added and not yet reported, as `front` needs an
        // element.
        const bool isOutsideStock = m_isOutsideStock.front();
        m_isOutsideStock.pop_front();
        if (isOutsideStock || m_simulated.empty())
            continue; // nobody collected before it was enabled
        // Fills the gap left by moves without an entry, so that the index is the number of the
        // move. If move 0 is outside and move 1 is simulated, this makes one empty entry and the
        // next line puts move 1 at index 1.
        m_report.resize(m_reportCount);
        m_report.push_back(std::move(m_simulated.front()));
        m_simulated.pop_front();
    }
}

void qdvChunkCollisionCollector::Clear()
{
    m_isOutsideStock.clear();
    m_simulated.clear();
    StartReport();
}

void qdvChunkCollisionCollector::BeginMove(const qdvToolMove&, const qdvAdditionalMoveParameters&, const qdvToolTrace&)
{
    m_simulated.emplace_back();
}

void qdvChunkCollisionCollector::BeginToolElement(
    std::uint32_t, std::int32_t elementType, const VerifierUtil::qdvToolElementBehavior&)
{
    m_currentPart = ToIndex(static_cast<qdvToolElementType>(elementType));
}

void qdvChunkCollisionCollector::NailChanged(
    std::uint32_t, std::uint32_t, const NailDirection&, const qdvNailChange& first, const qdvNailChange&)
{
    if (m_isDelayedCut)
        return;
    for (const qdvVertexData* data : {first.fromData, first.toData})
        if (data->chunkId != qdvVertexData::kNone)
            m_simulated.back()[m_currentPart].insert(data->chunkId);
}
} // namespace Verifier
