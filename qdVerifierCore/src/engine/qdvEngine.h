#pragma once

#include "foundation/qdAutoPointer.h"
#include "foundation/qdPerformanceTimer.h"
#include "foundation/qdVerifierGlobalData.h"
#include "qdVerifierCore/src/collision/qdvMeshCollisionChecker.h"
#include "qdVerifierCore/src/deviation/qdvGEInterface.h"
#include "qdVerifierCore/src/engagement/ShowEngagement.h"
#include "qdVerifierCore/src/engine/ActiveTools.h"
#include "qdVerifierCore/src/engine/CallLock.h"
#include "qdVerifierCore/src/engine/CurrentSimulation.h"
#include "qdVerifierCore/src/engine/CurrentStock.h"
#include "qdVerifierCore/src/engine/MoveFollowers.h"
#include "qdVerifierCore/src/engine/MoveRunner.h"
#include "qdVerifierCore/src/engine/StockChunks.h"
#include "qdVerifierCore/src/engine/StockColors.h"
#include "qdVerifierCore/src/engine/StockCreator.h"
#include "qdVerifierCore/src/engine/StockDisplay.h"
#include "qdVerifierCore/src/engine/StockRefinement.h"
#include "qdVerifierCore/src/engine/qdNotificationManager.h"
#include "qdVerifierCore/src/engine/qdvCheckTimes.h"
#include "qdVerifierCore/src/engine/qdvCutMethodStats.h"
#include "qdVerifierCore/src/ncprogram/qdvNcLogger.h"
#include "qdVerifierCore/src/parameters/qdvParameters.h"
#include "qdVerifierCore/src/rendering/TargetPictures.h"
#include "qdVerifierCore/src/rendering/qdvView.h"
#include "qdVerifierCore/src/state/SimulationRestore.h"
#include "qdVerifierCore/src/tooltraces/ToolTraceCreator.h"
#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"

#include <functional>
#include <mutex>
#include <set>

namespace VerifierUtil
{
class qdvInitStockGeometry;
}

namespace Verifier
{
namespace qdvSerialization
{
struct EngineState;
struct NamedStock;
} // namespace qdvSerialization
struct HostData;
struct OldParameters;
struct StoredPlayer;
class qdvWorkpiece;
enum class MeshBoolean;

/// One simulation: the stock, the tools, the moves and everything that watches them.
///
/// Each subject is an object of its own, which knows only those that it was made with; they outlive it. The engine has
/// them all, holds the lock and hands the calls of the host on; what concerns several subjects, like files and pictures
/// of everything, is put together here. The source files beside this one each hold the operations of one subject.
///
/// Calls on one engine must not overlap; different engines may work at the same time. Hosts get a `qdvHostEngine`,
/// which also records and replays their calls and has an overlay.
class qdvEngine : public qdKinetraVerifier
{
public:
    qdvEngine();
    ~qdvEngine() override;

    qdvParameters& GetParameters() { return m_parameters; }
    const qdvParameters& GetParameters() const { return m_parameters; }
    qdVerifierGlobalData& GetGlobalData() const { return m_lock.GetData(); }

    bool HasWorkpiece() const { return static_cast<bool>(m_stock); }
    bool IsDrawnByHost() const { return m_display.IsDrawnByHost(); }
    const qdvSimulationList& GetSimulationList() const { return m_simulation.GetList(); }
    const qdvSimulationPlayer& GetSimulationPlayer() const { return m_simulation.GetPlayer(); }

    const qdvEngagementTracking& GetEngagementTracking() const { return m_followers.engagement; }

    /// While the setting ShowEngagementMaps is on: what the host was last told.
    const std::optional<EngagementMaps>& GetEngagementMaps() const { return m_engagementMaps; }
    const qdvBufferedMoveSimulator& GetMoveSimulator() const { return m_moves.GetSimulator(); }
    const qdvAdditionalMoveParameters& GetCurrentMoveParameters() const { return m_moves.GetOptions(); }

    /// The whole stock, also while the host looks at a part of it. Throws when there is none.
    qdvWorkpiece& GetActiveWorkpiece() const { return m_stock.Require(); }

    /// The part that the host has zoomed to, else the whole stock. Null when there is none.
    const misc::qdAutoPointer<qdvWorkpiece>& GetShownWorkpiece() const { return m_stock.GetShown(); }

    /// Keeps calls away while somebody looks at the engine who isn't one. Owns nothing while a call is at work, be it
    /// on this thread.
    std::unique_lock<std::recursive_timed_mutex> TryToHold() const;

    /// For good. The host's notifier may be at work, and call the engine, which must still be whole.
    void EndRefinement() { m_refinement.GetSchedule().End(); }

    /// Starts a new simulation on a new stock. `epsilon` is how near two of its coordinates may be to count as one.
    /// Throws `qdAbortedOperationException` when the host stops it, and then keeps what there is.
    void CreateStock(const VerifierUtil::qdvInitStockGeometry& definition, float epsilon);

    // Restore points of the whole simulation, as the experimental methods describe them. The requested identifier is
    // taken if it is free.
    misc::qdstring CreateRestorePoint(const misc::qdstring& requestedIdentifier = {});
    void Restore(const misc::qdstring& identifier);
    void RemoveRestorePoint(const misc::qdstring& identifier);
    void RemoveAllRestorePoints();

