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
/// Decides when the stock is refined, and where. The work itself is done by a function, on a thread of its own that
/// starts with the first order: once for boxes that the host orders, and again and again for a layout of boxes whenever
/// the host has changed something and then left the engine alone for a while.
class StockRefine
{
public:
    using Boxes = std::vector<VerifierUtil::RefineBox>;
    using Clock = std::chrono::steady_clock;
    using Notifier = misc::qdAutoPointer<VerifierUtil::RefineNotifier>;

    /// It asks again and again whether it is still wanted, and throws `qdAbortedOperationException` when it isn't, or
    /// when the stock has changed under its hands.
    using IsWanted = std::function<bool()>;
    using Work = std::function<void(const Boxes&, const IsWanted&)>;

    explicit StockRefine(Work work) : m_work(std::move(work)) {}
    ~StockRefine() { End(); }
    StockRefine& operator=(StockRefine&&) = delete;

    /// Whether another notifier takes over.
    bool SetNotifier(const Notifier& notifier);
    Notifier GetNotifier() const;
    void ReportProgress(float all, float wanted, float needed) const;
    void RequestRedraw() const;

    // None of these waits for a run that it ends: the notifier may be at work there, and wait for whoever calls.

    /// On the calling thread.
    void Refine(const Boxes& boxes);

    // In the background. Delays are milliseconds in which the host changes nothing.
    void Start(const Boxes& boxes, std::int32_t delay);
    void Stop();
    bool IsAutomatic() const;
    void StartAutomatic(std::int32_t delay);
    void SetLayout(const Boxes& boxes);
    void StopAutomatic();

    /// For good. Waits until the notifier has returned.
    void End();

    /// For the end of each call of the host that may change something.
    void NoteActivity() const
    {
        if (m_hasThread.load(std::memory_order_relaxed))
            m_lastActivity = Clock::now();
    }

    /// What is stored with a simulation.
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

    /// What is to be refined, or was at last.
    Boxes GetCurrentBoxes() const;

private:
    static Boxes GetUsable(const Boxes& boxes);
    void StartThread();
    void WorkInBackground();
    Clock::time_point FindDueTime() const;
    void TryRun(std::unique_lock<std::mutex>& lock);
    void RunOnce(std::unique_lock<std::mutex>& lock);
    std::exception_ptr RunWork(std::unique_lock<std::mutex>& lock, int run, const Boxes& boxes, bool isOrdered);

    const Work m_work;
    mutable std::mutex m_mutex; ///< guards all below that isn't atomic
    std::condition_variable m_changed;
    Notifier m_notifier;
    Orders m_orders;
    Boxes m_lastBoxes;
    Clock::time_point m_lastAutomaticRun = Clock::time_point::min();
    int m_hostRunCount = 0; ///< those on threads of the host; none starts in the background meanwhile
    bool m_isEnding = false;
    std::atomic<int> m_wantedRun = 0; ///< the last one, or none; those before it end as soon as they can
    std::atomic<bool> m_hasThread = false;
    mutable std::atomic<Clock::time_point> m_lastActivity = Clock::now();
    std::thread m_thread;
};
} // namespace Verifier
