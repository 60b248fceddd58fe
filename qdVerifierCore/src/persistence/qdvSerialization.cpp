#include "qdVerifierCore/src/persistence/qdvSerialization.h"

#include "foundation/AtEnd.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/persistence/OldStock.h"
#include "qdVerifierCore/src/persistence/RestoreSimulation.h"
#include "qdVerifierCore/src/persistence/SavedFiles.h"
#include "qdVerifierCore/src/persistence/StoredBoard.h"
#include "qdVerifierCore/src/persistence/StoredMeshes.h"
#include "qdVerifierCore/src/persistence/StoredRefineBox.h"
#include "qdVerifierCore/src/persistence/StoredSimulationList.h"
#include "qdVerifierCore/src/persistence/StoredStructures.h"
#include "qdVerifierCore/src/persistence/StoredWorkpiece.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "settings/qdDebugSettings.h"

#include <boost/serialization/map.hpp>
#include <boost/serialization/vector.hpp>

#include <cmath>

namespace Verifier
{
namespace
{
using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;

constexpr std::uint64_t kStockSteps = 3 * kBoardSteps;
constexpr std::uint64_t kMeshSteps = 100;

// The marks that tell stocks alone from stock files.
constexpr std::uint32_t kStockAlone = 0;
constexpr std::uint32_t kStockFile = 1;

/// The first files that have something, or have it in its present place.
enum FirstFile : std::uint32_t
{
    kWithPresentStocks = 439,
    kWithManyTargets = 499,
    kWithRefinement = 702,
    kWithTargetFlag = 713,
    kWithCollisionMeshes = 718,
    kWithRestorePoints = 982,
    kWithMark = 996,
    kInOneArchive = 2014
};

/// Shows a part of the work, of so many steps, while it is written or read.
template <class Archive>
auto ShowPart(Archive& archive, const HostData& host, const wchar_t* text, std::uint64_t steps)
{
    archive.SetProgressHandler(host.progressHandler, steps);
    if (host.progressHandler)
        host.progressHandler->SetText(text);
    return misc::AtEnd([&archive] { archive.SetProgressHandler(nullptr, 0); });
}

struct StoredSharedTarget
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        if (version >= 1)
            archive& mesh;
        else if constexpr (Archive::is_loading::value)
            LoadFromStock(static_cast<qdVerifierBIArchive&>(archive));
    }

    void LoadFromStock(qdVerifierBIArchive& archive)
    {
        archive.stockMesh = {};
        archive.LoadShared<misc::qdAutoPointer<qdvWorkpiece>>();
        mesh = archive.stockMesh;
    }

    MeshPointer mesh;
};

struct StoredTarget
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        SerializeAll(archive, shared, gougeThreshold, excessThreshold, color);
        isSeparateBody = version >= 1;
    }

    misc::qdAutoPointer<StoredSharedTarget> shared;
    float gougeThreshold = 0;
    float excessThreshold = 0;
    qdvColorData color;
    bool isSeparateBody = false;
};

/// One of several targets that are separate bodies. Only its version tells that, so other files stay as they are.
struct StoredSeparateTarget : StoredTarget
{
    StoredSeparateTarget(const StoredTarget& target) : StoredTarget(target) {}
};

bool IsFinite(const VerifierUtil::RefineBox& box)
{
    const auto isFinite = [](float value) { return std::isfinite(value); };
    return std::ranges::all_of(box.minimum, isFinite) && std::ranges::all_of(box.maximum, isFinite);
}

