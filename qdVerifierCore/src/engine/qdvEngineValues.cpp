/*
 * Implements the plain part of the engine's interface with three macros that differ in what a
 * method returns. Most values are kept in m_parameters or m_view, while tools, chunks, collision
 * meshes, refinement and restore points are passed on to the members in charge of them. Several
 * methods are second names or shorter forms, such as SetTool for SetTools with one entry, so a
 * change belongs in the method they call. Calls that need a stock test m_stock first and otherwise
 * give a stored value, zero or false, or do nothing.
 */
#include "foundation/log/LogMessage.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierCore/src/turning/SpindleEvents.h"
#include "qdVerifierCore/src/workpiece/MeshBoolean.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/log/qdvRuntime.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include "settings/qdDebugSettings.h"

/// Calls that only return, store or pass on a value, in the order of the interface.
namespace Verifier
{
using SurfaceContact = qdvEngagementTracking::SurfaceContact;

// Defines a method that returns one expression. The operation is the whole rest of the signature,
// with parameters and const, so the expression can use the parameters by name. The result stands
// before "qdvEngine::" and is looked up outside the class, which is why it is written as
// qdKinetraVerifier::Frame where a parameter is just Frame. The preprocessor splits arguments at
// commas, and only round brackets protect them: braces or angle brackets with a comma inside need
// round ones around them. Without a stock, GetCurrentStockVolume() and MarkChunks() return 0 this
// way.
#define QD_TELL(result, operation, value)                                                                              \
    result qdvEngine::operation                                                                                        \
    {                                                                                                                  \
        return value;                                                                                                  \
    }
// Defines a method without a result. The work is a single statement and may start with a
// condition: SetMaxGougeExcessReportSize(-1) keeps the old limit, whereas 0 is stored, and null
// handlers or resettables aren't registered. Getters with several results write to their reference
// parameters here. For these, std::tuple_cat turns the stored group of values into a tuple that
// std::tie can take apart, so the order in std::tie must be the stored one. Order also counts in
// SetNailCallback, which takes xy, yz, zx but passes on yz, zx, xy.
#define QD_DO(operation, work)                                                                                         \
    void qdvEngine::operation                                                                                          \
    {                                                                                                                  \
        work;                                                                                                          \
    }
// As QD_DO, but for methods that must return a code. Success means only that the work ended
// without an exception. In SetMoveModes and SetCuttingPart the argument is itself an assignment,
// so one statement stores the switches in m_parameters and gives the same ones to m_tools. The
// calls for the cut tool only skip the storing, and the getters don't show their values.
// SetMoveModes with three switches keeps the stored shaft: after true, false, true, true, a call
// with false, true, false gives false, false, true, false.
#define QD_SUCCEED(operation, work)                                                                                    \
    VerifierUtil::QDV_ERRORCODE qdvEngine::operation                                                                   \
    {                                                                                                                  \
        work;                                                                                                          \
        return VerifierUtil::QDV_SUCCESS;                                                                              \
    }

// Model and precision exist twice: as a request in m_stocks, which these setters change through a
// pointer to the member, and as a property of the present stock, which they don't touch. If the
// next stock is to have 0.05 while the present one was requested with 0.1, GetPrecision() returns
// 0.05 and GetCurrentStockPrecision() 0.1. Without a stock both give the value for the next one.
// Further down, some setters for the look only assign, while others, such as SetMeshColor and
// SetRenderOptions, go through SetLook, so the two kinds shouldn't be exchanged carelessly.
QD_SUCCEED(
    ForceDataModel(VerifierUtil::WorkpieceRepresentations model), m_parameters.m_stocks.Set(&StockForm::model, model))
QD_TELL(VerifierUtil::WorkpieceRepresentations, GetDataModel() const, m_parameters.m_stocks.GetNext().model)
QD_TELL(VerifierUtil::WorkpieceRepresentations, GetCurrentStockDataModel() const,
    m_stock ? m_stock->GetRepresentation() : GetDataModel())
QD_DO(SetPrecision(float precision), m_parameters.m_stocks.Set(&StockForm::precision, precision))
QD_TELL(float, GetPrecision() const, m_parameters.m_stocks.GetNext().precision)
QD_TELL(float, GetCurrentStockPrecision() const, m_stock ? m_stock->GetRequestedPrecision() : GetPrecision())
QD_DO(GetMeshQuality(int& quality), quality = m_parameters.m_meshQuality)
QD_DO(SetMeshExportQuality(int quality), m_parameters.m_meshExportQuality = quality)
QD_TELL(int, GetMeshExportQuality(), m_parameters.m_meshExportQuality)
QD_DO(SetMesh(MeshPointer mesh, float tolerance, const Point& boxCorner, const Point& oppositeBoxCorner),
    SetMeshes({mesh}, tolerance, boxCorner, oppositeBoxCorner))
QD_TELL(bool, HasStock() const, HasWorkpiece())
QD_TELL(bool, BooleanUnify(MeshPointer mesh), CombineWithMesh(mesh, MeshBoolean::Unite, "combine"))
QD_TELL(bool, BooleanSubtract(MeshPointer mesh), CombineWithMesh(mesh, MeshBoolean::Subtract, "subtract"))
QD_DO(SetCheckStock(bool check), m_parameters.m_checkStock = check)
QD_TELL(bool, GetCheckStock(), m_parameters.m_checkStock)

QD_DO(SetForceWatertightTriangulation(bool enable), m_parameters.m_forceWatertightTriangulation = enable)
QD_TELL(bool, GetForceWatertightTriangulation() const, m_parameters.m_forceWatertightTriangulation)
QD_DO(SetMeshImportSmoothNormals(bool enable), m_parameters.m_meshImportSmoothNormals = enable)
QD_TELL(bool, GetMeshImportSmoothNormals() const, m_parameters.m_meshImportSmoothNormals)

QD_DO(SetTool(ToolPointer tool, int customId), SetTools({{std::move(tool), customId}}))
QD_DO(SetToolColor(float red, float green, float blue, float alpha),
    m_parameters.m_toolColors[ToIndex(qdvToolElementType::Flute)] = qdvColorData::FromFloats(red, green, blue, alpha))
QD_DO(SetToolVisibility(bool visible), m_parameters.m_toolVisible = visible)
QD_DO(SetCustomToolDrawing(ToolPointer tool),
    m_view.customTool = misc::MakeAutoPointer<qdvTool>(tool, qdvTool::kNotInList))
QD_DO(EnableCustomToolDrawingPosition(bool enable), m_view.drawsCustomTools = enable)

QD_DO(ResetTurningSpindleAutoMode(), m_simulation.ChangeSpindle(misc::MakeAutoPointer<ResetTurningSpindleModeEvent>()))
QD_DO(SetStockSpindleMode(VerifierUtil::StockSpindleMode mode), SetTurningSpindleMode(mode))
QD_TELL(VerifierUtil::StockSpindleMode, GetStockSpindleMode() const, GetTurningSpindleMode())
QD_DO(ResetStockSpindleAutoMode(), ResetTurningSpindleAutoMode())
QD_DO(SetStockSpindleAxis(VerifierUtil::StockSpindleAxis axis), SetTurningRotaryAxis(axis))
QD_TELL(VerifierUtil::StockSpindleAxis, GetStockSpindleAxis() const, GetTurningRotaryAxis())
QD_TELL(VerifierUtil::TurningRotaryAxis, GetTurningRotaryAxis() const, m_parameters.m_turningRotaryAxis)
QD_TELL(VerifierUtil::TurningSpindleMode, GetTurningSpindleMode() const, m_parameters.m_turningSpindleMode)

QD_DO(ClearTargets(), m_gougeExcess.ClearTargets())
QD_TELL(std::uint64_t, GetTargetCount() const, m_gougeExcess.GetTargets().size())
QD_TELL(float, GetDeviationOffset() const, m_parameters.m_gougeExcessSettings.m_deviationOffset)
QD_DO(ShowGougeLabels(bool show), m_view.showsGougeLabels = show)
QD_DO(ShowExcessLabels(bool show), m_view.showsExcessLabels = show)
QD_TELL(bool, IsZGougeEnabled() const, m_parameters.m_gougeExcessSettings.m_zGougeEnabled)
QD_DO(SetMaxGougeExcessReportSize(int size),
    if (size >= 0) m_parameters.m_gougeExcessSettings.m_maxGougeExcessReportSize = size)
QD_TELL(int, GetMaxGougeExcessReportSize() const, m_parameters.m_gougeExcessSettings.m_maxGougeExcessReportSize)
QD_DO(SetGougeReportMode(const VerifierUtil::GougeExcessReportMode& mode),
    m_parameters.m_gougeExcessSettings.m_gougeReportMode = mode)
QD_TELL(VerifierUtil::GougeExcessReportMode, GetGougeReportMode() const,
    m_parameters.m_gougeExcessSettings.m_gougeReportMode)
QD_DO(SetExcessReportMode(const VerifierUtil::GougeExcessReportMode& mode),
    m_parameters.m_gougeExcessSettings.m_excessReportMode = mode)
QD_TELL(VerifierUtil::GougeExcessReportMode, GetExcessReportMode() const,
    m_parameters.m_gougeExcessSettings.m_excessReportMode)
QD_TELL(float, GetTargetTolerance() const, GetCuttingTolerance())
QD_DO(SetTargetTolerance(float tolerance), SetCuttingTolerance(tolerance))
QD_TELL(float, GetCuttingTolerance() const, m_parameters.GetCuttingTolerance())

QD_TELL(float, FindToolCollisionTime(const Frame& start, const Frame& end, float tolerance),
    FindToolCollisionTime(VerifierUtil::qdLinearMove(start, end), tolerance))
QD_DO(ForceCorrectMaterialRemovalFlag(bool force), m_parameters.m_forceCorrectMaterialRemoval = force)
QD_SUCCEED(SetRapidMode(bool rapid), m_moves.GetOptions().isRapid = rapid)
// Feed and speed have no influence on results.
QD_TELL(VerifierUtil::QDV_ERRORCODE, SetFeed(float), VerifierUtil::QDV_SUCCESS)
QD_TELL(VerifierUtil::QDV_ERRORCODE, SetSpindleSpeed(float), VerifierUtil::QDV_SUCCESS)
QD_DO(SetMoveID(float id), m_moves.GetOptions().moveId = id)
QD_DO(SetMoveDescription(const misc::qdstring& description), m_moves.GetOptions().description = description)

QD_TELL(std::uint64_t, MarkChunks(), m_stock ? m_chunks.Renumber() : 0)
QD_TELL(std::uint64_t, DeleteChunksNotTouching(const std::vector<Point>& positions, float tolerance),
    DeleteChunksAt(positions, tolerance, ChunkSelection::AllOthers))
QD_TELL(std::uint64_t, DeleteChunksTouching(const std::vector<Point>& positions, float tolerance),
    DeleteChunksAt(positions, tolerance, ChunkSelection::These))
QD_DO(EnableIncrementalChunkDetection(misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler> handler),
    m_chunks.SetHandler(handler))
QD_TELL(std::uint64_t, DeleteChunk(int id), DeleteChunks({id}))
QD_DO(DisableIncrementalChunkDetection(), m_chunks.SetHandler({}))
QD_TELL(bool, IsIncrementalChunkDetectionEnabled(), !m_chunks.GetHandler().IsNull())

QD_TELL(float, GetCollisionTolerance() const, m_parameters.GetCollisionTolerance(m_stock.GetDefinition()))
QD_TELL(float, GetRapidCollisionTolerance() const, m_parameters.GetRapidCollisionTolerance(m_stock.GetDefinition()))
QD_TELL(
    float, GetRapidAccelerationTolerance() const, m_parameters.GetRapidAccelerationTolerance(m_stock.GetDefinition()))
QD_TELL(float, GetInitialStockTolerance() const, m_parameters.m_initialStockTolerance)

QD_TELL(float, GetSafetyDistance() const, m_parameters.GetSafetyDistance())

QD_TELL(qdKinetraVerifier::ToolPointer, GetCurrentCutTool() const,
    m_tools.HasCutTool() ? m_tools.GetCutTool().GetHostTool() : ToolPointer())
QD_TELL(qdKinetraVerifier::Frame, GetCurrentCutToolPosition() const,
    m_tools.HasCutTool() ? m_simulation.GetPlayer().GetActiveToolPos(m_tools.GetCutToolIndex()) : Frame())
QD_DO(RegisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler),
    if (handler) m_moveFinishedHandlers.insert(handler))
