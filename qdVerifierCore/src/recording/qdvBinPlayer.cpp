/*
 * Plays a log against an engine, one call per step. The constructors end with LoadState, which
 * leaves the reader at the first command. PlayStep then reads a command, and TryCall makes the
 * call and decides whether a failure belongs to the step or ends the replay. For that decision
 * m_hasCalled and m_failedCall carry what happened during the call.
 */
#include "qdVerifierCore/src/recording/qdvBinPlayer.h"

#include "foundation/float_mask_scope.h"
#include "qdVerifierCore/src/recording/LogCommand.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/recording/qdvReplayProfile.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <ios>

namespace Verifier
{
qdvBinPlayer::qdvBinPlayer(qdvRecordedEngine& engine, const misc::qdstring& fileName)
    : m_engine(engine), m_log(fileName), m_reader(m_log)
{
    LoadState();
}

qdvBinPlayer::qdvBinPlayer(qdvRecordedEngine& engine, misc::qdBinInputStream& stream)
    : m_engine(engine), m_log(stream), m_reader(m_log)
{
    LoadState();
}

void qdvBinPlayer::LoadState()
{
    constexpr std::uint32_t kFirstWithState = 677;
    LogLine() << "ZRB has version " << m_log.GetVersion() << " (0x" << std::hex << m_log.GetVersion() << ")";
    if (m_log.GetVersion() >= kFirstWithState)
    {
        if (qdDebugSettings::GetZrbDisableLoad())
            qdvRecordedEngine().LockedEngine::LoadSimulation(m_log, nullptr); // only to get behind it
        else
            m_engine.LoadStart(m_log);
    }
    // Has to follow the loading, since the profile starts from the number of moves that the state
    // brought along.
    if (qdDebugSettings::GetZrbProfiling())
        m_profile = std::make_shared<qdvReplayProfile>(m_engine.GetSimulationList().GetMoveList().GetCount());
}

misc::qdstring qdvBinPlayer::PlayStep()
{
    const misc::float_mask_scope arithmetic; // calls judge their own; a damaged log may hold any numbers
    const std::optional<std::int32_t> command = m_reader.ReadCommand();
    if (!command)
        return {};
    if (command == LogCommand::EndOfLog || command == LogCommand::OtherEndOfLog)
    {
        m_engine.OnSimulationEnded();
        return {};
    }
    if (m_profile)
        m_profile->BeginStep();
    // If this throws, the step is neither counted nor ended in the profile.
    const misc::qdstring text = TryCall(*command);
    if (m_profile)
    {
        const std::lock_guard lock(m_engine.GetCallMutex()); // the overlay may look at it from another thread
        m_profile->EndStep(
            text, m_engine.GetNoCutHistory() ? 0 : m_engine.GetSimulationList().GetMoveList().GetCount());
    }
    // The first step reads "1: ...", while the call itself still saw a count of 0.
    return misc::ToString(++m_stepCount) + L": " + text;
}

/// Where a state follows the call, nobody knows how much of it is left.
misc::qdstring qdvBinPlayer::TryCall(std::int32_t command)
{
    constexpr std::int32_t kWithState[] = {LogCommand::LoadSimulation, LogCommand::LoadStock,
        LogCommand::LoadRestorePoint, LogCommand::DeserializeCurrentStock, LogCommand::DeserializeSimulatedMoveList,
        LogCommand::SerializeSplitOffTarget, LogCommand::SerializeMergeSource};
    // Set again by OnCall, once the arguments have been read.
    m_hasCalled = false;
    try
    {
        try
        {
            return PlayCall(command);
        }
        catch (const std::exception& exception) // of damaged arguments, or of a call that had wrong ones
        {
            misc::ThrowException(exception.what());
        }
    }
    catch (const misc::qdException& exception)
    {
        // Before the call began, the reader may stand in the middle of the arguments, and the next
        // command can't be found. After that it stands behind them, so the failure becomes the
        // text of the step and the replay can go on.
        if (!m_hasCalled || std::ranges::find(kWithState, command) != std::end(kWithState))
            throw;
        return m_failedCall + L", failed: " + exception.GetMessage();
    }
}
} // namespace Verifier
