/*
 * Writes stock, simulation and parameters to streams or files, and takes them back. Most public
 * calls come in pairs from a macro and lead to a function that works on a stream. Saving a stock
 * or a simulation first brings the engine into a state that a file can hold, and then passes it to
 * the serializers. Loading fills local objects, and only then exchanges stock, simulation and
 * tools inside ReplaceOrEmpty, in an order that the references between them dictate. Parameters
 * take a shorter way through a copy that is restored as a whole.
 */
#include "foundation/AtEnd.h"
#include "foundation/qdFinishing.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/persistence/OldParameters.h"
#include "qdVerifierCore/src/persistence/SavedFiles.h"
#include "qdVerifierCore/src/persistence/qdvSerialization.h"
#include "qdVerifierCore/src/state/SimulationEvent.h"
#include "qdVerifierCore/src/workpiece/CompareStocks.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"

/// Saving and loading. A load reads everything before it changes the engine, so that a failed load changes nothing.
namespace Verifier
{
namespace
{
using Operation = qdKinetraVerifierProgressHandler::OperationKind;

/// Shows the progress of a save or a load, as long as the returned object exists.
auto ShowOperation(qdKinetraVerifierProgressHandler* handler, Operation kind, std::uint64_t steps, const wchar_t* text)
{
    // The host may have set no handler. Then nothing is shown, and the returned object does
    // nothing either.
    if (handler)
    {
        handler->Begin();
        handler->SetOperationKind(kind);
        handler->SetCount(static_cast<std::int32_t>(steps));
        handler->SetText(text);
    }
    // End belongs to the returned object, so that it also follows Begin when an exception ends the
    // operation. Callers must therefore keep the object in a variable: a discarded one would end
    // the display before the work starts.
    return misc::AtEnd(
        [handler]
        {
            if (handler)
                misc::FinishOrReport([handler] { handler->End(); });
        });
}

void ShowText(qdKinetraVerifierProgressHandler* handler, const wchar_t* text)
{
    if (handler)
        handler->SetText(text);
}
} // namespace

/// Discards moves that aren't simulated yet, as files don't contain them.
void qdvEngine::PrepareForSave()
{
    m_moves.DiscardPendingMoves();
    PrepareSnapshot();
}

/// Prepares the state for a file or a log. Delayed cuts stay delayed, here and where the moves are loaded. The zoom
/// ends, as it can't be saved. Handlers of the host may be called, which may even stop a recording.
void qdvEngine::PrepareSnapshot()
{
    m_stock.LeaveZoom();
    m_simulation.KeepFinishedCuts(m_followers.removedVolumes.GetUntold());
    m_chunks.KeepIds();
}

/// Calls what replaces stock and simulation one after the other. Where memory runs out in between, the rest fits
/// together no more: then the engine is emptied.
void qdvEngine::ReplaceOrEmpty(const std::function<void()>& replace)
try
{
    // Only a lack of memory empties the engine. Any other exception passes through and leaves the
    // engine as far as `replace` got, so reading and checking a file belong before this call. The
    // handler ends by throwing, so callers go on only after a complete replacement.
    replace();
}
catch (const std::bad_alloc&)
{
    RemoveStock(); // first: nothing of it may be finished with other tools
    ResetInternal();
    const misc::qdException consequence(0, L"The engine is empty now, as if it had been reset.");
    qdvRuntime::ThrowOutOfMemory(&consequence);
}

/// Prepares a stock from a file for this engine.
void qdvEngine::PrepareLoadedStock(qdvWorkpiece& stock)
{
    GetStockCreator().SetupWorkpiece(stock);
    stock.ResetGougeExcess(); // deviations belong to the old targets
    m_chunks.ShowAll();
}

/// Takes over the stock of another simulation.
void qdvEngine::AdoptStock(const misc::qdAutoPointer<qdvWorkpiece>& stock)
{
    // `stock` must not be null, as it is dereferenced here; callers check that. The list of moves
    // and the tools are still the old ones afterwards, and callers that load a simulation continue
    // with AdoptSimulation.
    m_ncLogger.Restart();
    PrepareLoadedStock(*stock);
    m_parameters.m_stocks.OnNewStock(StockForm::Of(*stock));
    ReplaceStock(stock);
}

/// Replaces the simulation. The stock must have been replaced before, as the old one may refer to the old tools. Moves
/// that weren't simulated yet are lost.
void qdvEngine::AdoptSimulation(
    qdvSimulationList simulation, const StoredPlayer& player, const SimulationRestore::Points& restorePoints)
{
    m_simulation.Adopt(std::move(simulation), player);
    if (m_stock)
        m_simulation.FollowWires(*m_stock);
    // Comes after Adopt, because HasForgottenMoves has to answer for the new list. The stock is
    // also the new one by now, or null if there is none.
    m_simulationRestore.SetPoints(restorePoints, !m_simulation.HasForgottenMoves(), m_stock.Get());
    m_tools.OnOtherTools();
}

HostData qdvEngine::GetLoadData(const VerifierUtil::StaticSimulationData* staticData) const
{
    // The last member points to the parameters of the present simulation, so the result is meant
    // for reading a file and not for use after the simulation has been replaced.
    return {
        staticData, m_stock.GetProgressHandler(), &m_simulation.GetList().GetParameterList().GetCurrentParameters()};
}

// Each of these calls exists for a stream of the host and for a file name.
#define QD_UNWRAP(...) __VA_OPT__(, ) __VA_ARGS__
// QD_UNWRAP removes the parentheses around `parameters` and puts a comma in front: `(const T*
// data)` becomes `, const T* data`, while `()` becomes nothing and leaves no stray comma. `work`
// is pasted into both functions, where `file` is a stream in one and a name in the other, so
// SaveTo and LoadFrom must accept both. Commas in `work` must stand inside parentheses, as braces
// don't keep the preprocessor from splitting an argument there.
#define QD_CALL(Stream, operation, parameters, work)                                                                   \
    void qdvEngine::operation(misc::Stream& file QD_UNWRAP parameters)                                                 \
    {                                                                                                                  \
        work;                                                                                                          \
    }                                                                                                                  \
    void qdvEngine::operation(const misc::qdstring& file QD_UNWRAP parameters)                                         \
    {                                                                                                                  \
        work;                                                                                                          \
    }
// LoadSimulation isn't in this list, since its two variants differ. SerializeCurrentStock and
// SaveRestorePoint write the same data, but the second one then forgets the restore points of the
// stock. An exception while saving skips that step, so the points stay if the file wasn't written.
QD_CALL(qdBinOutputStream, SaveStock, (const VerifierUtil::StaticSimulationData* staticData),
    SaveTo(file, [&](auto& stream) { SaveStockTo(stream, staticData); }))
QD_CALL(qdBinInputStream, LoadStock, (const VerifierUtil::StaticSimulationData* staticData),
    LoadFrom(file, [&](auto& stream) { LoadStockFrom(stream, staticData); }))
QD_CALL(qdBinOutputStream, SaveSimulation, (const VerifierUtil::StaticSimulationData* staticData),
    SaveTo(file, [&](auto& stream) { SaveSimulationTo(stream, staticData); }))
QD_CALL(qdBinOutputStream, SerializeCurrentStock, (),
        const qdvScopedDurationLog duration("Verifier::qdvEngine::SerializeCurrentStockInternal");
        SaveTo(file, [&](auto& stream) { SaveRestorePointTo(stream); }))
QD_CALL(
    qdBinInputStream, DeserializeCurrentStock, (), LoadFrom(file, [&](auto& stream) { LoadCurrentStockFrom(stream); }))
QD_CALL(qdBinOutputStream, SaveRestorePoint, (),
        const qdvScopedDurationLog duration("Verifier::SimulationRestore::SaveRestorePoint");
        SaveTo(file, [&](auto& stream) { SaveRestorePointTo(stream); }); ForgetRestorePointsOfStock())
QD_CALL(qdBinInputStream, LoadRestorePoint, (), LoadFrom(file, [&](auto& stream) { LoadRestorePointFrom(stream); }))
QD_CALL(qdBinOutputStream, SerializeSimulatedMoveList, (),
        const qdvScopedDurationLog duration("Verifier::qdvEngine::SerializeSimulatedMoveListInternal");
        SaveTo(file,
            [&](auto& stream)
            {
                // PrepareForSave isn't called on this way: pending moves and the zoom stay as they
                // are.
                qdvSerialization::SaveSimulationOnly(
                    stream, {{m_simulation.GetPlayer(), m_simulation.GetList()}, m_simulation.GetList()});
            }))
QD_CALL(
    qdBinInputStream, DeserializeSimulatedMoveList, (), LoadFrom(file, [&](auto& stream) { LoadMoveListFrom(stream); }))
#undef QD_CALL
#undef QD_UNWRAP

void qdvEngine::SaveStockTo(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData)
{
    PrepareForSave();
    // The steps are counted after the preparation, since that can change both the stock and the
    // list. The `false` stands where SaveSimulationTo passes whether there are targets, as a stock
    // is saved without them.
    const qdvSerialization::SaveSteps steps(m_stock.Get(), false, m_simulation.GetList());
    const auto operation =
        ShowOperation(m_stock.GetProgressHandler(), Operation::Saving, steps.GetTotal(), L"Saving Stock...");
    StockSerializer::Serialize(stream, m_stock.GetWhole(), {m_parameters, m_view}, m_simulation.GetList(),
        {staticData, m_stock.GetProgressHandler()});
    ShowText(m_stock.GetProgressHandler(), L"Save Stock Complete");
}

VerifierUtil::DebugCompareStockResult qdvEngine::DebugCompareStock(
    const misc::qdstring& fileName, const VerifierUtil::DebugCompareStockSettings& settings, bool drawsDifferences)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::DebugCompareStock");
    // The stock is dereferenced below, so it is required first. PrepareSnapshot is used instead of
    // PrepareForSave because a comparison should not cost the host its pending moves.
    m_stock.Require();
    PrepareSnapshot();                       // the same state as in files
    qdvParameters parameters = m_parameters; // the file contains parameters, too, which aren't used here
    // The view only receives what the file contains, so its callback does nothing. Together with
    // the copy of the parameters it keeps the engine's own settings out of the reading.
    qdvView view([](const auto&) {});
    const auto saved = LoadFrom(fileName,
        [&](auto& stream) {
            return StockSerializer::Deserialize(stream, {parameters, view}, {nullptr, m_stock.GetProgressHandler()});
        });
    const auto result = CompareStocks(*m_stock, *saved.stock, settings, drawsDifferences);
    // Only a difference is logged. Any other status is found in the result alone.
    if (result.status == VerifierUtil::DebugCompareStockResult::Status::Different)
        LogLine() << "Workpieces are different: " << result.report.ToWString();
    return result;
}