QD_DO(
    UnregisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler), m_moveFinishedHandlers.erase(handler))
QD_TELL(std::uint32_t, GetVerificationResult(), m_moves.GetResultOfSingleMove().collisionFlags)
QD_DO(GetVerificationResult(VerifierUtil::VerificationResult& result), result = m_moves.GetResultOfSingleMove())
QD_TELL(bool, GetCollidingChunksEnabled() const, m_parameters.m_collidingChunksEnabled)

QD_TELL(VerifierUtil::QDV_ERRORCODE, SetMoveModes(bool flute, bool arbor, bool holder),
    SetMoveModes(flute, m_parameters.m_moveModes[ToIndex(qdvToolElementType::Shaft)], arbor, holder))
QD_SUCCEED(SetMoveModes(bool flute, bool shaft, bool arbor, bool holder),
    m_tools.ChangeSwitches(&qdvTool::PartSwitches::moveModes, m_parameters.m_moveModes = {flute, shaft, arbor, holder}))
QD_SUCCEED(SetCuttingPart(bool flute, bool shaft, bool arbor, bool holder),
    m_tools.ChangeSwitches(
        &qdvTool::PartSwitches::cuttingPart, m_parameters.m_cuttingPart = {flute, shaft, arbor, holder}))
QD_SUCCEED(GetMoveModes(bool& flute, bool& shaft, bool& arbor, bool& holder),
    std::tie(flute, shaft, arbor, holder) = std::tuple_cat(m_parameters.m_moveModes))
