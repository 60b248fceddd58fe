/*
 * Puts the parts of an engine's state into a stream in a fixed order and takes them out again,
 * from files of different ages. Saves run inside SaveChecked and loads inside LoadChecked. A load
 * compares the archive's version with the FirstFile numbers to learn whether a part is there, and
 * whether it lies in the main archive or in one of its own. Simulations take two stages:
 * LoadSimulation collects the stored data, and Build makes the list once the current time is
 * known. Parts are found by their order, so a save and its load must change together.
 */
#include "qdVerifierCore/src/persistence/qdvSerialization.h"

#include "qdVerifierCore/src/persistence/OldStock.h"
#include "qdVerifierCore/src/persistence/RestoreSimulation.h"
#include "qdVerifierCore/src/persistence/SavedFiles.h"
#include "qdVerifierCore/src/persistence/StoredBoard.h"
#include "qdVerifierCore/src/persistence/StoredCollisionMeshes.h"
#include "qdVerifierCore/src/persistence/StoredRefinement.h"
#include "qdVerifierCore/src/persistence/StoredRestorePointNames.h"
#include "qdVerifierCore/src/persistence/StoredSimulationList.h"
#include "qdVerifierCore/src/persistence/StoredStructures.h"
#include "qdVerifierCore/src/persistence/StoredTargets.h"
#include "qdVerifierCore/src/persistence/StoredWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
namespace
{
constexpr std::uint64_t kStockSteps = 3 * kBoardSteps;
constexpr std::uint64_t kMeshSteps = 100;

// The marks that tell stocks alone from stock files.
constexpr std::uint32_t kStockAlone = 0;
constexpr std::uint32_t kStockFile = 1;

/// The first files that have something, or have it in its present place.
enum FirstFile : std::uint32_t
{
    kWithPresentStocks = 439,
    kWithRefinement = 702,
    kWithCollisionMeshes = 718,
    kWithRestorePoints = 982,
    kWithMark = 996,
    // From here on the stock, the simulation and the collision meshes are in the main archive. In
    // a file of 2013 the stock and the simulation each have their own, and so do the meshes since
    // 718.
    kInOneArchive = 2014
};

/// The simulation waits for what comes after it.
struct LoadedSimulation
{
    // Restores the stored list, or takes the simulation that came with the player when there is no
    // list. KeepRestorePoints gets the current time before that, so call this only once that time
    // has been read; callers without one pass -1. The check needs the finished list and therefore
    // runs before it is moved into the result.
    qdvSerialization::Simulation Build(std::int64_t currentTime)
    {
        if (list)
            list->KeepRestorePoints(player, currentTime);
        qdvSimulationList simulation = list ? RestoreSimulation(*list, progress) : *player.simulation;
        player.CheckFor(simulation);
        return {player, std::move(simulation)};
    }

    // Held here since Build may run when the archive is gone: LoadSimulationArchive destroys its
    // own on return.
    ProgressSection::Progress progress;
    StoredPlayer player;
    std::optional<StoredSimulationList> list; ///< none when the player has it all
};

// In files since 702 the list follows the player even when the player has a simulation, and Build
// then prefers the list. In a file of 500 it is read only if the player came without one, so Build
// has something to work with in either case.
LoadedSimulation LoadSimulation(qdVerifierBIArchive& archive)
{
    LoadedSimulation simulation{archive.GetProgress(), LoadPlayer(archive), {}};
    if (!simulation.player.simulation || archive.GetVersion() >= kWithRefinement)
        simulation.list = LoadSimulationList(archive);
    return simulation;
}

LoadedSimulation LoadSimulationArchive(misc::qdBinInputStream& stream, const HostData& host)
{
    qdVerifierBIArchive archive(stream);
    archive.presentParameters = host.presentParameters;
    const auto progress = ShowPart(archive, host.progressHandler, L"Loading Simulation...", 2 * kMoveSteps);
    return LoadSimulation(archive);
}

void LoadOrders(qdVerifierBIArchive& archive, LoadedSimulation& simulation, qdvSerialization::EngineState& state)
{
    StoredRefinement refinement;
    StoredRestorePointNames restorePoints;
    if (archive.GetVersion() >= kWithRefinement)
        archive >> refinement;
    else
    {
        refinement.orders.layout.clear();
        refinement.hasOnlyLayout = true;
    }
    if (archive.GetVersion() >= kWithRestorePoints)
        archive >> restorePoints;
    // Build waits until here because the current time comes with the restore points, which lie
    // behind the simulation in the file. Before 982 it is the time of a fresh
    // StoredRestorePointNames.
    state.simulation = simulation.Build(restorePoints.points.currentTime);
    // Has to precede the next line, which moves the points away.
    restorePoints.CheckFor(state.simulation.list);
    state.restorePoints = std::move(restorePoints.points);
    state.refinement = std::move(refinement.orders);
    state.hasOnlyRefineLayout = refinement.hasOnlyLayout;
}

// A file of 800 has the meshes in another archive further on in the stream, one of 2014 in the
// main archive. Before 718 nothing is read, and Restore works on a fresh object.
void LoadCollisionMeshes(
    misc::qdBinInputStream& stream, qdVerifierBIArchive& archive, qdvSerialization::EngineState& state)
{
    StoredCollisionMeshes meshes;
    if (archive.GetVersion() >= kInOneArchive)
        archive >> meshes;
    else if (archive.GetVersion() >= kWithCollisionMeshes)
    {
        qdVerifierBIArchive ownArchive(stream);
        ownArchive >> meshes;
    }
    state.collisionMeshes = meshes.Restore();
}
} // namespace
} // namespace Verifier