void qdvEngine::LoadStockFrom(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData)
{
    const qdvRuntime::MemoryReturn memory;
    const auto operation = ShowOperation(
        m_stock.GetProgressHandler(), Operation::Loading, qdvSerialization::kLoadSteps, L"Loading Stock...");
    StockSerializer::StockFile file =
        StockSerializer::Deserialize(stream, {m_parameters, m_view}, GetLoadData(staticData));
    // A stock file without a stock is refused here, while the engine is still unchanged;
    // AdoptStock would dereference the null pointer in the middle of the replacement.
    if (!file.stock)
        misc::ThrowNullAccess();
    if (!file.simulation || file.simulation->GetParameterList().GetCurrentParameters().noCutHistory)
        file.stock->ForgetMoves(); // their numbers are those of moves that come now
    const auto adopt = [&]
    {
        if (file.simulation)
        {
            // Counted before TakeOverTo receives the list, and before the list is moved away, so
            // that the number is that of the tools in the file.
            const auto toolCount = static_cast<std::uint32_t>(file.simulation->GetToolList().GetCount());
            m_moves.DiscardPendingMoves();
            StoredPlayer player;
            m_tools.TakeOverTo(*file.simulation, player);
            m_followers.engagement.EndSimulation();
            AdoptStock(file.stock);
            AdoptSimulation(std::move(*file.simulation), player);
            // This finds the delayed cuts, which must be done before the tools are deleted.
            m_simulation.FollowTools(*m_stock);
            qdvMoveSimulation::ForgetTools(*m_stock);
            m_chunks.RestoreIds();
            m_parameters.m_loadedStockToolCount = toolCount;
            // `player` was filled by TakeOverTo. Its next move is also the number of moves that
            // came with the stock: if moves 0 to 9 were loaded, it is 10.
            m_parameters.m_loadedStockMoveCount = static_cast<std::uint32_t>(player.nextMove);
        }
        else
        {
            // The file has no list of moves, so the engine starts from an empty one. The event is
            // added after the reset and marks that moves which the list doesn't contain may have
            // shaped this stock.
            ResetInternal();
            AdoptStock(file.stock);
            m_stock.Get()->RemoveAllRestorePoints(); // otherwise it would refuse new ones
            m_simulation.GetList().AddEvent(misc::MakeAutoPointer<UnknownMovesEvent>());
        }
        if (m_stock)
        {
            // The spindle is set up in the stock first, as the simulation then adopts it. Both
            // cases above need this, so it stands behind them.
            GetStockCreator().SetupSpindle(*m_stock);
            m_simulation.AdoptSpindle();
        }
        m_simulation.TakeParameters();
    };
    ReplaceOrEmpty(adopt);
    ShowText(m_stock.GetProgressHandler(), L"Load Stock Complete");
}

