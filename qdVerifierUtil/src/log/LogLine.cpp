#include "qdVerifierUtil/src/log/LogLine.h"

#include "foundation/ClassicStream.h"
#include "foundation/log/LogMessage.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
LogLine::LogLine(const std::source_location& place) : m_place(place)
{
    if (!qdDebugSettings::GetShowDebugMessages())
        return;
    constexpr int kSignificantDigits = 8;
    try
    {
        m_text = misc::ClassicStream<std::wostringstream>();
        m_text->precision(kSignificantDigits);
    }
    catch (const std::bad_alloc&) // destructors write to the log, too
    {
        m_text.reset();
    }
}

LogLine::~LogLine()
{
    if (!m_text)
        return;
    try
    {
        LogMessage(m_text->str(), m_place);
    }
    catch (...) // a lost line is no reason to fail
    {
    }
}
} // namespace Verifier
