/*
 * Measures a block twice: m_timer for the log line at its end, m_profile for the profile, which is
 * served whether or not the line is written.
 */
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"

#include "foundation/ClassicStream.h"
#include "foundation/log/LogMessage.h"
#include "settings/qdDebugSettings.h"

#include <iomanip>
#include <sstream>

namespace Verifier
{
qdvScopedDurationLog::qdvScopedDurationLog(const char* name, const std::source_location& place)
    : m_name(qdDebugSettings::GetLogDurations() ? name : nullptr), m_place(place), m_profile(name)
{
}

qdvScopedDurationLog::~qdvScopedDurationLog()
{
    // m_profile is destroyed after this body, also on this return, so its time includes the
    // logging.
    if (!m_name)
        return;
    try
    {
        auto text = misc::ClassicStream<std::wostringstream>();
        text << "spent " << std::fixed << std::setprecision(3) << std::setw(8) << m_timer.GetElapsed() << " s in "
             << m_name;
        LogMessage(text.str(), m_place);
    }
    catch (...) // a lost line is no reason to fail
    {
    }
}
} // namespace Verifier
