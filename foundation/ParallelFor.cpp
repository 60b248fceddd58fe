#include "foundation/ParallelFor.h"

#include "foundation/ThreadPriorityLowering.h"
#include "foundation/float_control_state.h"
#include "foundation/qdOpenMPExceptionCollector.h"
#include "foundation/qdVerifierGlobalData.h"
#include "platform/qdProcess.h"

#include <atomic>
#include <condition_variable>
#include <mutex>
#include <thread>
#include <utility>
#include <vector>

namespace misc
{
namespace
{
class Region;

thread_local std::int32_t helperNumber = 0;
thread_local Region* ownRegion = nullptr;    ///< that this thread has begun last
thread_local Region* helpedRegion = nullptr; ///< that another one has begun

/// Calls that several threads make, each the next one that nobody has begun.
class Region
{
public:
    Region(std::int32_t count, const std::function<void(std::int32_t)>& work)
        : m_outer(std::exchange(ownRegion, this)), m_count(count), m_work(work)
    {
    }
    ~Region() { ownRegion = m_outer; }
    Region& operator=(Region&&) = delete;

    /// Returns false when there is none left.
    bool CallNext()
    {
        const std::int32_t i = m_begun++;
        if (i >= m_count)
            return false;
        try
        {
            m_work(i);
        }
        catch (...)
        {
            m_exceptions.Add();
        }
        return true;
    }

    /// For another thread than that of the region.
    void Help()
    {
        const float_control_state floatingPoint(m_floatingPoint);
        const Verifier::qdvGlobalDataScope globalData(m_globalData);
        helpedRegion = this;
        Enter();
        while (CallNext())
        {
        }
        Leave();
        helpedRegion = nullptr;
    }

    // Of a helper.
    void Enter()
    {
        std::unique_lock lock(m_mutex);
        m_isChanged.wait(lock, [this] { return m_pauseCount == 0; });
        ++m_helperCount;
    }
    void Leave()
    {
        const std::lock_guard lock(m_mutex);
        --m_helperCount;
        m_isChanged.notify_all();
    }

    // Of the thread that has begun the region.
    void Pause()
    {
        std::unique_lock lock(m_mutex);
        ++m_pauseCount;
        m_isChanged.wait(lock, [this] { return m_helperCount == 0; });
    }
    void GoOn()
    {
        const std::lock_guard lock(m_mutex);
        --m_pauseCount;
        m_isChanged.notify_all();
    }

    Region* GetOuter() const { return m_outer; }

    std::int32_t GetRest() const { return std::max(0, m_count - m_begun); }
    void RethrowIfAny() { m_exceptions.RethrowIfAny(); }

private:
    Region* const m_outer;
    std::mutex m_mutex;
    std::condition_variable m_isChanged;
    std::int32_t m_helperCount = 0; ///< at work
    std::int32_t m_pauseCount = 0;
    const float_control_state m_floatingPoint;
    Verifier::qdVerifierGlobalData& m_globalData = Verifier::qdVerifierGlobalData::GetCurrent();
    qdOpenMPExceptionCollector m_exceptions;
    std::int32_t m_count;
    std::atomic<std::int32_t> m_begun = 0;
    const std::function<void(std::int32_t)>& m_work;
};

/// The helpers of one region. The destructor waits for those who have begun, not for who has found no processor yet.
class Team
{
public:
    explicit Team(Region& region) : m_region(region) {}
    ~Team();
    Team& operator=(Team&&) = delete;

    void Call(std::int32_t count);
    std::int32_t GetSize() const { return m_size; }

private:
    friend class Helpers;

    Region& m_region;
    std::int32_t m_size = 0;
    std::int32_t m_expected = 0; ///< who hasn't come yet
    std::int32_t m_working = 0;
    std::condition_variable m_isDone;
};

/// The threads of all teams. They sleep when nobody needs them, to the end of the process.
class Helpers
{
public:
    void Call(Team& team, std::int32_t count)
    {
        {
            const std::lock_guard lock(m_mutex);
            if (team.m_expected == 0)
                m_teams.push_back(&team);
            team.m_expected += count;
            team.m_size += count;
            m_calledCount += count;
        }
        for (std::int32_t i = 0; i < count; ++i)
            m_isWanted.notify_one();
        const std::int32_t most = std::max(team.m_size, qdOpenMPParams::GetThreadCount() - 1);
        const std::lock_guard lock(m_mutex);
        for (; m_threadCount < std::min(m_calledCount, most); ++m_threadCount)
            std::thread([this, number = m_threadCount + 1] { Work(number); }).detach();
    }

