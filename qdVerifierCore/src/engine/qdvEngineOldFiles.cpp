/*
 * Reads a simulation in the oldest format and hands it to the engine. The path of the parameter
 * file leads to the other files: the same name with another extension gives the stock, the target
 * and the moves. What they contain is gathered in a local state first, and the engine takes over
 * parameters and state only after the last file is read. LoadParameters uses the same adoption of
 * old parameters without reading the files beside them.
 */
#include "cadio/qdBIMeshes.h"
#include "foundation/files/qdFileFunctions.h"
#include "foundation/files/qdFileName.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/persistence/OldParameters.h"
#include "qdVerifierCore/src/persistence/OldStock.h"
#include "qdVerifierCore/src/persistence/SavedFiles.h"
#include "qdVerifierCore/src/persistence/qdvSerialization.h"
#include "qdVerifierUtil/src/log/qdvBinInputStream.h"

/// Loads simulations in the oldest format: parameters in a text file, and everything else in files beside it.
namespace Verifier
{
namespace
{
misc::qdstring GetNeighbour(const misc::qdstring& fileName, const wchar_t* extension)
{
    misc::qdFileName name(fileName);
    name.SetExtension(extension);
    return name.GetFullPath();
}

misc::qdAutoPointer<qdvWorkpiece> LoadOldStockFile(const misc::qdstring& fileName)
{
    VerifierUtil::qdvBinInputStream stream(fileName);
    misc::qdBIBasicTypes reader(stream, stream.GetFormat());
    return LoadOldStock(reader);
}

misc::qdAutoPointer<cadcam::qdTMesh<float>> LoadOldTargetFile(const misc::qdstring& fileName)
{
    VerifierUtil::qdvBinInputStream stream(fileName);
    return cadcam::qdBIMeshes<float>(stream, stream.GetVersion(), stream.GetFormat()).Read();
}
} // namespace

void qdvEngine::AdoptOldParameters(const OldParameters& old)
{
    m_parameters.m_stocks.Set(&StockForm::precision, old.precision);
    m_parameters.m_stocks.Set(&StockForm::model, old.dataModel);
    // A visibility that the file doesn't mention is empty in `old`, so that the present setting
    // stays.
    m_parameters.m_workpieceVisible = old.showsWorkpiece.value_or(m_parameters.m_workpieceVisible);
    m_parameters.m_targetsVisible = old.showsTargets.value_or(m_parameters.m_targetsVisible);
    m_parameters.m_toolVisible = old.showsTool.value_or(m_parameters.m_toolVisible);
    m_view.visualizer.drawMode = old.drawMode;
    m_view.visualizer.defaultColor = old.meshColor;
    for (const auto& [mode, stops] : old.colorSchemes)
        m_view.visualizer.GetColorScheme(mode).SetStops(stops);
    m_display.ChangeLook();
}

/// Only the file of the stock must exist.
void qdvEngine::LoadOldSimulationFrom(const misc::qdstring& fileName)
{
    const OldParameters parameters = OldParameters::Read(fileName);
    qdvSerialization::EngineState state({m_parameters, m_view});
    // Files of this format contain neither collision meshes nor refinement orders. As AdoptState
    // replaces both, the present ones are put into the state, or they would be lost.
    state.collisionMeshes = m_meshCollisionChecker.GetRegistry();
    state.refinement = m_refinement.GetSchedule().GetOrders();
    state.stock = LoadOldStockFile(GetNeighbour(fileName, L"wp"));
    if (const misc::qdstring target = GetNeighbour(fileName, L"target"); misc::FileExists(target))
        state.targets.push_back({LoadOldTargetFile(target), m_parameters.m_gougeExcessSettings.m_gougeThreshold,
            m_parameters.m_gougeExcessSettings.m_excessThreshold, 1, 0.5f, 0.5f, 1});
    state.pullsTargetsDown = false;
    const HostData present = {nullptr, nullptr, &m_simulation.GetList().GetParameterList().GetCurrentParameters()};
    // Without a file of moves the list stays empty, but it still gets the parameters that are
    // current now.
    if (const misc::qdstring moves = GetNeighbour(fileName, L"mov"); misc::FileExists(moves))
        state.simulation = qdvSerialization::LoadSimulationOnly(*OpenSavedFile(moves), present);
    else
        state.simulation.list.SetParameters(*present.presentParameters);

    AdoptOldParameters(parameters);
    // AdoptState restores the parameters of the state, which were copied before the old ones were
    // adopted. Without this second copy it would undo the line above.
    state.parameters = StoredParameters(m_parameters, m_view);
    ReplaceOrEmpty([&] { AdoptState(std::move(state)); });
    if (parameters.moveId)
        SetMoveID(*parameters.moveId);
}
} // namespace Verifier
