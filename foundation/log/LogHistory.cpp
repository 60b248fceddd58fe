#include "foundation/log/LogHistory.h"

#include <sstream>

namespace Verifier
{
LogHistory& LogHistory::GetInstance()
{
    static LogHistory& history = *new LogHistory; // threads may log until the process ends
    return history;
}

void LogHistory::Add(const std::string& text)
{
    constexpr std::size_t kMostCharacters = 26 << 20;
    std::istringstream lines(text);
    const std::lock_guard lock(m_mutex);
    for (std::string line; std::getline(lines, line);)
        if (!line.empty() && line.size() <= kMostCharacters)
        {
            m_size += line.size();
            m_lines.push_back(std::move(line));
        }
    while (m_size > kMostCharacters)
    {
        m_size -= m_lines.front().size();
        m_lines.pop_front();
    }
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
