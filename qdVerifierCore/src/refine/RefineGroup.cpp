/*
 * Lets groups of regions take turns, so that a single one works at any time. Each group enters a
 * shared line when it is constructed and leaves it when it is destroyed. `Run` waits in this line
 * for its turn, marks the line as busy, and releases the mutex during the work itself. That mutex
 * also guards the factors of groups that haven't begun, since the first group of a step to start
 * may lower them.
 */
#include "qdVerifierCore/src/refine/RefineGroup.h"

#include "foundation/AtEnd.h"
#include "foundation/qdAbortedOperationException.h"
#include "platform/qdProcess.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <chrono>
#include <condition_variable>
#include <mutex>
#include <utility>
#include <vector>

namespace Verifier
{
using Clock = std::chrono::steady_clock;

struct RefineGroup::Line
{
    std::mutex mutex; ///< guards all members below, and those of the groups
    std::condition_variable changed;
    std::vector<RefineGroup*> groups; ///< in the order of their arrival
    bool isAtWork = false;            ///< whether one of them is working
    Clock::time_point freeSince{};
};

RefineGroup::Line& RefineGroup::GetLine()
{
    return platform::GetOfProcess<Line>();
}

RefineGroup::RefineGroup(std::span<RefineRegion> regions, MemoryEstimate estimateMemory)
    : m_regions(regions), m_estimateMemory(std::move(estimateMemory)), m_step(regions.front().step)
{
    Line& line = GetLine();
    const std::lock_guard lock(line.mutex);
    // The line is sorted by step, and `upper_bound` puts the new group behind those with the same
    // step, so that they keep their order of arrival.
    line.groups.insert(std::ranges::upper_bound(line.groups, m_step, {}, &RefineGroup::m_step), this);
}

RefineGroup::~RefineGroup()
{
    Line& line = GetLine();
    {
        const std::lock_guard lock(line.mutex);
        std::erase(line.groups, this);
    }
    // Another group may now be the first one, and needn't wait any longer.
    line.changed.notify_all();
}

void RefineGroup::Run(const std::function<bool()>& isWanted, const std::function<void()>& work)
{
    // Waiting has to be interrupted regularly, since nobody sends a notification when `isWanted`
    // changes or when the patience in `IsNext` runs out.
    constexpr std::chrono::milliseconds kUntilNextLook(10);
    Line& line = GetLine();
    std::unique_lock lock(line.mutex);
    {
        m_isWaiting = true;
        const misc::AtEnd end([this] { m_isWaiting = false; });
        while (isWanted() && !IsNext(line))
            line.changed.wait_for(lock, kUntilNextLook);
    }
    if (!isWanted())
        throw qdAbortedOperationException();
    // Done once only, because the factors must stay the same after the group's first part of work.
    if (!std::exchange(m_hasBegun, true))
        FitIntoMemory(line);
    line.isAtWork = true;
    lock.unlock();

    // Also runs if the work throws; otherwise the line would stay busy and block all other groups.
    const misc::AtEnd end(
        [&]
        {
            lock.lock();
            line.isAtWork = false;
            line.freeSince = Clock::now();
            lock.unlock();
            line.changed.notify_all();
        });
    work();
}

/// Whether it's this group's turn. The first group in the queue keeps its turn for a moment while it does something
/// else.
bool RefineGroup::IsNext(const Line& line) const
{
    constexpr std::chrono::milliseconds kPatience(50);
    // The search finds at least this group, as `Run` sets its flag before the call, so the result
    // can be dereferenced. A group that isn't at the front must be the first one waiting, and the
    // line must have been free for more than 50 ms.
    return !line.isAtWork && *std::ranges::find(line.groups, true, &RefineGroup::m_isWaiting) == this &&
           (line.groups.front() == this || Clock::now() - line.freeSince > kPatience);
}

void RefineGroup::FitIntoMemory(const Line& line)
{
    // This group is added by hand, as `m_hasBegun` is already set and the filter below skips it.
    std::vector<RefineGroup*> groups{this};
    std::ranges::copy_if(line.groups, std::back_inserter(groups),
        [this](const RefineGroup* other) { return other->m_step == m_step && !other->m_hasBegun; });
    constexpr float kMegabyte = 1 << 20;
    const float memory = qdvRuntime::GetMemoryBelowMaxLoad();
    float wanted = 0;
    while (true)
    {
        float sum = 0;
        std::int32_t highest = 0;
        for (const RefineGroup* group : groups)
            for (const RefineRegion& region : group->m_regions)
            {
                sum += group->m_estimateMemory(region);
                highest = std::max(highest, region.factor);
            }
        wanted = std::max(wanted, sum);
        if (sum <= memory || highest < 2)
        {
            if (sum > memory)
                LogLine() << "StockRefinement: not enough memory for pass (" << m_step << "), required at least "
                          << sum / kMegabyte << " MB, available " << memory / kMegabyte << " MB";
            else if (sum < wanted)
                LogLine() << "StockRefinement: for pass (" << m_step << ") memory consumption is reduced from "
                          << wanted / kMegabyte << " MB to " << sum / kMegabyte << " MB";
            else if (qdDebugSettings::GetDebugRefine())
                LogLine() << "StockRefinement: for pass (" << m_step << ") estimated memory usage with "
                          << sum / kMegabyte << " MB";
            return;
        }
        // Only the highest factors are halved in each round: 8, 4, 2 become 4, 4, 2, then 2, 2, 2,
        // and at last 1, 1, 1, where the loop ends even if the memory doesn't suffice.
        for (const RefineGroup* group : groups)
            for (RefineRegion& region : group->m_regions)
                region.factor = std::min(region.factor, highest / 2);
    }
}
} // namespace Verifier