/// Refinements that the host has ordered.
struct StoredRefinement
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        if (version < 2)
            return LoadOldLayout(archive, version);
        SerializeAll(archive, orders.isActive, orders.delay, orders.boxes, orders.isAutomatic, orders.automaticDelay,
            orders.layout);
        CheckStored(std::ranges::all_of(orders.boxes, IsFinite) && std::ranges::all_of(orders.layout, IsFinite));
    }

    /// Only the layout goes on.
    template <class Archive>
    void LoadOldLayout(Archive& archive, unsigned int version)
    {
        using OldBox = std::pair<cadcam::qd3dBoundingBox<float>, std::int32_t>;
        hasOnlyLayout = true;
        std::int32_t unusedNumber = 0;
        std::map<std::int32_t, OldBox> boxes;
        OldBox unusedBox;
        SerializeAll(archive, When(version == 0, unusedNumber), boxes, When(version == 0, unusedBox));
        orders.layout.clear();
        for (const auto& [key, old] : boxes)
        {
            const auto& [low, high] = std::pair(old.first.GetMinimum(), old.first.GetMaximum());
            orders.layout.push_back({{low.x, low.y, low.z}, {high.x, high.y, high.z}, old.second, 0});
        }
    }

    StockRefine::Orders orders;
    bool hasOnlyLayout = false;
};

struct StoredRestorePointNames
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        if (version < 2)
            LoadOldTimes(archive, version);
        else
            SerializeAll(archive, points.identifiers, points.currentTime);
    }

    /// The oldest don't tell which is the present one.
    template <class Archive>
    void LoadOldTimes(Archive& archive, unsigned int version)
    {
        std::map<std::int32_t, misc::qdstring> identifiers;
        archive& identifiers;
        std::int32_t time = identifiers.empty() ? -1 : identifiers.rbegin()->first;
        if (version == 1)
            archive& time;
        points.identifiers.insert(identifiers.begin(), identifiers.end());
        points.currentTime = time;
    }

    /// Throws when the next point couldn't be later than all.
    void CheckFor(const qdvSimulationList& simulation) const
    {
        constexpr std::int64_t kMostPoints = 1ll << 48;
        const auto times = simulation.GetMoveList().GetPastRestoreTimes();
        CheckStored(points.currentTime >= -1 && points.currentTime <= kMostPoints &&
                    (times.empty() || times.back() <= points.currentTime));
    }

    SimulationRestore::Points points;
};

struct StoredCollisionMesh
{
    /// Of equal distances only the first one is stored. The others never count, but have places, too.
    std::vector<float> ListSafetyDistances() const
    {
        constexpr std::uint64_t kMostPlaces = 1 << 16; // a damaged file may name any
        std::map<std::uint64_t, float> byPlace;
        for (const auto& [distance, place] : safetyDistances)
            if (place < kMostPlaces)
                byPlace.emplace(place, distance);
        std::vector<float> distances;
        for (const auto& [place, distance] : byPlace)
        {
            distances.resize(place, distances.empty() ? distance : distances.back());
            distances.push_back(distance);
        }
        return distances;
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        SerializeAll(archive, mesh, safetyDistances, placement, When(version >= 1, isEnabled));
    }

    MeshPointer mesh;
    std::map<float, std::uint64_t, std::greater<float>> safetyDistances; ///< with their places in the host's list
    MATH::Frame<float> placement;
    bool isEnabled = true;
};

struct StoredCollisionMeshes
{
    StoredCollisionMeshes() = default;
    explicit StoredCollisionMeshes(const qdvMeshCollisionChecker::Registry& registry) : nextId(registry.nextId)
    {
        for (const auto& [id, entry] : registry.meshes)
        {
            const auto stored = misc::MakeAutoPointer<StoredCollisionMesh>(
                StoredCollisionMesh{entry.mesh, {}, entry.placement, entry.isEnabled});
            for (std::size_t place = 0; place < entry.safetyDistances.size(); ++place)
                stored->safetyDistances.emplace(entry.safetyDistances[place], place);
            meshes.emplace(id, stored);
        }
    }

    auto GetFields() { return std::tie(nextId, meshes); }

    qdvMeshCollisionChecker::Registry Restore() const
    {
        qdvMeshCollisionChecker::Registry registry{nextId};
        for (const auto& [id, stored] : meshes)
            registry.meshes[id] = {stored->mesh, stored->ListSafetyDistances(), stored->placement, stored->isEnabled};
        return registry;
    }