void qdvEngine::SaveSimulationTo(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::SaveSimulationInternal");
    PrepareForSave();
    const qdvSerialization::SaveSteps steps(m_stock.Get(), !m_gougeExcess.GetTargets().empty(), m_simulation.GetList());
    const auto operation =
        ShowOperation(m_stock.GetProgressHandler(), Operation::Saving, steps.GetTotal(), L"Save Simulation");
    WriteSimulation(stream, {staticData, m_stock.GetProgressHandler()});
    ShowText(m_stock.GetProgressHandler(), L"Save Simulation Complete");
}

void qdvEngine::WriteSimulation(misc::qdBinOutputStream& stream, const HostData& host)
{
    // Expects the state that PrepareForSave leaves, as in SaveSimulationTo. What is collected here
    // is what AdoptState distributes again after loading.
    const StockForm& next = m_parameters.m_stocks.GetNext();
    const StockForm& present = m_parameters.m_stocks.GetPresent();
    qdvSerialization::EngineState state({m_parameters, m_view});
    // The two flags tell whether the present stock differs from the form set for the next one. If
    // the models differ but the precisions are equal, keepsStockModel is true and
    // keepsStockPrecision is false. AdoptState then sets only the precision again after it has
    // adopted the stock, and leaves the model alone.
    state.parameters.keepsStockModel = present.model != next.model;
    state.parameters.keepsStockPrecision = present.precision != next.precision;
    state.stock = m_stock.GetWhole();
    state.targets = m_gougeExcess.GetTargets();
    state.pullsTargetsDown = m_gougeExcess.PullsTargetsDown();
    state.hasSeparateTargets = m_gougeExcess.HasSeparateBodies();
    state.simulation = {m_simulation.GetSimulatedState(), m_moves.GetListWithAllMoves()};
    state.restorePoints = m_simulationRestore.GetPastPoints();
    state.collisionMeshes = m_meshCollisionChecker.GetRegistry();
    state.refinement = m_refinement.GetSchedule().GetOrders();
    qdvSerialization::SaveStockAndSimulation(stream, state, host);
}

