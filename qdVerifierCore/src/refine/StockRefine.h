#pragma once

#include "foundation/qdAutoPointer.h"
#include "qdVerifierUtil/src/interface/RefineNotifier.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <atomic>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <exception>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

namespace Verifier
{
/// Decides when the stock is refined, and where. The work itself is done by a function that is passed to the
/// constructor. It runs on a separate thread, which starts when it is first needed: once for boxes that the host
/// orders, and repeatedly for a layout of boxes, whenever the host has changed something and then made no calls for a
/// while.
class StockRefine
{
public:
    using Boxes = std::vector<VerifierUtil::RefineBox>;
    using Clock = std::chrono::steady_clock;
    using Notifier = misc::qdAutoPointer<VerifierUtil::RefineNotifier>;

    /// The work must often ask whether it is still wanted. If not, or if the stock has changed meanwhile, it throws
    /// `qdAbortedOperationException`.
    using IsWanted = std::function<bool()>;
    using Work = std::function<void(const Boxes&, const IsWanted&)>;

    explicit StockRefine(Work work) : m_work(std::move(work)) {}
    ~StockRefine() { End(); }
    StockRefine& operator=(StockRefine&&) = delete;

    /// Sets the host's notifier. Returns whether it is another one than before.
    bool SetNotifier(const Notifier& notifier);
    Notifier GetNotifier() const;
    void ReportProgress(float all, float wanted, float needed) const;
    void RequestRedraw() const;

    // If these end a run in the background, they don't wait for it: the notifier may be running there, and may wait for
    // the caller.

    /// Refines on the calling thread, as long as the caller wants it.
    void Refine(
        const Boxes& boxes, const IsWanted& isWanted = [] { return true; });

    // Refine in the background. `delay` is how long the host must have changed nothing before, in milliseconds.
    void Start(const Boxes& boxes, std::int32_t delay);
    void Stop();
    bool IsAutomatic() const;
    void StartAutomatic(std::int32_t delay);
    void SetLayout(const Boxes& boxes);
    void StopAutomatic();

    /// Ends the refinement for good. Waits until the notifier has returned.
    void End();

    /// Must be called at the end of each host call that may change something.
    void NoteActivity() const
    {
        if (m_hasThread.load(std::memory_order_relaxed))
            m_lastActivity = Clock::now();
    }

    /// The host's orders, as they are stored with a simulation.
    struct Orders
    {
        static constexpr VerifierUtil::RefineBox kNothing{{1e30f, 1e30f, 1e30f}, {1e30f, 1e30f, 1e30f}, 0, 0};

        bool isActive = false;
        std::int32_t delay = 0;
        Boxes boxes;
        bool isAutomatic = false;
        std::int32_t automaticDelay = 0;
        Boxes layout{kNothing}; ///< the whole stock if empty
    };
    Orders GetOrders() const;
    void SetOrders(const Orders& orders);

    /// The boxes that are being refined, or were refined last.
    Boxes GetCurrentBoxes() const;

private:
    static Boxes GetUsable(const Boxes& boxes);
    void StartThread();
    void WorkInBackground();
    Clock::time_point FindDueTime() const;
    void TryRun(std::unique_lock<std::mutex>& lock);
    void RunOnce(std::unique_lock<std::mutex>& lock);
    std::exception_ptr RunWork(
        std::unique_lock<std::mutex>& lock, int run, const Boxes& boxes, bool isOrdered,
        const IsWanted& isWanted = [] { return true; });

    const Work m_work;
    mutable std::mutex m_mutex; ///< guards all members below that aren't atomic
    std::condition_variable m_changed;
    Notifier m_notifier;
    Orders m_orders;
    Boxes m_lastBoxes;
    Clock::time_point m_lastAutomaticRun = Clock::time_point::min();
    int m_hostRunCount = 0; ///< number of runs on threads of the host; meanwhile none starts in the background
    bool m_isEnding = false;
    std::atomic<int> m_wantedRun = 0; ///< number of the latest run that is wanted; earlier ones end as soon as they can
    std::atomic<bool> m_hasThread = false;
    mutable std::atomic<Clock::time_point> m_lastActivity = Clock::now();
    std::thread m_thread;
};
} // namespace Verifier
