// One host thread makes every call that takes no lock, and some others, while its stock is refined. See README.md.
#include "qdVerifierUtil/src/interface/RefineNotifier.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/meshes/MeshTesting.h"

#include <atomic>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <iostream>
#include <thread>

// Counts what the engine reports. The counters are atomic because main reads them while a
// refinement may still be reporting from another thread.
struct Notifier : VerifierUtil::RefineNotifier
{
    void OnRedrawNeeded() override { ++redraws; }
    void OnStarted(bool) override {}
    // Nothing else raises ends, so a refinement that reports a failure alone leaves the loop in
    // main running until its deadline.
    void OnFinished() override { ++ends; }
    void OnFailed(misc::qdAutoPointer<misc::qdException> e) override
    {
        if (e)
            std::cerr << "REFINEMENT: " << e->GetFullMessage().ToUtf8() << "\n";
    }
    void OnProgress(float, float, float) override {}
    std::atomic<int> redraws = 0, ends = 0;
};

int main(int, char** argv)
{
    using P = cadcam::qdTPoint3d<float>;
    MillingHost host({0, 0, 0}, {48, 32, 10}, 2, VerifierUtil::QDV_FM_DEXELBLOCK);
    auto& e = *host.engine;
    auto& x = e.GetExperimentalMethods();
    const auto notifier = misc::MakeAutoPointer<Notifier>();
    // The view isn't named again, but it must exist before e.Draw(), since OpenGL draws into the
    // context that is current on the calling thread.
    const OpenGLView view(64);
    e.SetRefineNotifier(notifier);
    // One mesh serves as target and as collision mesh. Its top at 5 is level with the cut at y =
    // 10, while the cut at y = 20 runs at -1, below its bottom, and so goes through the target.
    const auto box = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({2, 2, 0}, {46, 30, 5}));
    e.SetTarget(box, false);
    // The loop hands this id to SetCollisionMeshColor and EnableCollisionMesh.
    const int clamp = e.AddCollisionMesh(box, 1.f, host.At(0, 0, 20));
    e.SetTool(MillingHost::MakeEndMill(5, 40), 0);
    // The first argument must be given, as the number of a draw mode. It is cast without a check
    // of its range.
    e.SetDrawMode(static_cast<VerifierUtil::WorkpieceDrawModes>(std::atoi(argv[1])));
    for (const float y : {10.f, 20.f})
        e.Cut(host.At(-5, y, y == 20 ? -1.f : 5.f), host.At(60, y, y == 20 ? -1.f : 5.f));
    e.CheckCollisionMeshes();
    e.Draw();
    // The box reaches beyond the stock on all sides, so none of the stock is left out. The loop
    // below has to overlap with this refinement to be of use.
    e.StartRefine({{{-10, -10, -10}, {100, 100, 100}, 4, 0}}, 0);
    // Counts rounds of the loop, not single calls of the engine.
    int calls = 0;
    const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(240);
    while (notifier->ends == 0 && std::chrono::steady_clock::now() < end)
    {
        // Runs through 0.1 to 0.8 and then 0, as the ninth round gives 9 % 9 = 0. So setters that
        // take it get another value than in the round before, and b flips each time.
        const float v = 0.1f * static_cast<float>(++calls % 9);
        const bool b = calls % 2;
        P p{v, 1, 1}, q;
        float f = 0, g = 0, h = 0, k = 0;
        bool c;
        int i;
        std::vector<int> ids;
        // The commas only put calls in sequence, from left to right. Results are dropped, as what
        // counts is that the engine's state is read or written meanwhile.
        e.GetDataModel(), e.GetCurrentStockDataModel(), e.GetPrecision(), e.GetCurrentStockPrecision();
        e.GetMeshQuality(i), e.GetMeshExportQuality(), e.HasStock(), e.SetCheckStock(b), e.GetCheckStock();
        e.SetForceWatertightTriangulation(b), e.SetMeshImportSmoothNormals(b);
        e.SetCustomToolDrawingPosition(host.At(v, 0, 0)), e.EnableCustomToolDrawingPosition(b);
        e.GetStockSpindleMode(), e.GetTurningRotaryAxis(), e.GetTurningSpindleMode();
        e.GetTarget(0), e.GetTargetCount(), e.GetDeviationOffset(), e.GetGougeThreshold(0), e.GetExcessThreshold(0);
        e.ShowGougeLabels(b), e.ShowExcessLabels(b), e.IsZGougeEnabled(), e.GetTargetTolerance();
        e.SetMaxGougeExcessReportSize(calls), e.SetTargetVisibility(b, 0);
        e.GetWorldBoundingBox(p, q), e.IsIncrementalChunkDetectionEnabled(), e.DisableIncrementalChunkDetection();
        e.SetCollidingChunksEnabled(b), e.GetCollisionTolerance(), e.GetRapidCollisionTolerance();
        e.GetFluteSafetyDistance(), e.GetInitialStockTolerance(), e.GetCurrentCutTool(), e.GetCurrentCutToolPosition();
        e.GetVerificationResult();
        VerifierUtil::qdvToolBehavior behavior;
        e.GetToolBehavior(behavior, b), e.GetDrawCollisionMeshes(), e.SetDrawCollisionMeshes(b);
        e.IsAutoRefine(), e.GetDrawMode(), e.GetMeshColor(f, g, h, k), e.GetSharpEdgeColor(f, g, h, k);
        e.GetProjectedCollisionColor(c), e.GetMarkCollidingElementsOnly(c), e.GetSectionPlane(q, f, c);
        // GetWorldBoundingBox was given p above, so it is set again to a direction of length 1
        // before it serves as the normal of the section planes.
        p = {1, 0, 0};
        e.SetSectionPlane(p, v, false), e.SetSecondarySectionPlane(p, v, false), e.SetSectionParameters(p, v, b, b);
        // The selection mode is written back as it was read, so the setter runs without choosing
        // another mode.
        e.SetSelectionMode(e.GetSelectionMode()), e.AddPartPoint(p), e.ClearPartsPoints(0), e.ClearMeasurementPoints(0);
        e.SetLabelBackColor(p), e.SetLabelTextColor(p), e.SetLabelTransparency(v), e.SetMeasurementVisibility(b);
        e.GetInitialStockVolume(), e.GetEngagementPrecision(), e.GetNotificationHandler();
        // The load stays between 0.9 and 0.908, as v is at most 0.8.
        e.SetNotificationHandler({}), e.SetMaxMemoryLoad(0.9f + v / 100), e.GetNoCutHistory();
        e.SetFloatingPointExceptionsEnabled(false), e.SetPrecision(2), e.SetMoveID(v), e.SetMoveDescription(L"a");
        e.SetRapidMode(b), e.SetOperation(calls), e.SetToolColor(v, v, v, 1), e.SetToolVisibility(b);
        e.SetCurrentCutTool(0), e.GetCollidingMeshes(ids), e.SetCollisionMeshColor(clamp, v, v, v, 1);
        e.EnableCollisionMesh(clamp, b), e.EnableAllCollisionMeshes(b), e.GetCutterDepth();
        e.EnableEngagementTracking(b), e.EnableVolumeTracking(b), e.SetWorkpieceVisibility(b);
        e.SetMeshExportQuality(1), x.IsTurningSpindleOn(), x.EnableStopOnCollision(b), x.GetAllCustomToolIds(ids);
        e.SetDebugIniSetting(L"MaxRefineFactor", L"8"), e.GetDebugIniSetting(L"MaxRefineFactor");
        // Limits the loop to 240,000 rounds at most before the deadline.
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    // 0 ends means that the deadline stopped the loop, not the refinement.
    std::printf("draw mode %s: %d calls, %d redraws, %d ends\n", argv[1], calls, notifier->redraws.load(),
        notifier->ends.load());
}