void qdvEngine::LoadSimulation(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData)
{
    LoadSimulationFrom(stream, staticData);
}

void qdvEngine::LoadSimulation(const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData)
{
    // The oldest format must be recognized before the file is read as a binary stream. The variant
    // for streams has no such case, because this format needs a file name to find the files beside
    // it.
    if (OldParameters::IsIn(fileName))
        LoadOldSimulationFrom(fileName);
    else
        LoadFrom(fileName, [&](auto& stream) { LoadSimulationFrom(stream, staticData); });
}

void qdvEngine::LoadSimulationFrom(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::LoadSimulationInternal");
    const qdvRuntime::MemoryReturn memory;
    const auto operation = ShowOperation(
        m_stock.GetProgressHandler(), Operation::Loading, qdvSerialization::kLoadSteps, L"Load Simulation");
    auto state = qdvSerialization::LoadStockAndSimulation(stream, {m_parameters, m_view}, GetLoadData(staticData));
    ReplaceOrEmpty([&] { AdoptState(std::move(state)); });
    m_followers.removedVolumes.SkipReports();
    ShowText(m_stock.GetProgressHandler(), L"Load Simulation Complete");
}

void qdvEngine::AdoptState(qdvSerialization::EngineState state)
{
    // Built before the first change, so that an exception from it, other than for lack of memory,
    // leaves the engine as it was. Below it only has to be moved into place.
    qdvMeshCollisionChecker collisionMeshes(state.collisionMeshes);

    m_moves.DiscardPendingMoves();
    // The stored parameters come before the targets and the stock, since the steps below work with
    // these settings.
    state.parameters.RestoreTo(m_parameters, m_view);
    m_parameters.m_stocks.Set(&StockForm::additiveBox, state.parameters.nextStock.additiveBox);
    m_display.ChangeLook();
    ApplyGougeExcessSettings(); // first, as common thresholds would replace those of single targets
    m_gougeExcess.SetTargets(state.targets, state.pullsTargetsDown, state.hasSeparateTargets);
    m_meshCollisionChecker = std::move(collisionMeshes);
    m_meshCollisionReports.clear();
    m_followers.engagement.EndSimulation();
    if (state.stock)
    {
        AdoptStock(state.stock);
        StockPlan& stocks = m_parameters.m_stocks;
        // AdoptStock has reported the form of the loaded stock to the plan. Where the file didn't
        // note a difference, the setting for the next stock is set once more, after that report.
        if (!state.parameters.keepsStockModel)
            stocks.Set(&StockForm::model, stocks.GetNext().model);
        if (!state.parameters.keepsStockPrecision)
            stocks.Set(&StockForm::precision, stocks.GetNext().precision);
    }
    else
        RemoveStock();
    // Follows both branches, as the old stock has to be gone even if the file has none. The player
    // and the restore points belong to this list and are adopted with it.
    AdoptSimulation(std::move(state.simulation.list), state.simulation.player, state.restorePoints);
    m_chunks.RestoreIds();
    if (m_stock)
        FollowTools();
    m_tools.Select(0);
    m_simulation.RestoreParameters();
    m_stock.OnChanged();
    // Such a file contains boxes but no orders for automatic refining. SetOrders replaces
    // everything at once, so the present switch and delay are copied into the state first, and a
    // running automatic refinement keeps its settings.
    if (state.hasOnlyRefineLayout)
    {
        const StockRefine::Orders present = m_refinement.GetSchedule().GetOrders();
        state.refinement.isAutomatic = present.isAutomatic;
        state.refinement.automaticDelay = present.automaticDelay;
    }
    m_refinement.GetSchedule().SetOrders(state.refinement);
}

