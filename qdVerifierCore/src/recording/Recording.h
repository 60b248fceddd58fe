#pragma once

#include "foundation/qdFinishing.h"
#include "qdVerifierCore/src/engine/HostCode.h"
#include "qdVerifierCore/src/persistence/qdvSerialization.h"
#include "qdVerifierCore/src/recording/CallArguments.h"
#include "qdVerifierCore/src/recording/CallFields.h"
#include "qdVerifierCore/src/recording/qdvBinPlayer.h"
#include "qdVerifierCore/src/recording/qdvBinRecorder.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
/// Hosts know nothing of an allocation that fails, neither in a call nor in what the recording does beside it.
template <class Work>
decltype(auto) TellLackOfMemory(const Work& work)
try
{
    return work();
}
catch (const std::bad_alloc&)
{
    qdvRuntime::ThrowOutOfMemory();
}

/// Lives as long as a call, and puts it into the log if there is one. Engines also call themselves, but only what a
/// thread calls first is the host's, and what the host's handlers call.
class qdvRecordedEngine::Recording
{
public:
    explicit Recording(const qdvRecordedEngine& engine)
        : m_engine(ApplyChangedSettings(const_cast<qdvRecordedEngine&>(engine))),
          m_outer(std::exchange(s_current, this)),
          m_isOfHandler(HostCode::SetRunning(false))
    {
        for (const Recording* outer = m_isOfHandler ? nullptr : m_outer; outer && m_isOfHost; outer = outer->m_outer)
            m_isOfHost = &outer->m_engine != &m_engine;
        if (m_engine.m_player)
            m_engine.m_player->OnCall();
    }
    ~Recording()
    {
        HostCode::SetRunning(m_isOfHandler);
        s_current = m_outer;
    }
    Recording& operator=(Recording&&) = delete;

    /// Whether the functions that record do anything.
    bool IsOn() const { return m_isOfHost && m_engine.m_isRecording; }

    /// A call of the table, with its column of that name for `fields`.
    template <class Operation, class Fields, class... Arguments>
    void Record(const LogCommand::Command& call, const Fields& fields, Arguments&... arguments) const
    {
        Record(call, [&](qdvCallWriter& writer) { CallArguments<Operation>::Transfer(writer, fields, arguments...); });
    }

    /// Any other call.
    template <class WriteArguments>
    void Record(const LogCommand::Command& call, const WriteArguments& writeArguments) const
    {
        if (IsOn())
            WriteToLog([&](qdvBinRecorder& recorder) { recorder.Record(call, writeArguments); });
    }

    /// The same with one argument after the other, each as its type has it.
    template <class... Values>
    void RecordInOrder(const LogCommand::Command& call, const Values&... values) const
    {
        Record(call, [&](qdvCallWriter& writer) { CallFields::Fields(writer, values...); });
    }

    /// The same for a call that is followed by the state of an engine.
    template <class... Values>
    void RecordWithState(const LogCommand::Command& call, qdvRecordedEngine& state, const Values&... values) const
    {
        if (!IsOn())
            return;
        const std::scoped_lock both(m_engine.m_lock.GetMutex(), state.m_lock.GetMutex());
        state.Change([&] { state.PrepareLogState(); });
        RecordBefore([&](misc::qdBinOutputStream& stream) { state.WriteSimulation(stream, {}); }, call, values...);
    }

    /// The same for a call that is followed by the stock, as every player knows it. The simulation may have changed
    /// with it, so the whole state comes in a record of its own.
    template <class... Values>
    void RecordWithStock(const LogCommand::Command& call, const Values&... values) const
    {
        if (!IsOn())
            return;
        m_engine.Change([&] { m_engine.PrepareLogState(); });
        RecordBefore(
            [&](misc::qdBinOutputStream& stream) {
                qdvSerialization::SerializeStock(stream, {m_engine.m_stock.GetWhole(), {}});
            },
            call, values...);
        RecordWithState({LogCommand::LoadSimulation, call.name}, m_engine, misc::qdstring());
    }

    /// Makes the call. The log of messages has those that are refused, and why.
    template <class Call>
    decltype(auto) Make(const char* name, const Call& call) const
    try
    {
        return TellLackOfMemory(call);
    }
    catch (...)
    {
        const qdvGlobalDataScope globalData(m_engine.m_lock.GetData());
        if (m_isOfHost)
            misc::FinishOrReport([&] { LogLine() << name << " failed: " << misc::GetCurrentMessage(); });
        throw;
    }

private:
    /// Between two calls, so that a recording that begins now has all that was before.
    static qdvRecordedEngine& ApplyChangedSettings(qdvRecordedEngine& engine)
    {
        const std::uint64_t changeCount = qdDebugSettings::GetChangeCount();
        if (!s_current && engine.m_appliedSettings != changeCount &&
            engine.m_appliedSettings.exchange(changeCount) != changeCount)
            TellLackOfMemory([&] { engine.ApplyLogSetting(); });
        return engine;
    }

    template <class WriteState, class... Values>
    void RecordBefore(const WriteState& writeState, const LogCommand::Command& call, const Values&... values) const
    {
        WriteToLog(
            [&](qdvBinRecorder& recorder)
            {
                recorder.Record(
                    call, [&](qdvCallWriter& writer) { CallFields::Fields(writer, values...); }, writeState);
            });
    }

    /// A log that can't go on ends there, and the host goes on without it. Notifiers of the refinement may call from a
    /// thread of their own.
    template <class Write>
    void WriteToLog(const Write& write) const
    {
        const std::lock_guard lock(m_engine.m_lock.GetMutex());
        if (!m_engine.m_recorder)
            return;
        try
        {
            TellLackOfMemory([&] { write(*m_engine.m_recorder); });
        }
        catch (...)
        {
            if (m_engine.m_recorder->IsWhole())
                throw;
            m_engine.SetRecorder(nullptr);
            LogLine() << "The recording can't go on and ends here: " << misc::GetCurrentMessage();
        }
    }

    static inline thread_local const Recording* s_current = nullptr;

    qdvRecordedEngine& m_engine;
    const Recording* m_outer;
    const bool m_isOfHandler;
    bool m_isOfHost = true;
};

/// Calls `load()`. The log gets the state that it leaves.
template <class Load>
void qdvRecordedEngine::RecordLoad(const LogCommand::Command& call, const misc::qdstring& fileName, const Load& load)
{
    const Recording recording(*this);
    const CurrentValues replayed{0, m_moves.GetOptions(), m_parameters}; // a load selects the first tool
    const auto record = [&]
    {
        if (call == LogCommand::DeserializeCurrentStock)
            recording.RecordWithStock(call, fileName);
        else
            recording.RecordWithState(call, *this, fileName);
        RecordCurrentValues(recording, replayed);
    };
    try
    {
        recording.Make(call.name, load);
    }
    catch (...)
    {
        record(); // some loads fail and change something all the same
        throw;
    }
    record();
}
} // namespace Verifier