    /// Of what the moves have taken away, as the experimental methods describe it.
    MeshPointer GetCuttingResultMesh(const misc::qdstring* fileName, float tolerance) const;

    using qdKinetraVerifier::SetMoveID;
    VerifierUtil::QDV_ERRORCODE ForceDataModel(VerifierUtil::WorkpieceRepresentations model) override;
    VerifierUtil::WorkpieceRepresentations GetDataModel() const override { return m_parameters.m_dataModel; }
    VerifierUtil::WorkpieceRepresentations GetCurrentStockDataModel() const override;
    void SetPrecision(float precision) override { m_parameters.m_precision = precision; }
    float GetPrecision() const override { return m_parameters.m_precision; }
    float GetCurrentStockPrecision() const override;
    void SetMeshQuality(int quality) override;
    void GetMeshQuality(int& quality) override { quality = m_parameters.m_meshQuality; }
    void SetMeshExportQuality(int quality) override { m_parameters.m_meshExportQuality = quality; }
    int GetMeshExportQuality() override { return m_parameters.m_meshExportQuality; }
    void SetMesh(MeshPointer mesh, float tolerance, const Point& boxCorner, const Point& oppositeBoxCorner) override;
    void SetMeshes(const std::vector<MeshPointer>& meshes, float tolerance, const Point& boxCorner,
        const Point& oppositeBoxCorner) override;
    void SetStockCylinder(float length, float radius, const Point& basePoint, const Point& axis, const Point& boxCorner,
        const Point& oppositeBoxCorner) override;
    void SetStockCube(const Point& corner, const Point& oppositeCorner, const Point& boxCorner,
        const Point& oppositeBoxCorner) override;
    bool HasStock() const override { return HasWorkpiece(); }
    void ResimulateStock() override;
    void SetConstrainBox(bool enable, Point p1, Point p2) override;
    void SetCheckStock(bool check) override { m_parameters.m_checkStock = check; }
    bool GetCheckStock() override { return m_parameters.m_checkStock; }
    void RepairStock() override;
    void GetConstrainBox(bool& enabled, Point& p1, Point& p2) const override;

    MeshPointer GetMesh(const misc::qdstring* fileName, float tolerance, bool withColors) const override;
    MeshPointer GetMeshAboveZLevel(float z, float tolerance) const override;
    MeshPointer GetMeshInBoundingBox(const Point& corner, const Point& oppositeCorner, float tolerance) const override;
    MeshPointer GetChunkMesh(int chunkId, const misc::qdstring* fileName, float tolerance) const override;
    MeshPointer GetOriginalStockMesh(const misc::qdstring* fileName) const override;
    void SetForceWatertightTriangulation(bool enable) override { m_parameters.m_forceWatertightTriangulation = enable; }
    bool GetForceWatertightTriangulation() const override { return m_parameters.m_forceWatertightTriangulation; }
    void SetMeshImportSmoothNormals(bool enable) override { m_parameters.m_meshImportSmoothNormals = enable; }
    bool GetMeshImportSmoothNormals() const override { return m_parameters.m_meshImportSmoothNormals; }

    void SetTool(ToolPointer tool, int customId) override { SetTools({{std::move(tool), customId}}); }
    void SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools) override;
    void SetToolColor(Point flute, Point shaft, Point arbor, Point holder, float alpha) override;
    void SetToolColor(float red, float green, float blue, float alpha) override;
    void SetToolVisibility(bool visible) override { m_parameters.m_toolVisible = visible; }
    void SetCustomToolDrawingPosition(const Frame& position) override;
    void EnableCustomToolDrawingPosition(bool enable) override { m_view.drawsCustomTools = enable; }
    void SetCustomToolDrawing(ToolPointer tool) override;
    void SetCustomTools(const std::vector<VerifierUtil::qdSetCustomToolParameters>& tools) override;

    void SetOperation(int operation) override;
    VerifierUtil::QDV_ERRORCODE SetFeed(float feed) override;
    VerifierUtil::QDV_ERRORCODE SetSpindleSpeed(float speed) override;