namespace Verifier::qdvSerialization
{
SaveSteps::SaveSteps(const qdvWorkpiece* stock, bool hasTargets, const qdvSimulationList& simulation)
    : stock(0), targets(hasTargets ? kMeshSteps : 0), simulation(simulation.GetMoveList().GetCount() ? kMoveSteps : 0)
{
    // The parameter hides the member here, hence this-> for the latter. A stock of two boards made
    // from a mesh with triangles yields 2 * kBoardSteps + 100.
    if (stock)
        this->stock = stock->GetBoards().size() * kBoardSteps;
    // Only the first mesh is looked at, and there must be one.
    if (const auto* const meshes = FindInitialMeshes(stock))
        this->stock += meshes->GetMeshes().front()->GetTrianglesCount() > 0 ? kMeshSteps : 0;
}

const VerifierUtil::qdvInitStockMesh* FindInitialMeshes(const qdvWorkpiece* stock)
{
    return stock && stock->HasInitialGeometry()
               ? dynamic_cast<const VerifierUtil::qdvInitStockMesh*>(&stock->GetInitialGeometry())
               : nullptr;
}

void SaveStockAndSimulation(misc::qdBinOutputStream& stream, const EngineState& state, const HostData& host)
{
    SaveChecked(stream,
        [&](qdVerifierBOArchive& archive)
        {
            archive.staticData = host.staticData;
            archive.savesRestorePoints = true;
            const StoredSimulationList simulation(archive, state.simulation.list);
            const SaveSteps steps(state.stock.Get(), !state.targets.empty(), state.simulation.list);
            SaveParameters(archive, state.parameters);
            SaveDrawMode(archive, state.parameters);
            {
                const auto progress = ShowPart(archive, host.progressHandler, L"Saving Stock...", steps.stock);
                SaveWorkpiece(archive, state.stock);
            }
            SaveTargets(stream, state, host, steps.targets);
            {
                const auto progress =
                    ShowPart(archive, host.progressHandler, L"Saving Simulation...", steps.simulation);
                SavePlayer(archive, state.simulation.player);
                SaveSimulationList(archive, simulation);
            }
            // Nothing here tells whether structures follow. The load decides by whether it got a
            // stock, so both conditions have to agree.
            if (state.stock)
                SaveIntersectionStructures(archive, *state.stock);
            const StoredCollisionMeshes meshes(state.collisionMeshes);
            const StoredRestorePointNames restorePoints{state.restorePoints};
            const StoredRefinement refinement{state.refinement, false};
            // LoadOrders and LoadCollisionMeshes expect exactly this order.
            archive << refinement << restorePoints << meshes;
        });
}

/// Parts that came to the archive later lie in archives of their own behind it.
EngineState LoadStockAndSimulation(
    misc::qdBinInputStream& stream, const StoredParameters& parameters, const HostData& host)
{
    return LoadChecked(
        [&]
        {
            qdVerifierBIArchive archive(stream);
            archive.staticData = host.staticData;
            archive.presentParameters = host.presentParameters;
            const bool isInOneArchive = archive.GetVersion() >= kInOneArchive;
            EngineState state(parameters);
            LoadParameters(archive, state.parameters);
            LoadDrawMode(archive, state.parameters);
            if (isInOneArchive)
            {
                const auto progress = ShowPart(archive, host.progressHandler, L"Loading Stock...", kStockSteps);
                state.stock = LoadWorkpiece(archive);
            }
            else
                state.stock = DeserializeStock(stream, false, host).stock;
            // In older files DeserializeStock has just read the stock from an archive of its own,
            // mark included. The targets are read through the stream in files of any age.
            LoadTargets(stream, state, host);
            LoadedSimulation simulation;
            if (isInOneArchive)
            {
                const auto progress = ShowPart(archive, host.progressHandler, L"Loading Simulation...", 2 * kMoveSteps);
                simulation = LoadSimulation(archive);
            }
            else
                simulation = LoadSimulationArchive(stream, host);
            if (state.stock && isInOneArchive)
                LoadIntersectionStructures(archive, *state.stock);
            // Goes on in the main archive even for older files, where the stock, the targets and
            // the simulation lay in between. It also builds the simulation list, which the spindle
            // needs next.
            LoadOrders(archive, simulation, state);
            if (state.stock)
                RestoreSpindle(state.simulation.list, *state.stock);
            LoadCollisionMeshes(stream, archive, state);
            return state;
        });
}

namespace
{
/// Old files have none, and only stocks.
std::uint32_t LoadMark(qdVerifierBIArchive& archive)
{
    // Stays as it is before 996, so every older file counts as a stock alone.
    std::uint32_t mark = kStockAlone;
    if (archive.GetVersion() >= kWithMark)
        archive >> misc::AsLong(mark);
    return mark;
}

/// What comes after the mark of a stock alone.
NamedStock LoadNamedStock(qdVerifierBIArchive& archive, bool resetsVertexData)
{
    NamedStock stock;
    if (archive.GetVersion() < kWithPresentStocks)
    {
        misc::qdBIBasicTypes reader(archive.GetStream(), {false, archive.GetWideCharacters(), archive.GetWideSizes()});
        stock.stock = LoadOldStock(reader);
        return stock;
    }
    bool hasStock = false;
    archive >> hasStock;
    if (!hasStock)
        return stock;
    stock.stock = LoadWorkpiece(archive);
    if (archive.GetVersion() >= kWithRestorePoints)
        archive >> stock.name;
    // A negative setting leaves the choice to the caller, zero keeps the data and any other number
    // resets it. With 0 the data stays even if resetsVertexData is true. Old stocks have returned
    // above and are never reset here.
    const std::int32_t setting = qdDebugSettings::GetWhenLoadingStockResetVertexData();
    if (stock.stock && (setting < 0 ? resetsVertexData : setting != 0))
        stock.stock->ResetNailData();
    return stock;
}
} // namespace

void SerializeStock(misc::qdBinOutputStream& stream, const NamedStock& stock)
{
    SaveChecked(stream,
        [&](qdVerifierBOArchive& archive)
        {
            archive.savesRestorePoints = true;
            // Without a stock, the mark and a false are all that is written, not even the name;
            // LoadNamedStock stops at the same point.
            archive << misc::AsLong(kStockAlone) << !stock.stock.IsNull();
            if (!stock.stock)
                return;
            SaveWorkpiece(archive, stock.stock);
            archive << stock.name;
        });
}

NamedStock DeserializeStock(misc::qdBinInputStream& stream, bool resetsVertexData, const HostData& host)
{
    return LoadChecked(
        [&]
        {
            qdVerifierBIArchive archive(stream);
            archive.staticData = host.staticData;
            const auto progress = ShowPart(archive, host.progressHandler, L"Loading Stock...", kStockSteps);
            if (LoadMark(archive) != kStockAlone)
                misc::ThrowException("Can not deserialize the stock saved with SaveStock method!");
            return LoadNamedStock(archive, resetsVertexData);
        });
}

void SaveSimulationOnly(misc::qdBinOutputStream& stream, const Simulation& simulation)
{
    SaveChecked(stream,
        [&](qdVerifierBOArchive& archive)
        {
            SavePlayer(archive, simulation.player);
            SaveSimulationList(archive, {archive, simulation.list});
        });
}

Simulation LoadSimulationOnly(misc::qdBinInputStream& stream, const HostData& host)
{
    // No names of restore points are read for these files, so there is no current time to pass.
    return LoadChecked([&] { return LoadSimulationArchive(stream, host).Build(-1); });
}
} // namespace Verifier::qdvSerialization

