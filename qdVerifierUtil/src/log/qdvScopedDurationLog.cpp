#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"

#include "foundation/ClassicStream.h"
#include "foundation/log/LogMessage.h"
#include "qdVerifierUtil/src/log/qdvBenchmark.h"
#include "settings/qdDebugSettings.h"

#include <iomanip>
#include <sstream>

namespace Verifier
{
qdvScopedDurationLog::~qdvScopedDurationLog()
{
    try
    {
        const double seconds = m_timer.GetElapsed();
        qdvBenchmark::AddToProfile(m_name, seconds);
        if (!qdDebugSettings::GetLogDurations())
            return;
        auto text = misc::ClassicStream<std::wostringstream>();
        text << "spent " << std::fixed << std::setprecision(3) << std::setw(8) << seconds << " s in " << m_name;
        LogMessage(text.str(), m_place);
    }
    catch (...) // a lost line is no reason to fail
    {
    }
}
} // namespace Verifier
