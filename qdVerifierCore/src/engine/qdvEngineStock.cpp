/*
 * Creates, replaces, combines and resets the stock, and answers questions about its boxes. The
 * SetStock functions and SetMeshes build a definition for DefineStock, which leads through
 * TryCreateStock and CreateStock to StartSimulation; there the old simulation ends before the new
 * stock is set. ReplaceStock instead swaps the stock within a simulation, as ResimulateStock does
 * after it has repeated the cuts on a fresh one. Both ways end in OnNewStock, which tells the
 * followers, the gouge measurement and the chunks.
 */
#include "foundation/qdAbortedOperationException.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "foundation/streams/qdLogger.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/bodies/HangWalls.h"
#include "qdVerifierCore/src/bodies/SewSeams.h"
#include "qdVerifierCore/src/engine/ChangeStock.h"
#include "qdVerifierCore/src/engine/HostCode.h"
#include "qdVerifierCore/src/engine/RequireNumber.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/state/MeshBooleanEvent.h"
#include "qdVerifierCore/src/workpiece/ExtFieldAxes.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/interface/qdvResettable.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "qdVerifierUtil/src/log/qdvScopedDurationLog.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCube.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockCylinder.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockMesh.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <atomic>

/// Creating the stock, and questions about it.
namespace Verifier
{
// The second pair of corners isn't part of the cube. It is the additive box, which DefineStock
// checks and stores.
void qdvEngine::SetStockCube(
    const Point& corner, const Point& oppositeCorner, const Point& boxCorner, const Point& oppositeBoxCorner)
{
    DefineStock(VerifierUtil::qdvInitStockCube(corner, oppositeCorner), boxCorner, oppositeBoxCorner);
}

void qdvEngine::SetStockCylinder(float length, float radius, const Point& basePoint, const Point& axis,
    const Point& boxCorner, const Point& oppositeBoxCorner)
{
    // Both numbers are checked first, so a bad one is refused while the present stock is still
    // untouched.
    RequireNumber("SetStockCylinder", length);
    RequireNumber("SetStockCylinder", radius);

    // The definition takes the radius before the length, the reverse of this function's own order.
    // Both are floats, so the compiler wouldn't notice a swap.
    DefineStock(VerifierUtil::qdvInitStockCylinder(radius, length, axis, basePoint), boxCorner, oppositeBoxCorner);
}

namespace
{
// The size is an estimate from fixed sizes per point and triangle. 50,000 points and 100,000
// triangles make 600,000 + 3,600,000 bytes, and the shift by 20 rounds this down to 4 MB.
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

// Closes an open mesh in place: narrow seams are sewn, and walls hang from the remaining borders
// down to the lowest z of the mesh.
void Repair(cadcam::qdTMesh<float>& mesh)
{
    constexpr float kSeamWidth = 0.5f;
    mesh.Validate();
    LogLine() << "Retrieve the deepest z-value in the mesh";
    const float floor = mesh.GetBoundingBox().GetMinimum().z;
    LogLine() << "Convert to Open Mesh";
    LogLine() << "GetCoarseBoundary";
    // Sewing comes before the walls, so that a narrow gap is closed instead of getting walls along
    // its borders.
    SewSeams(mesh, kSeamWidth);
    LogLine() << "Pull down the borders to the point of deepest to get closed sides";
    const std::size_t wallCount = HangWalls(mesh, floor);
    LogLine() << "Create additional " << wallCount << " triangles. ";
}
} // namespace

void qdvEngine::SetMeshes(
    const std::vector<MeshPointer>& meshes, float tolerance, const Point& boxCorner, const Point& oppositeBoxCorner)
{
    // The whole list is checked before the first mesh is repaired or the present stock is given
    // up.
    if (std::ranges::any_of(meshes, &MeshPointer::IsNull))
        misc::ThrowException("Cannot process null-pointer mesh in SetMesh!");
    // A tolerance of 0 is a real request. Negative values and kNotSet select the initial tolerance
    // from the parameters.
    const bool hasTolerance = tolerance >= 0 && tolerance != qdvParameters::kNotSet;

    qdvRuntime::CheckMemoryLoad("qdvEngine::SetMeshes");
    // This changes the host's own meshes, as the pointers lead to them.
    if (qdDebugSettings::GetTryMeshRepair())
        for (const MeshPointer& mesh : meshes)
            Repair(*mesh);
    if (DefineStock(VerifierUtil::qdvInitStockMesh(meshes), boxCorner, oppositeBoxCorner,
            hasTolerance ? tolerance : m_parameters.m_initialStockTolerance))
        LogSize(meshes, m_stock->GetEpsilon());
}

/// Creates a stock from the host's definition. Returns false if the host has stopped it.
bool qdvEngine::DefineStock(const VerifierUtil::qdvInitStockGeometry& definition, const Point& boxCorner,
    const Point& oppositeBoxCorner, float tolerance)
{
    if (m_moves.HasPendingMoves())
        m_moves.DiscardPendingMoves();
    // A copy. The new box reaches the parameters only after the stock exists, so a creation that
    // the host stops leaves the former box there.
    StockForm form = m_parameters.m_stocks.GetNext();
    form.additiveBox = RequireBox("SetStock", boxCorner, oppositeBoxCorner);
    if (!TryCreateStock(form, definition, tolerance))
        return false;
    m_parameters.m_stocks.Set(&StockForm::additiveBox, form.additiveBox); // files tell it
    return true;
}

// The new stock is complete before StartSimulation ends the old simulation, so both exist for a
// while and need memory together. The form becomes the present one only afterwards.
void qdvEngine::CreateStock(const StockForm& form, const VerifierUtil::qdvInitStockGeometry& definition, float epsilon)
{
    const qdvScopedDurationLog duration("Verifier::StockCreator::Create");
    StartSimulation(GetStockCreator().Create(form, definition, epsilon));
    m_parameters.m_stocks.OnNewStock(form);
}

/// Returns false if the host stops it. Then the engine has no stock.
bool qdvEngine::TryCreateStock(
    const StockForm& form, const VerifierUtil::qdvInitStockGeometry& definition, float epsilon)
{
    try
    {
        CreateStock(form, definition, epsilon);
    }
    catch (const qdAbortedOperationException&)
    {
        // Creation stops before StartSimulation has run, so the old stock is still there. It is
        // removed, as the host wanted to replace it. Other exceptions pass through and leave this
        // step out.
        EndSimulation();
        return false;
    }
    // The host's log gets the definition only after success, so it doesn't name a stock that was
    // stopped.
    m_ncLogger.SetStock(definition);
    return true;
}

void qdvEngine::RemoveStock()
{
    m_stock.Set({});
    m_stock.OnChanged();
}

/// Deletes everything that only belongs to the present stock.
void qdvEngine::EndSimulation()
{
    m_chunks.ShowAll();
    m_simulationRestore.RemoveAllRestorePoints(m_stock.Get());
    m_followers.cuttingResults.Clear();
    m_followers.engagement.EndSimulation();
    m_view.measurements = {};
    // Stands last, as the restore points above are removed with the help of the stock.
    RemoveStock();
}

/// Starts a new simulation with a stock. The host's tools and settings stay.
void qdvEngine::StartSimulation(const CurrentStock::Workpiece& stock)
{
    EndSimulation();
    m_view.section = {};
    m_stock.Set(stock);
    m_simulation.StartAnew();
    m_tools.ForgetOthers();
    m_tools.Select(0);
    if (qdDebugSettings::GetDebugCuttingResults())
        m_followers.cuttingResults.SetForLog();
    // Comes after the simulation and the tools have been put back, so that those who learn of the
    // stock here meet the new state.
    OnNewStock();
}

/// Replaces the stock within the same simulation.
void qdvEngine::ReplaceStock(const CurrentStock::Workpiece& stock)
{
    // Nothing is cleared here, in contrast to StartSimulation: moves, events, tools and
    // measurements stay.
    m_stock.Set(stock);
    OnNewStock();
}

// Needs a stock, as it is dereferenced at once. The followers and the gouge measurement get it
// before OnChanged tells of the change.
void qdvEngine::OnNewStock()
{
    m_followers.SetStock(*m_stock);
    m_gougeExcess.PrepareForStock(*m_stock);
    m_stock.OnChanged();
    m_chunks.OnOtherStock();
    LogStockMemory();
}

void qdvEngine::LogStockMemory() const
{
    const qdvExtFieldWorkpiece* const stock = m_stock.FindExtended();
    if (stock && qdDebugSettings::GetShowDebugMessages())
        LogLine() << "5x-Model current memory: " << (stock->GetMemorySize() >> 20) << " MB";
}

/// Repairs places where nails of different directions disagree. Only stocks with three boards have them.
void qdvEngine::RepairStock()
{
    m_stock.LeaveZoom();
    if (!m_stock || qdDebugSettings::GetHeal() == 0)
        return;
    if (m_stock.GetProgressHandler())
        m_stock.GetProgressHandler()->SetOperationKind(qdKinetraVerifierProgressHandler::StockOfMesh);
    // Cuts that still wait must be in the stock first, or they could cause new disagreements after
    // the repair.
    m_stock.CatchUp();
    const std::size_t nailCount = m_stock.Get()->Heal(kEverywhere);
    if (qdDebugSettings::GetShowHealStats() && qdDebugSettings::GetShowDebugMessages())
        LogLine() << "Heal: " << nailCount << " nails";
    // Without a healed nail the stock is as before, so nobody needs to be told.
    if (nailCount == 0)
        return;
    m_stock.OnChanged();
    m_chunks.ReportChanges();
}

// The verb only serves the message. A null mesh is ignored and gives false, while a missing stock
// is an error.
bool qdvEngine::CombineWithMesh(const MeshPointer& mesh, MeshBoolean how, const std::string& verb)
{
    if (mesh.IsNull())
        return false;
    if (!m_stock)
        misc::ThrowException(
            ("Cannot " + verb + " mesh to stock, because stock is not initialized yet! Call SetStock...() first.")
                .c_str());
    mesh->Validate();
    qdvWorkpiece& stock = m_stock.GetToChange();
    bool changed = false;
    const auto combine = [&]
    {
        const std::uint64_t changeCount = stock.GetChangeCount();
        // The namespace is needed here, as the member function of the same name would hide the
        // free one.
        changed = Verifier::CombineWithMesh(stock, *mesh, how);
        return stock.GetChangeCount() != changeCount; // also if only finer nails show it
    };
    // ChangeStock learns from the lambda whether the change count has moved, while `changed` is
    // what the host gets and what decides about the updates below.
    ChangeStock(m_simulation, misc::MakeAutoPointer<MeshBooleanEvent>(CombinedMesh{*mesh, how}), combine);
    if (how == MeshBoolean::Subtract)
        m_ncLogger.Subtract(*mesh);
    else
        m_ncLogger.Combine(*mesh);
    if (changed)
    {
        // A mesh can end or restore the symmetry about the turning axis, so this is found out
        // again before the others hear of the change.
        m_stock.Get()->GetSpindleState().UpdateIsRotational(*m_stock);
        m_stock.OnChanged(how == MeshBoolean::Subtract);
        m_chunks.ReportChanges();
    }
    return changed;
}

// Lets hosts ask beforehand whether two corners make a usable box. Nothing is changed.
bool qdvEngine::CanSetStock(const Point& p1, const Point& p2) const
{
    const cadcam::qd3dBoundingBox<float> box(p1, p2);
    return box.IsInitialized() && !IsTooThin(box.GetSize());
}

VerifierUtil::QDV_ERRORCODE qdvEngine::Reset()
{
    GetLogger() << L"qdvEngine::SetReset" << misc::qdEndOfLine();
    m_parameters.m_stocks.Set(&StockForm::additiveBox, {});
    // The reports are cleared together with the checker, as they would otherwise be mixed with
    // those for the new ids.
    m_meshCollisionChecker = {}; // ids start again
    m_meshCollisionReports.clear();
    qdvDebugDrawGroup::ClearAll();
    ResetInternal();

    return VerifierUtil::QDV_SUCCESS;
}

void qdvEngine::ResetToInitialStock()
{
    misc::qdAutoPointer<VerifierUtil::qdvInitStockGeometry> definition;
    float epsilon = 0;
    const StockPlan stocks = m_parameters.m_stocks;
    if (m_stock)
    {
        // A clone, as the reset below deletes the stock that holds the original.
        definition = m_stock->GetInitialGeometry().Clone();
        epsilon = m_stock->GetEpsilon();
    }
    const auto reset = [&]
    {
        ResetInternal(); // first, as there may be no memory for two stocks
        // ResetInternal clears the constrain box, so the plan saved above is put back before the
        // stock is created from it.
        m_parameters.m_stocks = stocks;
        TryCreateStock(stocks.GetPresent(), *definition, epsilon);
    };
    ReplaceOrEmpty(reset);
}

void qdvEngine::ResimulateStock()
{
    if (m_simulation.HasForgottenMoves())
        CurrentSimulation::RefuseWithoutCutHistory("ResimulateStock"); // otherwise the stock would lose all its cuts
    if (!m_stock)
        return;
    const qdvScopedDurationLog duration("Verifier::StockCreator::Recreate");
    // Asked before the steps below touch the old stock. The answer decides whether the new one
    // follows the tools or finishes its delayed work at once.
    const bool isAnythingWaiting = qdvMoveSimulation::HasPendingPostProcessing(*m_stock);
    m_stock.LeaveZoom();
    m_simulation.KeepFinishedCuts(m_followers.removedVolumes.GetUntold());
    m_chunks.KeepIdsToRepeat();
    // Built with the form, definition and epsilon of the present stock, not with settings meant
    // for the next one. The old stock stays in use meanwhile.
    auto stock = GetStockCreator().Create(
        m_parameters.m_stocks.GetPresent(), m_stock->GetInitialGeometry(), m_stock->GetEpsilon());
    m_simulation.Repeat(*stock, false);
    if (isAnythingWaiting)
        m_simulation.FollowTools(*stock, &m_followers.removedVolumes); // counts the volumes of delayed cuts
    else
        qdvMoveSimulation::FlushPendingPostProcessing(*stock);
    // Must happen while m_stock still holds the old stock, as the spindle state comes from there.
    m_stock.PassSpindleOn(*stock);
    // The untold volumes are copied when the lambda is made and set again after ReplaceStock,
    // which gives the followers another stock. The chunk ids likewise return only after the chunks
    // have heard of it.
    const auto replace = [this, untold = m_followers.removedVolumes.GetUntold()](const CurrentStock::Workpiece& other)
    {
        ReplaceStock(other);
        m_followers.removedVolumes.SetUntold(untold);
        m_chunks.RestoreIds();
    };
    // Keeps the old stock alive while the new one is set, so that it can return if memory runs
    // out.
    const CurrentStock::Workpiece present = m_stock.GetWhole();
    try
    {
        replace(stock);
    }
    catch (const std::bad_alloc&) // the present one stays, as hosts call this after cuts that had no memory
    {
        // Releases the new stock first, as putting the old one back may need that memory. The
        // exception still reaches the host.
        stock.Reset();
        ReplaceOrEmpty([&] { replace(present); });
        throw;
    }
    // Only reached after the swap has succeeded. Had it failed, the old stock would be back, and
    // the list must still fit it.
    m_simulation.GetList().RemoveUnrepeatedEvents();
    m_simulation.TakeParameters(); // some tolerances depend on its size
}

/// With the setting `ExportStockOnReset`, writes the old stock into a file in the current folder.
void qdvEngine::ExportStockOnReset() const
{
    // One count for all engines of the process, atomic as these may run in different threads. With
    // the engine's number, the names look like "stock_0_verifier3.stl".
    static std::atomic<std::int32_t> fileCount = 0;
    if (!qdDebugSettings::GetExportStockOnReset() || !m_stock)
        return;
    const misc::qdstring fileName =
        L"stock_" + misc::ToString(fileCount++) + L"_verifier" + misc::ToString(m_lock.GetData().number) + L".stl";
    try
    {
        GetMesh(&fileName, 0, false);
    }
    catch (const misc::qdException& exception)
    {
        // A file that can't be written is only logged, so that the reset goes on.
        LogLine() << "Can't write " << fileName << ": " << exception.GetMessage();
    }
}

/// Deletes the stock, the tools and their moves. The host's settings stay.
void qdvEngine::ResetInternal()
{
    LogLine() << "Resetting Verifier";
    m_ncLogger.Restart();
    m_stock.LeaveZoom();
    // The export needs the stock, so it must run before EndSimulation removes it, and after the
    // zoom has been left, so that the file gets the whole stock.
    ExportStockOnReset();
    m_notificationManager.ClearSent();
    m_parameters.m_stocks.Set(&StockForm::constrainBox, {});
    m_moves.Clear();
    m_engagementMaps.reset();
    m_meshCheckTimes = {};
    m_chunks.ShowAll();
    EndSimulation(); // before the tools, as delayed cuts refer to them
    m_simulation.Clear();
    m_tools.OnOtherTools();
    m_view.drawsCustomTools = false;
    m_view.customTool.Reset();
    m_display.SetTextures(nullptr);
    m_refinement.GetSchedule().SetLayout(StockRefine::Orders().layout);
    // The spindle mode and the wire plane are exceptions among the settings and return to their
    // defaults.
    m_parameters.m_turningSpindleMode = VerifierUtil::TURNING_SPINDLE_AUTO_SELECT;
    m_parameters.m_wirePlanePoint = {};
    m_parameters.m_wirePlaneHeights = {};
    if (!IsPlaying()) // changes in the settings file hold for the next simulation
        qdDebugSettings::LoadSettings();
    m_parameters.ApplyFloatingPointExceptions();
    // Repeated here, after the settings have been loaded and the values above put back, so that
    // the simulation works with the new ones.
    m_simulation.TakeParameters();
    m_stock.OnChanged();
    // Loops over a copy, as OnReset may change the set of objects and would otherwise invalidate
    // the iteration. The test below asks the real set.
    for (VerifierUtil::qdvResettable* object : std::set(m_resettables))
        if (m_resettables.contains(object)) // another object may have removed this one
        {
            const HostCode hostCode(m_lock);
            object->OnReset();
        }
}

// The box of the material that is there now, whereas GetWorldBoundingBox uses the stock box.
// Without a stock, both return the corners of a default box.
void qdvEngine::GetCurrentStockBoundingBox(Point& minimum, Point& maximum)
{
    const cadcam::qd3dBoundingBox<float> box = m_stock ? m_stock.Get()->GetMaterialBox() : qdvWorkpiece::Box();
    minimum = box.GetMinimum();
    maximum = box.GetMaximum();
}

void qdvEngine::GetWorldBoundingBox(Point& minimum, Point& maximum)
{
    const cadcam::qd3dBoundingBox<float> box = m_stock ? m_stock->GetStockBox() : qdvWorkpiece::Box();
    minimum = box.GetMinimum();
    maximum = box.GetMaximum();
}

// Only stored here, for stocks to come. An empty box means that there is no limit, so the points
// don't matter when `enable` is false. ResetInternal removes the box again.
void qdvEngine::SetConstrainBox(bool enable, Point p1, Point p2)
{
    m_parameters.m_stocks.Set(
        &StockForm::constrainBox, enable ? RequireBox("SetConstrainBox", p1, p2) : cadcam::qd3dBoundingBox<float>());
}

// Tells the box for the next stock, which may differ from the one that the present stock was made
// with. If there is none, p1 and p2 keep their values.
void qdvEngine::GetConstrainBox(bool& enabled, Point& p1, Point& p2) const
{
    const auto& box = m_parameters.m_stocks.GetNext().constrainBox;
    enabled = box.IsInitialized();
    if (!enabled)
        return;
    p1 = box.GetMinimum();
    p2 = box.GetMaximum();
}
} // namespace Verifier
