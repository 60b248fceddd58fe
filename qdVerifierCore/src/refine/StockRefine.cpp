#include "qdVerifierCore/src/refine/StockRefine.h"

#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
namespace
{
using Box = VerifierUtil::RefineBox;

/// Boxes without an inside, and those with the factors 1 and -1, leave the stock as it is.
bool IsUsable(const Box& box)
{
    constexpr float kThinnest = 1e-6f;
    for (int axis = 0; axis < 3; ++axis)
        if (!(box.maximum[axis] - box.minimum[axis] > kThinnest))
            return false;
    return std::abs(box.factor) != 1;
}

bool AreEqual(const Box& a, const Box& b)
{
    return std::ranges::equal(a.minimum, b.minimum) && std::ranges::equal(a.maximum, b.maximum) &&
           a.factor == b.factor && a.tag == b.tag;
}

misc::qdAutoPointer<misc::qdException> GetCurrentException()
{
    try
    {
        throw;
    }
    catch (const misc::qdException& exception)
    {
        return exception.Clone();
    }
    catch (const std::exception& exception)
    {
        return misc::MakeAutoPointer<misc::qdException>(0, exception.what());
    }
    catch (...)
    {
        return misc::MakeAutoPointer<misc::qdException>(0, L"Unknown error.");
    }
}
} // namespace

StockRefine::~StockRefine()
{
    {
        const std::lock_guard lock(m_mutex);
        m_isEnding = true;
        m_isInterrupted = true;
    }
    m_changed.notify_all();
    if (m_thread.joinable())
        m_thread.join();
}

bool StockRefine::SetNotifier(const Notifier& notifier)
{
    const std::lock_guard lock(m_mutex);
    if (m_notifier.Get() == notifier.Get())
        return false;
    m_notifier = notifier;
    return true;
}

void StockRefine::ReportProgress(float all, float wanted, float needed) const
{
    Notifier notifier;
    {
        const std::lock_guard lock(m_mutex);
        notifier = m_notifier;
    }
    if (notifier)
        notifier->OnProgress(all, wanted, needed);
}

void StockRefine::Refine(const Boxes& boxes)
{
    const Boxes usable = GetUsable(boxes);
    if (usable.empty() || !qdDebugSettings::GetRefine())
        return;
    std::unique_lock lock(m_mutex);
    Interrupt(lock);
    m_isRunning = true;
    const Notifier notifier = m_notifier;
    lock.unlock();
    const auto finish = [&]
    {
        lock.lock();
        m_isRunning = false;
        m_changed.notify_all();
    };
    try
    {
        if (RunWork(usable, true, notifier) && notifier)
            notifier->OnRedrawNeeded();
    }
    catch (...)
    {
        finish();
        throw;
    }
    finish();
}

void StockRefine::Start(const Boxes& boxes, std::int32_t delay)
{
    const Boxes usable = GetUsable(boxes);
    if (usable.empty() || !qdDebugSettings::GetRefine())
        return;
    const std::lock_guard lock(m_mutex);
    m_orders.isActive = true;
    m_orders.delay = std::max(delay, qdDebugSettings::GetRefineDelay());
    for (const Box& box : usable)
        if (std::ranges::none_of(m_orders.boxes, [&](const Box& other) { return AreEqual(box, other); }))
            m_orders.boxes.push_back(box);
    if (m_isRunning)
        m_isInterrupted = true; // what is ordered comes first
    StartThread();
}

void StockRefine::Stop()
{
    std::unique_lock lock(m_mutex);
    m_orders.isActive = false;
    m_orders.boxes.clear();
    Interrupt(lock);
}

bool StockRefine::IsAutomatic() const
{
    const std::lock_guard lock(m_mutex);
    return m_orders.isAutomatic;
}

void StockRefine::StartAutomatic(std::int32_t delay)
{
    const std::lock_guard lock(m_mutex);
    m_orders.isAutomatic = true;
    m_orders.automaticDelay = std::max(delay, qdDebugSettings::GetRefineDelay());
    StartThread();
}

void StockRefine::SetLayout(const Boxes& boxes)
{
    const std::lock_guard lock(m_mutex);
    if (std::ranges::equal(boxes, m_orders.layout, AreEqual))
        return;
    m_orders.layout = boxes;
    m_lastAutomaticRun = Clock::time_point::min();
    m_changed.notify_all();
}

void StockRefine::StopAutomatic()
{
    std::unique_lock lock(m_mutex);
    m_orders.isAutomatic = false;
    if (!m_orders.isActive)
        Interrupt(lock);
}

