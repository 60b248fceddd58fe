#include "qdVerifierCore/src/recording/Recording.h"

/// Calls that save or load states. A replay has no files: what was loaded lies in the log.
namespace Verifier
{
template <class Save>
void qdvRecordedEngine::RecordSave(const LogCommand::Command& call, const misc::qdstring& fileName, const Save& save)
{
    const Recording recording(*this);
    recording.RecordInOrder(call, fileName);
    recording.Make(call.name, save);
}

void qdvRecordedEngine::ReplaySave(const misc::qdstring& fileName)
{
    RecordSave(LogCommand::SaveSimulation, fileName, [this] { Change([this] { PrepareForSave(); }); });
}

void qdvRecordedEngine::ReplaySavedPoint(const misc::qdstring& identifier)
{
    const auto save = [&]
    {
        KeepState(nullptr, identifier);
        ForgetRestorePointsOfStock();
    };
    RecordSavedPoint(LogCommand::SaveRestorePoint, {}, [&] { Change(save); });
}

// Restore points go into the log by their identifiers in place of files. These are known only afterwards.

template <class Load>
void qdvRecordedEngine::RecordLoadedPoint(const LogCommand::Command& call, const misc::qdstring&, const Load& load)
{
    misc::qdstring identifier;
    RecordLoad(call, identifier,
        [&]
        {
            load();
            identifier = m_simulationRestore.GetCurrentIdentifier();
        });
}

template <class Save>
void qdvRecordedEngine::RecordSavedPoint(const LogCommand::Command& call, const misc::qdstring&, const Save& save)
{
    const Recording recording(*this);
    const auto lock = m_lock.Lock(); // or the current point may be that of another thread
    try
    {
        save();
    }
    catch (...) // it still did what every save does before it writes
    {
        recording.RecordInOrder(LogCommand::SaveSimulation, misc::qdstring());
        throw;
    }
    recording.Record(call, [&](qdvCallWriter& writer) { writer.Text(m_simulationRestore.GetCurrentIdentifier()); });
}

/// A replay must give the point the same identifier.
misc::qdstring qdvRecordedEngine::CreateNamedRestorePoint(const misc::qdstring& requestedIdentifier)
{
    misc::qdstring identifier;
    RecordSavedPoint(LogCommand::CreateRestorePoint, {},
        [&] { identifier = Change([&] { return KeepState(m_stock.Get(), requestedIdentifier); }); });
    return identifier;
}

#define QD_UNWRAP(...) __VA_OPT__(, ) __VA_ARGS__
#define QD_RECORD(how, Target, name, command, operation, parameters, arguments)                                        \
    void qdvRecordedEngine::operation(Target& file QD_UNWRAP parameters)                                               \
    {                                                                                                                  \
        how({LogCommand::command, #operation}, name, [&] { LockedEngine::operation(file QD_UNWRAP arguments); });      \
    }
#define QD_FILE(Stream, operation, parameters, arguments, how, command)                                                \
    QD_RECORD(how, misc::Stream, {}, command, operation, parameters, arguments)                                        \
    QD_RECORD(how, const misc::qdstring, file, command, operation, parameters, arguments)
#include "qdVerifierUtil/src/interface/FileCalls.inc"
#undef QD_FILE
#undef QD_RECORD
#undef QD_UNWRAP

void qdvRecordedEngine::LoadParameters(const misc::qdstring& fileName)
{
    RecordLoad(
        {LogCommand::LoadSimulation, "LoadParameters"}, fileName, [&] { LockedEngine::LoadParameters(fileName); });
}
} // namespace Verifier