/// Finds where the tools of loaded or restored moves are, and what these moves have removed, or still will, since the
/// host was told their volumes.
void qdvEngine::FollowTools()
{
    m_simulation.FollowTools(*m_stock, &m_followers.removedVolumes);
    const qdvEventList& events = m_simulation.GetList().GetEventList();
    // PrepareSnapshot has passed the untold volume to KeepFinishedCuts. If such a record exists
    // for the next move, its volume replaces the one just found by following the tools. Callers
    // must make sure that there is a stock.
    if (const auto* const finishedCuts = events.FindFinishedCuts(m_simulation.GetPlayer().GetNextMoveToSimulate()))
        m_followers.removedVolumes.SetUntold(finishedCuts->untoldVolume);
}

void qdvEngine::SaveRestorePointTo(misc::qdBinOutputStream& stream)
{
    // KeepState also ends the zoom and discards pending moves, so it must run before GetWhole. The
    // identifier goes into the file with the stock, and AdoptNamedStock uses it to find the
    // restore point again.
    const misc::qdstring identifier = KeepState(nullptr);
    qdvSerialization::SerializeStock(stream, {m_stock.GetWhole(), identifier});
}

void qdvEngine::LoadCurrentStockFrom(misc::qdBinInputStream& stream)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::DeserializeCurrentStockInternal");
    // The stock is read completely before AdoptNamedStock starts to change anything. A stock from
    // another simulation is kept and only logged here, whereas LoadRestorePointFrom throws in this
    // case.
    if (!AdoptNamedStock(qdvSerialization::DeserializeStock(stream, true, {})))
        LogLine() << "Warning: loaded stock in not compatible with the current simulation! Simulation-restore is "
                     "impossible, refinement is disabled now.";
}