    void SetStockSpindleMode(VerifierUtil::StockSpindleMode mode) override { SetTurningSpindleMode(mode); }
    VerifierUtil::StockSpindleMode GetStockSpindleMode() const override { return GetTurningSpindleMode(); }
    void ResetStockSpindleAutoMode() override { ResetTurningSpindleAutoMode(); }
    void SetStockSpindleAxis(VerifierUtil::StockSpindleAxis axis) override { SetTurningRotaryAxis(axis); }
    VerifierUtil::StockSpindleAxis GetStockSpindleAxis() const override { return GetTurningRotaryAxis(); }
    void SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis axis) override;
    VerifierUtil::TurningRotaryAxis GetTurningRotaryAxis() const override { return m_parameters.m_turningRotaryAxis; }
    void SetTurningSpindleMode(VerifierUtil::TurningSpindleMode mode) override;
    VerifierUtil::TurningSpindleMode GetTurningSpindleMode() const override;
    void ResetTurningSpindleAutoMode() override;
    bool GetStockIsRotationalSymmetric() override;
    misc::qdAutoPointer<std::list<cadcam::qd2dPolyLine<float>>> GetRotationalProfileLinearized(
        float tolerance) override;
    misc::qdAutoPointer<std::list<Contour>> GetRotationalProfile(float tolerance) override;
    void SetStockRevolved(const Contour& contour, VerifierUtil::TurningRotaryAxis axis, const Point& additiveCorner1,
        const Point& additiveCorner2) override;

    VerifierUtil::QDV_ERRORCODE SetTarget(MeshPointer mesh, bool pullDown) override;
    MeshPointer GetTarget(int id) const override;
    VerifierUtil::QDV_ERRORCODE SetTargets(
        const std::vector<VerifierUtil::TargetData>& targets, bool pullDown, bool multiBody) override;
    void ClearTargets() override;
    VerifierUtil::QDV_ERRORCODE SetTargetVisibility(bool visible, int id) override;
    void SetTargetColor(float red, float green, float blue, float alpha, int id) override;
    std::uint64_t GetTargetCount() const override { return m_gougeExcess.GetTargets().size(); }
    void CalculateGougeExcess() override;
    float GetDeviationOffset() const override { return m_parameters.m_gougeExcessSettings.m_deviationOffset; }
    void SetDeviationOffset(float offset) override;
    float GetGougeThreshold(int id) const override;
    void SetGougeThreshold(float threshold, int id) override;
    float GetExcessThreshold(int id) const override;
    void SetExcessThreshold(float threshold, int id) override;
    void ShowGougeLabels(bool show) override { m_view.showsGougeLabels = show; }
    void ShowExcessLabels(bool show) override { m_view.showsExcessLabels = show; }
    void EnableZGouge(bool enable) override;
    bool IsZGougeEnabled() const override { return m_parameters.m_gougeExcessSettings.m_zGougeEnabled; }
    void SetMaxGougeExcessReportSize(int size) override;
    int GetMaxGougeExcessReportSize() const override;
    void SetGougeReportMode(const VerifierUtil::GougeExcessReportMode& mode) override;
    VerifierUtil::GougeExcessReportMode GetGougeReportMode() const override;
    void SetExcessReportMode(const VerifierUtil::GougeExcessReportMode& mode) override;
    VerifierUtil::GougeExcessReportMode GetExcessReportMode() const override;
    std::vector<VerifierUtil::GougeReport> GetGougeList() override;
    VerifierUtil::QDV_ERRORCODE GetGougeList(float threshold, std::vector<VerifierUtil::GougeReport>& report) override;
    std::vector<VerifierUtil::GougeReport> GetExcessList() override;
    VerifierUtil::QDV_ERRORCODE GetExcessList(float threshold, std::vector<VerifierUtil::GougeReport>& report) override;
    float GetTargetTolerance() const override { return GetCuttingTolerance(); }
    void SetTargetTolerance(float tolerance) override { SetCuttingTolerance(tolerance); }
    float GetCuttingTolerance() const override { return m_parameters.GetCuttingTolerance(); }
    void SetCuttingTolerance(float tolerance) override;

    void SetMoveID(float id) override { m_moves.GetOptions().moveId = id; }
    void SetMoveDescription(const misc::qdstring& description) override;

    std::uint64_t MarkChunks() override;
    std::uint64_t GetChunks(std::vector<int>& ids) override;
    std::uint64_t GetNumberOfChunks() override;
    std::uint64_t FindChunksAtPositions(
        const std::vector<Point>& positions, float tolerance, std::vector<int>& ids) override;
    std::uint64_t DeleteChunk(int id) override { return DeleteChunks({id}); }
    std::uint64_t DeleteChunks(const std::vector<int>& ids) override;
    std::uint64_t DeleteChunksNotTouching(const std::vector<Point>& positions, float tolerance) override;
    std::uint64_t DeleteChunksTouching(const std::vector<Point>& positions, float tolerance) override;
    void GetCurrentStockBoundingBox(Point& minimum, Point& maximum) override;
    void GetWorldBoundingBox(Point& minimum, Point& maximum) override;
    void EnableIncrementalChunkDetection(misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler> handler) override;
    void DisableIncrementalChunkDetection() override { m_chunks.SetHandler({}); }
    bool IsIncrementalChunkDetectionEnabled() override { return !m_chunks.GetHandler().IsNull(); }

    void SetCollisionTolerance(float tolerance) override;
    float GetCollisionTolerance() const override { return m_parameters.GetCollisionTolerance(m_stock.Get()); }
    void SetFluteCollisionTolerance(float tolerance) override;
    float GetFluteCollisionTolerance() const override;
    void SetShaftCollisionTolerance(float tolerance) override;
    float GetShaftCollisionTolerance() const override;
    void SetArborCollisionTolerance(float tolerance) override;
    float GetArborCollisionTolerance() const override;
    void SetHolderCollisionTolerance(float tolerance) override;
    float GetHolderCollisionTolerance() const override;
    void SetRapidCollisionTolerance(float tolerance) override;
    float GetRapidCollisionTolerance() const override { return m_parameters.GetRapidCollisionTolerance(m_stock.Get()); }
    void SetRapidAccelerationTolerance(float tolerance) override;
    float GetRapidAccelerationTolerance() const override;
    float GetInitialStockTolerance() const override { return m_parameters.m_initialStockTolerance; }
    void SetInitialStockTolerance(float tol) override;

    void SetSafetyDistance(float distance) override;
    float GetSafetyDistance() const override { return m_parameters.GetSafetyDistance(); }
    void SetFluteSafetyDistance(float distance) override;
    float GetFluteSafetyDistance() const override;
    void SetShaftSafetyDistance(float distance) override;
    float GetShaftSafetyDistance() const override;
    void SetArborSafetyDistance(float distance) override;
    float GetArborSafetyDistance() const override;
    void SetHolderSafetyDistance(float distance) override;
    float GetHolderSafetyDistance() const override;

    bool Cut(const Frame& start, const Frame& end) override;
    void SetCurrentCutTool(std::uint64_t index) override;
    ToolPointer GetCurrentCutTool() const override;
    Frame GetCurrentCutToolPosition() const override;
    void RegisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler) override;
    void UnregisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler) override;
    void GetVerificationResult(VerifierUtil::VerificationResult& result) override;
    std::uint32_t GetVerificationResult() override { return m_moves.GetResultOfSingleMove().collisionFlags; }
    void ForceCorrectMaterialRemovalFlag(bool force) override;
    void BufferedCut(const Frame& start, const Frame& end) override;
    void SimulateBufferedCuts(std::vector<VerifierUtil::VerificationResult>& results) override;
    void DiscardBufferedCuts() override;
    void SetCollidingChunksEnabled(bool enable) override;
    bool GetCollidingChunksEnabled() const override { return m_parameters.m_collidingChunksEnabled; }
    void GetCollidingChunks(std::vector<VerifierUtil::ToolChunkCollisions>& result) override;
    void OnSimulationEnded() override;
    void OnSimulationStopped() override;

    void SetToolBehavior(const VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly) override;
    void GetToolBehavior(VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly) override;
    VerifierUtil::QDV_ERRORCODE SetMoveModes(bool flute, bool shaft, bool arbor, bool holder) override;
    VerifierUtil::QDV_ERRORCODE SetMoveModes(bool flute, bool arbor, bool holder) override;
    void SetMoveModesForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder) override;
    VerifierUtil::QDV_ERRORCODE GetMoveModes(bool& flute, bool& shaft, bool& arbor, bool& holder) override;
    VerifierUtil::QDV_ERRORCODE SetCuttingPart(bool flute, bool shaft, bool arbor, bool holder) override;
    void SetCuttingPartForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder) override;
    VerifierUtil::QDV_ERRORCODE GetCuttingPart(bool& flute, bool& shaft, bool& arbor, bool& holder) override;
    VerifierUtil::QDV_ERRORCODE SetRapidMode(bool rapid) override;

    bool BooleanUnify(MeshPointer mesh) override;
    bool BooleanSubtract(MeshPointer mesh) override;
    bool BooleanIntersect(const Contour& contour, VerifierUtil::TurningRotaryAxis axis) override;

    bool CircularCut(const Frame& start, const Frame& end, const Point& center, const Point& normal) override;
    void BufferedCircularCut(const Frame& start, const Frame& end, const Point& center, const Point& normal) override;
    bool CircularSweepCut(const Frame& start, float sweepAngle, const Point& center, const Point& normal, float height,
        float radiusChange) override;
    void BufferedCircularSweepCut(const Frame& start, float sweepAngle, const Point& center, const Point& normal,
        float height, float radiusChange) override;
    bool ThreadCut(const Frame& start, const Frame& end) override;
    bool ThreadCut(const Frame& start, const Frame& end, float pitch, float startOffset, bool helix) override;
    void BufferedThreadCut(const Frame& start, const Frame& end) override;
    void BufferedThreadCut(const Frame& start, const Frame& end, float pitch, float startOffset, bool helix) override;

    int AddCollisionMesh(MeshPointer mesh, const std::vector<float>& safetyDistances, const Frame& position) override;
    int AddCollisionMesh(MeshPointer mesh, float safetyDistance, const Frame& position) override;
    void RemoveCollisionMesh(int id) override;
    void ClearCollisionMeshes() override;
    void EnableCollisionMesh(int id, bool enable) override { m_meshCollisionChecker.EnableMesh(id, enable); }
    void EnableAllCollisionMeshes(bool enable) override { m_meshCollisionChecker.EnableAllMeshes(enable); }
    void MoveCollisionMesh(int id, const Frame& position) override;
    void SetCollisionMeshColor(int id, float red, float green, float blue, float alpha) override;
    void SetSafetyDistances(int id, const std::vector<float>& safetyDistances) override;
    bool CheckCollisionMeshes() override;
    void GetCollidingMeshes(std::vector<int>& ids) override;
    void GetCollidingMeshes(std::vector<VerifierUtil::MeshCollisionReport>& reports) override;
    bool GetDrawCollisionMeshes() override { return m_parameters.m_drawCollisionMeshes; }
    void SetDrawCollisionMeshes(bool draw) override { m_parameters.m_drawCollisionMeshes = draw; }

    bool SimulateMove(const VerifierUtil::qdMove& move) override;
    void BufferMove(const VerifierUtil::qdMove& move) override;
    bool SimulateMotion(const VerifierUtil::qdMotions& motions, const VerifierUtil::qdSimulateMotionOptions& options,
        VerifierUtil::qdSimulateMotionResults& results) override;
    float FindToolCollisionTime(const VerifierUtil::qdMove& move, float tolerance) override;
    float FindToolCollisionTime(const Frame& start, const Frame& end, float tolerance) override;

    VerifierUtil::QDV_ERRORCODE Reset() override;
    void ResetToInitialStock() override;
    void Draw() override;

    void SetRefineNotifier(const misc::qdAutoPointer<VerifierUtil::RefineNotifier>& notifier) override;
    void Refine(const std::vector<VerifierUtil::RefineBox>& boxes) override;
    void StartRefine(const std::vector<VerifierUtil::RefineBox>& boxes, int delay) override;
    void StopRefine() override { m_refinement.GetSchedule().Stop(); }
    bool IsAutoRefine() const override { return m_refinement.GetSchedule().IsAutomatic(); }
    void StartAutoRefine(int delay, const std::vector<VerifierUtil::RefineBox>& boxes) override;
    void UpdateAutoRefineLayout(const std::vector<VerifierUtil::RefineBox>& boxes) override;
    void StopAutoRefine() override { m_refinement.GetSchedule().StopAutomatic(); }

    void SetDrawMode(VerifierUtil::WorkpieceDrawModes mode) override;
    VerifierUtil::WorkpieceDrawModes GetDrawMode() override { return m_view.visualizer.drawMode; }
    int SetMeshRenderMode(int mode) override;
    void ForceRedraw() override;
    VerifierUtil::QDV_ERRORCODE SetWorkpieceVisibility(bool visible) override;
    void SetMeshColor(float red, float green, float blue, float alpha) override;
    void GetMeshColor(float& red, float& green, float& blue, float& alpha) override;
    void SetCollisionColor(float red, float green, float blue, float alpha) override;
    qdKinetraVerifierColorScheme* GetColorScheme(VerifierUtil::WorkpieceDrawModes mode) override;
    void GetColorSchemeExtent(VerifierUtil::WorkpieceDrawModes mode, float& minimum, float& maximum) override;
    void SetSharpEdgeColor(float red, float green, float blue, float alpha) override;
    void GetSharpEdgeColor(float& red, float& green, float& blue, float& alpha) override;
    void SetShowColorEdges(bool show) override;
    void GetShowColorEdges(bool& show) override { show = m_parameters.m_renderOptions.ShowColorEdges; }
    void SetProjectedCollisionColor(bool enable) override;
    void GetProjectedCollisionColor(bool& enabled) const override;
    void SetMarkCollidingElementsOnly(bool enable) override;
    void GetMarkCollidingElementsOnly(bool& enabled) const override;
    void SetCollisionColorMode(const VerifierUtil::qdvCollisionColorMode& mode) override;
    void GetCollisionColorMode(VerifierUtil::qdvCollisionColorMode& mode) override;
    bool IsOwnerDraw() const override { return true; }
    void SetVSync(bool enable) override;
    void GetVSync(bool& enabled) const override { enabled = m_view.waitsForScreen; }
    void Render(VerifierUtil::qdvAbstractRendererBase* renderer) override;
    void SetTextureHandler(VerifierUtil::qdCutMaterialTextureHandlerParameters* parameters) override;
    void RegisterResettable(VerifierUtil::qdvResettable* object) override;
    void UnregisterResettable(VerifierUtil::qdvResettable* object) override { m_resettables.erase(object); }

    void SetSectionPlane(Point normal, float distance, bool enable) override;
    void GetSectionPlane(Point& normal, float& distance, bool& enabled) override;
    void SetSecondarySectionPlane(const Point& normal, const float& distance, const bool& enable) override;
    void GetSecondarySectionPlane(Point& normal, float& distance, bool& enabled) override;
    void SetSectionParameters(
        const Point& color, const float& alpha, const bool& hasCaps, const bool& isWedge) override;
    void GetSectionParameters(Point& color, float& alpha, bool& hasCaps, bool& isWedge) override;

    void SetSelectionMode(VerifierUtil::SelectionMode mode) override;
    VerifierUtil::SelectionMode GetSelectionMode() override { return m_view.selectionMode; }
    bool Select(int x, int y, Point& point, float& deviation, float& moveId,
        const cadcam::qdMatrix<float, 4, 4>& projection) override;
    bool SelectSurfaceInfo(int x, int y, const cadcam::qdMatrix<float, 4, 4>& projection, Point* point, Point* normal,
        float* moveId, float* deviation, int* partId, int* toolId) override;
    bool SelectSurfaceInfo3d(const Point& position, Point* point, Point* normal, float* moveId, float* deviation,
        int* partId, int* toolId, bool* isCut, bool* flagged, int* targetId, bool* hasDeviation, bool* hasChunk,
        float maxAllowedDistance) override;
    void IncreaseZoom() override;
    void DecreaseZoom() override;
    void IncreaseZoomToBB(const Point& minimum, const Point& maximum) override;
    void ClearMeasurementPoints(int index) override;
    void AddPartPoint(const Point& point) override;
    void ClearPartsPoints(int index) override;
    void ClearMeasurementDistances(int index) override;
    void SetLabelBackColor(const Point& color) override;
    void SetLabelTextColor(const Point& color) override;
    void SetLabelTransparency(float transparency) override;
    void SetGougeLabelColors(VerifierUtil::Color text, VerifierUtil::Color back) override;
    void SetExcessLabelColors(VerifierUtil::Color text, VerifierUtil::Color back) override;
    void SetPointLabelColors(VerifierUtil::Color text, VerifierUtil::Color back) override;
    void SetDistanceLabelColors(VerifierUtil::Color text, VerifierUtil::Color back) override;
    void SetLabelTextMask(const VerifierUtil::qdLabelTextMask& mask) override { m_view.labelTexts.SetMask(mask); }
    void SetLabelAppearance(VerifierUtil::qdLabelAppearance appearance) override;
    VerifierUtil::QDV_ERRORCODE SetMeasurementVisibility(bool visible) override;

    float GetInitialStockVolume() const override;
    float GetCurrentStockVolume() const override;
    std::uint64_t GetTrianglesDrawn() const override { return m_display.GetTriangleCount(); }
    misc::qdAutoPointer<std::vector<std::vector<VerifierUtil::qdPolyLine3dTreeNode>>> GetIntersectionPlanesStock(
        const Point& normal, const std::vector<float>& offsets) override;
    float GetRemainingStockHeight(const Point& direction, const float& level,
        const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& region, Point& point) override;

    VerifierUtil::StaticSimulationData GetStaticSimulationData() const override;
    void LoadSimulation(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData) override;
    void LoadSimulation(const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData) override;
    void SaveSimulation(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData) override;
    void SaveSimulation(const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData) override;
    void LoadStock(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData) override;
    void LoadStock(const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData) override;
    void SaveStock(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData) override;
    void SaveStock(const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData) override;
    void LoadParameters(const misc::qdstring& fileName) override;
    void SaveParameters(const misc::qdstring& fileName) override;
    void SerializeCurrentStock(misc::qdBinOutputStream& stream) override;
    void SerializeCurrentStock(const misc::qdstring& fileName) override;
    void DeserializeCurrentStock(misc::qdBinInputStream& stream) override;
    void DeserializeCurrentStock(const misc::qdstring& fileName) override;
    void SerializeSimulatedMoveList(misc::qdBinOutputStream& stream) override;
    void SerializeSimulatedMoveList(const misc::qdstring& fileName) override;
    void DeserializeSimulatedMoveList(misc::qdBinInputStream& stream) override;
    void DeserializeSimulatedMoveList(const misc::qdstring& fileName) override;
    void SaveRestorePoint(misc::qdBinOutputStream& stream) override;
    void SaveRestorePoint(const misc::qdstring& fileName) override;
    void LoadRestorePoint(misc::qdBinInputStream& stream) override;
    void LoadRestorePoint(const misc::qdstring& fileName) override;

    void SplitOffClampedChunks(
        const std::vector<Point>& clampPositions, float tolerance, qdKinetraVerifier& partner) override;
    void SplitOffChunksWithIds(const std::vector<int>& ids, qdKinetraVerifier& partner) override;
    void MergeChunksAfterSplit(qdKinetraVerifier& partner) override;

    void ActivateThreads(qdThreadHandlerInterface& handler) override;
    void ActivateThreads() override;
    void SuspendThreads() override;

    void SetCuttingResultCallback_And_GetTransformationInfo(VerifierUtil::CuttingResult_TransformationInfo& info,
        cadcam::qdToolPartSelector parts, std::vector<VerifierUtil::qdCuttingResultEntry>* zResults,
        std::vector<VerifierUtil::qdCuttingResultEntry>* yResults,
        std::vector<VerifierUtil::qdCuttingResultEntry>* xResults) override;
    void StartEngagementTracking(float precision, float minimumLength, float minimumBottomLength) override;
    void StopEngagementTracking() override;
    float GetEngagementPrecision() const override { return m_followers.engagement.GetPrecision(); }
    void GetEngagmentAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius) override;
    void GetEngagementAngles(std::vector<misc::qdAutoPointer<const cadcam::qd2dPolyLine<double>>>& profiles,
        std::vector<AngleIntervals>& angles) override;
    void GetEngagementAngles(std::vector<AngleIntervals>& byHeight, std::vector<AngleIntervals>& byRadius) override;
    void GetEngagementAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius) override;
    float GetCutterDepth() override;
    void GetEngagementVolumes(std::vector<float>& volumes) override;
    void EnableEngagementTracking(bool enable) override { m_moves.GetOptions().EnableEngagementTracking(enable); }
    void GetEngagementAreas(std::vector<float>& areas) override;
    void GetEngagementWidths(std::vector<float>& widths) override;
    void GetEngagementDepths(std::vector<float>& depths) override;
    void EnableVolumeTracking(bool enable) override { m_moves.GetOptions().EnableVolumeTracking(enable); }
    void GetRemovedVolumes(std::vector<float>& volumes) override;

    void SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& handler) override;
    const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& GetNotificationHandler() const override;
    void SetProgressHandler(qdKinetraVerifierProgressHandler* handler) override;
    void SetLogger(const misc::qdAutoPointer<misc::qdLogger>& logger) override { m_logger = logger; }
    bool SetDebugIniName(misc::qdstring name) override;
    VerifierUtil::DebugCompareStockResult DebugCompareStock(
        const misc::qdstring& fileName, const VerifierUtil::DebugCompareStockSettings& settings, bool flag) override;
    void LogCustomMessage(const misc::qdstring& message) override;
    void SetFloatingPointExceptionsEnabled(bool enable) override;
    bool GetFloatingPointExceptionEnabled() override { return m_parameters.m_floatingPointExceptionsActive; }
    void SetMaxMemoryLoad(float load) override;
    float GetMaxMemoryLoad() const override;
    void SetWirePlaneInterpolation(Point point, float first, float second) override;
    void SetNoCutHistory(bool enable) override;
    bool GetNoCutHistory() const override { return m_parameters.GetNoCutHistory(); }
    void SetClimbAndConventionalThreshold(float threshold) override;
    float GetClimbAndConventionalThreshold() const override { return m_parameters.GetClimbAndConventionalThreshold(); }
    bool DrawDebugOverlay(HWND) override { return false; } ///< only engines of hosts have an overlay
    std::int64_t IterateDebugOverlay(std::uint32_t, std::uint64_t, std::int64_t) override { return 0; }
    void GetExperimentalSettings(VerifierUtil::qdvExperimentalSettings& settings) const override;
    void SetExperimentalSettings(const VerifierUtil::qdvExperimentalSettings& settings) override;
    void SetDebugIniSetting(const misc::qdstring& name, const misc::qdstring& threshold) override;
    misc::qdstring GetDebugIniSetting(const misc::qdstring& name) override;
    void SetDebugOutputStream(std::wostream& stream) override;
    void SetDefaultDebugOutputStream(std::wostream& stream) override;
    void ResetDefaultDebugOutputStream() override;
    void SetRenderOptions(const VerifierUtil::RenderOptions& options) override;
    void GetRenderOptions(VerifierUtil::RenderOptions& options) const override;

    bool CanSetStock(const Point& p1, const Point& p2) const override;

    std::uint64_t InterpolateCut(float stepLength, const Frame& start, const Frame& end) override;
    std::uint64_t InterpolateCircularCut(float stepLength, const Frame& start, const Frame& end, const Point& center,
        const Point& normal, float chordTolerance) override;
    bool GetNextInterpolatedCutStep(Frame& from, Frame& to) override;

