/*
 * Writes log lines with a time stamp to one file, which Open starts and Close ends. Without an
 * open file Write returns false, so that the caller can put the line elsewhere. The mutex isn't
 * recursive: a thread between Hold and GoOn must not call the other methods.
 */
#include "foundation/log/qdvLogFileSink.h"

#include "foundation/files/qdPaths.h"
#include "foundation/streams/qdFileAccess.h"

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
    if (m_file.is_open() && m_folder == folder)
        return;
    m_folder = folder;
    m_start = Clock::now();
    const misc::qdstring name = misc::MakeUniqueFileName(folder, ".txt", "VerifierLog_");
    m_file = std::ofstream(misc::ToPath(name));
    // Keeps the decimal point in the seconds whatever the global locale is. The assignment above
    // replaced the stream's locale, so each new file needs this.
    m_file.imbue(std::locale::classic());
    if (!m_file.is_open())
        misc::ThrowFileNotOpened(name);
}

void qdvLogFileSink::Close()
{
    const std::lock_guard lock(m_mutex);
    m_file.close();
}

bool qdvLogFileSink::IsActive() const
{
    const std::lock_guard lock(m_mutex);
    return m_file.is_open();
}

bool qdvLogFileSink::Write(const misc::qdstring& line)
{
    const std::lock_guard lock(m_mutex);
    if (!m_file.is_open())
        return false;
    const double seconds = std::chrono::duration<double>(Clock::now() - m_start).count();
    // Otherwise one failed write would block all later ones.
    m_file.clear(); // a full disk may have room again
    // 12.3456 seconds become "   12.35 s - ". The flush comes before the check below, which so
    // covers it too.
    m_file << std::fixed << std::setprecision(2) << std::setw(8) << seconds << " s - " << line.ToUtf8() << std::endl;
    return m_file.good();
}
} // namespace Verifier
