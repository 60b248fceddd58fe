// Every kind of call from the host's own code in the middle of a simulation, a picture, a chunk's message, and from a
// second thread that the progress waits for. Prints what each did: compare two versions with diff.
#include "tests/api/MillingHost.h"
#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/interface/StaticSimulationData.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include "meshes/qdMeshHelper.h"
#include <future>
#include <functional>
#include <thread>
#include <cstdio>
using E = qdKinetraVerifier;
using Pt = MillingHost::Point;
// Runs every entry of a long table of engine calls at six places: from the progress, the renderer,
// the chunk message, the end of a move, a second thread, and outside as the plain case. An entry
// pairs the call's source text with a function that makes it. Each pairing gets a new engine; a
// hook makes the call once, Try turns the outcome into text, and a closing cut shows what state
// the engine was left in. One row is printed for each, made to be compared between runs.
struct Call { const char* name; std::function<void(E&)> f; };
// Turns the written code into both the printed name and the body of a function. It is variadic
// because the code may hold commas, and it takes several statements, so an entry can declare the
// variables it passes. The lambda captures nothing: an entry can use e and names at namespace
// scope, but no locals. What a call returns is dropped.
#define C(...) Call{#__VA_ARGS__, [](E& e) { __VA_ARGS__; }}
// These stand at namespace scope so that the entries below can use them without a capture.
const MillingHost::Frame kA = MillingHost::At(0, 5, 10), kB = MillingHost::At(20, 5, 10);
// The text of an entry is part of its printed row, so a change of spacing or arguments shows up as
// a difference when outputs are compared. Entries do not build on each other, since each runs on
// an engine of its own. Many pass null, an id that was not given out before or the name of a
// missing file on purpose, and the refusal is then the result to compare.
const Call kCalls[] = {
 C(e.SetPrecision(1)), C(e.SetMeshQuality(2)), C(e.SetMeshQuality(1)), C(e.SetMeshExportQuality(2)), C(e.ForceDataModel(VerifierUtil::QDV_FM_FIELD)), C(e.ResimulateStock()), C(e.SetConstrainBox(false, {}, {})), C(e.RepairStock()),
 C(bool b; Pt p, q; e.GetConstrainBox(b, p, q)), C(e.GetMesh(nullptr, 0, false)), C(e.GetMeshAboveZLevel(2, 0)), C(e.GetMeshInBoundingBox({0,0,0},{5,5,5},0)), C(e.GetChunkMesh(1, nullptr, 0)), C(e.GetOriginalStockMesh(nullptr)),
 C(e.SetTool(MillingHost::MakeEndMill(10, 20), 3)), C(e.SetTools({})), C(e.SetToolColor({1,1,1},{1,1,1},{1,1,1},{1,1,1},1)), C(e.SetToolVisibility(false)), C(e.SetCustomToolDrawingPosition({})), C(e.EnableCustomToolDrawingPosition(true)), C(e.SetCustomToolDrawing(MillingHost::MakeEndMill(10, 20))), C(e.SetCustomTools({})), C(e.SetOperation(2)), C(e.SetFeed(3)), C(e.SetSpindleSpeed(4)),
 C(e.SetTurningRotaryAxis(e.GetTurningRotaryAxis())), C(e.SetTurningSpindleMode(e.GetTurningSpindleMode())), C(e.ResetTurningSpindleAutoMode()), C(e.ResetStockSpindleAutoMode()), C(e.GetStockIsRotationalSymmetric()), C(e.GetRotationalProfile(0.1f)),
 C(e.GetTarget(0)), C(e.SetTargets({}, false, false)), C(e.ClearTargets()), C(e.SetTargetVisibility(true, 0)), C(e.GetTargetCount()), C(e.CalculateGougeExcess()), C(e.SetDeviationOffset(0.1f)), C(e.SetDeviationOffset(0)), C(e.GetGougeThreshold(-1)), C(e.SetGougeThreshold(0.1f, -1)), C(e.SetExcessThreshold(0.1f, -1)), C(e.ShowGougeLabels(true)), C(e.EnableZGouge(true)), C(e.SetMaxGougeExcessReportSize(10)), C(e.GetGougeList()), C(e.GetExcessList()),
 C(std::vector<VerifierUtil::GougeReport> r; e.GetGougeList(0.1f, r)), C(e.SetCuttingTolerance(0.1f)), C(e.SetMoveID(3)), C(e.SetMoveDescription(L"a")), C(e.MarkChunks()), C(std::vector<int> i; e.GetChunks(i)), C(e.GetNumberOfChunks()), C(std::vector<int> i; e.FindChunksAtPositions({{1,1,1}}, 1, i)), C(e.DeleteChunk(77)), C(e.DeleteChunks(std::vector<int>{})), C(e.DeleteChunks(std::vector<int>{77})), C(e.DeleteChunksTouching({{500,1,1}}, 0.1f)), C(e.DeleteChunksNotTouching({{1,1,1}}, 0.1f)),
 C(Pt p, q; e.GetCurrentStockBoundingBox(p, q)), C(Pt p, q; e.GetWorldBoundingBox(p, q)), C(e.DisableIncrementalChunkDetection()), C(e.EnableIncrementalChunkDetection({})), C(e.IsIncrementalChunkDetectionEnabled()),
 C(e.SetCollisionTolerance(0)), C(e.GetCollisionTolerance()), C(e.SetFluteCollisionTolerance(0)), C(e.GetShaftCollisionTolerance()), C(e.SetRapidCollisionTolerance(0)), C(e.GetRapidCollisionTolerance()), C(e.SetRapidAccelerationTolerance(0)), C(e.SetInitialStockTolerance(0.01f)), C(e.SetSafetyDistance(0)), C(e.SetHolderSafetyDistance(0)), C(e.GetHolderSafetyDistance()),
 C(e.Cut(kA, kB)), C(e.SetCurrentCutTool(0)), C(e.GetCurrentCutTool()), C(e.GetCurrentCutToolPosition()), C(VerifierUtil::VerificationResult r; e.GetVerificationResult(r)), C(e.GetVerificationResult()), C(e.ForceCorrectMaterialRemovalFlag(true)), C(e.BufferedCut(kA, kB)), C(std::vector<VerifierUtil::VerificationResult> r; e.SimulateBufferedCuts(r)), C(e.DiscardBufferedCuts()),
 C(e.SetCollidingChunksEnabled(true)), C(e.SetCollidingChunksEnabled(false)), C(e.GetCollidingChunksEnabled()), C(std::vector<VerifierUtil::ToolChunkCollisions> r; e.GetCollidingChunks(r)), C(e.OnSimulationEnded()), C(e.OnSimulationStopped()), C(VerifierUtil::qdvToolBehavior b; e.GetToolBehavior(b, false)), C(VerifierUtil::qdvToolBehavior b; e.SetToolBehavior(b, false)),
 C(e.SetMoveModes(true, true, true, true)), C(e.SetMoveModes(true, true, true)), C(bool a, b, c, d; e.GetMoveModes(a, b, c, d)), C(e.SetMoveModesForCutToolOnly(true, true, true, true)), C(e.SetCuttingPart(true, false, false, false)), C(e.SetCuttingPartForCutToolOnly(true, false, false, false)), C(bool a, b, c, d; e.GetCuttingPart(a, b, c, d)), C(e.SetRapidMode(false)),
 C(e.BooleanUnify(nullptr)), C(e.BooleanSubtract(nullptr)), C(e.CircularCut(kA, kB, {10, 5, 10}, {0, 0, 1})), C(e.ThreadCut(kA, kB)), C(e.AddCollisionMesh(nullptr, 0.f, {})), C(e.RemoveCollisionMesh(3)), C(e.ClearCollisionMeshes()), C(e.EnableCollisionMesh(3, true)), C(e.EnableAllCollisionMeshes(true)), C(e.MoveCollisionMesh(3, {})), C(e.SetCollisionMeshColor(3, 1, 1, 1, 1)), C(e.SetSafetyDistances(3, {})), C(e.CheckCollisionMeshes()), C(std::vector<int> i; e.GetCollidingMeshes(i)), C(std::vector<VerifierUtil::MeshCollisionReport> i; e.GetCollidingMeshes(i)), C(e.SetDrawCollisionMeshes(true)),
 C(e.FindToolCollisionTime(kA, kB, 0.1f)), C(e.Reset()), C(e.ResetToInitialStock()), C(e.Draw()), C(e.Refine({})), C(e.StartRefine({}, 0)), C(e.StopRefine()), C(e.IsAutoRefine()), C(e.StartAutoRefine(1000, {})), C(e.UpdateAutoRefineLayout({})), C(e.StopAutoRefine()), C(e.SetRefineNotifier({})),
 C(e.SetDrawMode(VerifierUtil::WDM_DEVIATION)), C(e.SetDrawMode(e.GetDrawMode())), C(e.GetDrawMode()), C(e.SetMeshRenderMode(0)), C(e.SetMeshRenderMode(1)), C(e.ForceRedraw()), C(e.SetWorkpieceVisibility(true)), C(e.SetMeshColor(1, 0, 0, 1)), C(float r, g, b, a; e.GetMeshColor(r, g, b, a)), C(e.SetCollisionColor(1, 0, 0, 1)), C(e.GetColorScheme(VerifierUtil::WDM_DEVIATION)), C(float a, b; e.GetColorSchemeExtent(VerifierUtil::WDM_DEVIATION, a, b)), C(e.SetSharpEdgeColor(1, 0, 0, 1)), C(float r, g, b, a; e.GetSharpEdgeColor(r, g, b, a)), C(e.SetShowColorEdges(true)), C(bool b; e.GetShowColorEdges(b)), C(e.SetProjectedCollisionColor(true)), C(bool b; e.GetProjectedCollisionColor(b)), C(e.SetMarkCollidingElementsOnly(true)), C(VerifierUtil::qdvCollisionColorMode m; e.GetCollisionColorMode(m); e.SetCollisionColorMode(m)),
 C(e.Render(nullptr)), C(e.SetTextureHandler(nullptr)), C(e.RegisterResettable(nullptr)), C(e.RegisterMoveFinishedHandler(nullptr)), C(e.SetSectionPlane({0, 0, 1}, 3, true)), C(e.SetSectionPlane({0, 0, 1}, 3, false)), C(Pt n; float d; bool b; e.GetSectionPlane(n, d, b)), C(e.SetSecondarySectionPlane({0, 0, 1}, 3, false)), C(e.SetSectionParameters({1,1,1}, 1, true, false)), C(Pt n; float d; bool b, c; e.GetSectionParameters(n, d, b, c)),
 C(e.SetSelectionMode(e.GetSelectionMode())), C(Pt n; bool b; e.SelectSurfaceInfo3d({5, 5, 20}, &n, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 5)), C(e.IncreaseZoom()), C(e.DecreaseZoom()), C(e.IncreaseZoomToBB({0,0,0},{9,9,9})), C(e.ClearMeasurementPoints(-1)), C(e.AddPartPoint({1,1,1})), C(e.ClearPartsPoints(-1)), C(e.ClearMeasurementDistances(-1)), C(e.SetLabelBackColor({1,1,1})), C(e.SetLabelTextColor({1,1,1})), C(e.SetLabelTransparency(0.5f)), C(e.SetMeasurementVisibility(true)),
 C(e.GetInitialStockVolume()), C(e.GetCurrentStockVolume()), C(e.GetTrianglesDrawn()), C(e.GetIntersectionPlanesStock({0,0,1}, {3})), C(e.StartRecord(misc::qdstring(L"/tmp/attack.rec"))), C(e.SetRecordFlushing(true)), C(e.StopRecord()), C(e.IsRecording()), C(e.IsPlaying()), C(e.PlayNextStep()), C(e.ClosePlayer()), C(e.GetStaticSimulationData()),
 C(e.SaveSimulation(misc::qdstring(L"/tmp/attack.sim"), nullptr)), C(e.SaveStock(misc::qdstring(L"/tmp/attack.sto"), nullptr)), C(e.SaveParameters(misc::qdstring(L"/tmp/attack.par"))), C(e.SerializeCurrentStock(misc::qdstring(L"/tmp/attack.ser"))), C(e.SerializeSimulatedMoveList(misc::qdstring(L"/tmp/attack.mov"))), C(e.SaveRestorePoint(misc::qdstring(L"/tmp/attack.res"))), C(e.LoadStock(misc::qdstring(L"/tmp/attack-none"), nullptr)), C(e.LoadParameters(misc::qdstring(L"/tmp/attack-none"))),
 C(e.SplitOffChunksWithIds({1}, e)), C(e.ActivateThreads()), C(e.SuspendThreads()), C(e.StartEngagementTracking(1, 0, 0)), C(e.StopEngagementTracking()), C(e.GetEngagementPrecision()), C(float v; E::AngleIntervals a, b; e.GetEngagementAngles(v, a, b)), C(e.GetCutterDepth()), C(std::vector<float> v; e.GetEngagementVolumes(v)), C(e.EnableEngagementTracking(true)), C(std::vector<float> v; e.GetEngagementAreas(v)), C(std::vector<float> v; e.GetEngagementWidths(v)), C(e.EnableVolumeTracking(true)), C(std::vector<float> v; e.GetRemovedVolumes(v)),
 C(e.SetNotificationHandler({})), C(e.GetNotificationHandler()), C(e.SetProgressHandler(nullptr)), C(e.SetDebugIniName(L"/tmp/attack-none")), C(e.LogCustomMessage(L"a")), C(e.SetFloatingPointExceptionsEnabled(false)), C(e.SetMaxMemoryLoad(0.9f)), C(e.SetWirePlaneInterpolation({0,0,1}, 0, 1)), C(e.SetNoCutHistory(true)), C(e.SetNoCutHistory(false)), C(e.SetClimbAndConventionalThreshold(0.1f)), C(e.DrawDebugOverlay({})), C(e.IterateDebugOverlay(0, 0, 0)), C(VerifierUtil::qdvExperimentalSettings s; e.GetExperimentalSettings(s); e.SetExperimentalSettings(s)), C(e.SetDebugIniSetting(L"Heal", L"1")), C(e.GetDebugIniSetting(L"Heal")), C(VerifierUtil::RenderOptions o; e.GetRenderOptions(o); e.SetRenderOptions(o)), C(e.CanSetStock({0,0,0},{9,9,9})), C(e.InterpolateCut(1, kA, kB)), C(MillingHost::Frame a, b; e.GetNextInterpolatedCutStep(a, b)),
 C(e.GetExperimentalMethods().InvertStock()), C(e.GetExperimentalMethods().ResetToolRefineFactors()), C(std::vector<int> i; e.GetExperimentalMethods().GetAllCustomToolIds(i)), C(e.GetExperimentalMethods().GetChunkInfo(1)), C(e.GetExperimentalMethods().RemoveAllRestorePoints()), C(e.GetExperimentalMethods().EnableStopOnCollision(false)),
};
// Turns the result into text, so that an exception from the call is not passed on through the
// engine code that is calling the hook. Exceptions of the library give the first 90 characters of
// their message, standard ones are marked "std", and a call that returns gives "done".
std::string Try(const Call& c, E& e)
{
    try { c.f(e); return "done"; }
    catch (const misc::qdException& x) { return x.GetMessage().ToUtf8().substr(0, 90); }
    catch (const std::exception& x) { return std::string("std ") + x.what(); }
}
// Serves as progress handler and as renderer, so one object covers the places progress, render and
// thread. Both ways lead to Go and share its flag, so f runs at most once in the life of the
// object. f has to be set before the engine can send anything.
struct Hook : qdKinetraVerifierProgressHandler, VerifierUtil::qdvAbstractRenderer
{
    std::function<void()> f; bool once = false;
    // The flag is set before f runs, not after. An entry such as a cut may report progress itself,
    // and that would otherwise start f again from within f, without end.
    void Go() { if (!std::exchange(once, true)) f(); }
    // The simulation is not aborted from here, so whatever changes in a row comes from the tried
    // call.
    bool IsAborted() override { return false; }
    void SetCount(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}
    void SetPosition(std::int32_t) override { Go(); }
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override { Go(); }
};
// Makes the call from the message about changed chunks, once only. Unlike the other hooks it
// allows an empty f, because main clears f while the engine may still hold the handler.
struct Chunks : VerifierUtil::qdvChunkDetectionHandler
{
    std::function<void()> f; bool once = false;
    void OnChunksChanged(E&, std::uint64_t, std::uint64_t) override { if (f && !std::exchange(once, true)) f(); }
};
// Makes the call when a move ends, again with the flag set first, so that a cut made by f does not
// come back here. It needs the engine pointer as well, to sign itself off if the engine is
// destroyed while it is registered.
struct Moved : VerifierUtil::qdvMoveFinishedHandler
{
    std::function<void()> f; bool once = false; E* e = nullptr;
    void OnMoveFinished() override { if (!std::exchange(once, true)) f(); }
    void OnEngineDestroyed() override { e->UnregisterMoveFinishedHandler(this); }
};
int main(int argc, char** argv)
{
    // With an argument, only the entries whose text contains it are run, in all six places:
    // "Refine" picks StartRefine, StopRefine and the others with that word.
    const std::string only = argc > 1 ? argv[1] : "";
    for (int where = 0; where < 6; ++where)
        for (const Call& c : kCalls)
        {
            if (!only.empty() && std::string(c.name).find(only) == std::string::npos) continue;
            const char* kWhere[] = {"progress", "render", "chunks", "thread", "outside", "moved"};
            // This text stays if the hook was not reached, which tells such a row from one whose
            // call was made and returned.
            std::string result = "not called", after;
            MillingHost host({0, 0, 0}, {30, 20, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
            Moved moved; E& e = *host.engine; e.SetTool(MillingHost::MakeEndMill(6, 30), 1);
            // The future is declared after the host and the hook and so is destroyed before them.
            // One that comes from std::async waits in its destructor for its thread to end, so the
            // second thread does not outlive the engine it is using, even when an exception leaves
            // the block early.
            Hook hook; std::future<std::string> late;
            try
            {
                if (where == 4) result = Try(c, e);
                else if (where == 5)
                {
                    // The pointer and the function must be in place before registering, as the end
                    // of the next move already uses them.
                    moved.e = &e; moved.f = [&] { result = Try(c, e); }; e.RegisterMoveFinishedHandler(&moved);
                    e.Cut(MillingHost::At(15, -10, 5), MillingHost::At(15, 30, 5)); e.UnregisterMoveFinishedHandler(&moved);
                }
                else if (where == 2)
                {
                    auto h = misc::MakeAutoPointer<Chunks>(); h->f = [&] { result = Try(c, e); };
                    e.EnableIncrementalChunkDetection(h);
                    // The mill is 6 wide and goes along x = 15 below the block's bottom. It takes
                    // away x 12 to 18 over the whole height and leaves two pieces, 0 to 12 and 18
                    // to 30, so there is a change of chunks to report.
                    e.Cut(MillingHost::At(15, -10, -5), MillingHost::At(15, 30, -5));
                    // If no message has come yet, the closing cut would otherwise make the call
                    // after all, and at another place than the row names.
                    h->f = {};
                }
                else
                {
                    // Covers progress, render and thread. For the thread, the handler starts the
                    // call elsewhere and waits up to 400 ms for it while the simulation stands
                    // still inside the handler. If the call needs something the simulation holds,
                    // it cannot end in that time, and "WAITS" is noted.
                    hook.f = [&] {
                        if (where != 3) { result = Try(c, e); return; }
                        late = std::async(std::launch::async, [&] { return Try(c, e); });
                        result = late.wait_for(std::chrono::milliseconds(400)) == std::future_status::ready ? late.get() : "WAITS"; };
                    // For render the progress handler is left out, as the progress of the
                    // simulation would otherwise use up the one call before the picture is drawn.
                    if (where != 1) e.SetProgressHandler(&hook);
                    // Ten equal moves through the block give the simulation something to report
                    // progress on.
                    for (int i = 0; i < 10; ++i) e.BufferedCut(MillingHost::At(-10, 10, 15), MillingHost::At(40, 10, 15));
                    std::vector<VerifierUtil::VerificationResult> r; e.SimulateBufferedCuts(r);
                    if (where == 1) e.Render(&hook);
                    // A call that had to wait can go on once the simulation is over. It is waited
                    // for here, before the engine is used again, and its answer is dropped, so the
                    // row keeps "WAITS". After a call that ended in time the future is no longer
                    // valid, and there is nothing to get.
                    if (late.valid()) late.get();
                    // The hook is destroyed before the host, so the engine must not keep a pointer
                    // to it.
                    e.SetProgressHandler(nullptr);
                }
                // The same cut ends every place, and its volume shows whether the engine still
                // works and what the call changed. Where the call leaves stock, tool and settings
                // alone, outside gives about 12000 - 30 * 6 * 10 = 10200. Progress, render and
                // thread give the same, as their moves at z 15 lie within this slot. Chunks comes
                // to about 8160 and moved to about 8760, because of the slot across.
                e.Cut(MillingHost::At(-10, 10, 10), MillingHost::At(40, 10, 10));
                char t[40]; std::snprintf(t, 40, "%.6g", e.GetCurrentStockVolume()); after = t;
            }
            catch (const misc::qdException& x) { after = "then " + x.GetMessage().ToUtf8().substr(0, 90); }
            // Flushed row by row, so that after a crash or a hang the output ends with the last
            // finished call, and the next entry in the table is the one to look at.
            std::printf("%s | %s | %s | %s\n", kWhere[where], c.name, result.c_str(), after.c_str()); std::fflush(stdout);
        }
}