    void Dismiss(Team& team)
    {
        std::unique_lock lock(m_mutex);
        std::erase(m_teams, &team);
        m_calledCount -= team.m_size;
        team.m_isDone.wait(lock, [&] { return team.m_working == 0; });
    }

private:
    void Work(std::int32_t number)
    {
        helperNumber = number;
        const ThreadPriorityLowering lowering;
        std::unique_lock lock(m_mutex);
        for (;;)
        {
            m_isWanted.wait(lock, [&] { return !m_teams.empty(); });
            Team& team = *m_teams.front();
            if (--team.m_expected == 0)
                m_teams.erase(m_teams.begin());
            ++team.m_working;
            lock.unlock();
            team.m_region.Help();
            lock.lock();
            if (--team.m_working == 0)
                team.m_isDone.notify_one();
        }
    }

    std::mutex m_mutex; ///< guards the rest and all teams
    std::condition_variable m_isWanted;
    std::vector<Team*> m_teams;     ///< that expect somebody
    std::int32_t m_calledCount = 0; ///< of helpers, by all who work now
    std::int32_t m_threadCount = 0;
};

Team::~Team()
{
    if (m_size > 0)
        platform::GetOfProcess<Helpers>().Dismiss(*this);
}

void Team::Call(std::int32_t count)
try
{
    if (count > 0)
        platform::GetOfProcess<Helpers>().Call(*this, count);
}
catch (const std::exception&) // too many threads, or no memory: the work gets done without them
{
}
} // namespace

std::int32_t BegunWork::CountHelpers(std::uint64_t done, std::uint64_t left) const
{
    // On a busy machine a thread waits that long for a processor.
    constexpr std::chrono::duration<double> kWorthAThread = std::chrono::milliseconds(1);
    constexpr double kMuch = 20; ///< threads' worth, which also a short time can tell
    constexpr double kMost = 1000;
    const std::chrono::duration<double> time = Clock::now() - m_start;
    const double rest = time / kWorthAThread * static_cast<double>(left) / static_cast<double>(done);
    return time < kWorthAThread && rest < kMuch ? 0 : static_cast<std::int32_t>(std::min(rest, kMost));
}

void ParallelFor(std::int32_t count, const std::function<void(std::int32_t)>& work, std::int32_t mostThreads)
{
    const BegunWork begun;
    Region region(count, work);
    {
        Team helpers(region);
        while (region.CallNext())
        {
            const std::int32_t rest = region.GetRest();
            const std::int32_t most = std::min(mostThreads - 1 - helpers.GetSize(), rest);
            if (most > 0)
                helpers.Call(std::min(begun.CountHelpers(count - rest, rest), most));
        }
    }
    region.RethrowIfAny();
}

void RunTogether(std::int32_t count, const std::function<void(std::int32_t)>& work)
{
    Region region(count, work);
    {
        Team helpers(region);
        helpers.Call(count - 1);
        while (region.CallNext())
        {
        }
    }
    region.RethrowIfAny();
}

std::int32_t GetHelperNumber()
{
    return helperNumber;
}

HelperPause::HelperPause()
{
    for (Region* region = ownRegion; region; region = region->GetOuter())
        region->Pause();
}

HelperPause::~HelperPause()
{
    for (Region* region = ownRegion; region; region = region->GetOuter())
        region->GoOn();
}

HelperRest::HelperRest() : m_isOfHelper(helpedRegion && !ownRegion)
{
    if (m_isOfHelper)
        helpedRegion->Leave();
}

HelperRest::~HelperRest()
{
    if (m_isOfHelper)
        helpedRegion->Enter();
}
} // namespace misc
