#pragma once

#include "qdVerifierCore/src/nails/NailShares.h"
#include "qdVerifierCore/src/nails/RemovedNails.h"
#include "qdVerifierCore/src/nails/qdvNailCallback.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>

#include <cstdint>
#include <deque>
#include <utility>
#include <vector>

namespace Verifier
{
class qdvSimulationList;

/// Measures how much material moves remove, and reports it for every move that the host handed in.
class qdvRemovedVolumeTracking
{
public:
    static constexpr float kNotMeasured = -1;

    explicit qdvRemovedVolumeTracking(const qdvSimulationList& simulationList) : m_simulationList(simulationList) {}
    qdvRemovedVolumeTracking(const qdvRemovedVolumeTracking&) = delete;
    qdvRemovedVolumeTracking& operator=(const qdvRemovedVolumeTracking&) = delete;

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

    /// Who follows the moves on a slice of the stock; the first one does so also where it isn't divided.
    qdvAbstractNailCallback& GetSlice(std::int32_t slice);

private:
    struct PendingMove
    {
        bool isWanted;
        const qdvToolMove* measuredMove; ///< none for a move that can't reach the stock
    };

    struct Measurement
    {
        boost::intrusive_ptr<qdvToolMove> move; ///< which the host may forget
        RemovedNails nails;
    };

    /// What moves take from one slice.
    class Slice final : public qdvNailCallbackDoNothing
    {
    public:
        explicit Slice(qdvRemovedVolumeTracking& tracking) : m_tracking(tracking) {}

        std::vector<Measurement> TakeMeasurements() { return std::exchange(m_measurements, {}); }
        void Clear();

        qdvAbstractNailCallback* FindForSlice(std::int32_t slice) override { return &m_tracking.GetSlice(slice); }
        void BeginMove(
            const qdvToolMove& move, const qdvAdditionalMoveParameters& parameters, const qdvToolTrace& trace) override;
        bool NeedsNails() const override { return m_current.move.get() != nullptr; }
        void SetCoordinateSelector(const qdvCoordinateSelector& selector) override;
        void NailChanged(std::uint32_t i, std::uint32_t j, float heightOffset, const qdvNailChange& first,
            const qdvNailChange& second) override;
        void BeginDelayedCut(const qdvToolMove& move) override;
        void EndDelayedCut() override;
        void EndMove() override;
        void JoinSlices() override { m_tracking.AddUp(); }

    private:
        qdvRemovedVolumeTracking& m_tracking;
        std::vector<Measurement> m_measurements;
        Measurement m_current; ///< without a move while none is measured
        Measurement m_interrupted;
        std::uint32_t m_nailDirection = 0;
    };

    static float GetVolume(const qdvToolMove& move);
    void AddUp();

    const qdvSimulationList& m_simulationList;
    RemovedNails::Scalings m_scalings;
    NailShares m_shares;

    std::deque<PendingMove> m_moves; ///< handed in and not yet reported
    std::uint64_t m_measuredMoveCount = 0;
    std::vector<float> m_report;
    std::int32_t m_firstUnreported = 0; ///< the number of a move
    float m_lateVolume = 0;             ///< cut for moves that were reported before, so the next report has it
    std::deque<Slice> m_slices;
};
} // namespace Verifier