    std::int32_t nextId = 1;
    std::map<std::int32_t, misc::qdAutoPointer<StoredCollisionMesh>> meshes;
};

bool KeepsTargetMesh(const VerifierUtil::StaticSimulationData* host, std::size_t target)
{
    return host && target < host->GetTargetMeshes().size() && host->GetTargetMesh(target);
}

/// Targets have an archive of their own within the stream.
void SaveTargets(misc::qdBinOutputStream& stream, const qdvSerialization::EngineState& state, const HostData& host,
    std::uint64_t steps)
{
    qdVerifierBOArchive archive(stream);
    archive.staticData = host.staticData;
    const auto progress = ShowPart(archive, host, L"Saving Targets...", steps);
    std::map<std::int32_t, StoredTarget> targets;
    for (const VerifierUtil::TargetData& target : state.targets)
    {
        const MeshPointer mesh = KeepsTargetMesh(host.staticData, targets.size()) ? nullptr : target.mesh;
        targets.emplace(static_cast<std::int32_t>(targets.size()),
            StoredTarget{misc::MakeAutoPointer<StoredSharedTarget>(StoredSharedTarget{mesh}), target.gougeThreshold,
                target.excessThreshold, qdvColorData::FromFloats(target.red, target.green, target.blue, target.alpha)});
    }
    if (state.hasSeparateTargets)
    {
        const std::map<std::int32_t, StoredSeparateTarget> separateTargets(targets.begin(), targets.end());
        archive << separateTargets;
    }
    else
        archive << std::as_const(targets);
    archive << state.pullsTargetsDown;
}

/// There was at most one, in the form of a stock.
std::map<std::int32_t, StoredTarget> LoadOldTarget(
    qdVerifierBIArchive& archive, const VerifierUtil::GougeExcessSettings& present)
{
    bool hasTarget = false;
    archive >> hasTarget;
    if (!hasTarget)
        return {};
    const auto shared = misc::MakeAutoPointer<StoredSharedTarget>();
    LoadWorkpiece(archive);
    shared->mesh = archive.stockMesh;
    return {{0, {shared, present.m_gougeThreshold, present.m_excessThreshold, {255, 128, 128, 255}}}};
}

void LoadTargets(misc::qdBinInputStream& stream, qdvSerialization::EngineState& state, const HostData& host)
{
    qdVerifierBIArchive archive(stream);
    archive.staticData = host.staticData;
    const auto progress = ShowPart(archive, host, L"Loading Targets...", 0);
    std::map<std::int32_t, StoredTarget> targets;
    if (archive.GetVersion() >= kWithManyTargets)
        archive >> targets;
    else
        targets = LoadOldTarget(archive, state.parameters.parameters.m_gougeExcessSettings);
    if (archive.GetVersion() >= kWithTargetFlag)
        archive >> state.pullsTargetsDown;
    CheckStored(targets.size() <= qdvVertexData::kLastTarget + 1);
    for (const auto& [index, target] : targets)
    {
        const std::size_t number = state.targets.size();
        MeshPointer mesh = target.shared->mesh;
        if (host.staticData && (!mesh || KeepsTargetMesh(host.staticData, number)))
            mesh = host.staticData->GetTargetMesh(number);
        CheckStored(!mesh.IsNull());
        state.hasSeparateTargets |= target.isSeparateBody;
        const auto [red, green, blue, alpha] = target.color.ToFloats();
        state.targets.push_back({mesh, target.gougeThreshold, target.excessThreshold, red, green, blue, alpha});
    }
}

/// The simulation waits for what comes after it.
struct LoadedSimulation
{
    qdvSerialization::Simulation Build(std::int64_t currentTime)
    {
        if (list)
            list->KeepRestorePoints(player, currentTime);
        qdvSimulationList simulation = list ? RestoreSimulation(*list, progress) : *player.simulation;
        player.CheckFor(simulation);
        return {player, std::move(simulation)};
    }

