#include "foundation/log/qdvLogFileSink.h"

#include "foundation/files/qdPaths.h"

#include <iomanip>

namespace Verifier
{
qdvLogFileSink& qdvLogFileSink::GetInstance()
{
    static qdvLogFileSink& sink = *new qdvLogFileSink; // threads may still write while the process ends
    return sink;
}

void qdvLogFileSink::Open(const misc::qdstring& folder)
{
    const std::lock_guard lock(m_mutex);
    if (m_isActive && m_file.is_open() && m_folder == folder)
        return;
    m_isActive = true;
    m_folder = folder;
    m_start = Clock::now();
    m_file = std::ofstream(misc::MakeUniqueFileName(folder, ".txt", "VerifierLog_").ToUtf8());
}

void qdvLogFileSink::Close()
{
    const std::lock_guard lock(m_mutex);
    m_isActive = false;
    m_file.close();
}

bool qdvLogFileSink::IsActive() const
{
    const std::lock_guard lock(m_mutex);
    return m_isActive;
}

bool qdvLogFileSink::Write(const misc::qdstring& line)
{
    const std::lock_guard lock(m_mutex);
    if (!m_isActive)
        return false;
    const double seconds = std::chrono::duration<double>(Clock::now() - m_start).count();
    m_file << std::fixed << std::setprecision(2) << std::setw(8) << seconds << " s - " << line.ToUtf8() << std::endl;
    return true;
}
} // namespace Verifier