/// Takes the simulation back to the point at which the stock was saved. If that is impossible, the stock's references
/// to moves are deleted, as these may be others now.
bool qdvEngine::AdoptNamedStock(const qdvSerialization::NamedStock& saved)
{
    // A file without a stock counts as possible: the present stock is removed, and the result is
    // true. The name is checked before pending moves are discarded and before any restore point is
    // deleted.
    const bool isPossible = !saved.stock || m_simulationRestore.IsValidRestorePoint(saved.name);
    const auto adopt = [&]
    {
        m_moves.DiscardPendingMoves();
        if (!saved.stock)
            return RemoveStock();
        if (isPossible)
        {
            // GoBack puts the stock in place without preparing it, so that is done here. It also
            // relies on the restore point existing, which the check above has ensured.
            PrepareLoadedStock(*saved.stock);
            return GoBack(saved.name, saved.stock);
        }
        // The present list of moves stays, although it doesn't describe this stock; the event
        // records that. Restore points are removed as well, since they would lead back to states
        // of another stock.
        AdoptStock(saved.stock);
        m_simulation.GetList().AddEvent(misc::MakeAutoPointer<UnknownMovesEvent>());
        saved.stock->ResetNailData();
        m_simulationRestore.RemoveAllRestorePoints(saved.stock.Get());
        m_simulation.TakeParameters();
    };
    ReplaceOrEmpty(adopt);
    return isPossible;
}

/// Deletes the restore points of the stock in memory, since the host has saved stocks itself. The moves bring them
/// back, unless some of these are unknown.
void qdvEngine::ForgetRestorePointsOfStock()
{
    // Restore needs either a point in the stock or moves that can be repeated. Without the second
    // condition, deleting the points would make it throw InvalidRestorePoint for identifiers that
    // were valid until now.
    if (m_stock && m_simulation.CanRepeat())
        m_stock.Get()->RemoveAllRestorePoints();
}

/// Loads a restore point. If it comes from another simulation, its stock is used all the same, but an exception tells
/// the host that the moves are missing.
void qdvEngine::LoadRestorePointFrom(misc::qdBinInputStream& stream)
{
    const qdvScopedDurationLog duration("Verifier::SimulationRestore::LoadRestorePoint");
    // Thrown after the stock has been adopted, so this exception, unlike one from reading, doesn't
    // mean that the engine is unchanged.
    if (!AdoptNamedStock(qdvSerialization::DeserializeStock(stream, false, {})))
        throw qdVerifierException(qdVerifierException::InvalidRestorePoint);
}

