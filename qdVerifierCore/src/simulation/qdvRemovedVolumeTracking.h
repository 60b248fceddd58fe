#pragma once

#include "qdVerifierCore/src/nails/NailShares.h"
#include "qdVerifierCore/src/nails/RemovedNails.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"

#include <cstdint>
#include <deque>
#include <vector>

namespace Verifier
{
class qdvSimulationList;

/// Measures how much material moves remove, and reports it for every move that the host handed in.
class qdvRemovedVolumeTracking : public qdvNailCallbackDoNothing
{
public:
    static constexpr float kNotMeasured = -1;

    explicit qdvRemovedVolumeTracking(const qdvSimulationList& simulationList) : m_simulationList(simulationList) {}

    /// Of the axes X, Y and Z of the stock.
    void SetNails(const RemovedNails::Scalings& scalings, const NailShares& shares)
    {
        m_scalings = scalings;
        m_shares = shares;
    }

    /// Every move that the host hands in, also one that is never simulated because it can't reach the stock. Others are
    /// the last one of the simulation list.
    void AddMove(bool isOutsideStock, bool isWanted);

    /// Whether a move that was handed in is still to be measured.
    bool HasMovesToMeasure() const { return m_measuredMoveCount > 0; }

    /// That many more moves are simulated: the next report is about them. Throws when there were fewer.
    void SetReportCount(std::uint64_t count);

    /// One for each move of the report, `kNotMeasured` where nobody asked.
    const std::vector<float>& GetRemovedVolumes() const { return m_report; }

    void Clear();

    // From the simulation.
    bool AllowsParallelSimulation() const override { return !HasMovesToMeasure(); }
    void BeginMove(
        const qdvToolMove& move, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace& trace) override;
    bool NeedsNails() const override { return m_current.move != nullptr; }
    void SetCoordinateSelector(const qdvCoordinateSelector& selector) override;
    void NailChanged(std::uint32_t i, std::uint32_t j, float heightOffset, const qdvNailChange& first,
        const qdvNailChange& second) override;
    void BeginDelayedCut(const qdvToolMove& move) override;
    void EndDelayedCut() override;
    void EndMove() override;

private:
    struct PendingMove
    {
        bool isWanted;
        const qdvToolMove* measuredMove; ///< none for a move that can't reach the stock
    };

    static float GetVolume(const qdvToolMove& move);

    const qdvSimulationList& m_simulationList;
    RemovedNails::Scalings m_scalings;
    NailShares m_shares;

    std::deque<PendingMove> m_moves; ///< handed in and not yet reported
    std::uint64_t m_measuredMoveCount = 0;
    std::vector<float> m_report;
    std::int32_t m_firstUnreported = 0; ///< the number of a move
    float m_lateVolume = 0;             ///< cut for moves that were reported before, so the next report has it

    struct Measurement
    {
        qdvToolMove* move = nullptr;
        RemovedNails nails;
    };
    void FinishMeasurement();

    Measurement m_current; ///< without a move while none is measured
    Measurement m_interrupted;
    std::uint32_t m_nailDirection = 0;
};
} // namespace Verifier