namespace Verifier::StockSerializer
{
using namespace qdvSerialization;

void Serialize(misc::qdBinOutputStream& stream, const WorkpiecePointer& stock, const StoredParameters& parameters,
    const qdvSimulationList& simulation, const HostData& host)
{
    const qdvScopedDurationLog duration("Verifier::StockSerializer::Serialize");
    SaveChecked(stream,
        [&](qdVerifierBOArchive& archive)
        {
            archive.staticData = host.staticData;
            const StoredSimulationList list(archive, simulation);
            // One total covers the whole file, unlike the separate parts of
            // SaveStockAndSimulation. The targets count as missing, since none are written.
            archive.SetProgressHandler(host.progressHandler, SaveSteps(stock.Get(), false, simulation).GetTotal());
            archive << misc::AsLong(kStockFile);
            SaveWorkpiece(archive, stock);
            SaveParameters(archive, parameters);
            SaveSimulationList(archive, list);
        });
}

StockFile Deserialize(misc::qdBinInputStream& stream, StoredParameters parameters, const HostData& host)
{
    const qdvScopedDurationLog duration("Verifier::StockSerializer::Deserialize");
    return LoadChecked(
        [&]() -> StockFile
        {
            qdVerifierBIArchive archive(stream);
            archive.staticData = host.staticData;
            archive.presentParameters = host.presentParameters;
            archive.SetProgressHandler(host.progressHandler, kLoadSteps);
            // Takes stocks alone, too, and returns them without a simulation. Any other mark
            // counts as a stock file.
            if (LoadMark(archive) == kStockAlone)
                return {LoadNamedStock(archive, false).stock, std::nullopt};
            StockFile file;
            file.stock = LoadWorkpiece(archive);
            // The values aren't returned, but they have to be read to reach the list behind them.
            LoadParameters(archive, parameters);
            StoredSimulationList list = LoadSimulationList(archive);
            StoredPlayer noPlayer; // and no restore points
            list.KeepRestorePoints(noPlayer, -1);
            file.simulation = RestoreSimulation(list, archive.GetProgress());
            return file;
        });
}
} // namespace Verifier::StockSerializer