    ProgressSection::Progress progress;
    StoredPlayer player;
    std::optional<StoredSimulationList> list; ///< none when the player has it all
};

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
    const auto progress = ShowPart(archive, host, L"Loading Simulation...", 2 * kMoveSteps);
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
    state.simulation = simulation.Build(restorePoints.points.currentTime);
    restorePoints.CheckFor(state.simulation.list);
    state.restorePoints = std::move(restorePoints.points);
    state.refinement = std::move(refinement.orders);
    state.hasOnlyRefineLayout = refinement.hasOnlyLayout;
}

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

BOOST_CLASS_VERSION(Verifier::StoredSharedTarget, 1)
BOOST_CLASS_VERSION(Verifier::StoredSeparateTarget, 1)
BOOST_CLASS_VERSION(Verifier::StoredRefinement, 2)
BOOST_CLASS_VERSION(Verifier::StoredRestorePointNames, 2)
BOOST_CLASS_VERSION(Verifier::StoredCollisionMesh, 1)

namespace Verifier::qdvSerialization
{
SaveSteps::SaveSteps(const qdvWorkpiece* stock, bool hasTargets, const qdvSimulationList& simulation)
    : stock(0), targets(hasTargets ? kMeshSteps : 0), simulation(simulation.GetMoveList().GetCount() ? kMoveSteps : 0)
{
    if (stock)
        this->stock = stock->GetBoards().size() * kBoardSteps;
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
                const auto progress = ShowPart(archive, host, L"Saving Stock...", steps.stock);
                SaveWorkpiece(archive, state.stock);
            }
            SaveTargets(stream, state, host, steps.targets);
            {
                const auto progress = ShowPart(archive, host, L"Saving Simulation...", steps.simulation);
                SavePlayer(archive, state.simulation.player);
                SaveSimulationList(archive, simulation);
            }
            if (state.stock)
                SaveIntersectionStructures(archive, *state.stock);
            const StoredCollisionMeshes meshes(state.collisionMeshes);
            const StoredRestorePointNames restorePoints{state.restorePoints};
            const StoredRefinement refinement{state.refinement, false};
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
                const auto progress = ShowPart(archive, host, L"Loading Stock...", kStockSteps);
                state.stock = LoadWorkpiece(archive);
            }
            else
                state.stock = DeserializeStock(stream, false, host).stock;
            LoadTargets(stream, state, host);
            LoadedSimulation simulation;
            if (isInOneArchive)
            {
                const auto progress = ShowPart(archive, host, L"Loading Simulation...", 2 * kMoveSteps);
                simulation = LoadSimulation(archive);
            }
            else
                simulation = LoadSimulationArchive(stream, host);
            if (state.stock && isInOneArchive)
                LoadIntersectionStructures(archive, *state.stock);
            LoadOrders(archive, simulation, state);
            const auto isAxis = [](VerifierUtil::TurningRotaryAxis axis)
            { return axis >= VerifierUtil::X_AXIS && axis <= VerifierUtil::Z_AXIS; };
            CheckStored(isAxis(state.parameters.parameters.m_turningRotaryAxis) &&
                        isAxis(state.simulation.list.GetParameterList().GetCurrentParameters().rotaryAxis));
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
            const auto progress = ShowPart(archive, host, L"Loading Stock...", kStockSteps);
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
            if (LoadMark(archive) == kStockAlone)
                return {LoadNamedStock(archive, false).stock, std::nullopt};
            StockFile file;
            file.stock = LoadWorkpiece(archive);
            LoadParameters(archive, parameters);
            StoredSimulationList list = LoadSimulationList(archive);
            StoredPlayer noPlayer; // and no restore points
            list.KeepRestorePoints(noPlayer, -1);
            file.simulation = RestoreSimulation(list, archive.GetProgress());
            return file;
        });
}
} // namespace Verifier::StockSerializer
