#include "qdVerifierCore/src/simulation/qdvRemovedVolumeTracking.h"

#include "foundation/qdException.h"
#include "qdVerifierCore/src/nails/qdvCoordinateSelector.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <utility>

namespace Verifier
{
void qdvRemovedVolumeTracking::AddMove(bool isOutsideStock, bool isWanted)
{
    const bool isMeasured = isWanted && !isOutsideStock;
    const qdvMoveList& moves = m_simulationList.GetMoveList();
    m_moves.push_back({isWanted, isMeasured ? &moves.GetMoveUnsafe(moves.GetCount() - 1) : nullptr});
    m_measuredMoveCount += isMeasured;
    if (isMeasured) // after a step back numbers come again
        m_firstUnreported = std::min(m_firstUnreported, m_moves.back().measuredMove->GetParameters().moveNumber);
}

void qdvRemovedVolumeTracking::SetReportCount(std::uint64_t count)
{
    if (count > m_moves.size())
        misc::ThrowException("QD_ASSERT failed (numberOfMoves <= m_totalMovesCount)");

    AddUp(); // also what was cut since the last move
    m_report.clear();
    for (; count > 0; --count)
    {
        const auto [isWanted, measuredMove] = m_moves.front();
        m_moves.pop_front();
        m_measuredMoveCount -= measuredMove != nullptr;
        if (measuredMove)
            m_firstUnreported = measuredMove->GetParameters().moveNumber + 1;
        m_report.push_back(
            !isWanted ? kNotMeasured : (measuredMove ? GetVolume(*measuredMove) : 0) + std::exchange(m_lateVolume, 0));
    }
}

void qdvRemovedVolumeTracking::Clear()
{
    m_moves.clear();
    m_measuredMoveCount = 0;
    m_report.clear();
    m_lateVolume = 0;
    for (Slice& slice : m_slices)
        slice.Clear();
}

qdvAbstractNailCallback& qdvRemovedVolumeTracking::GetSlice(std::int32_t slice)
{
    while (m_slices.size() <= static_cast<std::size_t>(slice))
        m_slices.emplace_back(*this);
    return m_slices[slice];
}

/// A move can remove material several times: cuts are delayed, and a move comes again when something failed after it.
void qdvRemovedVolumeTracking::AddUp()
{
    std::vector<Measurement> all;
    for (Slice& slice : m_slices)
        std::ranges::copy(slice.TakeMeasurements(), std::back_inserter(all));
    std::ranges::stable_sort(all, {}, [](const Measurement& each) { return each.move.get(); });
    for (auto first = all.begin(), next = first; first != all.end(); first = next)
    {
        while (++next != all.end() && next->move == first->move)
            first->nails.Add(next->nails);
        const float volume = first->nails.EstimateVolume(m_scalings);
        first->move->SetRemovedVolume(GetVolume(*first->move) + volume);
        if (first->move->GetParameters().moveNumber < m_firstUnreported)
            m_lateVolume += volume;
    }
}

/// 0 for a move in which no part of the tool took part.
float qdvRemovedVolumeTracking::GetVolume(const qdvToolMove& move)
{
    return std::max(0.0f, move.GetRemovedVolume());
}

void qdvRemovedVolumeTracking::Slice::Clear()
{
    m_measurements.clear();
    m_current = {};
}

void qdvRemovedVolumeTracking::Slice::BeginMove(
    const qdvToolMove& move, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace&)
{
    m_current = {};
    if (!parameters.IsVolumeTrackingEnabled())
        return;
    qdvToolMove& ownMove = m_tracking.m_simulationList.GetMoveList().GetMoveUnsafe(parameters.moveNumber);
    if (&ownMove != &move)
        misc::ThrowException("QD_ASSERT failed (&move == newMove)");
    m_current.move = &ownMove;
}

void qdvRemovedVolumeTracking::Slice::SetCoordinateSelector(const qdvCoordinateSelector& selector)
{
    m_nailDirection = selector.GetIndex();
}

void qdvRemovedVolumeTracking::Slice::NailChanged(
    std::uint32_t i, std::uint32_t j, float, const qdvNailChange& first, const qdvNailChange&)
{
    if (m_current.move)
        m_current.nails.Add(
            m_nailDirection, std::abs(first.high - first.low), m_tracking.m_shares.Get(m_nailDirection, i, j));
}

void qdvRemovedVolumeTracking::Slice::BeginDelayedCut(const qdvToolMove& move)
{
    m_interrupted = std::exchange(m_current, {});
    const qdvMoveList& moves = m_tracking.m_simulationList.GetMoveList();
    if (moves.FindMove(move.GetParameters().moveNumber) == &move)
        BeginMove(move, move.GetParameters(), move.GetTrace());
}

void qdvRemovedVolumeTracking::Slice::EndDelayedCut()
{
    EndMove();
    m_current = std::exchange(m_interrupted, {});
}

void qdvRemovedVolumeTracking::Slice::EndMove()
{
    if (m_current.move)
        m_measurements.push_back(std::exchange(m_current, {}));
}
} // namespace Verifier
