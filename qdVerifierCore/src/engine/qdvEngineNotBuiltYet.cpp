#include "foundation/qdNotBuiltYet.h"
#include "foundation/qdstring.h"
#include "qdVerifierCore/src/engine/qdvEngine.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

/// The operations that still wait for their subject. Whoever builds one moves it to the source file of its subject.
namespace Verifier
{
VerifierUtil::QDV_ERRORCODE qdvEngine::ForceDataModel(VerifierUtil::WorkpieceRepresentations)
{
    QD_NOT_BUILT_YET("ForceDataModel");
}

VerifierUtil::WorkpieceRepresentations qdvEngine::GetDataModel() const
{
    QD_NOT_BUILT_YET("GetDataModel");
}

VerifierUtil::WorkpieceRepresentations qdvEngine::GetCurrentStockDataModel() const
{
    QD_NOT_BUILT_YET("GetCurrentStockDataModel");
}

void qdvEngine::SetPrecision(float)
{
    QD_NOT_BUILT_YET("SetPrecision");
}

float qdvEngine::GetPrecision() const
{
    QD_NOT_BUILT_YET("GetPrecision");
}

float qdvEngine::GetCurrentStockPrecision() const
{
    QD_NOT_BUILT_YET("GetCurrentStockPrecision");
}

void qdvEngine::SetMeshQuality(int)
{
    QD_NOT_BUILT_YET("SetMeshQuality");
}

void qdvEngine::GetMeshQuality(int&)
{
    QD_NOT_BUILT_YET("GetMeshQuality");
}

void qdvEngine::SetMeshExportQuality(int)
{
    QD_NOT_BUILT_YET("SetMeshExportQuality");
}

int qdvEngine::GetMeshExportQuality()
{
    QD_NOT_BUILT_YET("GetMeshExportQuality");
}

void qdvEngine::SetMesh(MeshPointer, float, const Point&, const Point&)
{
    QD_NOT_BUILT_YET("SetMesh");
}

void qdvEngine::SetMeshes(const std::vector<MeshPointer>&, float, const Point&, const Point&)
{
    QD_NOT_BUILT_YET("SetMeshes");
}

void qdvEngine::SetStockCylinder(float, float, const Point&, const Point&, const Point&, const Point&)
{
    QD_NOT_BUILT_YET("SetStockCylinder");
}

void qdvEngine::SetStockCube(const Point&, const Point&, const Point&, const Point&)
{
    QD_NOT_BUILT_YET("SetStockCube");
}

bool qdvEngine::HasStock() const
{
    QD_NOT_BUILT_YET("HasStock");
}

void qdvEngine::ResimulateStock()
{
    QD_NOT_BUILT_YET("ResimulateStock");
}

void qdvEngine::SetCheckStock(bool)
{
    QD_NOT_BUILT_YET("SetCheckStock");
}

bool qdvEngine::GetCheckStock()
{
    QD_NOT_BUILT_YET("GetCheckStock");
}

void qdvEngine::RepairStock()
{
    QD_NOT_BUILT_YET("RepairStock");
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMesh(const misc::qdstring*, float, bool) const
{
    QD_NOT_BUILT_YET("GetMesh");
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMeshAboveZLevel(float, float) const
{
    QD_NOT_BUILT_YET("GetMeshAboveZLevel");
}

qdKinetraVerifier::MeshPointer qdvEngine::GetMeshInBoundingBox(const Point&, const Point&, float) const
{
    QD_NOT_BUILT_YET("GetMeshInBoundingBox");
}

qdKinetraVerifier::MeshPointer qdvEngine::GetChunkMesh(int, const misc::qdstring*, float) const
{
    QD_NOT_BUILT_YET("GetChunkMesh");
}

qdKinetraVerifier::MeshPointer qdvEngine::GetOriginalStockMesh(const misc::qdstring*) const
{
    QD_NOT_BUILT_YET("GetOriginalStockMesh");
}

void qdvEngine::SetForceWatertightTriangulation(bool)
{
    QD_NOT_BUILT_YET("SetForceWatertightTriangulation");
}

bool qdvEngine::GetForceWatertightTriangulation() const
{
    QD_NOT_BUILT_YET("GetForceWatertightTriangulation");
}

void qdvEngine::SetMeshImportSmoothNormals(bool)
{
    QD_NOT_BUILT_YET("SetMeshImportSmoothNormals");
}

bool qdvEngine::GetMeshImportSmoothNormals() const
{
    QD_NOT_BUILT_YET("GetMeshImportSmoothNormals");
}

void qdvEngine::SetTool(ToolPointer, int)
{
    QD_NOT_BUILT_YET("SetTool");
}

void qdvEngine::SetTools(const std::vector<VerifierUtil::qdSetToolParameters>&)
{
    QD_NOT_BUILT_YET("SetTools");
}

void qdvEngine::SetToolColor(Point, Point, Point, Point, float)
{
    QD_NOT_BUILT_YET("SetToolColor");
}

void qdvEngine::SetToolColor(float, float, float, float)
{
    QD_NOT_BUILT_YET("SetToolColor");
}

void qdvEngine::SetToolVisibility(bool)
{
    QD_NOT_BUILT_YET("SetToolVisibility");
}

void qdvEngine::SetCustomToolDrawingPosition(const Frame&)
{
    QD_NOT_BUILT_YET("SetCustomToolDrawingPosition");
}

void qdvEngine::EnableCustomToolDrawingPosition(bool)
{
    QD_NOT_BUILT_YET("EnableCustomToolDrawingPosition");
}

void qdvEngine::SetCustomToolDrawing(ToolPointer)
{
    QD_NOT_BUILT_YET("SetCustomToolDrawing");
}

void qdvEngine::SetCustomTools(const std::vector<VerifierUtil::qdSetCustomToolParameters>&)
{
    QD_NOT_BUILT_YET("SetCustomTools");
}

void qdvEngine::SetOperation(int)
{
    QD_NOT_BUILT_YET("SetOperation");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetFeed(float)
{
    QD_NOT_BUILT_YET("SetFeed");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetSpindleSpeed(float)
{
    QD_NOT_BUILT_YET("SetSpindleSpeed");
}

void qdvEngine::SetStockSpindleMode(VerifierUtil::StockSpindleMode)
{
    QD_NOT_BUILT_YET("SetStockSpindleMode");
}

VerifierUtil::StockSpindleMode qdvEngine::GetStockSpindleMode() const
{
    QD_NOT_BUILT_YET("GetStockSpindleMode");
}

void qdvEngine::ResetStockSpindleAutoMode()
{
    QD_NOT_BUILT_YET("ResetStockSpindleAutoMode");
}

void qdvEngine::SetStockSpindleAxis(VerifierUtil::StockSpindleAxis)
{
    QD_NOT_BUILT_YET("SetStockSpindleAxis");
}

VerifierUtil::StockSpindleAxis qdvEngine::GetStockSpindleAxis() const
{
    QD_NOT_BUILT_YET("GetStockSpindleAxis");
}

void qdvEngine::SetTurningRotaryAxis(VerifierUtil::TurningRotaryAxis)
{
    QD_NOT_BUILT_YET("SetTurningRotaryAxis");
}

VerifierUtil::TurningRotaryAxis qdvEngine::GetTurningRotaryAxis() const
{
    QD_NOT_BUILT_YET("GetTurningRotaryAxis");
}

void qdvEngine::SetTurningSpindleMode(VerifierUtil::TurningSpindleMode)
{
    QD_NOT_BUILT_YET("SetTurningSpindleMode");
}

VerifierUtil::TurningSpindleMode qdvEngine::GetTurningSpindleMode() const
{
    QD_NOT_BUILT_YET("GetTurningSpindleMode");
}

void qdvEngine::ResetTurningSpindleAutoMode()
{
    QD_NOT_BUILT_YET("ResetTurningSpindleAutoMode");
}

bool qdvEngine::GetStockIsRotationalSymmetric()
{
    QD_NOT_BUILT_YET("GetStockIsRotationalSymmetric");
}

misc::qdAutoPointer<std::list<cadcam::qd2dPolyLine<float>>> qdvEngine::GetRotationalProfileLinearized(float)
{
    QD_NOT_BUILT_YET("GetRotationalProfileLinearized");
}

misc::qdAutoPointer<std::list<qdKinetraVerifier::Contour>> qdvEngine::GetRotationalProfile(float)
{
    QD_NOT_BUILT_YET("GetRotationalProfile");
}

void qdvEngine::SetStockRevolved(const Contour&, VerifierUtil::TurningRotaryAxis, const Point&, const Point&)
{
    QD_NOT_BUILT_YET("SetStockRevolved");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetTarget(MeshPointer, bool)
{
    QD_NOT_BUILT_YET("SetTarget");
}

qdKinetraVerifier::MeshPointer qdvEngine::GetTarget(int) const
{
    QD_NOT_BUILT_YET("GetTarget");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetTargets(const std::vector<VerifierUtil::TargetData>&, bool, bool)
{
    QD_NOT_BUILT_YET("SetTargets");
}

void qdvEngine::ClearTargets()
{
    QD_NOT_BUILT_YET("ClearTargets");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetTargetVisibility(bool, int)
{
    QD_NOT_BUILT_YET("SetTargetVisibility");
}

void qdvEngine::SetTargetColor(float, float, float, float, int)
{
    QD_NOT_BUILT_YET("SetTargetColor");
}

std::uint64_t qdvEngine::GetTargetCount() const
{
    QD_NOT_BUILT_YET("GetTargetCount");
}

void qdvEngine::CalculateGougeExcess()
{
    QD_NOT_BUILT_YET("CalculateGougeExcess");
}

float qdvEngine::GetDeviationOffset() const
{
    QD_NOT_BUILT_YET("GetDeviationOffset");
}

void qdvEngine::SetDeviationOffset(float)
{
    QD_NOT_BUILT_YET("SetDeviationOffset");
}

float qdvEngine::GetGougeThreshold(int) const
{
    QD_NOT_BUILT_YET("GetGougeThreshold");
}

void qdvEngine::SetGougeThreshold(float, int)
{
    QD_NOT_BUILT_YET("SetGougeThreshold");
}

float qdvEngine::GetExcessThreshold(int) const
{
    QD_NOT_BUILT_YET("GetExcessThreshold");
}

void qdvEngine::SetExcessThreshold(float, int)
{
    QD_NOT_BUILT_YET("SetExcessThreshold");
}

void qdvEngine::ShowGougeLabels(bool)
{
    QD_NOT_BUILT_YET("ShowGougeLabels");
}

void qdvEngine::ShowExcessLabels(bool)
{
    QD_NOT_BUILT_YET("ShowExcessLabels");
}

void qdvEngine::EnableZGouge(bool)
{
    QD_NOT_BUILT_YET("EnableZGouge");
}

bool qdvEngine::IsZGougeEnabled() const
{
    QD_NOT_BUILT_YET("IsZGougeEnabled");
}

void qdvEngine::SetMaxGougeExcessReportSize(int)
{
    QD_NOT_BUILT_YET("SetMaxGougeExcessReportSize");
}

int qdvEngine::GetMaxGougeExcessReportSize() const
{
    QD_NOT_BUILT_YET("GetMaxGougeExcessReportSize");
}

void qdvEngine::SetGougeReportMode(const VerifierUtil::GougeExcessReportMode&)
{
    QD_NOT_BUILT_YET("SetGougeReportMode");
}

VerifierUtil::GougeExcessReportMode qdvEngine::GetGougeReportMode() const
{
    QD_NOT_BUILT_YET("GetGougeReportMode");
}

void qdvEngine::SetExcessReportMode(const VerifierUtil::GougeExcessReportMode&)
{
    QD_NOT_BUILT_YET("SetExcessReportMode");
}

VerifierUtil::GougeExcessReportMode qdvEngine::GetExcessReportMode() const
{
    QD_NOT_BUILT_YET("GetExcessReportMode");
}

std::vector<VerifierUtil::GougeReport> qdvEngine::GetGougeList()
{
    QD_NOT_BUILT_YET("GetGougeList");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::GetGougeList(float, std::vector<VerifierUtil::GougeReport>&)
{
    QD_NOT_BUILT_YET("GetGougeList");
}

std::vector<VerifierUtil::GougeReport> qdvEngine::GetExcessList()
{
    QD_NOT_BUILT_YET("GetExcessList");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::GetExcessList(float, std::vector<VerifierUtil::GougeReport>&)
{
    QD_NOT_BUILT_YET("GetExcessList");
}

float qdvEngine::GetTargetTolerance() const
{
    QD_NOT_BUILT_YET("GetTargetTolerance");
}

void qdvEngine::SetTargetTolerance(float)
{
    QD_NOT_BUILT_YET("SetTargetTolerance");
}

float qdvEngine::GetCuttingTolerance() const
{
    QD_NOT_BUILT_YET("GetCuttingTolerance");
}

void qdvEngine::SetCuttingTolerance(float)
{
    QD_NOT_BUILT_YET("SetCuttingTolerance");
}

void qdvEngine::SetMoveID(float)
{
    QD_NOT_BUILT_YET("SetMoveID");
}

void qdvEngine::SetMoveDescription(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("SetMoveDescription");
}

std::uint64_t qdvEngine::MarkChunks()
{
    QD_NOT_BUILT_YET("MarkChunks");
}

std::uint64_t qdvEngine::GetChunks(std::vector<int>&)
{
    QD_NOT_BUILT_YET("GetChunks");
}

std::uint64_t qdvEngine::GetNumberOfChunks()
{
    QD_NOT_BUILT_YET("GetNumberOfChunks");
}

std::uint64_t qdvEngine::FindChunksAtPositions(const std::vector<Point>&, float, std::vector<int>&)
{
    QD_NOT_BUILT_YET("FindChunksAtPositions");
}

std::uint64_t qdvEngine::DeleteChunk(int)
{
    QD_NOT_BUILT_YET("DeleteChunk");
}

std::uint64_t qdvEngine::DeleteChunks(const std::vector<int>&)
{
    QD_NOT_BUILT_YET("DeleteChunks");
}

std::uint64_t qdvEngine::DeleteChunksNotTouching(const std::vector<Point>&, float)
{
    QD_NOT_BUILT_YET("DeleteChunksNotTouching");
}

std::uint64_t qdvEngine::DeleteChunksTouching(const std::vector<Point>&, float)
{
    QD_NOT_BUILT_YET("DeleteChunksTouching");
}

void qdvEngine::GetCurrentStockBoundingBox(Point&, Point&)
{
    QD_NOT_BUILT_YET("GetCurrentStockBoundingBox");
}

void qdvEngine::GetWorldBoundingBox(Point&, Point&)
{
    QD_NOT_BUILT_YET("GetWorldBoundingBox");
}

void qdvEngine::EnableIncrementalChunkDetection(misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler>)
{
    QD_NOT_BUILT_YET("EnableIncrementalChunkDetection");
}

void qdvEngine::DisableIncrementalChunkDetection()
{
    QD_NOT_BUILT_YET("DisableIncrementalChunkDetection");
}

bool qdvEngine::IsIncrementalChunkDetectionEnabled()
{
    QD_NOT_BUILT_YET("IsIncrementalChunkDetectionEnabled");
}

void qdvEngine::SetCollisionTolerance(float)
{
    QD_NOT_BUILT_YET("SetCollisionTolerance");
}

float qdvEngine::GetCollisionTolerance() const
{
    QD_NOT_BUILT_YET("GetCollisionTolerance");
}

void qdvEngine::SetFluteCollisionTolerance(float)
{
    QD_NOT_BUILT_YET("SetFluteCollisionTolerance");
}

float qdvEngine::GetFluteCollisionTolerance() const
{
    QD_NOT_BUILT_YET("GetFluteCollisionTolerance");
}

void qdvEngine::SetShaftCollisionTolerance(float)
{
    QD_NOT_BUILT_YET("SetShaftCollisionTolerance");
}

float qdvEngine::GetShaftCollisionTolerance() const
{
    QD_NOT_BUILT_YET("GetShaftCollisionTolerance");
}

void qdvEngine::SetArborCollisionTolerance(float)
{
    QD_NOT_BUILT_YET("SetArborCollisionTolerance");
}

float qdvEngine::GetArborCollisionTolerance() const
{
    QD_NOT_BUILT_YET("GetArborCollisionTolerance");
}

void qdvEngine::SetHolderCollisionTolerance(float)
{
    QD_NOT_BUILT_YET("SetHolderCollisionTolerance");
}

float qdvEngine::GetHolderCollisionTolerance() const
{
    QD_NOT_BUILT_YET("GetHolderCollisionTolerance");
}

void qdvEngine::SetRapidCollisionTolerance(float)
{
    QD_NOT_BUILT_YET("SetRapidCollisionTolerance");
}

float qdvEngine::GetRapidCollisionTolerance() const
{
    QD_NOT_BUILT_YET("GetRapidCollisionTolerance");
}

void qdvEngine::SetRapidAccelerationTolerance(float)
{
    QD_NOT_BUILT_YET("SetRapidAccelerationTolerance");
}

float qdvEngine::GetRapidAccelerationTolerance() const
{
    QD_NOT_BUILT_YET("GetRapidAccelerationTolerance");
}

float qdvEngine::GetInitialStockTolerance() const
{
    QD_NOT_BUILT_YET("GetInitialStockTolerance");
}

void qdvEngine::SetInitialStockTolerance(float)
{
    QD_NOT_BUILT_YET("SetInitialStockTolerance");
}

void qdvEngine::SetSafetyDistance(float)
{
    QD_NOT_BUILT_YET("SetSafetyDistance");
}

float qdvEngine::GetSafetyDistance() const
{
    QD_NOT_BUILT_YET("GetSafetyDistance");
}

void qdvEngine::SetFluteSafetyDistance(float)
{
    QD_NOT_BUILT_YET("SetFluteSafetyDistance");
}

float qdvEngine::GetFluteSafetyDistance() const
{
    QD_NOT_BUILT_YET("GetFluteSafetyDistance");
}

void qdvEngine::SetShaftSafetyDistance(float)
{
    QD_NOT_BUILT_YET("SetShaftSafetyDistance");
}

float qdvEngine::GetShaftSafetyDistance() const
{
    QD_NOT_BUILT_YET("GetShaftSafetyDistance");
}

void qdvEngine::SetArborSafetyDistance(float)
{
    QD_NOT_BUILT_YET("SetArborSafetyDistance");
}

float qdvEngine::GetArborSafetyDistance() const
{
    QD_NOT_BUILT_YET("GetArborSafetyDistance");
}

void qdvEngine::SetHolderSafetyDistance(float)
{
    QD_NOT_BUILT_YET("SetHolderSafetyDistance");
}

float qdvEngine::GetHolderSafetyDistance() const
{
    QD_NOT_BUILT_YET("GetHolderSafetyDistance");
}

bool qdvEngine::Cut(const Frame&, const Frame&)
{
    QD_NOT_BUILT_YET("Cut");
}

void qdvEngine::SetCurrentCutTool(std::uint64_t)
{
    QD_NOT_BUILT_YET("SetCurrentCutTool");
}

qdKinetraVerifier::ToolPointer qdvEngine::GetCurrentCutTool() const
{
    QD_NOT_BUILT_YET("GetCurrentCutTool");
}

qdKinetraVerifier::Frame qdvEngine::GetCurrentCutToolPosition() const
{
    QD_NOT_BUILT_YET("GetCurrentCutToolPosition");
}

void qdvEngine::RegisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler*)
{
    QD_NOT_BUILT_YET("RegisterMoveFinishedHandler");
}

void qdvEngine::UnregisterMoveFinishedHandler(VerifierUtil::qdvMoveFinishedHandler*)
{
    QD_NOT_BUILT_YET("UnregisterMoveFinishedHandler");
}

void qdvEngine::GetVerificationResult(VerifierUtil::VerificationResult&)
{
    QD_NOT_BUILT_YET("GetVerificationResult");
}

std::uint32_t qdvEngine::GetVerificationResult()
{
    QD_NOT_BUILT_YET("GetVerificationResult");
}

void qdvEngine::ForceCorrectMaterialRemovalFlag(bool)
{
    QD_NOT_BUILT_YET("ForceCorrectMaterialRemovalFlag");
}

void qdvEngine::BufferedCut(const Frame&, const Frame&)
{
    QD_NOT_BUILT_YET("BufferedCut");
}

void qdvEngine::SimulateBufferedCuts(std::vector<VerifierUtil::VerificationResult>&)
{
    QD_NOT_BUILT_YET("SimulateBufferedCuts");
}

void qdvEngine::DiscardBufferedCuts()
{
    QD_NOT_BUILT_YET("DiscardBufferedCuts");
}

void qdvEngine::SetCollidingChunksEnabled(bool)
{
    QD_NOT_BUILT_YET("SetCollidingChunksEnabled");
}

bool qdvEngine::GetCollidingChunksEnabled() const
{
    QD_NOT_BUILT_YET("GetCollidingChunksEnabled");
}

void qdvEngine::GetCollidingChunks(std::vector<VerifierUtil::ToolChunkCollisions>&)
{
    QD_NOT_BUILT_YET("GetCollidingChunks");
}

void qdvEngine::OnSimulationEnded()
{
    QD_NOT_BUILT_YET("OnSimulationEnded");
}

void qdvEngine::OnSimulationStopped()
{
    QD_NOT_BUILT_YET("OnSimulationStopped");
}

void qdvEngine::SetToolBehavior(const VerifierUtil::qdvToolBehavior&, bool)
{
    QD_NOT_BUILT_YET("SetToolBehavior");
}

void qdvEngine::GetToolBehavior(VerifierUtil::qdvToolBehavior&, bool)
{
    QD_NOT_BUILT_YET("GetToolBehavior");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetMoveModes(bool, bool, bool, bool)
{
    QD_NOT_BUILT_YET("SetMoveModes");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetMoveModes(bool, bool, bool)
{
    QD_NOT_BUILT_YET("SetMoveModes");
}

void qdvEngine::SetMoveModesForCutToolOnly(bool, bool, bool, bool)
{
    QD_NOT_BUILT_YET("SetMoveModesForCutToolOnly");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::GetMoveModes(bool&, bool&, bool&, bool&)
{
    QD_NOT_BUILT_YET("GetMoveModes");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetCuttingPart(bool, bool, bool, bool)
{
    QD_NOT_BUILT_YET("SetCuttingPart");
}

void qdvEngine::SetCuttingPartForCutToolOnly(bool, bool, bool, bool)
{
    QD_NOT_BUILT_YET("SetCuttingPartForCutToolOnly");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::GetCuttingPart(bool&, bool&, bool&, bool&)
{
    QD_NOT_BUILT_YET("GetCuttingPart");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetRapidMode(bool)
{
    QD_NOT_BUILT_YET("SetRapidMode");
}

bool qdvEngine::BooleanUnify(MeshPointer)
{
    QD_NOT_BUILT_YET("BooleanUnify");
}

bool qdvEngine::BooleanSubtract(MeshPointer)
{
    QD_NOT_BUILT_YET("BooleanSubtract");
}

bool qdvEngine::BooleanIntersect(const Contour&, VerifierUtil::TurningRotaryAxis)
{
    QD_NOT_BUILT_YET("BooleanIntersect");
}

bool qdvEngine::CircularCut(const Frame&, const Frame&, const Point&, const Point&)
{
    QD_NOT_BUILT_YET("CircularCut");
}

void qdvEngine::BufferedCircularCut(const Frame&, const Frame&, const Point&, const Point&)
{
    QD_NOT_BUILT_YET("BufferedCircularCut");
}

bool qdvEngine::CircularSweepCut(const Frame&, float, const Point&, const Point&, float, float)
{
    QD_NOT_BUILT_YET("CircularSweepCut");
}

void qdvEngine::BufferedCircularSweepCut(const Frame&, float, const Point&, const Point&, float, float)
{
    QD_NOT_BUILT_YET("BufferedCircularSweepCut");
}

bool qdvEngine::ThreadCut(const Frame&, const Frame&)
{
    QD_NOT_BUILT_YET("ThreadCut");
}

bool qdvEngine::ThreadCut(const Frame&, const Frame&, float, float, bool)
{
    QD_NOT_BUILT_YET("ThreadCut");
}

void qdvEngine::BufferedThreadCut(const Frame&, const Frame&)
{
    QD_NOT_BUILT_YET("BufferedThreadCut");
}

void qdvEngine::BufferedThreadCut(const Frame&, const Frame&, float, float, bool)
{
    QD_NOT_BUILT_YET("BufferedThreadCut");
}

int qdvEngine::AddCollisionMesh(MeshPointer, const std::vector<float>&, const Frame&)
{
    QD_NOT_BUILT_YET("AddCollisionMesh");
}

int qdvEngine::AddCollisionMesh(MeshPointer, float, const Frame&)
{
    QD_NOT_BUILT_YET("AddCollisionMesh");
}

void qdvEngine::RemoveCollisionMesh(int)
{
    QD_NOT_BUILT_YET("RemoveCollisionMesh");
}

void qdvEngine::ClearCollisionMeshes()
{
    QD_NOT_BUILT_YET("ClearCollisionMeshes");
}

void qdvEngine::EnableCollisionMesh(int, bool)
{
    QD_NOT_BUILT_YET("EnableCollisionMesh");
}

void qdvEngine::EnableAllCollisionMeshes(bool)
{
    QD_NOT_BUILT_YET("EnableAllCollisionMeshes");
}

void qdvEngine::MoveCollisionMesh(int, const Frame&)
{
    QD_NOT_BUILT_YET("MoveCollisionMesh");
}

void qdvEngine::SetCollisionMeshColor(int, float, float, float, float)
{
    QD_NOT_BUILT_YET("SetCollisionMeshColor");
}

void qdvEngine::SetSafetyDistances(int, const std::vector<float>&)
{
    QD_NOT_BUILT_YET("SetSafetyDistances");
}

bool qdvEngine::CheckCollisionMeshes()
{
    QD_NOT_BUILT_YET("CheckCollisionMeshes");
}

void qdvEngine::GetCollidingMeshes(std::vector<int>&)
{
    QD_NOT_BUILT_YET("GetCollidingMeshes");
}

void qdvEngine::GetCollidingMeshes(std::vector<VerifierUtil::MeshCollisionReport>&)
{
    QD_NOT_BUILT_YET("GetCollidingMeshes");
}

bool qdvEngine::GetDrawCollisionMeshes()
{
    QD_NOT_BUILT_YET("GetDrawCollisionMeshes");
}

void qdvEngine::SetDrawCollisionMeshes(bool)
{
    QD_NOT_BUILT_YET("SetDrawCollisionMeshes");
}

bool qdvEngine::SimulateMove(const VerifierUtil::qdMove&)
{
    QD_NOT_BUILT_YET("SimulateMove");
}

void qdvEngine::BufferMove(const VerifierUtil::qdMove&)
{
    QD_NOT_BUILT_YET("BufferMove");
}

bool qdvEngine::SimulateMotion(const VerifierUtil::qdMotions&, const VerifierUtil::qdSimulateMotionOptions&,
    VerifierUtil::qdSimulateMotionResults&)
{
    QD_NOT_BUILT_YET("SimulateMotion");
}

float qdvEngine::FindToolCollisionTime(const VerifierUtil::qdMove&, float)
{
    QD_NOT_BUILT_YET("FindToolCollisionTime");
}

float qdvEngine::FindToolCollisionTime(const Frame&, const Frame&, float)
{
    QD_NOT_BUILT_YET("FindToolCollisionTime");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::Reset()
{
    QD_NOT_BUILT_YET("Reset");
}

void qdvEngine::ResetToInitialStock()
{
    QD_NOT_BUILT_YET("ResetToInitialStock");
}

void qdvEngine::Draw()
{
    QD_NOT_BUILT_YET("Draw");
}

void qdvEngine::SetRefineNotifier(const misc::qdAutoPointer<VerifierUtil::RefineNotifier>&)
{
    QD_NOT_BUILT_YET("SetRefineNotifier");
}

void qdvEngine::Refine(const std::vector<VerifierUtil::RefineBox>&)
{
    QD_NOT_BUILT_YET("Refine");
}

void qdvEngine::StartRefine(const std::vector<VerifierUtil::RefineBox>&, int)
{
    QD_NOT_BUILT_YET("StartRefine");
}

void qdvEngine::StopRefine()
{
    QD_NOT_BUILT_YET("StopRefine");
}

bool qdvEngine::IsAutoRefine() const
{
    QD_NOT_BUILT_YET("IsAutoRefine");
}

void qdvEngine::StartAutoRefine(int, const std::vector<VerifierUtil::RefineBox>&)
{
    QD_NOT_BUILT_YET("StartAutoRefine");
}

void qdvEngine::UpdateAutoRefineLayout(const std::vector<VerifierUtil::RefineBox>&)
{
    QD_NOT_BUILT_YET("UpdateAutoRefineLayout");
}

void qdvEngine::StopAutoRefine()
{
    QD_NOT_BUILT_YET("StopAutoRefine");
}

void qdvEngine::SetDrawMode(VerifierUtil::WorkpieceDrawModes)
{
    QD_NOT_BUILT_YET("SetDrawMode");
}

VerifierUtil::WorkpieceDrawModes qdvEngine::GetDrawMode()
{
    QD_NOT_BUILT_YET("GetDrawMode");
}

int qdvEngine::SetMeshRenderMode(int)
{
    QD_NOT_BUILT_YET("SetMeshRenderMode");
}

void qdvEngine::ForceRedraw()
{
    QD_NOT_BUILT_YET("ForceRedraw");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetWorkpieceVisibility(bool)
{
    QD_NOT_BUILT_YET("SetWorkpieceVisibility");
}

void qdvEngine::SetMeshColor(float, float, float, float)
{
    QD_NOT_BUILT_YET("SetMeshColor");
}

void qdvEngine::GetMeshColor(float&, float&, float&, float&)
{
    QD_NOT_BUILT_YET("GetMeshColor");
}

void qdvEngine::SetCollisionColor(float, float, float, float)
{
    QD_NOT_BUILT_YET("SetCollisionColor");
}

qdKinetraVerifierColorScheme* qdvEngine::GetColorScheme(VerifierUtil::WorkpieceDrawModes)
{
    QD_NOT_BUILT_YET("GetColorScheme");
}

void qdvEngine::GetColorSchemeExtent(VerifierUtil::WorkpieceDrawModes, float&, float&)
{
    QD_NOT_BUILT_YET("GetColorSchemeExtent");
}

void qdvEngine::SetSharpEdgeColor(float, float, float, float)
{
    QD_NOT_BUILT_YET("SetSharpEdgeColor");
}

void qdvEngine::GetSharpEdgeColor(float&, float&, float&, float&)
{
    QD_NOT_BUILT_YET("GetSharpEdgeColor");
}

void qdvEngine::SetShowColorEdges(bool)
{
    QD_NOT_BUILT_YET("SetShowColorEdges");
}

void qdvEngine::GetShowColorEdges(bool&)
{
    QD_NOT_BUILT_YET("GetShowColorEdges");
}

void qdvEngine::SetProjectedCollisionColor(bool)
{
    QD_NOT_BUILT_YET("SetProjectedCollisionColor");
}

void qdvEngine::GetProjectedCollisionColor(bool&) const
{
    QD_NOT_BUILT_YET("GetProjectedCollisionColor");
}

void qdvEngine::SetMarkCollidingElementsOnly(bool)
{
    QD_NOT_BUILT_YET("SetMarkCollidingElementsOnly");
}

void qdvEngine::GetMarkCollidingElementsOnly(bool&) const
{
    QD_NOT_BUILT_YET("GetMarkCollidingElementsOnly");
}

void qdvEngine::SetCollisionColorMode(const VerifierUtil::qdvCollisionColorMode&)
{
    QD_NOT_BUILT_YET("SetCollisionColorMode");
}

void qdvEngine::GetCollisionColorMode(VerifierUtil::qdvCollisionColorMode&)
{
    QD_NOT_BUILT_YET("GetCollisionColorMode");
}

bool qdvEngine::IsOwnerDraw() const
{
    QD_NOT_BUILT_YET("IsOwnerDraw");
}

void qdvEngine::SetVSync(bool)
{
    QD_NOT_BUILT_YET("SetVSync");
}

void qdvEngine::GetVSync(bool&) const
{
    QD_NOT_BUILT_YET("GetVSync");
}

void qdvEngine::Render(VerifierUtil::qdvAbstractRendererBase*)
{
    QD_NOT_BUILT_YET("Render");
}

void qdvEngine::SetTextureHandler(VerifierUtil::qdCutMaterialTextureHandlerParameters*)
{
    QD_NOT_BUILT_YET("SetTextureHandler");
}

void qdvEngine::RegisterResettable(VerifierUtil::qdvResettable*)
{
    QD_NOT_BUILT_YET("RegisterResettable");
}

void qdvEngine::UnregisterResettable(VerifierUtil::qdvResettable*)
{
    QD_NOT_BUILT_YET("UnregisterResettable");
}

void qdvEngine::SetSectionPlane(Point, float, bool)
{
    QD_NOT_BUILT_YET("SetSectionPlane");
}

void qdvEngine::GetSectionPlane(Point&, float&, bool&)
{
    QD_NOT_BUILT_YET("GetSectionPlane");
}

void qdvEngine::SetSecondarySectionPlane(const Point&, const float&, const bool&)
{
    QD_NOT_BUILT_YET("SetSecondarySectionPlane");
}

void qdvEngine::GetSecondarySectionPlane(Point&, float&, bool&)
{
    QD_NOT_BUILT_YET("GetSecondarySectionPlane");
}

void qdvEngine::SetSectionParameters(const Point&, const float&, const bool&, const bool&)
{
    QD_NOT_BUILT_YET("SetSectionParameters");
}

void qdvEngine::GetSectionParameters(Point&, float&, bool&, bool&)
{
    QD_NOT_BUILT_YET("GetSectionParameters");
}

void qdvEngine::SetSelectionMode(VerifierUtil::SelectionMode)
{
    QD_NOT_BUILT_YET("SetSelectionMode");
}

VerifierUtil::SelectionMode qdvEngine::GetSelectionMode()
{
    QD_NOT_BUILT_YET("GetSelectionMode");
}

bool qdvEngine::Select(int, int, Point&, float&, float&, const cadcam::qdMatrix<float, 4, 4>&)
{
    QD_NOT_BUILT_YET("Select");
}

bool qdvEngine::SelectSurfaceInfo(
    int, int, const cadcam::qdMatrix<float, 4, 4>&, Point*, Point*, float*, float*, int*, int*)
{
    QD_NOT_BUILT_YET("SelectSurfaceInfo");
}

bool qdvEngine::SelectSurfaceInfo3d(
    const Point&, Point*, Point*, float*, float*, int*, int*, bool*, bool*, int*, bool*, bool*, float)
{
    QD_NOT_BUILT_YET("SelectSurfaceInfo3d");
}

void qdvEngine::IncreaseZoom()
{
    QD_NOT_BUILT_YET("IncreaseZoom");
}

void qdvEngine::DecreaseZoom()
{
    QD_NOT_BUILT_YET("DecreaseZoom");
}

void qdvEngine::IncreaseZoomToBB(const Point&, const Point&)
{
    QD_NOT_BUILT_YET("IncreaseZoomToBB");
}

void qdvEngine::ClearMeasurementPoints(int)
{
    QD_NOT_BUILT_YET("ClearMeasurementPoints");
}

void qdvEngine::AddPartPoint(const Point&)
{
    QD_NOT_BUILT_YET("AddPartPoint");
}

void qdvEngine::ClearPartsPoints(int)
{
    QD_NOT_BUILT_YET("ClearPartsPoints");
}

void qdvEngine::ClearMeasurementDistances(int)
{
    QD_NOT_BUILT_YET("ClearMeasurementDistances");
}

void qdvEngine::SetLabelBackColor(const Point&)
{
    QD_NOT_BUILT_YET("SetLabelBackColor");
}

void qdvEngine::SetLabelTextColor(const Point&)
{
    QD_NOT_BUILT_YET("SetLabelTextColor");
}

void qdvEngine::SetLabelTransparency(float)
{
    QD_NOT_BUILT_YET("SetLabelTransparency");
}

void qdvEngine::SetGougeLabelColors(VerifierUtil::Color, VerifierUtil::Color)
{
    QD_NOT_BUILT_YET("SetGougeLabelColors");
}

void qdvEngine::SetExcessLabelColors(VerifierUtil::Color, VerifierUtil::Color)
{
    QD_NOT_BUILT_YET("SetExcessLabelColors");
}

void qdvEngine::SetPointLabelColors(VerifierUtil::Color, VerifierUtil::Color)
{
    QD_NOT_BUILT_YET("SetPointLabelColors");
}

void qdvEngine::SetDistanceLabelColors(VerifierUtil::Color, VerifierUtil::Color)
{
    QD_NOT_BUILT_YET("SetDistanceLabelColors");
}

void qdvEngine::SetLabelTextMask(const VerifierUtil::qdLabelTextMask&)
{
    QD_NOT_BUILT_YET("SetLabelTextMask");
}

void qdvEngine::SetLabelAppearance(VerifierUtil::qdLabelAppearance)
{
    QD_NOT_BUILT_YET("SetLabelAppearance");
}

VerifierUtil::QDV_ERRORCODE qdvEngine::SetMeasurementVisibility(bool)
{
    QD_NOT_BUILT_YET("SetMeasurementVisibility");
}

float qdvEngine::GetInitialStockVolume() const
{
    QD_NOT_BUILT_YET("GetInitialStockVolume");
}

float qdvEngine::GetCurrentStockVolume() const
{
    QD_NOT_BUILT_YET("GetCurrentStockVolume");
}

std::uint64_t qdvEngine::GetTrianglesDrawn() const
{
    QD_NOT_BUILT_YET("GetTrianglesDrawn");
}

misc::qdAutoPointer<std::vector<std::vector<VerifierUtil::qdPolyLine3dTreeNode>>> qdvEngine::GetIntersectionPlanesStock(
    const Point&, const std::vector<float>&)
{
    QD_NOT_BUILT_YET("GetIntersectionPlanesStock");
}

float qdvEngine::GetRemainingStockHeight(
    const Point&, const float&, const std::vector<VerifierUtil::qdPolyLine3dTreeNode>&, Point&)
{
    QD_NOT_BUILT_YET("GetRemainingStockHeight");
}

void qdvEngine::StartRecord(misc::qdBinOutputStream&)
{
    QD_NOT_BUILT_YET("StartRecord");
}

void qdvEngine::StartRecord(misc::qdstring)
{
    QD_NOT_BUILT_YET("StartRecord");
}

void qdvEngine::StartRecord()
{
    QD_NOT_BUILT_YET("StartRecord");
}

void qdvEngine::SetRecordFlushing(bool)
{
    QD_NOT_BUILT_YET("SetRecordFlushing");
}

void qdvEngine::StopRecord()
{
    QD_NOT_BUILT_YET("StopRecord");
}

bool qdvEngine::IsRecording()
{
    QD_NOT_BUILT_YET("IsRecording");
}

void qdvEngine::OpenPlayer(misc::qdBinInputStream&)
{
    QD_NOT_BUILT_YET("OpenPlayer");
}

void qdvEngine::OpenPlayer(misc::qdstring)
{
    QD_NOT_BUILT_YET("OpenPlayer");
}

bool qdvEngine::IsPlaying()
{
    QD_NOT_BUILT_YET("IsPlaying");
}

misc::qdstring qdvEngine::PlayNextStep()
{
    QD_NOT_BUILT_YET("PlayNextStep");
}

void qdvEngine::ClosePlayer()
{
    QD_NOT_BUILT_YET("ClosePlayer");
}

VerifierUtil::StaticSimulationData qdvEngine::GetStaticSimulationData() const
{
    QD_NOT_BUILT_YET("GetStaticSimulationData");
}

void qdvEngine::LoadSimulation(misc::qdBinInputStream&, const VerifierUtil::StaticSimulationData*)
{
    QD_NOT_BUILT_YET("LoadSimulation");
}

void qdvEngine::LoadSimulation(const misc::qdstring&, const VerifierUtil::StaticSimulationData*)
{
    QD_NOT_BUILT_YET("LoadSimulation");
}

void qdvEngine::SaveSimulation(misc::qdBinOutputStream&, const VerifierUtil::StaticSimulationData*)
{
    QD_NOT_BUILT_YET("SaveSimulation");
}

void qdvEngine::SaveSimulation(const misc::qdstring&, const VerifierUtil::StaticSimulationData*)
{
    QD_NOT_BUILT_YET("SaveSimulation");
}

void qdvEngine::LoadStock(misc::qdBinInputStream&, const VerifierUtil::StaticSimulationData*)
{
    QD_NOT_BUILT_YET("LoadStock");
}

void qdvEngine::LoadStock(const misc::qdstring&, const VerifierUtil::StaticSimulationData*)
{
    QD_NOT_BUILT_YET("LoadStock");
}

void qdvEngine::SaveStock(misc::qdBinOutputStream&, const VerifierUtil::StaticSimulationData*)
{
    QD_NOT_BUILT_YET("SaveStock");
}

void qdvEngine::SaveStock(const misc::qdstring&, const VerifierUtil::StaticSimulationData*)
{
    QD_NOT_BUILT_YET("SaveStock");
}

void qdvEngine::LoadParameters(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("LoadParameters");
}

void qdvEngine::SaveParameters(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("SaveParameters");
}

void qdvEngine::SerializeCurrentStock(misc::qdBinOutputStream&)
{
    QD_NOT_BUILT_YET("SerializeCurrentStock");
}

void qdvEngine::SerializeCurrentStock(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("SerializeCurrentStock");
}

void qdvEngine::DeserializeCurrentStock(misc::qdBinInputStream&)
{
    QD_NOT_BUILT_YET("DeserializeCurrentStock");
}

void qdvEngine::DeserializeCurrentStock(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("DeserializeCurrentStock");
}

void qdvEngine::SerializeSimulatedMoveList(misc::qdBinOutputStream&)
{
    QD_NOT_BUILT_YET("SerializeSimulatedMoveList");
}

void qdvEngine::SerializeSimulatedMoveList(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("SerializeSimulatedMoveList");
}

void qdvEngine::DeserializeSimulatedMoveList(misc::qdBinInputStream&)
{
    QD_NOT_BUILT_YET("DeserializeSimulatedMoveList");
}

void qdvEngine::DeserializeSimulatedMoveList(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("DeserializeSimulatedMoveList");
}

void qdvEngine::SaveRestorePoint(misc::qdBinOutputStream&)
{
    QD_NOT_BUILT_YET("SaveRestorePoint");
}

void qdvEngine::SaveRestorePoint(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("SaveRestorePoint");
}

void qdvEngine::LoadRestorePoint(misc::qdBinInputStream&)
{
    QD_NOT_BUILT_YET("LoadRestorePoint");
}

void qdvEngine::LoadRestorePoint(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("LoadRestorePoint");
}

void qdvEngine::SplitOffClampedChunks(const std::vector<Point>&, float, qdKinetraVerifier&)
{
    QD_NOT_BUILT_YET("SplitOffClampedChunks");
}

void qdvEngine::SplitOffChunksWithIds(const std::vector<int>&, qdKinetraVerifier&)
{
    QD_NOT_BUILT_YET("SplitOffChunksWithIds");
}

void qdvEngine::MergeChunksAfterSplit(qdKinetraVerifier&)
{
    QD_NOT_BUILT_YET("MergeChunksAfterSplit");
}

void qdvEngine::ActivateThreads(qdThreadHandlerInterface&)
{
    QD_NOT_BUILT_YET("ActivateThreads");
}

void qdvEngine::ActivateThreads()
{
    QD_NOT_BUILT_YET("ActivateThreads");
}

void qdvEngine::SuspendThreads()
{
    QD_NOT_BUILT_YET("SuspendThreads");
}

void qdvEngine::SetCuttingResultCallback_And_GetTransformationInfo(VerifierUtil::CuttingResult_TransformationInfo&,
    cadcam::qdToolPartSelector, std::vector<VerifierUtil::qdCuttingResultEntry>*,
    std::vector<VerifierUtil::qdCuttingResultEntry>*, std::vector<VerifierUtil::qdCuttingResultEntry>*)
{
    QD_NOT_BUILT_YET("SetCuttingResultCallback_And_GetTransformationInfo");
}

void qdvEngine::StartEngagementTracking(float, float, float)
{
    QD_NOT_BUILT_YET("StartEngagementTracking");
}

void qdvEngine::StopEngagementTracking()
{
    QD_NOT_BUILT_YET("StopEngagementTracking");
}

float qdvEngine::GetEngagementPrecision() const
{
    QD_NOT_BUILT_YET("GetEngagementPrecision");
}

void qdvEngine::GetEngagmentAngles(float&, AngleIntervals&, AngleIntervals&)
{
    QD_NOT_BUILT_YET("GetEngagmentAngles");
}

void qdvEngine::GetEngagementAngles(
    const std::vector<misc::qdAutoPointer<cadcam::qd2dPolyLine<double>>>&, std::vector<AngleIntervals>&)
{
    QD_NOT_BUILT_YET("GetEngagementAngles");
}

void qdvEngine::GetEngagementAngles(std::vector<AngleIntervals>&, std::vector<AngleIntervals>&)
{
    QD_NOT_BUILT_YET("GetEngagementAngles");
}

void qdvEngine::GetEngagementAngles(float&, AngleIntervals&, AngleIntervals&)
{
    QD_NOT_BUILT_YET("GetEngagementAngles");
}

float qdvEngine::GetCutterDepth()
{
    QD_NOT_BUILT_YET("GetCutterDepth");
}

void qdvEngine::GetEngagementVolumes(std::vector<float>&)
{
    QD_NOT_BUILT_YET("GetEngagementVolumes");
}

void qdvEngine::EnableEngagementTracking(bool)
{
    QD_NOT_BUILT_YET("EnableEngagementTracking");
}

void qdvEngine::GetEngagementAreas(std::vector<float>&)
{
    QD_NOT_BUILT_YET("GetEngagementAreas");
}

void qdvEngine::GetEngagementWidths(std::vector<float>&)
{
    QD_NOT_BUILT_YET("GetEngagementWidths");
}

void qdvEngine::GetEngagementDepths(std::vector<float>&)
{
    QD_NOT_BUILT_YET("GetEngagementDepths");
}

void qdvEngine::EnableVolumeTracking(bool)
{
    QD_NOT_BUILT_YET("EnableVolumeTracking");
}

void qdvEngine::GetRemovedVolumes(std::vector<float>&)
{
    QD_NOT_BUILT_YET("GetRemovedVolumes");
}

void qdvEngine::SetNotificationHandler(const misc::qdAutoPointer<VerifierUtil::NotificationHandler>&)
{
    QD_NOT_BUILT_YET("SetNotificationHandler");
}

const misc::qdAutoPointer<VerifierUtil::NotificationHandler>& qdvEngine::GetNotificationHandler() const
{
    QD_NOT_BUILT_YET("GetNotificationHandler");
}

void qdvEngine::SetLogger(const misc::qdAutoPointer<misc::qdLogger>&)
{
    QD_NOT_BUILT_YET("SetLogger");
}

bool qdvEngine::SetDebugIniName(misc::qdstring)
{
    QD_NOT_BUILT_YET("SetDebugIniName");
}

VerifierUtil::DebugCompareStockResult qdvEngine::DebugCompareStock(
    const misc::qdstring&, const VerifierUtil::DebugCompareStockSettings&, bool)
{
    QD_NOT_BUILT_YET("DebugCompareStock");
}

void qdvEngine::LogCustomMessage(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("LogCustomMessage");
}

void qdvEngine::SetFloatingPointExceptionsEnabled(bool)
{
    QD_NOT_BUILT_YET("SetFloatingPointExceptionsEnabled");
}

bool qdvEngine::GetFloatingPointExceptionEnabled()
{
    QD_NOT_BUILT_YET("GetFloatingPointExceptionEnabled");
}

void qdvEngine::SetMaxMemoryLoad(float)
{
    QD_NOT_BUILT_YET("SetMaxMemoryLoad");
}

float qdvEngine::GetMaxMemoryLoad() const
{
    QD_NOT_BUILT_YET("GetMaxMemoryLoad");
}

void qdvEngine::SetWirePlaneInterpolation(Point, float, float)
{
    QD_NOT_BUILT_YET("SetWirePlaneInterpolation");
}

void qdvEngine::SetNoCutHistory(bool)
{
    QD_NOT_BUILT_YET("SetNoCutHistory");
}

bool qdvEngine::GetNoCutHistory() const
{
    QD_NOT_BUILT_YET("GetNoCutHistory");
}

void qdvEngine::SetClimbAndConventionalThreshold(float)
{
    QD_NOT_BUILT_YET("SetClimbAndConventionalThreshold");
}

float qdvEngine::GetClimbAndConventionalThreshold() const
{
    QD_NOT_BUILT_YET("GetClimbAndConventionalThreshold");
}

bool qdvEngine::DrawDebugOverlay(HWND)
{
    QD_NOT_BUILT_YET("DrawDebugOverlay");
}

std::int64_t qdvEngine::IterateDebugOverlay(std::uint32_t, std::uint64_t, std::int64_t)
{
    QD_NOT_BUILT_YET("IterateDebugOverlay");
}

void qdvEngine::GetExperimentalSettings(VerifierUtil::qdvExperimentalSettings&) const
{
    QD_NOT_BUILT_YET("GetExperimentalSettings");
}

void qdvEngine::SetExperimentalSettings(const VerifierUtil::qdvExperimentalSettings&)
{
    QD_NOT_BUILT_YET("SetExperimentalSettings");
}

void qdvEngine::SetDebugIniSetting(const misc::qdstring&, const misc::qdstring&)
{
    QD_NOT_BUILT_YET("SetDebugIniSetting");
}

misc::qdstring qdvEngine::GetDebugIniSetting(const misc::qdstring&)
{
    QD_NOT_BUILT_YET("GetDebugIniSetting");
}

VerifierUtil::qdExperimentalMethods& qdvEngine::GetExperimentalMethods()
{
    QD_NOT_BUILT_YET("GetExperimentalMethods");
}

void qdvEngine::SetDebugOutputStream(std::wostream&)
{
    QD_NOT_BUILT_YET("SetDebugOutputStream");
}

void qdvEngine::SetDefaultDebugOutputStream(std::wostream&)
{
    QD_NOT_BUILT_YET("SetDefaultDebugOutputStream");
}

void qdvEngine::ResetDefaultDebugOutputStream()
{
    QD_NOT_BUILT_YET("ResetDefaultDebugOutputStream");
}

void qdvEngine::SetRenderOptions(const VerifierUtil::RenderOptions&)
{
    QD_NOT_BUILT_YET("SetRenderOptions");
}

void qdvEngine::GetRenderOptions(VerifierUtil::RenderOptions&) const
{
    QD_NOT_BUILT_YET("GetRenderOptions");
}

bool qdvEngine::CanSetStock(const Point&, const Point&) const
{
    QD_NOT_BUILT_YET("CanSetStock");
}

std::uint64_t qdvEngine::InterpolateCut(float, const Frame&, const Frame&)
{
    QD_NOT_BUILT_YET("InterpolateCut");
}

std::uint64_t qdvEngine::InterpolateCircularCut(float, const Frame&, const Frame&, const Point&, const Point&, float)
{
    QD_NOT_BUILT_YET("InterpolateCircularCut");
}

bool qdvEngine::GetNextInterpolatedCutStep(Frame&, Frame&)
{
    QD_NOT_BUILT_YET("GetNextInterpolatedCutStep");
}
} // namespace Verifier