protected:
    class ExperimentalMethods;

    /// Every operation that changes something runs inside one of these.
    template <class Work>
    auto Call(const Work& work)
    {
        const StockRefine::CallGuard call(m_refinement.GetSchedule());
        return m_lock.RunChange(work);
    }

    /// The same for questions, which handlers may also ask in the middle of a call. Refinement in the background
    /// doesn't wait for their end.
    template <class Work>
    auto Look(const Work& work) const
    {
        return m_lock.Run(work);
    }

    // The state as files and logs have it.
    void PrepareForSave();
    misc::qdstring KeepState(qdvWorkpiece* nails, const misc::qdstring& requestedIdentifier = {});
    void FlushStock();
    void WriteSimulation(misc::qdBinOutputStream& stream, const HostData& host);
    void AdoptState(qdvSerialization::EngineState state);
    void ForgetRestorePointsOfStock();
    void ApplyGougeExcessSettings();
    void FinishSimulationRun();

private:
    /// The host's trace; throws when the host took it away.
    misc::qdLogger& GetLogger() const;

    /// Calls, and lets what the work changes in the parameters hold from the next move on.
    template <class Work>
    void ChangeParameters(const Work& work)
    {
        Call(
            [&]
            {
                work();
                m_simulation.TakeParameters();
            });
    }
    void TraceTolerance(const char* operation, float tolerance) const;

    // Stock.
    StockCreator GetStockCreator() const { return {m_parameters, m_stock.GetProgressHandler()}; }
    bool DefineStock(const VerifierUtil::qdvInitStockGeometry& definition, const Point& boxCorner,
        const Point& oppositeBoxCorner, float tolerance = 0);
    bool TryCreateStock(const VerifierUtil::qdvInitStockGeometry& definition, float epsilon);
    void StartSimulation(const CurrentStock::Workpiece& stock);
    void ReplaceStock(const CurrentStock::Workpiece& stock);
    void OnNewStock();
    void RemoveStock();
    void EndSimulation();
    void ResetInternal();
    void ExportStockOnReset() const;
    void LogStockMemory() const;
    bool CombineWithMesh(const MeshPointer& mesh, MeshBoolean how, const std::string& verb);
    void OnStockEvent(CurrentStock::Event event);
    void ThrowIfAborted(); ///< tells the host that it has stopped an operation, if it wants to hear of that

    // Saving and loading.
    void SaveStockTo(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData);
    void LoadStockFrom(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData);
    void SaveSimulationTo(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData);
    void LoadSimulationFrom(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData);
    void LoadCurrentStockFrom(misc::qdBinInputStream& stream);
    void SaveRestorePointTo(misc::qdBinOutputStream& stream);
    void LoadRestorePointFrom(misc::qdBinInputStream& stream);
    bool AdoptNamedStock(const qdvSerialization::NamedStock& saved); ///< false when the simulation doesn't fit it
    void LoadMoveListFrom(misc::qdBinInputStream& stream);
    void AdoptStock(const misc::qdAutoPointer<qdvWorkpiece>& stock);
    void AdoptSimulation(
        qdvSimulationList simulation, const StoredPlayer& player, const SimulationRestore::Points& restorePoints = {});
    void LeaveModesOfCutHistory();
    HostData GetLoadData(const VerifierUtil::StaticSimulationData* staticData) const;
    void AdoptOldParameters(const OldParameters& old);
    void LoadOldSimulationFrom(const misc::qdstring& fileName);
    void OnSimulationRestored();
    CurrentStock::Workpiece RepeatForgottenStock(const misc::qdstring& identifier);

    // Drawing.
    std::optional<OpenGLOutput::ScreenPoint> FindPointOnScreen(int x, int y) const;
    bool DescribeSurface(const Point& position, float reach, Point* point, Point* normal, float* moveId,
        float* deviation, int* partId, int* toolId, qdvVertexData& data);
    void ActOnPick(const MeasuredPoint& point, float reach);
    bool ToggleClipDisplay(const std::optional<OpenGLOutput::ScreenPoint>& picked, Point& place);
    void DrawAll();
    void DrawDebugShapes();
    virtual void DrawShapesOfOverlay() {}
    void DrawLabels();

    // Refinement.
    void LeaveZoomToRefine(const char* operation); ///< throws without cut history

    // Zoom.
    void ZoomToVisible();
    void ZoomTo(const geom::TAlignedBox3<float>& box);

    // Chunks.
    void CopySimulation(const qdvEngine& source);
    void SplitOffChunks(const std::set<std::int32_t>& ids, qdvEngine& target);
    std::uint64_t DeleteChunksAt(const std::vector<Point>& positions, float tolerance, ChunkSelection selection);

    // Moves.
    void LogCollisionTime(const VerifierUtil::qdMove& move);
    void AppendMove(const qdvToolTrace& trace);
    bool SimulateSingleMove(const qdvToolTrace& trace);
    void AppendBufferedMove(const qdvToolTrace& trace);
    void FinishRun();
    void ForgetUnwantedHistory();

