/*
 * Runs the refinement either directly for the host, in `Refine`, or on a background thread once
 * the host has been quiet for a while. Both ways lead through `RunWork`, which releases the mutex
 * while the work and the notifier run. Each run takes a new number from `m_wantedRun` and is
 * wanted only as long as this counter stays the same, so other methods interrupt it by counting
 * up. The background thread reads the orders under the mutex and prefers boxes that the host has
 * ordered to automatic runs.
 */
#include "qdVerifierCore/src/refine/StockRefine.h"

#include "foundation/AtEnd.h"
#include "foundation/ThreadPriorityLowering.h"
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/qdvReal.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <system_error>

namespace Verifier
{
namespace
{
using Box = VerifierUtil::RefineBox;

// Far larger than a stock; the factor 0 asks for what the tools need.
constexpr Box kEverything{{-1e30f, -1e30f, -1e30f}, {1e30f, 1e30f, 1e30f}, 0, 0};

/// False for boxes that change nothing: empty ones, and those with the factors 1 and -1.
bool IsUsable(const Box& box)
{
    for (int axis = 0; axis < 3; ++axis)
        if (!(box.maximum[axis] - box.minimum[axis] > Math::Epsilon()))
            return false;
    return box.factor != 1 && box.factor != -1;
}

bool AreEqual(const Box& a, const Box& b)
{
    return std::ranges::equal(a.minimum, b.minimum) && std::ranges::equal(a.maximum, b.maximum) &&
           a.factor == b.factor && a.tag == b.tag;
}

/// The exception, or null if the work was only interrupted.
misc::qdAutoPointer<misc::qdException> FindFailure(const std::exception_ptr& exception)
try
{
    // The pointer must not be null, which `rethrow_exception` doesn't allow.
    std::rethrow_exception(exception);
}
catch (const qdAbortedOperationException&)
{
    // Handlers are tried in order, so this one has to stay above the more general ones.
    return {};
}
catch (const misc::qdException& known)
{
    return known.Clone();
}
catch (const std::exception& known)
{
    return misc::MakeAutoPointer<misc::qdException>(0, known.what());
}
catch (...)
{
    return misc::MakeAutoPointer<misc::qdException>(0, L"Unknown error.");
}
} // namespace

void StockRefine::End()
{
    {
        const std::lock_guard lock(m_mutex);
        // Both changes happen under the lock, so the thread can't miss them between its check and
        // its wait. The new run number also interrupts work in progress.
        m_isEnding = true;
        ++m_wantedRun;
    }
    m_changed.notify_all();
    // The lock must be released by now, as the thread needs it to finish its loop.
    if (m_thread.joinable())
        m_thread.join();
}

bool StockRefine::SetNotifier(const Notifier& notifier)
{
    Notifier previous = notifier; // destroyed after the lock is released
    const std::lock_guard lock(m_mutex);
    m_notifier.Swap(previous);
    return m_notifier.Get() != previous.Get();
}

StockRefine::Notifier StockRefine::GetNotifier() const
{
    const std::lock_guard lock(m_mutex);
    return m_notifier;
}

void StockRefine::ReportProgress(float all, float wanted, float needed) const
{
    // `GetNotifier` has released the lock when the notifier is called, so the notifier may itself
    // call methods that need it.
    if (const Notifier notifier = GetNotifier())
        notifier->OnProgress(all, wanted, needed);
}

void StockRefine::RequestRedraw() const
{
    if (const Notifier notifier = GetNotifier())
        notifier->OnRedrawNeeded();
}

void StockRefine::Refine(const Boxes& boxes, const IsWanted& isWanted)
{
    const Boxes usable = GetUsable(boxes);
    if (usable.empty() || !qdDebugSettings::GetRefine())
        return;
    std::unique_lock lock(m_mutex);
    // Keeps the background thread from beginning a run until this one is over.
    ++m_hostRunCount;
    // Destroyed before `lock`, so the count changes under the mutex, which `RunWork` has locked
    // again by then.
    const misc::AtEnd end(
        [this]
        {
            --m_hostRunCount;
            m_changed.notify_all();
        });
    // The new run number also interrupts a run that is in progress, whoever began it.
    if (const std::exception_ptr exception = RunWork(lock, ++m_wantedRun, usable, true, isWanted))
        std::rethrow_exception(exception);
}

void StockRefine::Start(const Boxes& boxes, std::int32_t delay)
{
    const Boxes usable = GetUsable(boxes);
    if (usable.empty() || !qdDebugSettings::GetRefine())
        return;
    const std::lock_guard lock(m_mutex);
    StartThread();
    if (!m_orders.isActive && m_hostRunCount == 0)
        ++m_wantedRun; // ends an automatic run, as boxes that the host orders come first
    m_orders.isActive = true;
    m_orders.delay = std::max(delay, qdDebugSettings::GetRefineDelay());
    // Boxes that are already waiting aren't added twice, so repeated calls with the same boxes
    // don't lengthen the list.
    for (const Box& box : usable)
        if (std::ranges::none_of(m_orders.boxes, [&](const Box& other) { return AreEqual(box, other); }))
            m_orders.boxes.push_back(box);
}

void StockRefine::Stop()
{
    const std::lock_guard lock(m_mutex);
    if (!m_orders.isActive)
        return;
    m_orders.isActive = false;
    m_orders.boxes.clear();
    // Interrupts the current run. Automatic refinement stays switched on, and may begin again
    // later.
    ++m_wantedRun;
}

bool StockRefine::IsAutomatic() const
{
    const std::lock_guard lock(m_mutex);
    return m_orders.isAutomatic;
}

void StockRefine::StartAutomatic(std::int32_t delay)
{
    const std::lock_guard lock(m_mutex);
    StartThread();
    m_orders.isAutomatic = true;
    m_orders.automaticDelay = std::max(delay, qdDebugSettings::GetRefineDelay());
}

void StockRefine::SetLayout(const Boxes& boxes)
{
    const std::lock_guard lock(m_mutex);
    // Setting the same layout again must not cause another run.
    if (std::ranges::equal(boxes, m_orders.layout, AreEqual))
        return;
    m_orders.layout = boxes;
    // Makes the last automatic run older than any activity, so that the thread refines the new
    // layout even if nothing else has happened.
    m_lastAutomaticRun = Clock::time_point::min();
    m_changed.notify_all();
}

void StockRefine::StopAutomatic()
{
    const std::lock_guard lock(m_mutex);
    // If boxes of the host are active, the current run may be theirs, and goes on.
    if (std::exchange(m_orders.isAutomatic, false) && !m_orders.isActive)
        ++m_wantedRun;
}

StockRefine::Orders StockRefine::GetOrders() const
{
    const std::lock_guard lock(m_mutex);
    return m_orders;
}

void StockRefine::SetOrders(const Orders& orders)
{
    const std::lock_guard lock(m_mutex);
    // Ends the current run, which still works with the previous orders.
    ++m_wantedRun;
    m_orders = orders;
    m_lastAutomaticRun = Clock::time_point::min();
    if (orders.isActive || orders.isAutomatic)
        StartThread();
}

StockRefine::Boxes StockRefine::GetCurrentBoxes() const
{
    const std::lock_guard lock(m_mutex);
    // Automatic mode shows its layout, even an empty one. Otherwise the waiting boxes count, and
    // if there are none, those of the latest run.
    return m_orders.isAutomatic ? m_orders.layout : m_orders.boxes.empty() ? m_lastBoxes : m_orders.boxes;
}

StockRefine::Boxes StockRefine::GetUsable(const Boxes& boxes)
{
    Boxes usable;
    std::ranges::copy_if(boxes, std::back_inserter(usable), IsUsable);
    return usable;
}

/// Starts the thread, or wakes it. It continues when the caller releases the lock.
void StockRefine::StartThread()
try
{
    if (!m_thread.joinable())
    {
        // Set before the thread begins, so that the first delay counts from now.
        m_lastActivity = Clock::now();
        m_thread = std::thread([this] { WorkInBackground(); });
        m_hasThread = true;
    }
    m_changed.notify_all();
}
catch (const std::system_error&)
{
    misc::ThrowException("The system has no thread left for the refinement.");
}

void StockRefine::WorkInBackground()
{
    const misc::ThreadPriorityLowering lowering;
    std::unique_lock lock(m_mutex);
    while (!m_isEnding)
    {
        // Computed anew after each wait, so a wake-up without cause does no harm, and activity
        // during the wait simply moves the time on.
        const Clock::time_point due = FindDueTime();
        if (due == Clock::time_point::max())
            m_changed.wait(lock);
        else if (Clock::now() < due)
            m_changed.wait_until(lock, due);
        else if (m_hostRunCount > 0)
            m_changed.wait(lock);
        else
            TryRun(lock);
    }
}

/// An exception that leaves the thread would end the process. So if there isn't enough memory to begin, or to report an
/// error, this tries again later.
void StockRefine::TryRun(std::unique_lock<std::mutex>& lock)
try
{
    RunOnce(lock);
}
catch (...)
{
    // The exception may have come while the lock was released, but the loop of the caller needs
    // it.
    if (!lock)
        lock.lock();
    // Lets a full delay pass before the next attempt, instead of trying without a pause.
    m_lastActivity = Clock::now();
}

StockRefine::Clock::time_point StockRefine::FindDueTime() const
{
    constexpr std::int32_t kShortestDelay = 50;
    constexpr std::chrono::milliseconds kUntilSettingsChange(100);
    // Read once, so that all decisions below rest on the same value even if it changes meanwhile.
    const Clock::time_point lastActivity = m_lastActivity;
    const auto after = [&](std::int32_t delay)
    { return lastActivity + std::chrono::milliseconds(std::max(delay, kShortestDelay)); };
    if (!m_orders.isActive && !m_orders.isAutomatic)
        return Clock::time_point::max();
    // A change of the setting sends no notification, so the thread looks again every 100 ms.
    if (!qdDebugSettings::GetRefine())
        return Clock::now() + kUntilSettingsChange;
    if (m_orders.isActive)
        return after(m_orders.delay);
    // Nothing has happened since the last automatic run began, so another one would have nothing
    // new to do.
    if (lastActivity <= m_lastAutomaticRun)
        return Clock::now() + kUntilSettingsChange;
    return after(m_orders.automaticDelay);
}

void StockRefine::RunOnce(std::unique_lock<std::mutex>& lock)
{
    // The orders are copied because they can change while `RunWork` has released the lock.
    const bool isOrdered = m_orders.isActive;
    const Boxes boxes = isOrdered                 ? m_orders.boxes
                        : m_orders.layout.empty() ? Boxes{kEverything}
                                                  : GetUsable(m_orders.layout);
    // Taken before the work, so that activity during an automatic run counts as newer than the run
    // and leads to another one.
    const Clock::time_point start = Clock::now();
    const int run = ++m_wantedRun;
    const std::exception_ptr exception = RunWork(lock, run, boxes, isOrdered);
    // A run counts as interrupted if another number is wanted by now, or if the work itself has
    // given up, for which `FindFailure` returns null.
    const bool wasInterrupted = run != m_wantedRun || (exception && !FindFailure(exception));
    const bool hasFailed = exception && !wasInterrupted;
    // After a failure, all orders and the automatic mode are dropped, so the same error doesn't
    // come back again and again. Only the layout is kept.
    if (hasFailed)
        m_orders = Orders{false, 0, {}, false, 0, m_orders.layout};
    else if (wasInterrupted)
        // It starts again when the host has made no calls for a while.
        m_lastActivity = std::max(m_lastActivity.load(), start);
    else if (isOrdered)
    {
        // Only the boxes of this run are removed, since `Start` may have added others meanwhile.
        // If some are left, the orders stay active for another run.
        std::erase_if(m_orders.boxes, [&](const Box& box)
            { return std::ranges::any_of(boxes, [&](const Box& done) { return AreEqual(box, done); }); });
        m_orders.isActive = !m_orders.boxes.empty();
    }
    else
        m_lastAutomaticRun = start;
    if (!hasFailed)
        return;
    lock.unlock(); // the log may wait for a stream of the host that calls `Start`, which needs this lock
    LogLine() << "Warning: an exception occurred during the refinement: "
              << FindFailure(exception)->GetMessage().ToWString();
    lock.lock();
}

/// Runs the work, and returns the exception that has ended it, which may also come from the notifier.
std::exception_ptr StockRefine::RunWork(
    std::unique_lock<std::mutex>& lock, int run, const Boxes& boxes, bool isOrdered, const IsWanted& isWanted)
{
    std::exception_ptr exception;
    // Catches everything, and keeps only the first exception, which is the cause of any later
    // ones.
    const auto attempt = [&exception](const auto& step)
    {
        try
        {
            step();
        }
        catch (...)
        {
            if (!exception)
                exception = std::current_exception();
        }
    };
    // Copied under the lock, so that the start and the end of a run are reported to the same
    // notifier, even if the host sets another one in between.
    const Notifier notifier = m_notifier;
    // Copying may fail for lack of memory. The work is then skipped, but the failure is still
    // reported.
    attempt([&] { m_lastBoxes = boxes; });
    lock.unlock();
    attempt(
        [&]
        {
            if (exception)
                return;
            if (notifier)
                notifier->OnStarted(isOrdered);
            m_work(boxes, [&, run] { return run == m_wantedRun && isWanted(); });
            if (notifier)
                notifier->OnFinished();
        });
    // The notifier gets null if the work was only interrupted. What it throws here is dropped, as
    // an exception is already stored.
    if (notifier && exception)
        attempt([&] { notifier->OnFailed(FindFailure(exception)); });

    // Reached after failures too, since `attempt` lets no exception out. The callers rely on
    // holding the lock again.
    lock.lock();
    return exception;
}
} // namespace Verifier
