/*
 * Counts and logs the recorded steps, flushes after a call if asked to, and writes the system
 * information and debug settings with which Start completes the beginning of a log.
 */
#include "qdVerifierCore/src/recording/qdvBinRecorder.h"

#include "qdVerifierUtil/src/log/GetSystemInformationString.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
qdvBinRecorder::qdvBinRecorder(misc::qdBinOutputStream& stream, bool flushes) : m_log(stream), m_flushes(flushes) {}

void qdvBinRecorder::FinishCall()
{
    if (m_flushes)
        m_log.Flush();
}

void qdvBinRecorder::LogStep(const char* name)
{
    // Counted before it is logged, so the first step is number 1.
    ++m_stepCount;
    LogLine() << "Step " << m_stepCount << ": Verifier::qdvBinRecorder::" << name;
}

void qdvBinRecorder::RecordSystemInformation()
{
    const misc::qdstring text = VerifierUtil::GetSystemInformationString();
    Record({LogCommand::LogSystemInformation, "LogSystemInformationString"},
        [&](qdvCallWriter& writer) { writer.Text(text); });
    LogLine() << "sysInfoString=" << text;
}

void qdvBinRecorder::RecordSettings()
{
    std::vector<misc::qdstring> names;
    qdDebugSettings::GetSettingNames(names);
    Record(LogCommand::LogDebugSettings,
        [&](qdvCallWriter& writer)
        {
            // The count goes first, since PlaySettings uses it to know how many pairs of name and
            // value to read.
            writer.Number(static_cast<std::int32_t>(names.size()));
            for (const misc::qdstring& name : names)
            {
                writer.Text(name);
                writer.Text(qdDebugSettings::GetValue(name));
            }
        });
}
} // namespace Verifier