protected:
    CallLock m_lock; ///< first: it loads the settings that others ask for
    qdvParameters m_parameters;
    CurrentStock m_stock{[this](CurrentStock::Event event) { OnStockEvent(event); }};
    qdNotificationManager m_notificationManager;
    qdvMeshCollisionChecker m_meshCollisionChecker;

    CurrentSimulation m_simulation{m_parameters, m_stock};
    SimulationRestore m_simulationRestore{m_simulation.GetList(), m_simulation.GetPlayer()};
    ActiveTools m_tools{m_parameters, m_stock, m_simulation};
    MoveFollowers m_followers{m_simulation.GetList(), m_notificationManager};
    MoveRunner m_moves{m_parameters, m_stock, m_simulation, m_tools, m_followers};

    // What these know is brought up to date when somebody asks.
    mutable StockChunks m_chunks{*this, m_lock, m_stock, m_simulation};
    qdvGEInterface m_gougeExcess{m_simulation.GetList()};
    qdvView m_view{[this](const std::function<void()>& change)
        {
            m_lock.Run(
                [&]
                {
                    change();
                    m_display.ChangeLook();
                });
        }};
    StockColors m_colors{m_parameters, m_view, m_simulation.GetList(), m_chunks, m_gougeExcess};
    mutable StockDisplay m_display{m_parameters, m_view, m_stock, m_colors};

private:
    misc::qdAutoPointer<misc::qdLogger> m_logger;
    qdvNcLogger m_ncLogger;
    std::set<VerifierUtil::qdvMoveFinishedHandler*> m_moveFinishedHandlers;
    std::set<VerifierUtil::qdvResettable*> m_resettables;
    qdvCutMethodStats m_cutMethodStats;
    qdvCheckTimes m_meshCheckTimes;
    std::optional<misc::qdPerformanceTimer> m_moveTimer; ///< since the first move of the simulation

    std::optional<EngagementMaps> m_engagementMaps;
    qdvMeshCollisionChecker::Reports m_meshCollisionReports; ///< of the last check
    TargetPictures m_targetPictures;
    std::function<bool(Frame& from, Frame& to)> m_nextCutStep; ///< that the host asks for one by one
    ToolTraceUtil::Creator m_traceCreator;                     ///< kept from move to move, it saves the work

protected:
    StockRefinement m_refinement{m_lock, m_stock, m_simulation, m_display, m_notificationManager}; ///< ends first
};
} // namespace Verifier
