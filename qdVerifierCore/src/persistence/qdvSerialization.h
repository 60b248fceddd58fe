#pragma once

#include "foundation/qdstring.h"
#include "qdVerifierCore/src/collision/qdvMeshCollisionChecker.h"
#include "qdVerifierCore/src/persistence/StoredParameters.h"
#include "qdVerifierCore/src/persistence/StoredPlayer.h"
#include "qdVerifierCore/src/refine/StockRefine.h"
#include "qdVerifierCore/src/state/SimulationRestore.h"
#include "qdVerifierUtil/src/Declarations.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <optional>

namespace Verifier
{
/// What a save or a load gets from outside; all may be missing.
struct HostData
{
    const VerifierUtil::StaticSimulationData* staticData = nullptr;
    qdKinetraVerifierProgressHandler* progressHandler = nullptr;

    /// For moves of files that don't tell with which parameters they were simulated.
    const qdvTimeTrackedParameters* presentParameters = nullptr;
};

/// The states of an engine that the host can save. Saving writes one state and nothing behind it, and loading reads
/// just as much. Damaged data throws, as a rule `qdmiscError::UnknownFormat`.
///
/// `qdvSerialization.cpp` knows the order of a state's parts in files of any age. How each part looks there stands in
/// the file that is named after it: `StoredPlayer`, `StoredTargets` and so on.
namespace qdvSerialization
{
using WorkpiecePointer = misc::qdAutoPointer<qdvWorkpiece>;

struct Simulation
{
    StoredPlayer player;
    qdvSimulationList list;
};

/// All that is needed to go on elsewhere as if nothing had happened.
struct EngineState
{
    explicit EngineState(StoredParameters parameters) : parameters(std::move(parameters)) {}

    StoredParameters parameters;
    WorkpiecePointer stock; ///< may be missing
    std::vector<VerifierUtil::TargetData> targets;
    bool pullsTargetsDown = true;
    bool hasSeparateTargets = false;
    Simulation simulation;
    qdvMeshCollisionChecker::Registry collisionMeshes;
    SimulationRestore::Points restorePoints;
    StockRefine::Orders refinement;
    bool hasOnlyRefineLayout = false; ///< since the file is an old one
};

/// What saving reports to the host, part by part.
struct SaveSteps
{
    SaveSteps(const qdvWorkpiece* stock, bool hasTargets, const qdvSimulationList& simulation);

    std::uint64_t GetTotal() const { return stock + targets + simulation; }

    std::uint64_t stock;
    std::uint64_t targets;
    std::uint64_t simulation;
};

/// What loading reports, whatever is in the file.
constexpr std::uint64_t kLoadSteps = 1000;

/// Those of which the stock was made, if it was.
const VerifierUtil::qdvInitStockMesh* FindInitialMeshes(const qdvWorkpiece* stock);

void SaveStockAndSimulation(misc::qdBinOutputStream& stream, const EngineState& state, const HostData& host);

/// The given parameters hold where the file has none.
EngineState LoadStockAndSimulation(
    misc::qdBinInputStream& stream, const StoredParameters& parameters, const HostData& host);

/// A stock, if any, with a name.
struct NamedStock
{
    WorkpiecePointer stock;
    misc::qdstring name;
};
void SerializeStock(misc::qdBinOutputStream& stream, const NamedStock& stock);
NamedStock DeserializeStock(misc::qdBinInputStream& stream, bool resetsVertexData, const HostData& host);

void SaveSimulationOnly(misc::qdBinOutputStream& stream, const Simulation& simulation);
Simulation LoadSimulationOnly(misc::qdBinInputStream& stream, const HostData& host);
} // namespace qdvSerialization

/// Stock files: a stock, and what is needed to go on with it.
namespace StockSerializer
{
struct StockFile
{
    qdvSerialization::WorkpiecePointer stock;
    std::optional<qdvSimulationList> simulation; ///< missing when only the stock was saved
};
void Serialize(misc::qdBinOutputStream& stream, const qdvSerialization::WorkpiecePointer& stock,
    const StoredParameters& parameters, const qdvSimulationList& simulation, const HostData& host);

/// The parameters of the file are for other readers. They are read over a copy of the given ones.
StockFile Deserialize(misc::qdBinInputStream& stream, StoredParameters parameters, const HostData& host);
} // namespace StockSerializer
} // namespace Verifier