StockRefine::Orders StockRefine::GetOrders() const
{
    const std::lock_guard lock(m_mutex);
    return m_orders;
}

void StockRefine::SetOrders(const Orders& orders)
{
    std::unique_lock lock(m_mutex);
    Interrupt(lock);
    m_orders = orders;
    m_lastAutomaticRun = Clock::time_point::min();
    if (orders.isActive || orders.isAutomatic)
        StartThread();
}

StockRefine::Boxes StockRefine::GetUsable(const Boxes& boxes)
{
    Boxes usable;
    std::ranges::copy_if(boxes, std::back_inserter(usable), IsUsable);
    return usable;
}

/// Ends a run that isn't this thread's.
void StockRefine::Interrupt(std::unique_lock<std::mutex>& lock)
{
    m_isInterrupted = true;
    m_changed.wait(lock, [this] { return !m_isRunning; });
    m_isInterrupted = false;
}

void StockRefine::StartThread()
{
    if (!m_thread.joinable())
    {
        m_lastActivity = Clock::now();
        m_thread = std::thread([this] { WorkInBackground(); });
        m_hasThread = true;
    }
    m_changed.notify_all();
}

void StockRefine::WorkInBackground()
{
    std::unique_lock lock(m_mutex);
    while (!m_isEnding)
    {
        const Clock::time_point due = FindDueTime();
        if (due == Clock::time_point::max())
            m_changed.wait(lock);
        else if (Clock::now() < due)
            m_changed.wait_until(lock, due);
        else if (m_isRunning)
            m_changed.wait(lock);
        else
            RunOnce(lock);
    }
}

StockRefine::Clock::time_point StockRefine::FindDueTime() const
{
    constexpr std::int32_t kShortestDelay = 50;
    constexpr std::chrono::milliseconds kUntilSettingsChange(100);
    const Clock::time_point lastActivity = m_lastActivity;
    const auto after = [&](std::int32_t delay)
    { return lastActivity + std::chrono::milliseconds(std::max(delay, kShortestDelay)); };
    if (!m_orders.isActive && !m_orders.isAutomatic)
        return Clock::time_point::max();
    if (!qdDebugSettings::GetRefine())
        return Clock::now() + kUntilSettingsChange;
    if (m_orders.isActive)
        return after(m_orders.delay);
    if (lastActivity <= m_lastAutomaticRun)
        return Clock::now() + kUntilSettingsChange;
    return after(m_orders.automaticDelay);
}

/// Returns whether there is something new to draw.
bool StockRefine::RunWork(const Boxes& boxes, bool isOrdered, const Notifier& notifier) const
{
    if (notifier)
        notifier->OnStarted(isOrdered);
    const bool hasNews = m_work(boxes);
    if (notifier)
        notifier->OnFinished();
    return hasNews;
}

/// The host may have ordered more meanwhile.
void StockRefine::ForgetOrders(const Boxes& done)
{
    std::erase_if(m_orders.boxes, [&](const Box& box)
        { return std::ranges::any_of(done, [&](const Box& other) { return AreEqual(box, other); }); });
    m_orders.isActive = !m_orders.boxes.empty();
}

void StockRefine::RunOnce(std::unique_lock<std::mutex>& lock)
{
    const bool isOrdered = m_orders.isActive;
    const Boxes boxes = isOrdered ? m_orders.boxes : GetUsable(m_orders.layout);
    const Notifier notifier = m_notifier;
    const Clock::time_point start = Clock::now();
    m_isRunning = true;
    m_isInterrupted = false;
    lock.unlock();

    bool hasNews = false;
    bool wasInterrupted = false;
    misc::qdAutoPointer<misc::qdException> exception;
    try
    {
        hasNews = RunWork(boxes, isOrdered, notifier);
    }
    catch (const qdAbortedOperationException&)
    {
        wasInterrupted = true;
    }
    catch (...)
    {
        exception = GetCurrentException();
    }
    if (notifier && (wasInterrupted || exception))
        notifier->OnFailed(exception);
    if (notifier && hasNews)
        notifier->OnRedrawNeeded();
    if (exception)
        LogLine() << "Warning: an exception occurred during the refinement: " << exception->GetMessage().ToWString();

    lock.lock();
    m_isRunning = false;
    if (exception)
        m_orders = Orders{false, 0, {}, false, 0, m_orders.layout};
    else if (wasInterrupted)
        m_lastActivity = std::max(m_lastActivity.load(), start); // it starts again when the host leaves it alone
    else if (isOrdered)
        ForgetOrders(boxes);
    else
        m_lastAutomaticRun = start;
    m_changed.notify_all();
}
} // namespace Verifier
