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
misc::qdAutoPointer<std::list<cadcam::qd2dPolyLine<float>>> qdvEngine::GetRotationalProfileLinearized(float)
{
    QD_NOT_BUILT_YET("GetRotationalProfileLinearized");
}

misc::qdAutoPointer<std::list<qdKinetraVerifier::Contour>> qdvEngine::GetRotationalProfile(float)
{
    QD_NOT_BUILT_YET("GetRotationalProfile");
}

void qdvEngine::ShowGougeLabels(bool)
{
    QD_NOT_BUILT_YET("ShowGougeLabels");
}

void qdvEngine::ShowExcessLabels(bool)
{
    QD_NOT_BUILT_YET("ShowExcessLabels");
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

void qdvEngine::SetVSync(bool)
{
    QD_NOT_BUILT_YET("SetVSync");
}

void qdvEngine::GetVSync(bool&) const
{
    QD_NOT_BUILT_YET("GetVSync");
}

void qdvEngine::SetTextureHandler(VerifierUtil::qdCutMaterialTextureHandlerParameters*)
{
    QD_NOT_BUILT_YET("SetTextureHandler");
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

VerifierUtil::DebugCompareStockResult qdvEngine::DebugCompareStock(
    const misc::qdstring&, const VerifierUtil::DebugCompareStockSettings&, bool)
{
    QD_NOT_BUILT_YET("DebugCompareStock");
}

bool qdvEngine::DrawDebugOverlay(HWND)
{
    QD_NOT_BUILT_YET("DrawDebugOverlay");
}

std::int64_t qdvEngine::IterateDebugOverlay(std::uint32_t, std::uint64_t, std::int64_t)
{
    QD_NOT_BUILT_YET("IterateDebugOverlay");
}
} // namespace Verifier