void qdvEngine::LoadMoveListFrom(misc::qdBinInputStream& stream)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::DeserializeSimulatedMoveListInternal");
    qdvSerialization::Simulation simulation = qdvSerialization::LoadSimulationOnly(
        stream, {nullptr, nullptr, &m_simulation.GetList().GetParameterList().GetCurrentParameters()});
    const auto adopt = [&]
    {
        m_moves.DiscardPendingMoves();
        // The stock stays here while its tools are replaced. So it catches up while the old tools
        // still exist, and then forgets them before AdoptSimulation brings the new ones.
        m_stock.CatchUp();
        if (m_stock)
            qdvMoveSimulation::ForgetTools(*m_stock);
        // Must be asked before AdoptSimulation, as the answer concerns the moves that made the
        // present stock. The event goes into the new list and is adopted with it.
        if (!m_simulation.CanRepeatParts())
            // Repeating the moves would not give this stock.
            simulation.list.AddEvent(misc::MakeAutoPointer<UnrepeatedEvent>());
        AdoptSimulation(std::move(simulation.list), simulation.player);
        m_display.ChangeLook();
        if (m_stock)
            m_simulation.FollowTools(*m_stock);
        m_tools.Select(0);
        m_simulation.RestoreParameters();
    };
    ReplaceOrEmpty(adopt);
}

void qdvEngine::SaveParameters(const misc::qdstring& fileName)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::SaveParameters");

    SaveTo(fileName,
        [this](misc::qdBinOutputStream& stream)
        {
            const StoredParameters parameters(m_parameters, m_view);
            SaveChecked(stream,
                [&](qdVerifierBOArchive& archive)
                {
                    // The namespace is necessary: inside this class, the plain name would find the
                    // member function. The draw mode is written after the parameters, and
                    // LoadParameters reads both in the same order.
                    Verifier::SaveParameters(archive, parameters);
                    SaveDrawMode(archive, parameters);
                });
        });
}

void qdvEngine::LoadParameters(const misc::qdstring& fileName)
{
    const qdvScopedDurationLog duration("Verifier::qdvEngine::LoadParameters");

    if (OldParameters::IsIn(fileName))
    {
        AdoptOldParameters(OldParameters::Read(fileName));
        return;
    }
    // The file is read into a copy, which is restored only after reading has succeeded. An
    // exception in between leaves parameters and view untouched.
    StoredParameters parameters(m_parameters, m_view);
    LoadFrom(fileName,
        [&](auto& stream)
        {
            LoadChecked(
                [&]
                {
                    qdVerifierBIArchive archive(stream);
                    Verifier::LoadParameters(archive, parameters);
                    LoadDrawMode(archive, parameters);
                });
        });
    // These counts describe the stock that is loaded now and not the file of parameters, so they
    // are carried over before RestoreTo overwrites them.
    parameters.parameters.m_loadedStockToolCount = m_parameters.m_loadedStockToolCount;
    parameters.parameters.m_loadedStockMoveCount = m_parameters.m_loadedStockMoveCount;
    parameters.RestoreTo(m_parameters, m_view);
    m_display.ChangeLook();
}

VerifierUtil::StaticSimulationData qdvEngine::GetStaticSimulationData() const
{
    VerifierUtil::StaticSimulationData data;
    // Without initial meshes for the stock, this part of the data stays unset. The result has the
    // type that the calls for saving and loading take as `staticData`.
    if (const auto* const initialStock = qdvSerialization::FindInitialMeshes(m_stock.Get()))
        data.SetInitialMeshes(initialStock->CopyMeshes());
    std::vector<MeshPointer> targetMeshes;
    // One mesh for each target, in the order of the targets; without targets the list is empty.
    for (const VerifierUtil::TargetData& target : m_gougeExcess.GetTargets())
        targetMeshes.push_back(target.mesh);
    data.SetTargetMeshes(targetMeshes);
    return data;
}
} // namespace Verifier
