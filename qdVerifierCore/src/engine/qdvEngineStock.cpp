#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/streams/qdLogger.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/bodies/HangWalls.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/StockCreator.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/simulation/qdvMultipleMoveSimulation.h"
#include "qdVerifierCore/src/workpiece/HealNails.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/interface/qdvResettable.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "qdVerifierUtil/src/qdvInitStockCube.h"
#include "qdVerifierUtil/src/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/qdvInitStockMesh.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <atomic>

/// The stock: how it is made, and what the host asks about it.
namespace Verifier
{
VerifierUtil::QDV_ERRORCODE qdvEngine::ForceDataModel(VerifierUtil::WorkpieceRepresentations model)
{
    m_parameters.m_dataModel = model;
    return VerifierUtil::QDV_SUCCESS;
}

VerifierUtil::WorkpieceRepresentations qdvEngine::GetDataModel() const
{
    return m_parameters.m_dataModel;
}

VerifierUtil::WorkpieceRepresentations qdvEngine::GetCurrentStockDataModel() const
{
    return m_workpiece ? m_workpiece->GetRepresentation() : m_parameters.m_dataModel;
}

void qdvEngine::SetPrecision(float precision)
{
    m_parameters.m_precision = precision;
}

float qdvEngine::GetPrecision() const
{
    return m_parameters.m_precision;
}

float qdvEngine::GetCurrentStockPrecision() const
{
    return m_workpiece ? m_workpiece->GetRequestedPrecision() : m_parameters.m_precision;
}

void qdvEngine::SetStockCube(
    const Point& corner, const Point& oppositeCorner, const Point& boxCorner, const Point& oppositeBoxCorner)
{
    Call([&] { CreateStock(VerifierUtil::qdvInitStockCube(corner, oppositeCorner), boxCorner, oppositeBoxCorner); });
}

void qdvEngine::SetStockCylinder(float length, float radius, const Point& basePoint, const Point& axis,
    const Point& boxCorner, const Point& oppositeBoxCorner)
{
    RequireNumber("SetStockCylinder", length);
    RequireNumber("SetStockCylinder", radius);
    Call(
        [&] {
            CreateStock(
                VerifierUtil::qdvInitStockCylinder(radius, length, axis, basePoint), boxCorner, oppositeBoxCorner);
        });
}

void qdvEngine::SetMesh(MeshPointer mesh, float tolerance, const Point& boxCorner, const Point& oppositeBoxCorner)
{
    SetMeshes({mesh}, tolerance, boxCorner, oppositeBoxCorner);
}

namespace
{
void LogSize(const std::vector<qdKinetraVerifier::MeshPointer>& meshes, float tolerance)
{
    constexpr std::size_t kPointBytes = 12;
    constexpr std::size_t kTriangleBytes = 36;
    std::size_t triangles = 0;
    std::size_t bytes = 0;
    for (const auto& mesh : meshes)
    {
        triangles += mesh->GetTrianglesCount();
        bytes += kPointBytes * mesh->GetPoints().size() + kTriangleBytes * mesh->GetTrianglesCount();
    }
    LogLine() << "SetMesh done with " << triangles << " triangles (" << (bytes >> 20) << " MB) and tolerance "
              << tolerance;
}
} // namespace

void qdvEngine::SetMeshes(
    const std::vector<MeshPointer>& meshes, float tolerance, const Point& boxCorner, const Point& oppositeBoxCorner)
{
    if (std::ranges::any_of(meshes, &MeshPointer::IsNull))
        misc::ThrowException("Cannot process null-pointer mesh in SetMesh!");
    const bool hasTolerance = tolerance >= 0 && tolerance != qdvParameters::kNotSet;
    Call(
        [&]
        {
            constexpr float kSeamWidth = 0.5f;
            qdvRuntime::CheckMemoryLoad("qdvEngine::SetMeshes");
            if (qdDebugSettings::GetTryMeshRepair())
                for (const MeshPointer& mesh : meshes)
                {
                    mesh->Validate();
                    HangWalls(*mesh, mesh->GetBoundingBox().GetMinimum().z, kSeamWidth);
                }
            if (CreateStock(VerifierUtil::qdvInitStockMesh(meshes), boxCorner, oppositeBoxCorner,
                    hasTolerance ? tolerance : m_parameters.m_initialStockTolerance))
                LogSize(meshes, m_workpiece->GetEpsilon());
        });
}

/// Returns whether the host hasn't stopped it.
bool qdvEngine::CreateStock(const VerifierUtil::qdvInitStockGeometry& definition, const Point& boxCorner,
    const Point& oppositeBoxCorner, float tolerance)
{
    if (m_moveSimulator.HasPendingMoves())
        DiscardPendingMoves();
    m_parameters.m_stockBoundingBox = RequireBox("SetStock", boxCorner, oppositeBoxCorner);
    if (!StockCreator(*this).TryCreate(definition, tolerance))
        return false;
    m_ncLogger.SetStock(definition);
    return true;
}

void qdvEngine::ResetStockPointer()
{
    m_workpiece.Reset();
    m_view.stockPicture.reset();
    m_fineParts.Clear();
    m_zoom = {};
    OnStockChanged();
}

void qdvEngine::SetStockInternal(const misc::qdAutoPointer<qdvWorkpiece>& stock, bool keepsSimulation)
{
    m_workpiece = stock;
    m_fineParts.Clear();
    m_view.stockPicture.reset();
    m_zoom = {};
    if (!keepsSimulation)
    {
        m_chunkDetection.ShowAll();
        m_simulationPlayer.SetNextMoveToSimulate(0);
        m_simulationList.ForgetMoves();
        m_hasForgottenMoves = false;
        if (qdvExtFieldWorkpiece* const turnable = FindExtendedStock())
            AdoptSpindle(*turnable);
        KeepActiveToolsOnly();
        m_currentCutToolIndex = 0;
        m_simulationRestore.RemoveAllRestorePoints(m_workpiece.Get());
        m_simulationList.GetWireMoveStatistics().SetStockGeometry(
            m_workpiece->GetRequestedPrecision(), m_workpiece->GetInitialGeometry().GetBoundingBox());
        SyncTimeTrackedParameters();
        m_parameters.m_loadedStockToolCount = 0;
        m_parameters.m_loadedStockMoveCount = 0;
        m_cuttingResults.Clear();
        if (qdDebugSettings::GetDebugCuttingResults())
            m_cuttingResults.SetForLog();
    }
    m_removedVolumeTracking.SetScalings(m_workpiece->GetScaling());
    m_engagementTracking.SetStock(*m_workpiece);
    m_cuttingResults.SetLowestCorner(m_workpiece->GetStockBox().GetMinimum());
    m_gougeExcess.PrepareForStock(*m_workpiece);
    m_chunkDetection.Invalidate();
    m_isInverted = false;
    m_isForeign = false;
    m_chunkCollisions.SetReportCount(0);
    OnStockChanged();
    if (IsIncrementalChunkDetectionEnabled())
    {
        BringChunksUpToDate();
        m_chunkDetection.TakeCounters();
    }
    LogStockMemory();
}

qdvExtFieldWorkpiece* qdvEngine::FindExtendedStock() const
{
    return dynamic_cast<qdvExtFieldWorkpiece*>(m_workpiece.Get());
}

void qdvEngine::LogStockMemory() const
{
    const qdvExtFieldWorkpiece* const stock = FindExtendedStock();
    if (stock && qdDebugSettings::GetShowDebugMessages())
        LogLine() << "5x-Model current memory: " << (stock->GetMemorySize() >> 20) << " MB";
}

void qdvEngine::SetCheckStock(bool check)
{
    m_parameters.m_checkStock = check;
}

bool qdvEngine::GetCheckStock()
{
    return m_parameters.m_checkStock;
}

/// Only stocks with nails in three directions can disagree with themselves.
void qdvEngine::RepairStock()
{
    Call(
        [&]
        {
            constexpr std::int32_t kHealing = 2;
            LeaveZoom();
            qdvExtFieldWorkpiece* const stock = FindExtendedStock();
            if (!stock || qdDebugSettings::GetHeal() == 0)
                return;
            if (m_progressHandler)
                m_progressHandler->SetOperationKind(kHealing);
            const std::size_t nailCount = HealNails(*stock);
            if (qdDebugSettings::GetShowHealStats() && qdDebugSettings::GetShowDebugMessages())
                LogLine() << "Heal: " << nailCount << " nails";
            if (nailCount > 0)
                OnStockChanged();
        });
}

bool qdvEngine::BooleanUnify(MeshPointer mesh)
{
    return CombineWithMesh(mesh, MeshBoolean::Unite, "combine");
}

bool qdvEngine::BooleanSubtract(MeshPointer mesh)
{
    return CombineWithMesh(mesh, MeshBoolean::Subtract, "subtract");
}

/// Leaves no trace in the list of moves, so a stock that is simulated again is without it.
bool qdvEngine::CombineWithMesh(const MeshPointer& mesh, MeshBoolean how, const std::string& verb)
{
    if (mesh.IsNull())
        return false;
    return Call(
        [&]
        {
            if (!m_workpiece)
                misc::ThrowException(("Cannot " + verb +
                                      " mesh to stock, because stock is not initialized yet! Call SetStock...() first.")
                                         .c_str());
            mesh->Validate();
            LeaveZoom();
            const bool changed = Verifier::CombineWithMesh(*m_workpiece, *mesh, how);
            if (how == MeshBoolean::Subtract)
                m_ncLogger.Subtract(*mesh);
            else
                m_ncLogger.Combine(*mesh);
            if (changed)
            {
                if (qdvExtFieldWorkpiece* const stock = FindExtendedStock())
                    stock->GetSpindleState().UpdateIsRotational(*stock);
                OnStockChanged(how == MeshBoolean::Subtract);
                ReportChunkChanges();
            }
            return changed;
        });
}

void qdvEngine::OnStockChanged(bool onlyRemoved)
{
    ++m_stockChangeCounter;
    ++m_stockVersion;
    m_gougeExcess.OnStockChanged();
    m_meshCollisionChecker.OnStockChanged(onlyRemoved);
    m_parameters.InvalidateDisplay(qdvParameters::DisplayEvent::StockChanged);
}

bool qdvEngine::HasStock() const
{
    return HasWorkpiece();
}

bool qdvEngine::CanSetStock(const Point& p1, const Point& p2) const
{
    constexpr float kThinnest = 0.0001f;
    const cadcam::qd3dBoundingBox<float> box(p1, p2);
    if (!box.IsInitialized())
        return false;
    const Point size = box.GetMaximum() - box.GetMinimum();
    const float largest = std::max({size.x, size.y, size.z});
    return largest > 0 && std::min({size.x, size.y, size.z}) / largest >= kThinnest;
}

VerifierUtil::QDV_ERRORCODE qdvEngine::Reset()
{
    Call(
        [&]
        {
            GetLogger() << L"qdvEngine::SetReset" << misc::qdEndOfLine();
            m_parameters.m_stockBoundingBox = {};
            m_meshCollisionChecker.ClearMeshes();
            m_meshCollisionReports.clear();
            qdvDebugDrawGroup::ClearAll();
            ResetInternal();
        });
    return VerifierUtil::QDV_SUCCESS;
}

void qdvEngine::ResetToInitialStock()
{
    Call(
        [&]
        {
            misc::qdAutoPointer<VerifierUtil::qdvInitStockGeometry> definition;
            float epsilon = 0;
            if (m_workpiece)
            {
                definition = m_workpiece->GetInitialGeometry().Clone();
                epsilon = m_workpiece->GetEpsilon();
            }
            ResetInternal();
            if (StockCreator(*this).TryCreate(*definition, epsilon))
                m_ncLogger.SetStock(*definition);
        });
}

void qdvEngine::ResimulateStock()
{
    Call(
        [&]
        {
            if (m_hasForgottenMoves)
                RefuseWithoutCutHistory("ResimulateStock"); // or the stock would be whole again
            LeaveZoom();
            StockCreator(*this).Recreate();
        });
}

void qdvEngine::CheckCutHistory(const char* operation) const
{
    if (m_parameters.GetNoCutHistory() || m_hasForgottenMoves)
        RefuseWithoutCutHistory(operation);
}

void qdvEngine::RefuseWithoutCutHistory(const char* operation)
{
    misc::ThrowException((std::string("This feature is not enabled without cut history. Please call "
                                      "SetNoCutHistory(false) or try to avoid this feature!\n\nProblem occurred while "
                                      "calling: Verifier::qdvEngine::") +
                          operation)
                             .c_str());
}

/// Lets the stock become what the current one is. Throws when the host stops it.
void qdvEngine::ResimulateAllMoves(qdvWorkpiece& workpiece)
{
    qdvMultipleMoveSimulation::SimulateAgain(m_simulationList, 0, m_simulationPlayer.GetNextMoveToSimulate(), workpiece,
        false, m_parameters.m_collisionColorMode.m_projectedCollisionColor, m_progressHandler);
}

void qdvEngine::RegisterResettable(VerifierUtil::qdvResettable* object)
{
    if (object)
        m_resettables.insert(object);
}

void qdvEngine::UnregisterResettable(VerifierUtil::qdvResettable* object)
{
    m_resettables.erase(object);
}

/// For who looks for faults: every stock that ends becomes a file in the current folder.
void qdvEngine::ExportStockOnReset() const
{
    static std::atomic<std::int32_t> fileCount = 0;
    if (!qdDebugSettings::GetExportStockOnReset() || !m_workpiece)
        return;
    const misc::qdstring fileName =
        L"stock_" + misc::ToString(fileCount++) + L"_verifier" + misc::ToString(m_number) + L".stl";
    try
    {
        GetMesh(&fileName, 0, false);
    }
    catch (const misc::qdException& exception)
    {
        LogLine() << "Can't write " << fileName << ": " << exception.GetMessage();
    }
}

/// What the host has set stays; the stock, the tools and their moves go.
void qdvEngine::ResetInternal()
{
    LogLine() << "Resetting Verifier";
    m_ncLogger.Restart();
    LeaveZoom();
    ExportStockOnReset();
    m_notificationManager.ClearSent();
    m_constrainBox = {};
    m_moveSimulator.DiscardPendingMoves();
    m_removedVolumeTracking.Clear();
    m_engagementTracking.DiscardPendingMoves();
    m_engagementMaps.reset();
    m_cuttingResults.Clear();
    m_chunkDetection.ShowAll();
    m_positionsBeforePendingMoves.clear();
    ResetStockPointer(); // before the tools: what it delays names them
    m_simulationRestore.RemoveAllRestorePoints(m_workpiece.Get());
    m_simulationPlayer.Reset();
    m_simulationList.Clear();
    m_sweptBoxes.ForgetTool();
    m_view.drawsCustomTools = false;
    m_view.customTool.Reset();
    m_view.measurements = {};
    m_view.textures.reset();
    m_refine.SetLayout(StockRefine::Orders().layout);
    m_currentCutToolIndex = 0;
    m_currentMoveParameters = {};
    m_parameters.m_turningSpindleMode = VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    m_parameters.m_wirePlanePoint = {};
    m_parameters.m_wirePlaneHeights = {};
    if (!IsPlaying()) // what the user has changed in the file holds for the next simulation
        qdDebugSettings::LoadSettings();
    m_parameters.ApplyFloatingPointExceptions();
    SyncTimeTrackedParameters();
    OnStockChanged();
    for (VerifierUtil::qdvResettable* object : std::set(m_resettables))
        if (m_resettables.contains(object)) // one before it may have removed it
            object->OnReset();
}

float qdvEngine::GetInitialStockVolume() const
{
    return m_workpiece ? m_workpiece->GetInitialMaterialVolume() : 0;
}

float qdvEngine::GetCurrentStockVolume() const
{
    return Call([&] { return m_workpiece ? m_workpiece->GetMaterialVolume() : 0; });
}

void qdvEngine::GetCurrentStockBoundingBox(Point& minimum, Point& maximum)
{
    const auto box = Call([&] { return m_workpiece ? m_workpiece->GetMaterialBox() : qdvWorkpiece::Box(); });
    minimum = box.GetMinimum();
    maximum = box.GetMaximum();
}

void qdvEngine::GetWorldBoundingBox(Point& minimum, Point& maximum)
{
    const qdvWorkpiece::Box box = m_workpiece ? m_workpiece->GetStockBox() : qdvWorkpiece::Box();
    minimum = box.GetMinimum();
    maximum = box.GetMaximum();
}

void qdvEngine::SetConstrainBox(bool enable, Point p1, Point p2)
{
    Call([&] { m_constrainBox = enable ? RequireBox("SetConstrainBox", p1, p2) : cadcam::qd3dBoundingBox<float>(); });
}

void qdvEngine::GetConstrainBox(bool& enabled, Point& p1, Point& p2) const
{
    Call(
        [&]
        {
            enabled = m_constrainBox.IsInitialized();
            if (!enabled)
                return;
            p1 = m_constrainBox.GetMinimum();
            p2 = m_constrainBox.GetMaximum();
        });
}

void qdvEngine::SetProgressHandler(qdKinetraVerifierProgressHandler* handler)
{
    Call(
        [&]
        {
            m_progressHandler = handler;
            if (m_workpiece)
                m_workpiece->SetProgressHandler(handler);
            if (m_zoom.part)
                m_zoom.part->SetProgressHandler(handler);
        });
}
} // namespace Verifier
