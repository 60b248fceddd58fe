#pragma once

#include "qdVerifierCore/src/recording/LogCommand.h"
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
    qdvBinRecorder(const misc::qdstring& fileName, bool flushes) : m_log(fileName, !flushes), m_flushes(flushes) {}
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
    void Record(const LogCommand::Command& call, const WriteArguments& writeArguments)
    {
        Record(call, writeArguments, [](misc::qdBinOutputStream&) {});
    }

    /// The same for a call that is followed by a state.
    template <class WriteArguments, class WriteState>
    void Record(const LogCommand::Command& call, const WriteArguments& writeArguments, const WriteState& writeState)
    {
        LogStep(call.name);
        m_writer.Begin(call);
        writeArguments(m_writer);
        m_writer.Keep();
        m_isWhole = false;
        m_log.Write(m_writer.GetBytes().data(), m_writer.GetBytes().size());
        writeState(m_log);
        FinishCall();
        m_isWhole = true;
    }

    /// Whether no call broke off in the middle. After one that did, nothing more makes sense.
    bool IsWhole() const { return m_isWhole; }

    /// Completes the file, or throws.
    void Close() { m_log.Close(); }

private:
    void FinishCall();
    void LogStep(const char* name);
    void RecordSystemInformation();
    void RecordSettings();

    VerifierUtil::qdvBinOutputStream m_log;
    bool m_flushes;
    qdvCallWriter m_writer;
    std::uint32_t m_stepCount = 0;
    bool m_isWhole = true;
};
} // namespace Verifier
