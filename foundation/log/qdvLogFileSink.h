#pragma once

#include "foundation/qdstring.h"

#include <chrono>
#include <fstream>
#include <mutex>

namespace Verifier
{
/// The log file of the process. Each line starts with the seconds since the file was opened, and is in the file as soon
/// as it is written.
class qdvLogFileSink
{
public:
    static qdvLogFileSink& GetInstance();

    /// Starts a new file in the folder, unless the current one is there. Throws when none can be made.
    void Open(const misc::qdstring& folder);
    void Close();
    bool IsActive() const;

    /// False when there is no log file, or it takes no more.
    bool Write(const misc::qdstring& line);

    // Other threads wait from one to the other.
    void Hold() { m_mutex.lock(); }
    void GoOn() { m_mutex.unlock(); }

private:
    using Clock = std::chrono::steady_clock;

    mutable std::mutex m_mutex;
    misc::qdstring m_folder;
    std::ofstream m_file;
    Clock::time_point m_start;
};
} // namespace Verifier
