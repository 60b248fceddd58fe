#include "api/qdZorvexDecorator.h"

#include "foundation/qdstring.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/interface/qdToolTypes.h"

namespace
{
/// What another engine can work with: the engine behind a decorator, or the host's own implementation as it is.
qdKinetraVerifier& FindEngine(qdKinetraVerifier& partner)
{
    auto* const decorator = dynamic_cast<qdZorvexDecorator*>(&partner);
    return decorator ? decorator->GetEngineRef() : partner;
}
} // namespace

qdZorvexDecorator::qdZorvexDecorator(misc::qdAutoPointer<qdKinetraVerifier> engine, std::wostream* debugStream)
    : m_engine(std::move(engine))
{
    if (debugStream)
        m_engine->SetDebugOutputStream(*debugStream);
}

qdKinetraVerifier& qdZorvexDecorator::GetEngineRef()
{
    return FindEngine(*m_engine);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::ForceDataModel(VerifierUtil::WorkpieceRepresentations model)
{
    return m_engine->ForceDataModel(model);
}

VerifierUtil::WorkpieceRepresentations qdZorvexDecorator::GetDataModel() const
{
    return m_engine->GetDataModel();
}

VerifierUtil::WorkpieceRepresentations qdZorvexDecorator::GetCurrentStockDataModel() const
{
    return m_engine->GetCurrentStockDataModel();
}

void qdZorvexDecorator::SetPrecision(float precision)
{
    m_engine->SetPrecision(precision);
}

float qdZorvexDecorator::GetPrecision() const
{
    return m_engine->GetPrecision();
}

float qdZorvexDecorator::GetCurrentStockPrecision() const
{
    return m_engine->GetCurrentStockPrecision();
}

void qdZorvexDecorator::SetMeshQuality(int quality)
{
    m_engine->SetMeshQuality(quality);
}

void qdZorvexDecorator::GetMeshQuality(int& quality)
{
    m_engine->GetMeshQuality(quality);
}

void qdZorvexDecorator::SetMeshExportQuality(int quality)
{
    m_engine->SetMeshExportQuality(quality);
}

int qdZorvexDecorator::GetMeshExportQuality()
{
    return m_engine->GetMeshExportQuality();
}

void qdZorvexDecorator::SetMesh(
    MeshPointer mesh, float tolerance, const Point& boxCorner, const Point& oppositeBoxCorner)
{
    m_engine->SetMesh(mesh, tolerance, boxCorner, oppositeBoxCorner);
}

void qdZorvexDecorator::SetMeshes(
    const std::vector<MeshPointer>& meshes, float tolerance, const Point& boxCorner, const Point& oppositeBoxCorner)
{
    m_engine->SetMeshes(meshes, tolerance, boxCorner, oppositeBoxCorner);
}

void qdZorvexDecorator::SetStockCylinder(float length, float radius, const Point& basePoint, const Point& axis,
    const Point& boxCorner, const Point& oppositeBoxCorner)
{
    m_engine->SetStockCylinder(length, radius, basePoint, axis, boxCorner, oppositeBoxCorner);
}

void qdZorvexDecorator::SetStockCube(
    const Point& corner, const Point& oppositeCorner, const Point& boxCorner, const Point& oppositeBoxCorner)
{
    m_engine->SetStockCube(corner, oppositeCorner, boxCorner, oppositeBoxCorner);
}

bool qdZorvexDecorator::HasStock() const
{
    return m_engine->HasStock();
}

void qdZorvexDecorator::ResimulateStock()
{
    m_engine->ResimulateStock();
}

void qdZorvexDecorator::SetConstrainBox(bool enable, Point p1, Point p2)
{
    m_engine->SetConstrainBox(enable, p1, p2);
}

void qdZorvexDecorator::SetCheckStock(bool check)
{
    m_engine->SetCheckStock(check);
}

bool qdZorvexDecorator::GetCheckStock()
{
    return m_engine->GetCheckStock();
}

void qdZorvexDecorator::RepairStock()
{
    m_engine->RepairStock();
}

void qdZorvexDecorator::GetConstrainBox(bool& enabled, Point& p1, Point& p2) const
{
    m_engine->GetConstrainBox(enabled, p1, p2);
}

qdKinetraVerifier::MeshPointer qdZorvexDecorator::GetMesh(
    const misc::qdstring* fileName, float tolerance, bool withColors) const
{
    return m_engine->GetMesh(fileName, tolerance, withColors);
}

qdKinetraVerifier::MeshPointer qdZorvexDecorator::GetMeshAboveZLevel(float z, float tolerance) const
{
    return m_engine->GetMeshAboveZLevel(z, tolerance);
}

qdKinetraVerifier::MeshPointer qdZorvexDecorator::GetMeshInBoundingBox(
    const Point& corner, const Point& oppositeCorner, float tolerance) const
{
    return m_engine->GetMeshInBoundingBox(corner, oppositeCorner, tolerance);
}

qdKinetraVerifier::MeshPointer qdZorvexDecorator::GetChunkMesh(
    int chunkId, const misc::qdstring* fileName, float tolerance) const
{
    return m_engine->GetChunkMesh(chunkId, fileName, tolerance);
}

qdKinetraVerifier::MeshPointer qdZorvexDecorator::GetOriginalStockMesh(const misc::qdstring* fileName) const
{
    return m_engine->GetOriginalStockMesh(fileName);
}

void qdZorvexDecorator::SetForceWatertightTriangulation(bool enable)
{
    m_engine->SetForceWatertightTriangulation(enable);
}

bool qdZorvexDecorator::GetForceWatertightTriangulation() const
{
    return m_engine->GetForceWatertightTriangulation();
}

void qdZorvexDecorator::SetMeshImportSmoothNormals(bool enable)
{
    m_engine->SetMeshImportSmoothNormals(enable);
}

bool qdZorvexDecorator::GetMeshImportSmoothNormals() const
{
    return m_engine->GetMeshImportSmoothNormals();
}

void qdZorvexDecorator::SetTool(ToolPointer tool, int customId)
{
    m_engine->SetTool(tool, customId);
}

void qdZorvexDecorator::SetTools(const std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    m_engine->SetTools(tools);
}

void qdZorvexDecorator::SetToolColor(Point flute, Point shaft, Point arbor, Point holder, float alpha)
{
    m_engine->SetToolColor(flute, shaft, arbor, holder, alpha);
}

void qdZorvexDecorator::SetToolColor(float red, float green, float blue, float alpha)
{
    m_engine->SetToolColor(red, green, blue, alpha);
}

void qdZorvexDecorator::SetToolVisibility(bool visible)
{
    m_engine->SetToolVisibility(visible);
}

void qdZorvexDecorator::SetCustomToolDrawingPosition(const Frame& position)
{
    m_engine->SetCustomToolDrawingPosition(position);
}

void qdZorvexDecorator::EnableCustomToolDrawingPosition(bool enable)
{
    m_engine->EnableCustomToolDrawingPosition(enable);
}

void qdZorvexDecorator::SetCustomToolDrawing(ToolPointer tool)
{
    m_engine->SetCustomToolDrawing(tool);
}

void qdZorvexDecorator::SetCustomTools(const std::vector<VerifierUtil::qdSetCustomToolParameters>& tools)
{
    m_engine->SetCustomTools(tools);
}

void qdZorvexDecorator::SetOperation(int operation)
{
    m_engine->SetOperation(operation);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetFeed(float feed)
{
    return m_engine->SetFeed(feed);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetSpindleSpeed(float speed)
{
    return m_engine->SetSpindleSpeed(speed);
}

void qdZorvexDecorator::SetStockSpindleMode(VerifierUtil::StockSpindleMode mode)
{
    m_engine->SetStockSpindleMode(mode);
}

VerifierUtil::StockSpindleMode qdZorvexDecorator::GetStockSpindleMode() const
{
    return m_engine->GetStockSpindleMode();
}

void qdZorvexDecorator::ResetStockSpindleAutoMode()
{
    m_engine->ResetStockSpindleAutoMode();
}

void qdZorvexDecorator::SetStockSpindleAxis(VerifierUtil::StockSpindleAxis axis)
{
    m_engine->SetStockSpindleAxis(axis);
}

VerifierUtil::StockSpindleAxis qdZorvexDecorator::GetStockSpindleAxis() const
{
    return m_engine->GetStockSpindleAxis();
}

void qdZorvexDecorator::SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis axis)
{
    m_engine->SetTurningRotaryAxis(axis);
}

VerifierUtil::TurningRotaryAxis qdZorvexDecorator::GetTurningRotaryAxis() const
{
    return m_engine->GetTurningRotaryAxis();
}

void qdZorvexDecorator::SetTurningSpindleMode(VerifierUtil::TurningSpindleMode mode)
{
    m_engine->SetTurningSpindleMode(mode);
}

VerifierUtil::TurningSpindleMode qdZorvexDecorator::GetTurningSpindleMode() const
{
    return m_engine->GetTurningSpindleMode();
}

void qdZorvexDecorator::ResetTurningSpindleAutoMode()
{
    m_engine->ResetTurningSpindleAutoMode();
}

bool qdZorvexDecorator::GetStockIsRotationalSymmetric()
{
    return m_engine->GetStockIsRotationalSymmetric();
}

misc::qdAutoPointer<std::list<cadcam::qd2dPolyLine<float>>> qdZorvexDecorator::GetRotationalProfileLinearized(
    float tolerance)
{
    return m_engine->GetRotationalProfileLinearized(tolerance);
}

misc::qdAutoPointer<std::list<qdKinetraVerifier::Contour>> qdZorvexDecorator::GetRotationalProfile(float tolerance)
{
    return m_engine->GetRotationalProfile(tolerance);
}

void qdZorvexDecorator::SetStockRevolved(const Contour& contour, VerifierUtil::TurningRotaryAxis axis,
    const Point& additiveCorner1, const Point& additiveCorner2)
{
    m_engine->SetStockRevolved(contour, axis, additiveCorner1, additiveCorner2);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetTarget(MeshPointer mesh, bool pullDown)
{
    return m_engine->SetTarget(mesh, pullDown);
}

qdKinetraVerifier::MeshPointer qdZorvexDecorator::GetTarget(int id) const
{
    return m_engine->GetTarget(id);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetTargets(
    const std::vector<VerifierUtil::TargetData>& targets, bool pullDown, bool multiBody)
{
    return m_engine->SetTargets(targets, pullDown, multiBody);
}

void qdZorvexDecorator::ClearTargets()
{
    m_engine->ClearTargets();
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetTargetVisibility(bool visible, int id)
{
    return m_engine->SetTargetVisibility(visible, id);
}

void qdZorvexDecorator::SetTargetColor(float red, float green, float blue, float alpha, int id)
{
    m_engine->SetTargetColor(red, green, blue, alpha, id);
}

std::uint64_t qdZorvexDecorator::GetTargetCount() const
{
    return m_engine->GetTargetCount();
}

void qdZorvexDecorator::CalculateGougeExcess()
{
    m_engine->CalculateGougeExcess();
}

float qdZorvexDecorator::GetDeviationOffset() const
{
    return m_engine->GetDeviationOffset();
}

void qdZorvexDecorator::SetDeviationOffset(float offset)
{
    m_engine->SetDeviationOffset(offset);
}

float qdZorvexDecorator::GetGougeThreshold(int id) const
{
    return m_engine->GetGougeThreshold(id);
}

void qdZorvexDecorator::SetGougeThreshold(float threshold, int id)
{
    m_engine->SetGougeThreshold(threshold, id);
}

float qdZorvexDecorator::GetExcessThreshold(int id) const
{
    return m_engine->GetExcessThreshold(id);
}

void qdZorvexDecorator::SetExcessThreshold(float threshold, int id)
{
    m_engine->SetExcessThreshold(threshold, id);
}

void qdZorvexDecorator::ShowGougeLabels(bool show)
{
    m_engine->ShowGougeLabels(show);
}

void qdZorvexDecorator::ShowExcessLabels(bool show)
{
    m_engine->ShowExcessLabels(show);
}

void qdZorvexDecorator::EnableZGouge(bool enable)
{
    m_engine->EnableZGouge(enable);
}

bool qdZorvexDecorator::IsZGougeEnabled() const
{
    return m_engine->IsZGougeEnabled();
}

void qdZorvexDecorator::SetMaxGougeExcessReportSize(int size)
{
    m_engine->SetMaxGougeExcessReportSize(size);
}

int qdZorvexDecorator::GetMaxGougeExcessReportSize() const
{
    return m_engine->GetMaxGougeExcessReportSize();
}

void qdZorvexDecorator::SetGougeReportMode(const VerifierUtil::GougeExcessReportMode& mode)
{
    m_engine->SetGougeReportMode(mode);
}

VerifierUtil::GougeExcessReportMode qdZorvexDecorator::GetGougeReportMode() const
{
    return m_engine->GetGougeReportMode();
}

void qdZorvexDecorator::SetExcessReportMode(const VerifierUtil::GougeExcessReportMode& mode)
{
    m_engine->SetExcessReportMode(mode);
}

VerifierUtil::GougeExcessReportMode qdZorvexDecorator::GetExcessReportMode() const
{
    return m_engine->GetExcessReportMode();
}

std::vector<VerifierUtil::GougeReport> qdZorvexDecorator::GetGougeList()
{
    return m_engine->GetGougeList();
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::GetGougeList(
    float threshold, std::vector<VerifierUtil::GougeReport>& report)
{
    return m_engine->GetGougeList(threshold, report);
}

std::vector<VerifierUtil::GougeReport> qdZorvexDecorator::GetExcessList()
{
    return m_engine->GetExcessList();
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::GetExcessList(
    float threshold, std::vector<VerifierUtil::GougeReport>& report)
{
    return m_engine->GetExcessList(threshold, report);
}

float qdZorvexDecorator::GetTargetTolerance() const
{
    return m_engine->GetTargetTolerance();
}

void qdZorvexDecorator::SetTargetTolerance(float tolerance)
{
    m_engine->SetTargetTolerance(tolerance);
}

float qdZorvexDecorator::GetCuttingTolerance() const
{
    return m_engine->GetCuttingTolerance();
}

void qdZorvexDecorator::SetCuttingTolerance(float tolerance)
{
    m_engine->SetCuttingTolerance(tolerance);
}

void qdZorvexDecorator::SetMoveID(float id)
{
    m_engine->SetMoveID(id);
}

void qdZorvexDecorator::SetMoveDescription(const misc::qdstring& description)
{
    m_engine->SetMoveDescription(description);
}

std::uint64_t qdZorvexDecorator::MarkChunks()
{
    return m_engine->MarkChunks();
}

std::uint64_t qdZorvexDecorator::GetChunks(std::vector<int>& ids)
{
    return m_engine->GetChunks(ids);
}

std::uint64_t qdZorvexDecorator::GetNumberOfChunks()
{
    return m_engine->GetNumberOfChunks();
}

std::uint64_t qdZorvexDecorator::FindChunksAtPositions(
    const std::vector<Point>& positions, float tolerance, std::vector<int>& ids)
{
    return m_engine->FindChunksAtPositions(positions, tolerance, ids);
}

std::uint64_t qdZorvexDecorator::DeleteChunk(int id)
{
    return m_engine->DeleteChunk(id);
}

std::uint64_t qdZorvexDecorator::DeleteChunks(const std::vector<int>& ids)
{
    return m_engine->DeleteChunks(ids);
}

std::uint64_t qdZorvexDecorator::DeleteChunksNotTouching(const std::vector<Point>& positions, float tolerance)
{
    return m_engine->DeleteChunksNotTouching(positions, tolerance);
}

std::uint64_t qdZorvexDecorator::DeleteChunksTouching(const std::vector<Point>& positions, float tolerance)
{
    return m_engine->DeleteChunksTouching(positions, tolerance);
}

void qdZorvexDecorator::GetCurrentStockBoundingBox(Point& minimum, Point& maximum)
{
    m_engine->GetCurrentStockBoundingBox(minimum, maximum);
}

void qdZorvexDecorator::GetWorldBoundingBox(Point& minimum, Point& maximum)
{
    m_engine->GetWorldBoundingBox(minimum, maximum);
}

void qdZorvexDecorator::EnableIncrementalChunkDetection(
    misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler> handler)
{
    m_engine->EnableIncrementalChunkDetection(handler);
}

void qdZorvexDecorator::DisableIncrementalChunkDetection()
{
    m_engine->DisableIncrementalChunkDetection();
}

bool qdZorvexDecorator::IsIncrementalChunkDetectionEnabled()
{
    return m_engine->IsIncrementalChunkDetectionEnabled();
}

void qdZorvexDecorator::SetCollisionTolerance(float tolerance)
{
    m_engine->SetCollisionTolerance(tolerance);
}

float qdZorvexDecorator::GetCollisionTolerance() const
{
    return m_engine->GetCollisionTolerance();
}

void qdZorvexDecorator::SetFluteCollisionTolerance(float tolerance)
{
    m_engine->SetFluteCollisionTolerance(tolerance);
}

float qdZorvexDecorator::GetFluteCollisionTolerance() const
{
    return m_engine->GetFluteCollisionTolerance();
}

void qdZorvexDecorator::SetShaftCollisionTolerance(float tolerance)
{
    m_engine->SetShaftCollisionTolerance(tolerance);
}

float qdZorvexDecorator::GetShaftCollisionTolerance() const
{
    return m_engine->GetShaftCollisionTolerance();
}

void qdZorvexDecorator::SetArborCollisionTolerance(float tolerance)
{
    m_engine->SetArborCollisionTolerance(tolerance);
}

float qdZorvexDecorator::GetArborCollisionTolerance() const
{
    return m_engine->GetArborCollisionTolerance();
}

void qdZorvexDecorator::SetHolderCollisionTolerance(float tolerance)
{
    m_engine->SetHolderCollisionTolerance(tolerance);
}

float qdZorvexDecorator::GetHolderCollisionTolerance() const
{
    return m_engine->GetHolderCollisionTolerance();
}

void qdZorvexDecorator::SetRapidCollisionTolerance(float tolerance)
{
    m_engine->SetRapidCollisionTolerance(tolerance);
}

float qdZorvexDecorator::GetRapidCollisionTolerance() const
{
    return m_engine->GetRapidCollisionTolerance();
}

void qdZorvexDecorator::SetRapidAccelerationTolerance(float tolerance)
{
    m_engine->SetRapidAccelerationTolerance(tolerance);
}

float qdZorvexDecorator::GetRapidAccelerationTolerance() const
{
    return m_engine->GetRapidAccelerationTolerance();
}

float qdZorvexDecorator::GetInitialStockTolerance() const
{
    return m_engine->GetInitialStockTolerance();
}

void qdZorvexDecorator::SetInitialStockTolerance(float tol)
{
    m_engine->SetInitialStockTolerance(tol);
}

void qdZorvexDecorator::SetSafetyDistance(float distance)
{
    m_engine->SetSafetyDistance(distance);
}

float qdZorvexDecorator::GetSafetyDistance() const
{
    return m_engine->GetSafetyDistance();
}

void qdZorvexDecorator::SetFluteSafetyDistance(float distance)
{
    m_engine->SetFluteSafetyDistance(distance);
}

float qdZorvexDecorator::GetFluteSafetyDistance() const
{
    return m_engine->GetFluteSafetyDistance();
}

void qdZorvexDecorator::SetShaftSafetyDistance(float distance)
{
    m_engine->SetShaftSafetyDistance(distance);
}

float qdZorvexDecorator::GetShaftSafetyDistance() const
{
    return m_engine->GetShaftSafetyDistance();
}

void qdZorvexDecorator::SetArborSafetyDistance(float distance)
{
    m_engine->SetArborSafetyDistance(distance);
}

float qdZorvexDecorator::GetArborSafetyDistance() const
{
    return m_engine->GetArborSafetyDistance();
}

void qdZorvexDecorator::SetHolderSafetyDistance(float distance)
{
    m_engine->SetHolderSafetyDistance(distance);
}

float qdZorvexDecorator::GetHolderSafetyDistance() const
{
    return m_engine->GetHolderSafetyDistance();
}

bool qdZorvexDecorator::Cut(const Frame& start, const Frame& end)
{
    return m_engine->Cut(start, end);
}

void qdZorvexDecorator::SetCurrentCutTool(std::uint64_t index)
{
    m_engine->SetCurrentCutTool(index);
}

qdKinetraVerifier::ToolPointer qdZorvexDecorator::GetCurrentCutTool() const
{
    return m_engine->GetCurrentCutTool();
}

qdKinetraVerifier::Frame qdZorvexDecorator::GetCurrentCutToolPosition() const
{
    return m_engine->GetCurrentCutToolPosition();
}

void qdZorvexDecorator::RegisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler)
{
    m_engine->RegisterMoveFinishedHandler(handler);
}

void qdZorvexDecorator::UnregisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler* handler)
{
    m_engine->UnregisterMoveFinishedHandler(handler);
}

void qdZorvexDecorator::GetVerificationResult(VerifierUtil::VerificationResult& result)
{
    m_engine->GetVerificationResult(result);
}

std::uint32_t qdZorvexDecorator::GetVerificationResult()
{
    return m_engine->GetVerificationResult();
}

void qdZorvexDecorator::ForceCorrectMaterialRemovalFlag(bool force)
{
    m_engine->ForceCorrectMaterialRemovalFlag(force);
}

void qdZorvexDecorator::BufferedCut(const Frame& start, const Frame& end)
{
    m_engine->BufferedCut(start, end);
}

void qdZorvexDecorator::SimulateBufferedCuts(std::vector<VerifierUtil::VerificationResult>& results)
{
    m_engine->SimulateBufferedCuts(results);
}

void qdZorvexDecorator::DiscardBufferedCuts()
{
    m_engine->DiscardBufferedCuts();
}

void qdZorvexDecorator::SetCollidingChunksEnabled(bool enable)
{
    m_engine->SetCollidingChunksEnabled(enable);
}

bool qdZorvexDecorator::GetCollidingChunksEnabled() const
{
    return m_engine->GetCollidingChunksEnabled();
}

void qdZorvexDecorator::GetCollidingChunks(std::vector<VerifierUtil::ToolChunkCollisions>& result)
{
    m_engine->GetCollidingChunks(result);
}

void qdZorvexDecorator::OnSimulationEnded()
{
    m_engine->OnSimulationEnded();
}

void qdZorvexDecorator::OnSimulationStopped()
{
    m_engine->OnSimulationStopped();
}

void qdZorvexDecorator::SetToolBehavior(const VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly)
{
    m_engine->SetToolBehavior(behavior, cutToolOnly);
}

void qdZorvexDecorator::GetToolBehavior(VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly)
{
    m_engine->GetToolBehavior(behavior, cutToolOnly);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetMoveModes(bool flute, bool shaft, bool arbor, bool holder)
{
    return m_engine->SetMoveModes(flute, shaft, arbor, holder);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetMoveModes(bool flute, bool arbor, bool holder)
{
    return m_engine->SetMoveModes(flute, arbor, holder);
}

void qdZorvexDecorator::SetMoveModesForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder)
{
    m_engine->SetMoveModesForCutToolOnly(flute, shaft, arbor, holder);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::GetMoveModes(bool& flute, bool& shaft, bool& arbor, bool& holder)
{
    return m_engine->GetMoveModes(flute, shaft, arbor, holder);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetCuttingPart(bool flute, bool shaft, bool arbor, bool holder)
{
    return m_engine->SetCuttingPart(flute, shaft, arbor, holder);
}

void qdZorvexDecorator::SetCuttingPartForCutToolOnly(bool flute, bool shaft, bool arbor, bool holder)
{
    m_engine->SetCuttingPartForCutToolOnly(flute, shaft, arbor, holder);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::GetCuttingPart(bool& flute, bool& shaft, bool& arbor, bool& holder)
{
    return m_engine->GetCuttingPart(flute, shaft, arbor, holder);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetRapidMode(bool rapid)
{
    return m_engine->SetRapidMode(rapid);
}

bool qdZorvexDecorator::BooleanUnify(MeshPointer mesh)
{
    return m_engine->BooleanUnify(mesh);
}

bool qdZorvexDecorator::BooleanSubtract(MeshPointer mesh)
{
    return m_engine->BooleanSubtract(mesh);
}

bool qdZorvexDecorator::BooleanIntersect(const Contour& contour, VerifierUtil::TurningRotaryAxis axis)
{
    return m_engine->BooleanIntersect(contour, axis);
}

bool qdZorvexDecorator::CircularCut(const Frame& start, const Frame& end, const Point& center, const Point& normal)
{
    return m_engine->CircularCut(start, end, center, normal);
}

void qdZorvexDecorator::BufferedCircularCut(
    const Frame& start, const Frame& end, const Point& center, const Point& normal)
{
    m_engine->BufferedCircularCut(start, end, center, normal);
}

bool qdZorvexDecorator::CircularSweepCut(
    const Frame& start, float sweepAngle, const Point& center, const Point& normal, float height, float radiusChange)
{
    return m_engine->CircularSweepCut(start, sweepAngle, center, normal, height, radiusChange);
}

void qdZorvexDecorator::BufferedCircularSweepCut(
    const Frame& start, float sweepAngle, const Point& center, const Point& normal, float height, float radiusChange)
{
    m_engine->BufferedCircularSweepCut(start, sweepAngle, center, normal, height, radiusChange);
}

bool qdZorvexDecorator::ThreadCut(const Frame& start, const Frame& end)
{
    return m_engine->ThreadCut(start, end);
}

bool qdZorvexDecorator::ThreadCut(const Frame& start, const Frame& end, float pitch, float startOffset, bool helix)
{
    return m_engine->ThreadCut(start, end, pitch, startOffset, helix);
}

void qdZorvexDecorator::BufferedThreadCut(const Frame& start, const Frame& end)
{
    m_engine->BufferedThreadCut(start, end);
}

void qdZorvexDecorator::BufferedThreadCut(
    const Frame& start, const Frame& end, float pitch, float startOffset, bool helix)
{
    m_engine->BufferedThreadCut(start, end, pitch, startOffset, helix);
}

int qdZorvexDecorator::AddCollisionMesh(
    MeshPointer mesh, const std::vector<float>& safetyDistances, const Frame& position)
{
    return m_engine->AddCollisionMesh(mesh, safetyDistances, position);
}

int qdZorvexDecorator::AddCollisionMesh(MeshPointer mesh, float safetyDistance, const Frame& position)
{
    return m_engine->AddCollisionMesh(mesh, safetyDistance, position);
}

void qdZorvexDecorator::RemoveCollisionMesh(int id)
{
    m_engine->RemoveCollisionMesh(id);
}

void qdZorvexDecorator::ClearCollisionMeshes()
{
    m_engine->ClearCollisionMeshes();
}

void qdZorvexDecorator::EnableCollisionMesh(int id, bool enable)
{
    m_engine->EnableCollisionMesh(id, enable);
}

void qdZorvexDecorator::EnableAllCollisionMeshes(bool enable)
{
    m_engine->EnableAllCollisionMeshes(enable);
}

void qdZorvexDecorator::MoveCollisionMesh(int id, const Frame& position)
{
    m_engine->MoveCollisionMesh(id, position);
}

void qdZorvexDecorator::SetCollisionMeshColor(int id, float red, float green, float blue, float alpha)
{
    m_engine->SetCollisionMeshColor(id, red, green, blue, alpha);
}

void qdZorvexDecorator::SetSafetyDistances(int id, const std::vector<float>& safetyDistances)
{
    m_engine->SetSafetyDistances(id, safetyDistances);
}

bool qdZorvexDecorator::CheckCollisionMeshes()
{
    return m_engine->CheckCollisionMeshes();
}

void qdZorvexDecorator::GetCollidingMeshes(std::vector<int>& ids)
{
    m_engine->GetCollidingMeshes(ids);
}

void qdZorvexDecorator::GetCollidingMeshes(std::vector<VerifierUtil::MeshCollisionReport>& reports)
{
    m_engine->GetCollidingMeshes(reports);
}

bool qdZorvexDecorator::GetDrawCollisionMeshes()
{
    return m_engine->GetDrawCollisionMeshes();
}

void qdZorvexDecorator::SetDrawCollisionMeshes(bool draw)
{
    m_engine->SetDrawCollisionMeshes(draw);
}

bool qdZorvexDecorator::SimulateMove(const VerifierUtil::qdMove& move)
{
    return m_engine->SimulateMove(move);
}

void qdZorvexDecorator::BufferMove(const VerifierUtil::qdMove& move)
{
    m_engine->BufferMove(move);
}

bool qdZorvexDecorator::SimulateMotion(const VerifierUtil::qdMotions& motions,
    const VerifierUtil::qdSimulateMotionOptions& options, VerifierUtil::qdSimulateMotionResults& results)
{
    return m_engine->SimulateMotion(motions, options, results);
}

float qdZorvexDecorator::FindToolCollisionTime(const VerifierUtil::qdMove& move, float tolerance)
{
    return m_engine->FindToolCollisionTime(move, tolerance);
}

float qdZorvexDecorator::FindToolCollisionTime(const Frame& start, const Frame& end, float tolerance)
{
    return m_engine->FindToolCollisionTime(start, end, tolerance);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::Reset()
{
    return m_engine->Reset();
}

void qdZorvexDecorator::ResetToInitialStock()
{
    m_engine->ResetToInitialStock();
}

void qdZorvexDecorator::Draw()
{
    m_engine->Draw();
}

void qdZorvexDecorator::SetRefineNotifier(const misc::qdAutoPointer<VerifierUtil::RefineNotifier>& notifier)
{
    m_engine->SetRefineNotifier(notifier);
}

void qdZorvexDecorator::Refine(const std::vector<VerifierUtil::RefineBox>& boxes)
{
    m_engine->Refine(boxes);
}

void qdZorvexDecorator::StartRefine(const std::vector<VerifierUtil::RefineBox>& boxes, int delay)
{
    m_engine->StartRefine(boxes, delay);
}

void qdZorvexDecorator::StopRefine()
{
    m_engine->StopRefine();
}

bool qdZorvexDecorator::IsAutoRefine() const
{
    return m_engine->IsAutoRefine();
}

void qdZorvexDecorator::StartAutoRefine(int delay, const std::vector<VerifierUtil::RefineBox>& boxes)
{
    m_engine->StartAutoRefine(delay, boxes);
}

void qdZorvexDecorator::UpdateAutoRefineLayout(const std::vector<VerifierUtil::RefineBox>& boxes)
{
    m_engine->UpdateAutoRefineLayout(boxes);
}

void qdZorvexDecorator::StopAutoRefine()
{
    m_engine->StopAutoRefine();
}

void qdZorvexDecorator::SetDrawMode(VerifierUtil::WorkpieceDrawModes mode)
{
    m_engine->SetDrawMode(mode);
}

VerifierUtil::WorkpieceDrawModes qdZorvexDecorator::GetDrawMode()
{
    return m_engine->GetDrawMode();
}

int qdZorvexDecorator::SetMeshRenderMode(int mode)
{
    return m_engine->SetMeshRenderMode(mode);
}

void qdZorvexDecorator::ForceRedraw()
{
    m_engine->ForceRedraw();
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetWorkpieceVisibility(bool visible)
{
    return m_engine->SetWorkpieceVisibility(visible);
}

void qdZorvexDecorator::SetMeshColor(float red, float green, float blue, float alpha)
{
    m_engine->SetMeshColor(red, green, blue, alpha);
}

void qdZorvexDecorator::GetMeshColor(float& red, float& green, float& blue, float& alpha)
{
    m_engine->GetMeshColor(red, green, blue, alpha);
}

void qdZorvexDecorator::SetCollisionColor(float red, float green, float blue, float alpha)
{
    m_engine->SetCollisionColor(red, green, blue, alpha);
}

qdKinetraVerifierColorScheme* qdZorvexDecorator::GetColorScheme(VerifierUtil::WorkpieceDrawModes mode)
{
    return m_engine->GetColorScheme(mode);
}

void qdZorvexDecorator::GetColorSchemeExtent(VerifierUtil::WorkpieceDrawModes mode, float& minimum, float& maximum)
{
    m_engine->GetColorSchemeExtent(mode, minimum, maximum);
}

void qdZorvexDecorator::SetSharpEdgeColor(float red, float green, float blue, float alpha)
{
    m_engine->SetSharpEdgeColor(red, green, blue, alpha);
}

void qdZorvexDecorator::GetSharpEdgeColor(float& red, float& green, float& blue, float& alpha)
{
    m_engine->GetSharpEdgeColor(red, green, blue, alpha);
}

void qdZorvexDecorator::SetShowColorEdges(bool show)
{
    m_engine->SetShowColorEdges(show);
}

void qdZorvexDecorator::GetShowColorEdges(bool& show)
{
    m_engine->GetShowColorEdges(show);
}

void qdZorvexDecorator::SetProjectedCollisionColor(bool enable)
{
    m_engine->SetProjectedCollisionColor(enable);
}

void qdZorvexDecorator::GetProjectedCollisionColor(bool& enabled) const
{
    m_engine->GetProjectedCollisionColor(enabled);
}

void qdZorvexDecorator::SetMarkCollidingElementsOnly(bool enable)
{
    m_engine->SetMarkCollidingElementsOnly(enable);
}

void qdZorvexDecorator::GetMarkCollidingElementsOnly(bool& enabled) const
{
    m_engine->GetMarkCollidingElementsOnly(enabled);
}

void qdZorvexDecorator::SetCollisionColorMode(const VerifierUtil::qdvCollisionColorMode& mode)
{
    m_engine->SetCollisionColorMode(mode);
}

void qdZorvexDecorator::GetCollisionColorMode(VerifierUtil::qdvCollisionColorMode& mode)
{
    m_engine->GetCollisionColorMode(mode);
}

bool qdZorvexDecorator::IsOwnerDraw() const
{
    return m_engine->IsOwnerDraw();
}

void qdZorvexDecorator::SetVSync(bool enable)
{
    m_engine->SetVSync(enable);
}

void qdZorvexDecorator::GetVSync(bool& enabled) const
{
    m_engine->GetVSync(enabled);
}

void qdZorvexDecorator::Render(VerifierUtil::qdvAbstractRendererBase* renderer)
{
    m_engine->Render(renderer);
}

void qdZorvexDecorator::SetTextureHandler(VerifierUtil::qdCutMaterialTextureHandlerParameters* parameters)
{
    m_engine->SetTextureHandler(parameters);
}

void qdZorvexDecorator::RegisterResettable(VerifierUtil::qdvResettable* object)
{
    m_engine->RegisterResettable(object);
}

void qdZorvexDecorator::UnregisterResettable(VerifierUtil::qdvResettable* object)
{
    m_engine->UnregisterResettable(object);
}

void qdZorvexDecorator::SetSectionPlane(Point normal, float distance, bool enable)
{
    m_engine->SetSectionPlane(normal, distance, enable);
}

void qdZorvexDecorator::GetSectionPlane(Point& normal, float& distance, bool& enabled)
{
    m_engine->GetSectionPlane(normal, distance, enabled);
}

void qdZorvexDecorator::SetSecondarySectionPlane(const Point& normal, const float& distance, const bool& enable)
{
    m_engine->SetSecondarySectionPlane(normal, distance, enable);
}

void qdZorvexDecorator::GetSecondarySectionPlane(Point& normal, float& distance, bool& enabled)
{
    m_engine->GetSecondarySectionPlane(normal, distance, enabled);
}

void qdZorvexDecorator::SetSectionParameters(
    const Point& color, const float& alpha, const bool& hasCaps, const bool& isWedge)
{
    m_engine->SetSectionParameters(color, alpha, hasCaps, isWedge);
}

void qdZorvexDecorator::GetSectionParameters(Point& color, float& alpha, bool& hasCaps, bool& isWedge)
{
    m_engine->GetSectionParameters(color, alpha, hasCaps, isWedge);
}

void qdZorvexDecorator::SetSelectionMode(VerifierUtil::SelectionMode mode)
{
    m_engine->SetSelectionMode(mode);
}

VerifierUtil::SelectionMode qdZorvexDecorator::GetSelectionMode()
{
    return m_engine->GetSelectionMode();
}

bool qdZorvexDecorator::Select(
    int x, int y, Point& point, float& deviation, float& moveId, const cadcam::qdMatrix<float, 4, 4>& projection)
{
    return m_engine->Select(x, y, point, deviation, moveId, projection);
}

bool qdZorvexDecorator::SelectSurfaceInfo(int x, int y, const cadcam::qdMatrix<float, 4, 4>& projection, Point* point,
    Point* normal, float* moveId, float* deviation, int* partId, int* toolId)
{
    return m_engine->SelectSurfaceInfo(x, y, projection, point, normal, moveId, deviation, partId, toolId);
}

bool qdZorvexDecorator::SelectSurfaceInfo3d(const Point& position, Point* point, Point* normal, float* moveId,
    float* deviation, int* partId, int* toolId, bool* isCut, bool* flagged, int* targetId, bool* hasDeviation,
    bool* hasChunk, float maxAllowedDistance)
{
    return m_engine->SelectSurfaceInfo3d(position, point, normal, moveId, deviation, partId, toolId, isCut, flagged,
        targetId, hasDeviation, hasChunk, maxAllowedDistance);
}

void qdZorvexDecorator::IncreaseZoom()
{
    m_engine->IncreaseZoom();
}

void qdZorvexDecorator::DecreaseZoom()
{
    m_engine->DecreaseZoom();
}

void qdZorvexDecorator::IncreaseZoomToBB(const Point& minimum, const Point& maximum)
{
    m_engine->IncreaseZoomToBB(minimum, maximum);
}

void qdZorvexDecorator::ClearMeasurementPoints(int index)
{
    m_engine->ClearMeasurementPoints(index);
}

void qdZorvexDecorator::AddPartPoint(const Point& point)
{
    m_engine->AddPartPoint(point);
}

void qdZorvexDecorator::ClearPartsPoints(int index)
{
    m_engine->ClearPartsPoints(index);
}

void qdZorvexDecorator::ClearMeasurementDistances(int index)
{
    m_engine->ClearMeasurementDistances(index);
}

void qdZorvexDecorator::SetLabelBackColor(const Point& color)
{
    m_engine->SetLabelBackColor(color);
}

void qdZorvexDecorator::SetLabelTextColor(const Point& color)
{
    m_engine->SetLabelTextColor(color);
}

void qdZorvexDecorator::SetLabelTransparency(float transparency)
{
    m_engine->SetLabelTransparency(transparency);
}

void qdZorvexDecorator::SetGougeLabelColors(VerifierUtil::Color text, VerifierUtil::Color back)
{
    m_engine->SetGougeLabelColors(text, back);
}

void qdZorvexDecorator::SetExcessLabelColors(VerifierUtil::Color text, VerifierUtil::Color back)
{
    m_engine->SetExcessLabelColors(text, back);
}

void qdZorvexDecorator::SetPointLabelColors(VerifierUtil::Color text, VerifierUtil::Color back)
{
    m_engine->SetPointLabelColors(text, back);
}

void qdZorvexDecorator::SetDistanceLabelColors(VerifierUtil::Color text, VerifierUtil::Color back)
{
    m_engine->SetDistanceLabelColors(text, back);
}

void qdZorvexDecorator::SetLabelTextMask(const VerifierUtil::qdLabelTextMask& mask)
{
    m_engine->SetLabelTextMask(mask);
}

void qdZorvexDecorator::SetLabelAppearance(VerifierUtil::qdLabelAppearance appearance)
{
    m_engine->SetLabelAppearance(appearance);
}

VerifierUtil::QDV_ERRORCODE qdZorvexDecorator::SetMeasurementVisibility(bool visible)
{
    return m_engine->SetMeasurementVisibility(visible);
}

float qdZorvexDecorator::GetInitialStockVolume() const
{
    return m_engine->GetInitialStockVolume();
}

float qdZorvexDecorator::GetCurrentStockVolume() const
{
    return m_engine->GetCurrentStockVolume();
}

std::uint64_t qdZorvexDecorator::GetTrianglesDrawn() const
{
    return m_engine->GetTrianglesDrawn();
}

misc::qdAutoPointer<std::vector<std::vector<VerifierUtil::qdPolyLine3dTreeNode>>>
qdZorvexDecorator::GetIntersectionPlanesStock(const Point& normal, const std::vector<float>& offsets)
{
    return m_engine->GetIntersectionPlanesStock(normal, offsets);
}

float qdZorvexDecorator::GetRemainingStockHeight(const Point& direction, const float& level,
    const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& region, Point& point)
{
    return m_engine->GetRemainingStockHeight(direction, level, region, point);
}

void qdZorvexDecorator::StartRecord(misc::qdBinOutputStream& stream)
{
    m_engine->StartRecord(stream);
}

void qdZorvexDecorator::StartRecord(misc::qdstring fileName)
{
    m_engine->StartRecord(fileName);
}

void qdZorvexDecorator::StartRecord()
{
    m_engine->StartRecord();
}

void qdZorvexDecorator::SetRecordFlushing(bool enable)
{
    m_engine->SetRecordFlushing(enable);
}

void qdZorvexDecorator::StopRecord()
{
    m_engine->StopRecord();
}

bool qdZorvexDecorator::IsRecording()
{
    return m_engine->IsRecording();
}

void qdZorvexDecorator::OpenPlayer(misc::qdBinInputStream& stream)
{
    m_engine->OpenPlayer(stream);
}

void qdZorvexDecorator::OpenPlayer(misc::qdstring fileName)
{
    m_engine->OpenPlayer(fileName);
}

bool qdZorvexDecorator::IsPlaying()
{
    return m_engine->IsPlaying();
}

misc::qdstring qdZorvexDecorator::PlayNextStep()
{
    return m_engine->PlayNextStep();
}

void qdZorvexDecorator::ClosePlayer()
{
    m_engine->ClosePlayer();
}

VerifierUtil::StaticSimulationData qdZorvexDecorator::GetStaticSimulationData() const
{
    return m_engine->GetStaticSimulationData();
}

void qdZorvexDecorator::LoadSimulation(
    misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData)
{
    m_engine->LoadSimulation(stream, staticData);
}

void qdZorvexDecorator::LoadSimulation(
    const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData)
{
    m_engine->LoadSimulation(fileName, staticData);
}

void qdZorvexDecorator::SaveSimulation(
    misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData)
{
    m_engine->SaveSimulation(stream, staticData);
}

void qdZorvexDecorator::SaveSimulation(
    const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData)
{
    m_engine->SaveSimulation(fileName, staticData);
}

void qdZorvexDecorator::LoadStock(misc::qdBinInputStream& stream, const VerifierUtil::StaticSimulationData* staticData)
{
    m_engine->LoadStock(stream, staticData);
}

void qdZorvexDecorator::LoadStock(const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData)
{
    m_engine->LoadStock(fileName, staticData);
}

void qdZorvexDecorator::SaveStock(misc::qdBinOutputStream& stream, const VerifierUtil::StaticSimulationData* staticData)
{
    m_engine->SaveStock(stream, staticData);
}

void qdZorvexDecorator::SaveStock(const misc::qdstring& fileName, const VerifierUtil::StaticSimulationData* staticData)
{
    m_engine->SaveStock(fileName, staticData);
}

void qdZorvexDecorator::LoadParameters(const misc::qdstring& fileName)
{
    m_engine->LoadParameters(fileName);
}

void qdZorvexDecorator::SaveParameters(const misc::qdstring& fileName)
{
    m_engine->SaveParameters(fileName);
}

void qdZorvexDecorator::SerializeCurrentStock(misc::qdBinOutputStream& stream)
{
    m_engine->SerializeCurrentStock(stream);
}

void qdZorvexDecorator::SerializeCurrentStock(const misc::qdstring& fileName)
{
    m_engine->SerializeCurrentStock(fileName);
}

void qdZorvexDecorator::DeserializeCurrentStock(misc::qdBinInputStream& stream)
{
    m_engine->DeserializeCurrentStock(stream);
}

void qdZorvexDecorator::DeserializeCurrentStock(const misc::qdstring& fileName)
{
    m_engine->DeserializeCurrentStock(fileName);
}

void qdZorvexDecorator::SerializeSimulatedMoveList(misc::qdBinOutputStream& stream)
{
    m_engine->SerializeSimulatedMoveList(stream);
}

void qdZorvexDecorator::SerializeSimulatedMoveList(const misc::qdstring& fileName)
{
    m_engine->SerializeSimulatedMoveList(fileName);
}

void qdZorvexDecorator::DeserializeSimulatedMoveList(misc::qdBinInputStream& stream)
{
    m_engine->DeserializeSimulatedMoveList(stream);
}

void qdZorvexDecorator::DeserializeSimulatedMoveList(const misc::qdstring& fileName)
{
    m_engine->DeserializeSimulatedMoveList(fileName);
}

void qdZorvexDecorator::SaveRestorePoint(misc::qdBinOutputStream& stream)
{
    m_engine->SaveRestorePoint(stream);
}

void qdZorvexDecorator::SaveRestorePoint(const misc::qdstring& fileName)
{
    m_engine->SaveRestorePoint(fileName);
}

void qdZorvexDecorator::LoadRestorePoint(misc::qdBinInputStream& stream)
{
    m_engine->LoadRestorePoint(stream);
}

void qdZorvexDecorator::LoadRestorePoint(const misc::qdstring& fileName)
{
    m_engine->LoadRestorePoint(fileName);
}

void qdZorvexDecorator::SplitOffClampedChunks(
    const std::vector<Point>& clampPositions, float tolerance, qdKinetraVerifier& partner)
{
    m_engine->SplitOffClampedChunks(clampPositions, tolerance, FindEngine(partner));
}

void qdZorvexDecorator::SplitOffChunksWithIds(const std::vector<int>& ids, qdKinetraVerifier& partner)
{
    m_engine->SplitOffChunksWithIds(ids, FindEngine(partner));
}

void qdZorvexDecorator::MergeChunksAfterSplit(qdKinetraVerifier& partner)
{
    m_engine->MergeChunksAfterSplit(FindEngine(partner));
}

void qdZorvexDecorator::ActivateThreads(qdThreadHandlerInterface& handler)
{
    m_engine->ActivateThreads(handler);
}

void qdZorvexDecorator::ActivateThreads()
{
    m_engine->ActivateThreads();
}

void qdZorvexDecorator::SuspendThreads()
{
    m_engine->SuspendThreads();
}

void qdZorvexDecorator::SetCuttingResultCallback_And_GetTransformationInfo(
    VerifierUtil::CuttingResult_TransformationInfo& info, cadcam::qdToolPartSelector parts,
    std::vector<VerifierUtil::qdCuttingResultEntry>* zResults,
    std::vector<VerifierUtil::qdCuttingResultEntry>* yResults,
    std::vector<VerifierUtil::qdCuttingResultEntry>* xResults)
{
    m_engine->SetCuttingResultCallback_And_GetTransformationInfo(info, parts, zResults, yResults, xResults);
}

void qdZorvexDecorator::StartEngagementTracking(float precision, float minimumLength, float minimumBottomLength)
{
    m_engine->StartEngagementTracking(precision, minimumLength, minimumBottomLength);
}

void qdZorvexDecorator::StopEngagementTracking()
{
    m_engine->StopEngagementTracking();
}

float qdZorvexDecorator::GetEngagementPrecision() const
{
    return m_engine->GetEngagementPrecision();
}

void qdZorvexDecorator::GetEngagmentAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius)
{
    m_engine->GetEngagmentAngles(volume, byHeight, byRadius);
}

void qdZorvexDecorator::GetEngagementAngles(
    std::vector<misc::qdAutoPointer<const cadcam::qd2dPolyLine<double>>>& profiles, std::vector<AngleIntervals>& angles)
{
    m_engine->GetEngagementAngles(profiles, angles);
}

void qdZorvexDecorator::GetEngagementAngles(
    std::vector<AngleIntervals>& byHeight, std::vector<AngleIntervals>& byRadius)
{
    m_engine->GetEngagementAngles(byHeight, byRadius);
}

void qdZorvexDecorator::GetEngagementAngles(float& volume, AngleIntervals& byHeight, AngleIntervals& byRadius)
{
    m_engine->GetEngagementAngles(volume, byHeight, byRadius);
}

float qdZorvexDecorator::GetCutterDepth()
{
    return m_engine->GetCutterDepth();
}

void qdZorvexDecorator::GetEngagementVolumes(std::vector<float>& volumes)
{
    m_engine->GetEngagementVolumes(volumes);
}

void qdZorvexDecorator::EnableEngagementTracking(bool enable)
{
    m_engine->EnableEngagementTracking(enable);
}

void qdZorvexDecorator::GetEngagementAreas(std::vector<float>& areas)
{
    m_engine->GetEngagementAreas(areas);
}

void qdZorvexDecorator::GetEngagementWidths(std::vector<float>& widths)
{
    m_engine->GetEngagementWidths(widths);
}

void qdZorvexDecorator::GetEngagementDepths(std::vector<float>& depths)
{
    m_engine->GetEngagementDepths(depths);
}

void qdZorvexDecorator::EnableVolumeTracking(bool enable)
{
    m_engine->EnableVolumeTracking(enable);
}

void qdZorvexDecorator::GetRemovedVolumes(std::vector<float>& volumes)
{
    m_engine->GetRemovedVolumes(volumes);
}

void qdZorvexDecorator::SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& handler)
{
    m_engine->SetNotificationHandler(handler);
}

const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& qdZorvexDecorator::GetNotificationHandler() const
{
    return m_engine->GetNotificationHandler();
}

void qdZorvexDecorator::SetProgressHandler(qdKinetraVerifierProgressHandler* handler)
{
    m_engine->SetProgressHandler(handler);
}

void qdZorvexDecorator::SetLogger(const misc::qdAutoPointer<misc::qdLogger>& logger)
{
    m_engine->SetLogger(logger);
}

bool qdZorvexDecorator::SetDebugIniName(misc::qdstring name)
{
    return m_engine->SetDebugIniName(name);
}

VerifierUtil::DebugCompareStockResult qdZorvexDecorator::DebugCompareStock(
    const misc::qdstring& fileName, const VerifierUtil::DebugCompareStockSettings& settings, bool flag)
{
    return m_engine->DebugCompareStock(fileName, settings, flag);
}

void qdZorvexDecorator::LogCustomMessage(const misc::qdstring& message)
{
    m_engine->LogCustomMessage(message);
}

void qdZorvexDecorator::SetFloatingPointExceptionsEnabled(bool enable)
{
    m_engine->SetFloatingPointExceptionsEnabled(enable);
}

bool qdZorvexDecorator::GetFloatingPointExceptionEnabled()
{
    return m_engine->GetFloatingPointExceptionEnabled();
}

void qdZorvexDecorator::SetMaxMemoryLoad(float load)
{
    m_engine->SetMaxMemoryLoad(load);
}

float qdZorvexDecorator::GetMaxMemoryLoad() const
{
    return m_engine->GetMaxMemoryLoad();
}

void qdZorvexDecorator::SetWirePlaneInterpolation(Point point, float first, float second)
{
    m_engine->SetWirePlaneInterpolation(point, first, second);
}

void qdZorvexDecorator::SetNoCutHistory(bool enable)
{
    m_engine->SetNoCutHistory(enable);
}

bool qdZorvexDecorator::GetNoCutHistory() const
{
    return m_engine->GetNoCutHistory();
}

void qdZorvexDecorator::SetClimbAndConventionalThreshold(float threshold)
{
    m_engine->SetClimbAndConventionalThreshold(threshold);
}

float qdZorvexDecorator::GetClimbAndConventionalThreshold() const
{
    return m_engine->GetClimbAndConventionalThreshold();
}

bool qdZorvexDecorator::DrawDebugOverlay(HWND window)
{
    return m_engine->DrawDebugOverlay(window);
}

std::int64_t qdZorvexDecorator::IterateDebugOverlay(std::uint32_t message, std::uint64_t wParam, std::int64_t lParam)
{
    return m_engine->IterateDebugOverlay(message, wParam, lParam);
}

void qdZorvexDecorator::GetExperimentalSettings(VerifierUtil::qdvExperimentalSettings& settings) const
{
    m_engine->GetExperimentalSettings(settings);
}

void qdZorvexDecorator::SetExperimentalSettings(const VerifierUtil::qdvExperimentalSettings& settings)
{
    m_engine->SetExperimentalSettings(settings);
}

void qdZorvexDecorator::SetDebugIniSetting(const misc::qdstring& name, const misc::qdstring& threshold)
{
    m_engine->SetDebugIniSetting(name, threshold);
}

misc::qdstring qdZorvexDecorator::GetDebugIniSetting(const misc::qdstring& name)
{
    return m_engine->GetDebugIniSetting(name);
}

VerifierUtil::qdExperimentalMethods& qdZorvexDecorator::GetExperimentalMethods()
{
    return m_engine->GetExperimentalMethods();
}

void qdZorvexDecorator::SetDebugOutputStream(std::wostream& stream)
{
    m_engine->SetDebugOutputStream(stream);
}

void qdZorvexDecorator::SetDefaultDebugOutputStream(std::wostream& stream)
{
    m_engine->SetDefaultDebugOutputStream(stream);
}

void qdZorvexDecorator::ResetDefaultDebugOutputStream()
{
    m_engine->ResetDefaultDebugOutputStream();
}

void qdZorvexDecorator::SetRenderOptions(const VerifierUtil::RenderOptions& options)
{
    m_engine->SetRenderOptions(options);
}

void qdZorvexDecorator::GetRenderOptions(VerifierUtil::RenderOptions& options) const
{
    m_engine->GetRenderOptions(options);
}

bool qdZorvexDecorator::CanSetStock(const Point& p1, const Point& p2) const
{
    return m_engine->CanSetStock(p1, p2);
}

std::uint64_t qdZorvexDecorator::InterpolateCut(float stepLength, const Frame& start, const Frame& end)
{
    return m_engine->InterpolateCut(stepLength, start, end);
}

std::uint64_t qdZorvexDecorator::InterpolateCircularCut(float stepLength, const Frame& start, const Frame& end,
    const Point& center, const Point& normal, float chordTolerance)
{
    return m_engine->InterpolateCircularCut(stepLength, start, end, center, normal, chordTolerance);
}

bool qdZorvexDecorator::GetNextInterpolatedCutStep(Frame& from, Frame& to)
{
    return m_engine->GetNextInterpolatedCutStep(from, to);
}
