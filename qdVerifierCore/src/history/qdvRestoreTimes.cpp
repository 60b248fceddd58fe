/*
 * Keeps a strictly ascending list of times and an index into it. A step back only moves the index,
 * so later times stay until Create or Remove cuts them off.
 */
#include "qdVerifierCore/src/history/qdvRestoreTimes.h"

#include "foundation/qdException.h"

#include <algorithm>
#include <string>

namespace Verifier
{
void qdvRestoreTimes::Create(std::int64_t time)
{
    // The time is compared with the current point, not the last: with times 10, 20, 30 and 10
    // current, 15 is accepted and 20 and 30 go.
    if (time < 0 || (!IsEmpty() && time <= m_times[m_current]))
        Throw("CreateRestorePoint", "Invalid time specified for the new restore-point.");
    if (!IsEmpty())
        m_times.resize(m_current + 1);
    m_times.push_back(time);
    m_current = m_times.size() - 1;
}

bool qdvRestoreTimes::Contains(std::int64_t time) const
{
    return std::ranges::binary_search(m_times, time);
}

std::size_t qdvRestoreTimes::Find(std::int64_t time) const
{
    if (IsEmpty())
        Throw("Restore", "There are no restore-points were created.");
    const auto found = std::lower_bound(m_times.begin(), m_times.end(), time);
    if (found == m_times.end() || *found != time)
        Throw("Restore", "No restore-point for the specified time has been found.");
    return found - m_times.begin();
}

std::optional<std::size_t> qdvRestoreTimes::Remove(std::int64_t time)
{
    if (IsEmpty())
        return std::nullopt;
    // The later points go even if no point has this time, so a null result doesn't mean that
    // nothing has changed.
    m_times.resize(m_current + 1);
    const auto found = std::lower_bound(m_times.begin(), m_times.end(), time);
    if (found == m_times.end() || *found != time)
        return std::nullopt;

    const std::size_t index = found - m_times.begin();
    m_times.erase(found);
    // At 0 the removed point was the only one.
    if (m_current > 0)
        --m_current;
    return index;
}

void qdvRestoreTimes::Clear()
{
    m_times.clear();
    m_current = 0;
}

void qdvRestoreTimes::Throw(const char* operation, const char* message) const
{
    misc::ThrowException((std::string(m_owner) + "::" + operation + ": " + message).c_str());
}
} // namespace Verifier
