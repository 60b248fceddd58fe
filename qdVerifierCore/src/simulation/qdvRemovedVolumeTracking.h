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
/// Measures how much material each move removes, for all moves that the host has handed in.
class qdvRemovedVolumeTracking final : public RemovedVolumes
{
public:
    static constexpr float kNotMeasured = -1;

    explicit qdvRemovedVolumeTracking(const qdvSimulationList& simulationList) : m_simulationList(simulationList) {}

    /// Must be called for a new stock. `nails` must live until the next call.
    void SetNails(const NailVolumes& nails)
    {
        m_nails = &nails;
        m_untold = 0;
    }

    /// Must be called for each move that the host hands in. `move` is null if it can't reach the stock.
    void AddMove(qdvToolMove* move, bool isWanted);

    void StartReport();

    /// Adds the next `count` moves to the report, as they are simulated now. Throws if there aren't so many.
    void Report(std::uint64_t count);

    /// The volume for each move of the report; `kNotMeasured` for moves that weren't to be measured. What simulated
    /// moves remove from now on comes with the next report.
    const std::vector<float>& GetRemovedVolumes();

    /// Whether it was called since the last move was simulated.
    bool IsAllTold() const { return m_firstUntold > 0 && m_firstUntold == FindFirstWaiting(); }

    /// Must be called after moves were loaded, as their reports belong to the engine that has simulated them.
    void SkipReports() { m_firstUntold = FindFirstWaiting(); }

    /// The volume that moves of earlier reports have removed since; it is added to the next report.
    double GetUntold() const { return m_untold; }
    void SetUntold(double volume) { m_untold = volume; }

    /// As if it was never called.
    void ForgetReports()
    {
        StartReport();
        m_firstUntold = 0;
        m_untold = 0;
    }

    /// Removes negative volumes: where a cut changes the slope of a surface, the rest may be measured larger than
    /// before. They are subtracted from earlier moves. Returns what can't be.
    static double Settle(std::vector<float>& volumes);

    void Clear();

    const NailVolumes& GetNails() const override { return *m_nails; }
    void Add(std::int32_t move, double volume) override;

private:
    struct Move
    {
        bool isWanted;
        boost::intrusive_ptr<qdvToolMove> measured; ///< null for a move that can't reach the stock
    };

    std::int32_t FindFirstWaiting() const; ///< the number of moves if none waits

    const qdvSimulationList& m_simulationList;
    const NailVolumes* m_nails = nullptr;
    std::deque<Move> m_moves;      ///< moves that aren't simulated yet
    std::vector<Move> m_simulated; ///< moves for the next report
    std::vector<float> m_report;

    std::mutex m_mutex;             ///< guards volumes, which several threads add up
    std::int32_t m_firstUntold = 0; ///< number of the first move that isn't reported yet
    double m_untold = 0;
};
} // namespace Verifier
