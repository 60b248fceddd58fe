#pragma once

#include "qdVerifierUtil/src/interface/qdKinetraVerifier.h"

/// Holds an engine for the host and forwards every call to it. Copies share the engine, which lives as long as one of
/// them.
class QD_API qdZorvexDecorator : public qdKinetraVerifier
{
public:
    /// The engine writes its debug output to the stream, if there is one, which must outlive the engine.
    qdZorvexDecorator(misc::qdAutoPointer<qdKinetraVerifier> engine, std::wostream* debugStream);

    /// The engine itself, behind any number of decorators.
    qdKinetraVerifier& GetEngineRef();

    using qdKinetraVerifier::SetMoveID;
    VerifierUtil::QDV_ERRORCODE ForceDataModel(VerifierUtil::WorkpieceRepresentations model) override;
    VerifierUtil::WorkpieceRepresentations GetDataModel() const override;
    VerifierUtil::WorkpieceRepresentations GetCurrentStockDataModel() const override;
    void SetPrecision(float precision) override;
    float GetPrecision() const override;
    float GetCurrentStockPrecision() const override;
    void SetMeshQuality(int quality) override;
    void GetMeshQuality(int& quality) override;
    void SetMeshExportQuality(int quality) override;
    int GetMeshExportQuality() override;
    void SetMesh(MeshPointer mesh, float tolerance, const Point& boxCorner, const Point& oppositeBoxCorner) override;
    void SetMeshes(const std::vector<MeshPointer>& meshes, float tolerance, const Point& boxCorner,
        const Point& oppositeBoxCorner) override;
    void SetStockCylinder(float length, float radius, const Point& basePoint, const Point& axis, const Point& boxCorner,
        const Point& oppositeBoxCorner) override;
    void SetStockCube(const Point& corner, const Point& oppositeCorner, const Point& boxCorner,
        const Point& oppositeBoxCorner) override;
    bool HasStock() const override;
    void ResimulateStock() override;
    void SetConstrainBox(bool enable, Point p1, Point p2) override;
    void SetCheckStock(bool check) override;
    bool GetCheckStock() override;
    void RepairStock() override;
    void GetConstrainBox(bool& enabled, Point& p1, Point& p2) const override;

    MeshPointer GetMesh(const misc::qdstring* fileName, float tolerance, bool withColors) const override;
    MeshPointer GetMeshAboveZLevel(float z, float tolerance) const override;
    MeshPointer GetMeshInBoundingBox(const Point& corner, const Point& oppositeCorner, float tolerance) const override;
    MeshPointer GetChunkMesh(int chunkId, const misc::qdstring* fileName, float tolerance) const override;
    MeshPointer GetOriginalStockMesh(const misc::qdstring* fileName) const override;
    void SetForceWatertightTriangulation(bool enable) override;
    bool GetForceWatertightTriangulation() const override;
    void SetMeshImportSmoothNormals(bool enable) override;
    bool GetMeshImportSmoothNormals() const override;

