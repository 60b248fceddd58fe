#pragma once

#include <functional>
#include <mutex>
#include <utility>

namespace platform
{
template <class Signature>
class qdReplaceable;

/// A function that tests and hosts may replace while other threads call it. It runs once at a time, so a
/// replacement needs no lock of its own, but must not call back.
template <class Result, class... Args>
class qdReplaceable<Result(Args...)>
{
public:
    using Function = std::function<Result(Args...)>;

    explicit qdReplaceable(Function standard) : m_standard(std::move(standard)) {}

    Result operator()(Args... args)
    {
        const std::lock_guard lock(m_mutex);
        return m_replacement ? m_replacement(args...) : m_standard(args...);
    }

    /// An empty function brings the standard one back. Returns the replacement that was set before.
    Function Replace(Function replacement)
    {
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_replacement, std::move(replacement));
    }

private:
    const Function m_standard;
    std::mutex m_mutex;
    Function m_replacement;
};
} // namespace platform
