#pragma once

#include "qdVerifierCore/src/nails/RemovedVolumes.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/qdvToolMove.h"

#include <boost/smart_ptr/intrusive_ptr.hpp>

#include <cstdint>
#include <deque>
#include <mutex>
#include <vector>

namespace Verifier
{
/// Tells how much material moves remove, for every move that the host handed in.
class qdvRemovedVolumeTracking final : public RemovedVolumes
{
public:
    static constexpr float kNotMeasured = -1;

    explicit qdvRemovedVolumeTracking(const qdvSimulationList& simulationList) : m_simulationList(simulationList) {}

    /// Those of a new stock, which must live until others come.
    void SetNails(const NailVolumes& nails)
    {
        m_nails = &nails;
        m_untold = 0;
    }

    /// Every move that the host hands in, also one that is never simulated because it can't reach the stock. Others are
    /// the last one of the simulation list.
    void AddMove(bool isOutsideStock, bool isWanted);

    void StartReport();

    /// That many more moves are simulated: the report tells of them, too. Throws when there were fewer.
    void Report(std::uint64_t count);

    /// One for each move of the report, `kNotMeasured` where nobody asked.
    const std::vector<float>& GetRemovedVolumes();

    /// A surface that a cut turns can make the rest count for more. So the moves before pay what would be negative.
    /// Returns what is left.
    static double Settle(std::vector<float>& volumes);

    void Clear();

    const NailVolumes& GetNails() const override { return *m_nails; }
    void Add(std::int32_t move, double volume) override;

private:
    struct Move
    {
        bool isWanted;
        boost::intrusive_ptr<qdvToolMove> measured; ///< none for a move that can't reach the stock
    };

    const qdvSimulationList& m_simulationList;
    const NailVolumes* m_nails = nullptr;
    std::deque<Move> m_moves;      ///< handed in and not yet simulated
    std::vector<Move> m_simulated; ///< that the report has still to tell about
    std::vector<float> m_report;

    std::mutex m_mutex;             ///< for what several threads add up
    std::int32_t m_firstUntold = 0; ///< the number of a move
    double m_untold = 0;            ///< that moves of earlier reports took since, so the next one has it
};
} // namespace Verifier
