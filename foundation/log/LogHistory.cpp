/*
 * Keeps the newest log lines in memory, within a limit on their total size. Add splits a text into
 * lines, and drops the oldest ones once the sum in m_size is too large; GetCount and GetLine read
 * what is left. An index may thus mean another line by the next call.
 */
#include "foundation/log/LogHistory.h"

#include "platform/qdProcess.h"

#include <sstream>

namespace Verifier
{
namespace
{
/// Short lines need more room for themselves than for their text.
std::size_t GetSize(const std::string& line)
{
    return sizeof line + line.size();
}
} // namespace

LogHistory& LogHistory::GetInstance()
{
    return platform::GetOfProcess<LogHistory>(); // threads may log until the process ends
}

void LogHistory::Add(const std::string& text)
{
    constexpr std::size_t kLargestSize = 26 << 20;
    constexpr std::size_t kLongestLine = (1 << 20) - 1;
    std::istringstream lines(text);
    const std::lock_guard lock(m_mutex);
    for (std::string line; std::getline(lines, line);)
    {
        if (line.empty())
            continue;
        // The cut counts bytes, so it may split a character of several bytes.
        m_lines.push_back(line.substr(0, kLongestLine));
        m_size += GetSize(m_lines.back());
    }
    // The size must go down before the line is popped. The newest line stays: it counts about 1
    // MiB at most, the limit is 26 MiB.
    for (; m_size > kLargestSize; m_lines.pop_front())
        m_size -= GetSize(m_lines.front());
}

std::size_t LogHistory::GetCount() const
{
    const std::lock_guard lock(m_mutex);
    return m_lines.size();
}

std::string LogHistory::GetLine(std::size_t index) const
{
    const std::lock_guard lock(m_mutex);
    return index < m_lines.size() ? m_lines[index] : std::string();
}
} // namespace Verifier
