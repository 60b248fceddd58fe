#include "foundation/qdException.h"
#include "qdVerifierCore/src/recording/Recording.h"
#include "qdVerifierCore/src/recording/qdvBinPlayer.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
/// A log begins with a new engine, on which it sets what a saved state leaves out.
void qdvRecordedEngine::LoadStart(misc::qdBinInputStream& stream)
{
    qdvParameters parameters;
    parameters.m_recordFlushing = m_parameters.m_recordFlushing;
    auto state = qdvSerialization::LoadStockAndSimulation(stream, {parameters, m_view}, {});
    m_moves.GetOptions() = {};
    m_followers.removedVolumes.ForgetReports();
    m_chunks.SetHandler({});
    m_gougeExcess.SetSettings(parameters.m_gougeExcessSettings); // later, they would change the log's targets
    AdoptSnapshot(std::move(state));
}

/// A log has the state of the engine wherever calls can't tell it.
void qdvRecordedEngine::LoadState(misc::qdBinInputStream& stream)
{
    const auto load = [&] {
        AdoptSnapshot(qdvSerialization::LoadStockAndSimulation(stream, {m_parameters, m_view}, {}));
    };
    RecordLoad(LogCommand::LoadSimulation, {}, [&] { Change(load); });
}

/// Takes the place of everything that the engine had. Moves that waited when the state was written wait again, with
/// their tools, which may be active no more.
void qdvRecordedEngine::AdoptSnapshot(qdvSerialization::EngineState state)
{
    const qdvSimulationList simulation = state.simulation.list;
    const std::uint64_t firstPending = state.simulation.player.nextMove;
    const auto adopt = [&]
    {
        AdoptState(std::move(state));
        m_simulation.GetList() = simulation; // with all that the host did between them
        m_moves.LetWaitAgain(firstPending);
    };
    ReplaceOrEmpty(adopt);
}

/// A recording of the replay needs the state with which the log starts.
void qdvRecordedEngine::OpenLog(auto& log)
{
    const auto open = [&]
    {
        m_player = std::make_shared<qdvBinPlayer>(*this, log);
        m_replayProfile = m_player->GetProfile();
    };
    RecordLoad({LogCommand::LoadSimulation, "OpenPlayer"}, {}, [&] { Change(open); });
}

void qdvRecordedEngine::OpenPlayer(misc::qdBinInputStream& stream)
{
    OpenLog(stream);
}

void qdvRecordedEngine::OpenPlayer(misc::qdstring fileName)
{
    OpenLog(fileName);
}

misc::qdstring qdvRecordedEngine::PlayNextStep()
{
    return Change(
        [this]() -> misc::qdstring
        {
            const CallLock::AtWork pause(m_lock, false); // the step makes calls of its own
            const auto player = m_player;                // a handler of the host may close it during the step
            if (!player)
                return {};
            misc::qdstring text;
            try
            {
                text = player->PlayStep();
            }
            catch (const misc::qdException& exception)
            {
                misc::FinishOrReport([this] { ClosePlayer(); });
                LogLine() << "EXCEPTION: " << exception.GetMessage();
                throw;
            }
            if (text.empty())
                ClosePlayer();
            if (!qdDebugSettings::GetHideZrb())
                LogLine() << "NextStep: " << (text.empty() ? L"Record end" : text);
            return text;
        });
}

void qdvRecordedEngine::ClosePlayer()
{
    Change(
        [this]
        {
            m_player.reset();
            FinishSimulationRun();
        });
}
} // namespace Verifier