QD_SUCCEED(GetCuttingPart(bool& flute, bool& shaft, bool& arbor, bool& holder),
    std::tie(flute, shaft, arbor, holder) = std::tuple_cat(m_parameters.m_cuttingPart))
QD_DO(SetMoveModesForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder),
    m_tools.ChangeSwitchesOfCutTool(&qdvTool::PartSwitches::moveModes, {flute, shaft, arbor, holder}))
QD_DO(SetCuttingPartForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder),
    m_tools.ChangeSwitchesOfCutTool(&qdvTool::PartSwitches::cuttingPart, {flute, shaft, arbor, holder}))
QD_DO(GetToolBehavior(VerifierUtil::qdvToolBehavior& behavior, bool currentCutToolOnly),
    behavior = m_tools.GetBehavior(currentCutToolOnly))

QD_TELL(int, AddCollisionMesh(MeshPointer mesh, float safetyDistance, const Frame& position),
    AddCollisionMesh(mesh, std::vector{safetyDistance}, position))
QD_DO(RemoveCollisionMesh(int id), m_meshCollisionChecker.RemoveMesh(id))
QD_DO(ClearCollisionMeshes(), m_meshCollisionChecker.ClearMeshes())
QD_DO(EnableCollisionMesh(int id, bool enable), m_meshCollisionChecker.EnableMesh(id, enable))
QD_DO(EnableAllCollisionMeshes(bool enable), m_meshCollisionChecker.EnableAllMeshes(enable))
QD_DO(SetCollisionMeshColor(int id, float red, float green, float blue, float alpha),
    m_meshCollisionChecker.SetMeshColor(id, qdvColorData::FromFloats(red, green, blue, alpha)))
