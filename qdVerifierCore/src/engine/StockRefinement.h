#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/refine/StockRefine.h"

#include <mutex>
#include <vector>

namespace Verifier
{
class PartSimulation;
class RefineGroup;
class StockDisplay;
class qdNotificationManager;
struct RefineRegion;

/// Simulates parts of the stock again with a finer grid, on a thread of its own while the host continues. It locks the
/// engine only to read the stock and to add a finished part. The moves are simulated on separate stocks, which need no
/// lock.
class StockRefinement
{
public:
    /// `display` gets the refined parts.
    StockRefinement(const CallLock& engine, const CurrentStock& stock, const CurrentSimulation& simulation,
        StockDisplay& display, qdNotificationManager& notifications);

    /// Where to refine, and whether it is switched on.
    StockRefine& GetSchedule() { return m_schedule; }
    const StockRefine& GetSchedule() const { return m_schedule; }

private:
    using IsWanted = StockRefine::IsWanted;

    void Refine(const StockRefine::Boxes& boxes, const IsWanted& isWanted);
    using Lock = std::unique_lock<std::recursive_timed_mutex>;
    Lock LockEngine(const IsWanted& isWanted) const;
    void GiveWay(Lock& lock, const IsWanted& isWanted) const;
    qdvExtFieldWorkpiece* FindRefinableStock() const;
    void RefineRegions(std::vector<RefineRegion>& regions, const PartSimulation& simulation,
        qdvExtFieldWorkpiece& whole, const IsWanted& isWanted);
    void RefinePart(const RefineRegion& region, RefineGroup& group, const PartSimulation& simulation,
        qdvExtFieldWorkpiece& whole, const IsWanted& isWanted);

    const CallLock& m_engine;
    const CurrentStock& m_stock;
    const CurrentSimulation& m_simulation;
    StockDisplay& m_display;
    qdNotificationManager& m_notifications;
    StockRefine m_schedule; ///< last member, so that its thread ends before the others are destroyed
};
} // namespace Verifier
