#pragma once

#include <cstddef>
#include <deque>
#include <mutex>
#include <string>

namespace Verifier
{
/// The last lines of the log, for whoever wants to read them in the running program. There is one for the process, and
/// any thread may write.
class LogHistory
{
public:
    static LogHistory& GetInstance();

    /// Each line of the text becomes one here; empty ones are dropped.
    void Add(const std::string& text);

    std::size_t GetCount() const;

    /// Counted from the oldest one; empty when it has gone meanwhile.
    std::string GetLine(std::size_t index) const;

private:
    mutable std::mutex m_mutex;
    std::deque<std::string> m_lines;
    std::size_t m_size = 0; ///< of all lines
};
} // namespace Verifier