QD_DO(SetSafetyDistances(int id, const std::vector<float>& safetyDistances),
    m_meshCollisionChecker.SetSafetyDistances(id, safetyDistances))
QD_DO(GetCollidingMeshes(std::vector<VerifierUtil::MeshCollisionReport>& reports), reports = m_meshCollisionReports)
QD_TELL(bool, GetDrawCollisionMeshes(), m_parameters.m_drawCollisionMeshes)
QD_DO(SetDrawCollisionMeshes(bool draw), m_parameters.m_drawCollisionMeshes = draw)

QD_DO(SetRefineNotifier(const misc::qdAutoPointer<VerifierUtil::RefineNotifier>& notifier),
    m_refinement.GetSchedule().SetNotifier(notifier))
QD_DO(StopRefine(), m_refinement.GetSchedule().Stop())
QD_TELL(bool, IsAutoRefine() const, m_refinement.GetSchedule().IsAutomatic())
QD_DO(StopAutoRefine(), m_refinement.GetSchedule().StopAutomatic())

QD_TELL(VerifierUtil::WorkpieceDrawModes, GetDrawMode(), m_view.visualizer.drawMode)
QD_TELL(qdKinetraVerifierColorScheme*, GetColorScheme(VerifierUtil::WorkpieceDrawModes mode),
    &m_view.visualizer.GetColorScheme(mode))
QD_DO(SetMeshColor(float red, float green, float blue, float alpha),
    SetLook(m_view.visualizer.defaultColor, qdvColorData::FromFloats(red, green, blue, alpha)))
QD_DO(GetMeshColor(float& red, float& green, float& blue, float& alpha),
    std::tie(red, green, blue, alpha) = std::tuple_cat(m_view.visualizer.defaultColor.ToFloats()))
