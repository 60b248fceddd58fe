#pragma once

#include "foundation/qdOpenMPParams.h"

#include <algorithm>
#include <chrono>
#include <cstdint>
#include <functional>

namespace misc
{
/// Work on which one thread begins, until it knows how many the rest is worth.
class BegunWork
{
public:
    /// How many more threads should come when so much is done by now and so much is left.
    std::int32_t CountHelpers(std::uint64_t done, std::uint64_t left) const;

private:
    using Clock = std::chrono::steady_clock;
    Clock::time_point m_start = Clock::now();
};

/// Calls `work(i)` for every i below the count. As soon as the rest is worth it, other threads of the library help.
/// They are shared by all callers and may come late or never, so no call may wait for another one. What any of them
/// throws is thrown in the end.
void ParallelFor(std::int32_t count, const std::function<void(std::int32_t)>& work,
    std::int32_t mostThreads = qdOpenMPParams::GetThreadCount());

/// The same for many short calls, of which a thread takes some at once.
template <class Work>
void ParallelForMany(std::size_t count, const Work& work)
{
    constexpr std::size_t kAtOnce = 64;
    ParallelFor(static_cast<std::int32_t>((count + kAtOnce - 1) / kAtOnce),
        [&](std::size_t part)
        {
            for (std::size_t i = part * kAtOnce; i < std::min(count, (part + 1) * kAtOnce); ++i)
                work(i);
        });
}

/// The same for a few long calls: there is help for each from the start.
void RunTogether(std::int32_t count, const std::function<void(std::int32_t)>& work);

/// The calling thread's number among all that help; 0 if it is no helper.
std::int32_t GetHelperNumber();

/// Lives while a thread looks at what others help it with. They stop for that where they rest, at the latest when they
/// find no more work.
class HelperPause
{
public:
    HelperPause();
    ~HelperPause();
    HelperPause& operator=(HelperPause&&) = delete;
};

/// Lives while a helper has left all that it works on in order. Other threads just go on.
class HelperRest
{
public:
    HelperRest();
    ~HelperRest();
    HelperRest& operator=(HelperRest&&) = delete;

private:
    const bool m_isOfHelper;
};
} // namespace misc
