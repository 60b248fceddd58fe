#pragma once

#include "qdVerifierCore/src/recording/qdvCallWriter.h"
#include "qdVerifierUtil/src/log/qdvBinOutputStream.h"

namespace Verifier
{
/// Writes a log that starts with the state of an engine and goes on with the calls of its host. The log ends with the
/// last whole call whatever fails: a call reaches it in one piece.
class qdvBinRecorder
{
public:
    /// With flushing, every call is safe in the file before it is made. Without, the file is compressed, and no use
    /// before the recorder is closed.
    qdvBinRecorder(const misc::qdstring& fileName, bool flushes);
    qdvBinRecorder(misc::qdBinOutputStream& stream, bool flushes);

    /// Comes first. `writeEngine(stream)` writes the engine's state.
    template <class WriteEngine>
    void Start(const WriteEngine& writeEngine)
    {
        misc::qdBOBasicTypes(m_log).Write(qdvCallWriter::GetLayout());
        writeEngine(m_log);
        FinishCall();
        RecordSystemInformation();
        RecordSettings();
    }

    /// `writeArguments(writer)` writes what follows the command.
    template <class WriteArguments>
    void Record(std::int32_t command, const char* name, const WriteArguments& writeArguments)
    {
        WriteCall(command, name, writeArguments);
        FinishCall();
    }

    /// The same for a call that is followed by a state.
    template <class WriteArguments, class WriteState>
    void Record(
        std::int32_t command, const char* name, const WriteArguments& writeArguments, const WriteState& writeState)
    {
        WriteCall(command, name, writeArguments);
        writeState(m_log);
        FinishCall();
    }

    /// Completes the file, or throws.
    void Close() { m_log.Close(); }

private:
    template <class WriteArguments>
    void WriteCall(std::int32_t command, const char* name, const WriteArguments& writeArguments)
    {
        LogStep(name);
        m_writer.Begin(command);
        writeArguments(m_writer);
        m_log.Write(m_writer.GetBytes().data(), m_writer.GetBytes().size());
    }
    void FinishCall();
    void LogStep(const char* name);
    void RecordSystemInformation();
    void RecordSettings();

    VerifierUtil::qdvBinOutputStream m_log;
    bool m_flushes;
    qdvCallWriter m_writer;
    std::uint32_t m_stepCount = 0;
};
} // namespace Verifier