QD_DO(GetSharpEdgeColor(float& red, float& green, float& blue, float& alpha),
    std::tie(red, green, blue, alpha) = std::tuple_cat(m_view.visualizer.edgeColor.ToFloats()))
QD_DO(SetCollisionColor(float red, float green, float blue, float alpha),
    m_view.visualizer.collisionColor = qdvColorData::FromFloats(red, green, blue, alpha))
QD_DO(SetTextureHandler(VerifierUtil::qdCutMaterialTextureHandlerParameters* parameters),
    m_display.SetTextures(parameters))
QD_DO(SetSharpEdgeColor(float red, float green, float blue, float alpha),
    m_view.visualizer.edgeColor = qdvColorData::FromFloats(red, green, blue, alpha))
QD_DO(GetShowColorEdges(bool& show), show = m_parameters.m_renderOptions.ShowColorEdges)
QD_DO(SetProjectedCollisionColor(bool enable), m_parameters.m_collisionColorMode.m_projectedCollisionColor = enable)
QD_DO(SetMarkCollidingElementsOnly(bool enable), m_parameters.m_collisionColorMode.m_markCollidingElementsOnly = enable)
QD_DO(GetProjectedCollisionColor(bool& enabled) const,
    enabled = m_parameters.m_collisionColorMode.m_projectedCollisionColor)
QD_DO(GetMarkCollidingElementsOnly(bool& enabled) const,
    enabled = m_parameters.m_collisionColorMode.m_markCollidingElementsOnly)
QD_DO(SetCollisionColorMode(const VerifierUtil::qdvCollisionColorMode& mode),
    SetLook(m_parameters.m_collisionColorMode, mode))
QD_DO(GetCollisionColorMode(VerifierUtil::qdvCollisionColorMode& mode), mode = m_parameters.m_collisionColorMode)
QD_SUCCEED(SetWorkpieceVisibility(bool visible), m_parameters.m_workpieceVisible = visible)
QD_TELL(bool, IsOwnerDraw() const, true)
QD_DO(GetVSync(bool& enabled) const, enabled = m_view.waitsForScreen)
QD_DO(RegisterResettable(VerifierUtil::qdvResettable* object), if (object) m_resettables.insert(object))
QD_DO(UnregisterResettable(VerifierUtil::qdvResettable* object), m_resettables.erase(object))

QD_TELL(VerifierUtil::SelectionMode, GetSelectionMode(), m_view.selectionMode)
QD_SUCCEED(SetMeasurementVisibility(bool visible), m_parameters.m_measurementVisible = visible)
QD_DO(SetLabelAppearance(VerifierUtil::qdLabelAppearance appearance),
    m_view.labelStyles.ChangeAll([&](auto& style) { style.appearance = appearance; }))
QD_DO(SetLabelTextMask(const VerifierUtil::qdLabelTextMask& mask), m_view.labelTexts.SetMask(mask))

QD_TELL(float, GetInitialStockVolume() const, m_stock ? m_stock->GetInitialMaterialVolume() : 0)
QD_TELL(float, GetCurrentStockVolume() const, m_stock ? m_stock.Get()->GetMaterialVolume() : 0)
QD_TELL(std::uint64_t, GetTrianglesDrawn() const, m_display.GetTriangleCount())

QD_DO(StartEngagementTracking(float precision, float minimumLength, float minimumBottomLength),
    if (m_stock) m_followers.engagement.StartSlicing(precision, minimumLength, minimumBottomLength))
QD_DO(StopEngagementTracking(), if (!qdDebugSettings::GetDebugEngagement()) m_followers.engagement.StopSlicing())
QD_TELL(float, GetEngagementPrecision() const, m_followers.engagement.GetPrecision())
QD_DO(GetEngagmentAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius),
    GetEngagementAngles(volume, byHeight, byRadius))
QD_DO(GetEngagementAreas(std::vector<float>& areas),
    areas = m_followers.engagement.GetSurfaceContacts(&SurfaceContact::area, qdvEngagementTracking::kNotTracked))
QD_DO(GetEngagementWidths(std::vector<float>& widths),
    widths = m_followers.engagement.GetSurfaceContacts(&SurfaceContact::width, qdvEngagementTracking::kNotTracked))
QD_DO(EnableEngagementTracking(bool enable), m_moves.GetOptions().EnableEngagementTracking(enable))
QD_DO(EnableVolumeTracking(bool enable), m_moves.GetOptions().EnableVolumeTracking(enable))

QD_DO(SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& handler),
    m_notificationManager.SetHandler(handler))