    void SetTool(ToolPointer tool, int customId) override;
    void SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools) override;
    void SetToolColor(Point flute, Point shaft, Point arbor, Point holder, float alpha) override;
    void SetToolColor(float red, float green, float blue, float alpha) override;
    void SetToolVisibility(bool visible) override;
    void SetCustomToolDrawingPosition(const Frame& position) override;
    void EnableCustomToolDrawingPosition(bool enable) override;
    void SetCustomToolDrawing(ToolPointer tool) override;
    void SetCustomTools(const std::vector<VerifierUtil::qdSetCustomToolParameters>& tools) override;

    void SetOperation(int operation) override;
    VerifierUtil::QDV_ERRORCODE SetFeed(float feed) override;
    VerifierUtil::QDV_ERRORCODE SetSpindleSpeed(float speed) override;

    void SetStockSpindleMode(VerifierUtil::StockSpindleMode mode) override;
    VerifierUtil::StockSpindleMode GetStockSpindleMode() const override;
    void ResetStockSpindleAutoMode() override;
    void SetStockSpindleAxis(VerifierUtil::StockSpindleAxis axis) override;
    VerifierUtil::StockSpindleAxis GetStockSpindleAxis() const override;
    void SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis axis) override;
    VerifierUtil::TurningRotaryAxis GetTurningRotaryAxis() const override;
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
    std::uint64_t GetTargetCount() const override;
    void CalculateGougeExcess() override;
    float GetDeviationOffset() const override;
    void SetDeviationOffset(float offset) override;
    float GetGougeThreshold(int id) const override;
    void SetGougeThreshold(float threshold, int id) override;
    float GetExcessThreshold(int id) const override;
    void SetExcessThreshold(float threshold, int id) override;
    void ShowGougeLabels(bool show) override;
    void ShowExcessLabels(bool show) override;
    void EnableZGouge(bool enable) override;
    bool IsZGougeEnabled() const override;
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
    float GetTargetTolerance() const override;
    void SetTargetTolerance(float tolerance) override;
    float GetCuttingTolerance() const override;
    void SetCuttingTolerance(float tolerance) override;

    void SetMoveID(float id) override;
    void SetMoveDescription(const misc::qdstring& description) override;

    std::uint64_t MarkChunks() override;
    std::uint64_t GetChunks(std::vector<int>& ids) override;
    std::uint64_t GetNumberOfChunks() override;
    std::uint64_t FindChunksAtPositions(
        const std::vector<Point>& positions, float tolerance, std::vector<int>& ids) override;
    std::uint64_t DeleteChunk(int id) override;
    std::uint64_t DeleteChunks(const std::vector<int>& ids) override;
    std::uint64_t DeleteChunksNotTouching(const std::vector<Point>& positions, float tolerance) override;
    std::uint64_t DeleteChunksTouching(const std::vector<Point>& positions, float tolerance) override;
    void GetCurrentStockBoundingBox(Point& minimum, Point& maximum) override;
    void GetWorldBoundingBox(Point& minimum, Point& maximum) override;
    void EnableIncrementalChunkDetection(misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler> handler) override;
    void DisableIncrementalChunkDetection() override;
    bool IsIncrementalChunkDetectionEnabled() override;

    void SetCollisionTolerance(float tolerance) override;
    float GetCollisionTolerance() const override;
    void SetFluteCollisionTolerance(float tolerance) override;
    float GetFluteCollisionTolerance() const override;
    void SetShaftCollisionTolerance(float tolerance) override;
    float GetShaftCollisionTolerance() const override;
    void SetArborCollisionTolerance(float tolerance) override;
    float GetArborCollisionTolerance() const override;
    void SetHolderCollisionTolerance(float tolerance) override;
    float GetHolderCollisionTolerance() const override;
    void SetRapidCollisionTolerance(float tolerance) override;
    float GetRapidCollisionTolerance() const override;
    void SetRapidAccelerationTolerance(float tolerance) override;
    float GetRapidAccelerationTolerance() const override;
    float GetInitialStockTolerance() const override;
    void SetInitialStockTolerance(float tol) override;

    void SetSafetyDistance(float distance) override;
    float GetSafetyDistance() const override;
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
    std::uint32_t GetVerificationResult() override;
    void ForceCorrectMaterialRemovalFlag(bool force) override;
    void BufferedCut(const Frame& start, const Frame& end) override;
    void SimulateBufferedCuts(std::vector<VerifierUtil::VerificationResult>& results) override;
    void DiscardBufferedCuts() override;
    void SetCollidingChunksEnabled(bool enable) override;
    bool GetCollidingChunksEnabled() const override;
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
    void EnableCollisionMesh(int id, bool enable) override;
    void EnableAllCollisionMeshes(bool enable) override;
    void MoveCollisionMesh(int id, const Frame& position) override;
    void SetCollisionMeshColor(int id, float red, float green, float blue, float alpha) override;
    void SetSafetyDistances(int id, const std::vector<float>& safetyDistances) override;
    bool CheckCollisionMeshes() override;
    void GetCollidingMeshes(std::vector<int>& ids) override;
    void GetCollidingMeshes(std::vector<VerifierUtil::MeshCollisionReport>& reports) override;
    bool GetDrawCollisionMeshes() override;
    void SetDrawCollisionMeshes(bool draw) override;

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
    void StopRefine() override;
    bool IsAutoRefine() const override;
    void StartAutoRefine(int delay, const std::vector<VerifierUtil::RefineBox>& boxes) override;
    void UpdateAutoRefineLayout(const std::vector<VerifierUtil::RefineBox>& boxes) override;
    void StopAutoRefine() override;

    void SetDrawMode(VerifierUtil::WorkpieceDrawModes mode) override;
    VerifierUtil::WorkpieceDrawModes GetDrawMode() override;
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
    void GetShowColorEdges(bool& show) override;
    void SetProjectedCollisionColor(bool enable) override;
    void GetProjectedCollisionColor(bool& enabled) const override;
    void SetMarkCollidingElementsOnly(bool enable) override;
    void GetMarkCollidingElementsOnly(bool& enabled) const override;
    void SetCollisionColorMode(const VerifierUtil::qdvCollisionColorMode& mode) override;
    void GetCollisionColorMode(VerifierUtil::qdvCollisionColorMode& mode) override;
    bool IsOwnerDraw() const override;
    void SetVSync(bool enable) override;
    void GetVSync(bool& enabled) const override;
    void Render(VerifierUtil::qdvAbstractRendererBase* renderer) override;
    void SetTextureHandler(VerifierUtil::qdCutMaterialTextureHandlerParameters* parameters) override;
    void RegisterResettable(VerifierUtil::qdvResettable* object) override;
    void UnregisterResettable(VerifierUtil::qdvResettable* object) override;

    void SetSectionPlane(Point normal, float distance, bool enable) override;
    void GetSectionPlane(Point& normal, float& distance, bool& enabled) override;
    void SetSecondarySectionPlane(const Point& normal, const float& distance, const bool& enable) override;
    void GetSecondarySectionPlane(Point& normal, float& distance, bool& enabled) override;
    void SetSectionParameters(
        const Point& color, const float& alpha, const bool& hasCaps, const bool& isWedge) override;
    void GetSectionParameters(Point& color, float& alpha, bool& hasCaps, bool& isWedge) override;

    void SetSelectionMode(VerifierUtil::SelectionMode mode) override;
    VerifierUtil::SelectionMode GetSelectionMode() override;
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
    void SetLabelTextMask(const VerifierUtil::qdLabelTextMask& mask) override;
    void SetLabelAppearance(VerifierUtil::qdLabelAppearance appearance) override;
    VerifierUtil::QDV_ERRORCODE SetMeasurementVisibility(bool visible) override;

    float GetInitialStockVolume() const override;
    float GetCurrentStockVolume() const override;
    std::uint64_t GetTrianglesDrawn() const override;
    misc::qdAutoPointer<std::vector<std::vector<VerifierUtil::qdPolyLine3dTreeNode>>> GetIntersectionPlanesStock(
        const Point& normal, const std::vector<float>& offsets) override;
    float GetRemainingStockHeight(const Point& direction, const float& level,
        const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& region, Point& point) override;

    void StartRecord(misc::qdBinOutputStream& stream) override;
    void StartRecord(misc::qdstring fileName) override;
    void StartRecord() override;
    void SetRecordFlushing(bool enable) override;
    void StopRecord() override;
    bool IsRecording() override;
    void OpenPlayer(misc::qdBinInputStream& stream) override;
    void OpenPlayer(misc::qdstring fileName) override;
    bool IsPlaying() override;
    misc::qdstring PlayNextStep() override;
    void ClosePlayer() override;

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
    float GetEngagementPrecision() const override;
    void GetEngagmentAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius) override;
    void GetEngagementAngles(std::vector<misc::qdAutoPointer<const cadcam::qd2dPolyLine<double>>>& profiles,
        std::vector<AngleIntervals>& angles) override;
    void GetEngagementAngles(std::vector<AngleIntervals>& byHeight, std::vector<AngleIntervals>& byRadius) override;
    void GetEngagementAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius) override;
    float GetCutterDepth() override;
    void GetEngagementVolumes(std::vector<float>& volumes) override;
    void EnableEngagementTracking(bool enable) override;
    void GetEngagementAreas(std::vector<float>& areas) override;
    void GetEngagementWidths(std::vector<float>& widths) override;
    void GetEngagementDepths(std::vector<float>& depths) override;
    void EnableVolumeTracking(bool enable) override;
    void GetRemovedVolumes(std::vector<float>& volumes) override;

    void SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& handler) override;
    const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& GetNotificationHandler() const override;
    void SetProgressHandler(qdKinetraVerifierProgressHandler* handler) override;
    void SetLogger(const misc::qdAutoPointer<misc::qdLogger>& logger) override;
    bool SetDebugIniName(misc::qdstring name) override;
    VerifierUtil::DebugCompareStockResult DebugCompareStock(
        const misc::qdstring& fileName, const VerifierUtil::DebugCompareStockSettings& settings, bool flag) override;
    void LogCustomMessage(const misc::qdstring& message) override;
    void SetFloatingPointExceptionsEnabled(bool enable) override;
    bool GetFloatingPointExceptionEnabled() override;
    void SetMaxMemoryLoad(float load) override;
    float GetMaxMemoryLoad() const override;
    void SetWirePlaneInterpolation(Point point, float first, float second) override;
    void SetNoCutHistory(bool enable) override;
    bool GetNoCutHistory() const override;
    void SetClimbAndConventionalThreshold(float threshold) override;
    float GetClimbAndConventionalThreshold() const override;
    bool DrawDebugOverlay(HWND window) override;
    std::int64_t IterateDebugOverlay(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam) override;
    void GetExperimentalSettings(VerifierUtil::qdvExperimentalSettings& settings) const override;
    void SetExperimentalSettings(const VerifierUtil::qdvExperimentalSettings& settings) override;
    void SetDebugIniSetting(const misc::qdstring& name, const misc::qdstring& threshold) override;
    misc::qdstring GetDebugIniSetting(const misc::qdstring& name) override;
    VerifierUtil::qdExperimentalMethods& GetExperimentalMethods() override;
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

private:
    misc::qdAutoPointer<qdKinetraVerifier> m_engine;
};