QD_TELL(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>&, GetNotificationHandler() const,
    m_notificationManager.GetHandler())
QD_DO(SetLogger(const misc::qdAutoPointer<misc::qdLogger>& logger), m_logger = logger)
QD_DO(LogCustomMessage(const misc::qdstring& message), LogMessage(message))
QD_DO(SetDebugOutputStream(std::wostream& stream), SetDebugOutput(m_lock.GetData(), &stream))
QD_DO(SetDefaultDebugOutputStream(std::wostream& stream), SetDebugOutput(qdVerifierGlobalData::GetDefault(), &stream))
QD_DO(ResetDefaultDebugOutputStream(), SetDebugOutput(qdVerifierGlobalData::GetDefault(), nullptr))
QD_DO(SetProgressHandler(qdKinetraVerifierProgressHandler* handler), m_stock.SetProgressHandler(handler))
QD_DO(SetExperimentalSettings(const VerifierUtil::qdvExperimentalSettings& settings),
    m_parameters.m_experimentalSettings = settings)
QD_TELL(bool, GetFloatingPointExceptionEnabled(), m_parameters.m_floatingPointExceptionsActive)
QD_DO(SetMaxMemoryLoad(float load), qdvRuntime::SetMaxMemoryLoad(load))
QD_TELL(float, GetMaxMemoryLoad() const, qdvRuntime::GetMaxMemoryLoad())
QD_TELL(bool, GetNoCutHistory() const, m_parameters.GetNoCutHistory())
QD_TELL(float, GetClimbAndConventionalThreshold() const, m_parameters.GetClimbAndConventionalThreshold())
QD_TELL(bool, DrawDebugOverlay(HWND), false) // only `qdvHostEngine` has an overlay
QD_TELL(std::int64_t, IterateDebugOverlay(std::uint32_t, std::uint64_t, std::int64_t), 0)
QD_DO(GetExperimentalSettings(VerifierUtil::qdvExperimentalSettings& settings) const,
    settings = m_parameters.m_experimentalSettings)
QD_DO(SetDebugIniSetting(const misc::qdstring& name, const misc::qdstring& value),
    qdDebugSettings::SetDefaultValue(name, value))
QD_TELL(misc::qdstring, GetDebugIniSetting(const misc::qdstring& name), qdDebugSettings::GetValue(name))
QD_DO(SetRenderOptions(const VerifierUtil::RenderOptions& options), SetLook(m_parameters.m_renderOptions, options))
QD_DO(GetRenderOptions(VerifierUtil::RenderOptions& options) const, options = m_parameters.m_renderOptions)

QD_TELL(VerifierUtil::qdExperimentalMethods&, GetExperimentalMethods(), *this)
QD_TELL(float, GetChunkVolume(std::int32_t id), GetChunkInfo(id).volume)
QD_TELL(bool, IsTurningSpindleOn(), m_stock && m_stock->GetSpindleState().IsOn())
QD_DO(EnableStopOnCollision(bool enable), m_parameters.m_stopOnCollision = enable)
QD_TELL(bool, IsStopOnCollisionEnabled(), m_parameters.GetStopOnCollision())
QD_DO(SetNailCallback(NailCallback* xy, NailCallback* yz, NailCallback* zx, std::uint64_t batchSize),
    m_followers.rawNails.SetCallbacks({yz, zx, xy}, batchSize))
QD_DO(SetToolRefineFactor(std::int32_t toolId, std::int32_t factor),
    m_simulation.GetList().GetAdditionalToolData().GetRefinePredefinitions()[toolId] = factor)
QD_DO(ResetToolRefineFactors(), m_simulation.GetList().GetAdditionalToolData().GetRefinePredefinitions().clear())
QD_TELL(misc::qdstring, CreateRestorePoint(), KeepState(m_stock.Get()))
QD_DO(RemoveRestorePoint(const misc::qdstring& identifier),
    m_simulationRestore.RemoveRestorePoint(identifier, !m_parameters.GetNoCutHistory(), m_stock.Get()))
QD_DO(RemoveAllRestorePoints(), m_simulationRestore.RemoveAllRestorePoints(m_stock.Get()))

QD_TELL(bool, GetNextInterpolatedCutStep(Frame& from, Frame& to), m_nextCutStep ? m_nextCutStep(from, to) : false)

#undef QD_TELL
#undef QD_DO
#undef QD_SUCCEED
} // namespace Verifier
