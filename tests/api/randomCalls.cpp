#include "foundation/float_exception.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dLine.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/qdMoveTypes.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "qdverifiermath/qdMatrix.h"
#include "tests/api/MillingHost.h"
#include "tests/foundation/streams/StreamTesting.h"

#include <gtest/gtest.h>

#include <cmath>
#include <iostream>
#include <limits>
#include <random>
#include <tuple>

namespace
{
using Verifier = qdKinetraVerifier;
using Point = MillingHost::Point;
using Frame = MillingHost::Frame;
using Mesh = cadcam::qdTMesh<float>;

/// Makes arguments of every type: most of them make sense, and some don't.
class Arguments
{
public:
    explicit Arguments(std::uint32_t seed) : m_random(seed) {}

    std::size_t Pick(std::size_t count) { return std::uniform_int_distribution<std::size_t>(0, count - 1)(m_random); }
    bool Chance(int percent) { return Pick(100) < static_cast<std::size_t>(percent); }

    template <class T>
    T Make()
    {
        return Make(std::type_identity<T>());
    }

private:
    template <class T>
    using Type = std::type_identity<T>;

    static constexpr float kInfinity = std::numeric_limits<float>::infinity();

    float Between(float low, float high) { return std::uniform_real_distribution(low, high)(m_random); }
    float Odd()
    {
        constexpr float kOdd[] = {0, 0, -1, 1e-30f, 1e30f, -1e30f, kInfinity, -kInfinity, std::nanf("")};
        return kOdd[Pick(std::size(kOdd))];
    }

    template <class T>
    requires std::is_enum_v<T> T Make(Type<T>)
    {
        return static_cast<T>(static_cast<int>(Pick(18)) - (Chance(5) ? 3 : 0));
    }

    template <class T>
    requires std::is_pointer_v<T> T Make(Type<T>) { return nullptr; }

    template <class T>
    std::vector<T> Make(Type<std::vector<T>>)
    {
        std::vector<T> items;
        for (std::size_t i = Pick(4); i > 0; --i)
            items.push_back(Make<T>());
        return items;
    }

    bool Make(Type<bool>) { return Chance(50); }
    int Make(Type<int>) { return Chance(5) ? 2147483647 : static_cast<int>(Pick(6)) - 1; }
    std::uint64_t Make(Type<std::uint64_t>) { return Pick(4); }
    std::uint32_t Make(Type<std::uint32_t>) { return static_cast<std::uint32_t>(Pick(64)); }
    float Make(Type<float>) { return Chance(15) ? Odd() : Between(0, 10); }
    Point Make(Type<Point>)
    {
        const auto component = [this] { return Chance(2) ? Odd() : std::round(Between(-5, 35)); };
        return {component(), component(), component()};
    }
    Frame Make(Type<Frame>)
    {
        Frame frame{Make<Point>(), {}};
        if (Chance(40))
            frame.rotation = {1, Between(-0.3f, 0.3f), Between(-0.3f, 0.3f), Chance(5) ? Odd() : 0};
        return frame;
    }
    misc::qdstring Make(Type<misc::qdstring>) { return Chance(50) ? L"%s %n" : L""; }
    Verifier::ToolPointer Make(Type<Verifier::ToolPointer>)
    {
        if (Chance(5))
            return {};
        return MillingHost::MakeEndMill(2.0 + static_cast<double>(Pick(8)), 5.0 + static_cast<double>(Pick(20)));
    }
    Verifier::MeshPointer Make(Type<Verifier::MeshPointer>)
    {
        if (Chance(5))
            return {};
        Mesh::Points points{Make<Point>(), Make<Point>(), Make<Point>(), Make<Point>()};
        Mesh::Triangles triangles;
        for (const auto& [a, b, c] : {std::array<std::uint32_t, 3>{0, 2, 1}, {0, 1, 3}, {1, 2, 3}, {0, 3, 2}})
            if (!Chance(3))
                triangles.push_back({{a, b, Chance(1) ? 99 : c}});
        return misc::MakeAutoPointer<Mesh>(points, triangles, MillingHost::kMetric);
    }
    Verifier::Contour Make(Type<Verifier::Contour>)
    {
        Verifier::Contour contour;
        cadcam::qdTPoint2d<float> start{0, Between(0, 10)};
        for (std::size_t i = Pick(4); i > 0; --i)
        {
            const cadcam::qdTPoint2d<float> end{Between(0, 30), Between(-1, 15)};
            contour.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<float>>(start, end));
            start = end;
        }
        return contour;
    }
    VerifierUtil::qdSetToolParameters Make(Type<VerifierUtil::qdSetToolParameters>)
    {
        return {Make<Verifier::ToolPointer>(), Make<int>()};
    }
    VerifierUtil::qdSetCustomToolParameters Make(Type<VerifierUtil::qdSetCustomToolParameters>)
    {
        return {Make<Verifier::ToolPointer>(), Make<int>(), Make<Frame>()};
    }
    VerifierUtil::TargetData Make(Type<VerifierUtil::TargetData>)
    {
        return {Make<Verifier::MeshPointer>(), Make<float>(), Make<float>()};
    }
    VerifierUtil::RefineBox Make(Type<VerifierUtil::RefineBox>)
    {
        const Point a = Make<Point>();
        const Point b = Make<Point>();
        return {{a.x, a.y, a.z}, {b.x, b.y, b.z}, static_cast<int>(Pick(5)) - 1, 7};
    }
    VerifierUtil::qdvToolBehavior Make(Type<VerifierUtil::qdvToolBehavior>)
    {
        VerifierUtil::qdvToolBehavior behavior;
        for (auto* part : {&behavior.Flute, &behavior.Shaft, &behavior.Arbor, &behavior.Holder})
            *part = {Chance(50), Chance(50), Chance(50), Chance(50), Chance(50), Chance(50), Chance(20)};
        behavior.EccentricMode = Chance(10);
        return behavior;
    }
    VerifierUtil::qdPolyLine3dTreeNode Make(Type<VerifierUtil::qdPolyLine3dTreeNode>) { return {}; }

    /// Whatever a call fills or takes as it is.
    template <class T>
    T Make(Type<T>)
    {
        return {};
    }

    std::mt19937 m_random;
};

using Call = std::function<void(Verifier&, Arguments&)>;

/// Loads what the engine saves, maybe after a cut.
template <class Save, class Load>
Call MakeRoad(const Save& save, const Load& load)
{
    return [save, load](Verifier& engine, Arguments& arguments)
    {
        misc::qdMemoryIOStream saved;
        save(engine, saved);
        if (arguments.Chance(50))
            engine.Cut(arguments.Make<Frame>(), arguments.Make<Frame>());
        std::string bytes = GetContent(saved);
        misc::qdMemoryIOStream stream;
        stream.Attach(bytes.data(), bytes.size());
        load(engine, stream);
    };
}

template <class... Parameters, class Method>
Call MakeCallOf(Method method)
{
    return [method](Verifier& engine, Arguments& arguments)
    {
        std::tuple<std::decay_t<Parameters>...> values{arguments.Make<std::decay_t<Parameters>>()...};
        std::apply([&](auto&... value) { (engine.*method)(static_cast<Parameters>(value)...); }, values);
    };
}
template <class Result, class... Parameters>
Call MakeCall(Result (Verifier::*method)(Parameters...))
{
    return MakeCallOf<Parameters...>(method);
}
template <class Result, class... Parameters>
Call MakeCall(Result (Verifier::*method)(Parameters...) const)
{
    return MakeCallOf<Parameters...>(method);
}

struct NamedCall
{
    const char* name;
    Call call;
};

#define QD_CALL(name)                                                                                                  \
    NamedCall                                                                                                          \
    {                                                                                                                  \
#name, MakeCall(&Verifier::name)                                                                               \
    }

const NamedCall kCalls[] = {
    QD_CALL(ForceDataModel),
    QD_CALL(GetDataModel),
    QD_CALL(GetCurrentStockDataModel),
    QD_CALL(GetPrecision),
    QD_CALL(GetCurrentStockPrecision),
    QD_CALL(SetMeshQuality),
    QD_CALL(GetMeshQuality),
    QD_CALL(SetMeshExportQuality),
    QD_CALL(GetMeshExportQuality),
    QD_CALL(SetStockCylinder),
    QD_CALL(SetStockCube),
    QD_CALL(HasStock),
    QD_CALL(ResimulateStock),
    QD_CALL(SetConstrainBox),
    QD_CALL(SetCheckStock),
    QD_CALL(GetCheckStock),
    QD_CALL(RepairStock),
    QD_CALL(GetConstrainBox),
    QD_CALL(GetMesh),
    QD_CALL(GetMeshAboveZLevel),
    QD_CALL(GetMeshInBoundingBox),
    QD_CALL(GetChunkMesh),
    QD_CALL(GetOriginalStockMesh),
    QD_CALL(SetForceWatertightTriangulation),
    QD_CALL(GetForceWatertightTriangulation),
    QD_CALL(SetMeshImportSmoothNormals),
    QD_CALL(GetMeshImportSmoothNormals),
    QD_CALL(SetTool),
    QD_CALL(SetTools),
    QD_CALL(SetToolVisibility),
    QD_CALL(SetCustomToolDrawingPosition),
    QD_CALL(EnableCustomToolDrawingPosition),
    QD_CALL(SetCustomToolDrawing),
    QD_CALL(SetCustomTools),
    QD_CALL(SetOperation),
    QD_CALL(SetFeed),
    QD_CALL(SetSpindleSpeed),
    QD_CALL(SetStockSpindleMode),
    QD_CALL(GetStockSpindleMode),
    QD_CALL(ResetStockSpindleAutoMode),
    QD_CALL(SetStockSpindleAxis),
    QD_CALL(GetStockSpindleAxis),
    QD_CALL(SetTurningRotaryAxis),
    QD_CALL(GetTurningRotaryAxis),
    QD_CALL(SetTurningSpindleMode),
    QD_CALL(GetTurningSpindleMode),
    QD_CALL(ResetTurningSpindleAutoMode),
    QD_CALL(GetStockIsRotationalSymmetric),
    QD_CALL(GetRotationalProfileLinearized),
    QD_CALL(GetRotationalProfile),
    QD_CALL(SetStockRevolved),
    QD_CALL(SetTarget),
    QD_CALL(GetTarget),
    QD_CALL(SetTargets),
    QD_CALL(ClearTargets),
    QD_CALL(SetTargetVisibility),
    QD_CALL(SetTargetColor),
    QD_CALL(GetTargetCount),
    QD_CALL(CalculateGougeExcess),
    QD_CALL(GetDeviationOffset),
    QD_CALL(SetDeviationOffset),
    QD_CALL(GetGougeThreshold),
    QD_CALL(SetGougeThreshold),
    QD_CALL(GetExcessThreshold),
    QD_CALL(SetExcessThreshold),
    QD_CALL(ShowGougeLabels),
    QD_CALL(ShowExcessLabels),
    QD_CALL(EnableZGouge),
    QD_CALL(IsZGougeEnabled),
    QD_CALL(SetMaxGougeExcessReportSize),
    QD_CALL(GetMaxGougeExcessReportSize),
    QD_CALL(SetGougeReportMode),
    QD_CALL(GetGougeReportMode),
    QD_CALL(SetExcessReportMode),
    QD_CALL(GetExcessReportMode),
    QD_CALL(GetTargetTolerance),
    QD_CALL(SetTargetTolerance),
    QD_CALL(GetCuttingTolerance),
    QD_CALL(SetCuttingTolerance),
    QD_CALL(SetMoveDescription),
    QD_CALL(MarkChunks),
    QD_CALL(GetChunks),
    QD_CALL(GetNumberOfChunks),
    QD_CALL(FindChunksAtPositions),
    QD_CALL(DeleteChunk),
    QD_CALL(DeleteChunks),
    QD_CALL(DeleteChunksNotTouching),
    QD_CALL(DeleteChunksTouching),
    QD_CALL(GetCurrentStockBoundingBox),
    QD_CALL(GetWorldBoundingBox),
    QD_CALL(DisableIncrementalChunkDetection),
    QD_CALL(IsIncrementalChunkDetectionEnabled),
    QD_CALL(SetCollisionTolerance),
    QD_CALL(GetCollisionTolerance),
    QD_CALL(SetFluteCollisionTolerance),
    QD_CALL(GetFluteCollisionTolerance),
    QD_CALL(SetShaftCollisionTolerance),
    QD_CALL(GetShaftCollisionTolerance),
    QD_CALL(SetArborCollisionTolerance),
    QD_CALL(GetArborCollisionTolerance),
    QD_CALL(SetHolderCollisionTolerance),
    QD_CALL(GetHolderCollisionTolerance),
    QD_CALL(SetRapidCollisionTolerance),
    QD_CALL(GetRapidCollisionTolerance),
    QD_CALL(SetRapidAccelerationTolerance),
    QD_CALL(GetRapidAccelerationTolerance),
    QD_CALL(GetInitialStockTolerance),
    QD_CALL(SetInitialStockTolerance),
    QD_CALL(SetSafetyDistance),
    QD_CALL(GetSafetyDistance),
    QD_CALL(SetFluteSafetyDistance),
    QD_CALL(GetFluteSafetyDistance),
    QD_CALL(SetShaftSafetyDistance),
    QD_CALL(GetShaftSafetyDistance),
    QD_CALL(SetArborSafetyDistance),
    QD_CALL(GetArborSafetyDistance),
    QD_CALL(SetHolderSafetyDistance),
    QD_CALL(GetHolderSafetyDistance),
    QD_CALL(Cut),
    QD_CALL(SetCurrentCutTool),
    QD_CALL(GetCurrentCutTool),
    QD_CALL(GetCurrentCutToolPosition),
    QD_CALL(RegisterMoveFinishedHandler),
    QD_CALL(UnregisterMoveFinishedHandler),
    QD_CALL(ForceCorrectMaterialRemovalFlag),
    QD_CALL(BufferedCut),
    QD_CALL(SimulateBufferedCuts),
    QD_CALL(DiscardBufferedCuts),
    QD_CALL(SetCollidingChunksEnabled),
    QD_CALL(GetCollidingChunksEnabled),
    QD_CALL(GetCollidingChunks),
    QD_CALL(OnSimulationEnded),
    QD_CALL(OnSimulationStopped),
    QD_CALL(SetToolBehavior),
    QD_CALL(GetToolBehavior),
    QD_CALL(SetMoveModesForCutToolOnly),
    QD_CALL(GetMoveModes),
    QD_CALL(SetCuttingPart),
    QD_CALL(SetCuttingPartForCutToolOnly),
    QD_CALL(GetCuttingPart),
    QD_CALL(SetRapidMode),
    QD_CALL(BooleanUnify),
    QD_CALL(BooleanSubtract),
    QD_CALL(BooleanIntersect),
    QD_CALL(CircularCut),
    QD_CALL(BufferedCircularCut),
    QD_CALL(CircularSweepCut),
    QD_CALL(BufferedCircularSweepCut),
    QD_CALL(RemoveCollisionMesh),
    QD_CALL(ClearCollisionMeshes),
    QD_CALL(EnableCollisionMesh),
    QD_CALL(EnableAllCollisionMeshes),
    QD_CALL(MoveCollisionMesh),
    QD_CALL(SetCollisionMeshColor),
    QD_CALL(SetSafetyDistances),
    QD_CALL(CheckCollisionMeshes),
    QD_CALL(GetDrawCollisionMeshes),
    QD_CALL(SetDrawCollisionMeshes),
    QD_CALL(SimulateMotion),
    QD_CALL(Reset),
    QD_CALL(ResetToInitialStock),
    QD_CALL(Draw),
    QD_CALL(Refine),
    QD_CALL(StartRefine),
    QD_CALL(StopRefine),
    QD_CALL(IsAutoRefine),
    QD_CALL(StartAutoRefine),
    QD_CALL(UpdateAutoRefineLayout),
    QD_CALL(StopAutoRefine),
    QD_CALL(SetDrawMode),
    QD_CALL(GetDrawMode),
    QD_CALL(SetMeshRenderMode),
    QD_CALL(ForceRedraw),
    QD_CALL(SetWorkpieceVisibility),
    QD_CALL(SetMeshColor),
    QD_CALL(GetMeshColor),
    QD_CALL(SetCollisionColor),
    QD_CALL(GetColorScheme),
    QD_CALL(GetColorSchemeExtent),
    QD_CALL(SetSharpEdgeColor),
    QD_CALL(GetSharpEdgeColor),
    QD_CALL(SetShowColorEdges),
    QD_CALL(GetShowColorEdges),
    QD_CALL(SetProjectedCollisionColor),
    QD_CALL(GetProjectedCollisionColor),
    QD_CALL(SetMarkCollidingElementsOnly),
    QD_CALL(GetMarkCollidingElementsOnly),
    QD_CALL(SetCollisionColorMode),
    QD_CALL(GetCollisionColorMode),
    QD_CALL(IsOwnerDraw),
    QD_CALL(SetVSync),
    QD_CALL(GetVSync),
    QD_CALL(Render),
    QD_CALL(SetTextureHandler),
    QD_CALL(RegisterResettable),
    QD_CALL(UnregisterResettable),
    QD_CALL(SetSectionPlane),
    QD_CALL(GetSectionPlane),
    QD_CALL(SetSecondarySectionPlane),
    QD_CALL(GetSecondarySectionPlane),
    QD_CALL(SetSectionParameters),
    QD_CALL(GetSectionParameters),
    QD_CALL(SetSelectionMode),
    QD_CALL(GetSelectionMode),
    QD_CALL(Select),
    QD_CALL(SelectSurfaceInfo),
    QD_CALL(SelectSurfaceInfo3d),
    QD_CALL(IncreaseZoom),
    QD_CALL(DecreaseZoom),
    QD_CALL(IncreaseZoomToBB),
    QD_CALL(ClearMeasurementPoints),
    QD_CALL(AddPartPoint),
    QD_CALL(ClearPartsPoints),
    QD_CALL(ClearMeasurementDistances),
    QD_CALL(SetLabelBackColor),
    QD_CALL(SetLabelTextColor),
    QD_CALL(SetLabelTransparency),
    QD_CALL(SetGougeLabelColors),
    QD_CALL(SetExcessLabelColors),
    QD_CALL(SetPointLabelColors),
    QD_CALL(SetDistanceLabelColors),
    QD_CALL(SetLabelTextMask),
    QD_CALL(SetLabelAppearance),
    QD_CALL(SetMeasurementVisibility),
    QD_CALL(GetInitialStockVolume),
    QD_CALL(GetCurrentStockVolume),
    QD_CALL(GetTrianglesDrawn),
    QD_CALL(GetIntersectionPlanesStock),
    QD_CALL(GetRemainingStockHeight),
    QD_CALL(SetRecordFlushing),
    QD_CALL(IsRecording),
    QD_CALL(IsPlaying),
    QD_CALL(GetStaticSimulationData),
    QD_CALL(SuspendThreads),
    QD_CALL(SetCuttingResultCallback_And_GetTransformationInfo),
    QD_CALL(StopEngagementTracking),
    QD_CALL(GetEngagementPrecision),
    QD_CALL(GetEngagmentAngles),
    QD_CALL(GetCutterDepth),
    QD_CALL(GetEngagementVolumes),
    QD_CALL(EnableEngagementTracking),
    QD_CALL(GetEngagementAreas),
    QD_CALL(GetEngagementWidths),
    QD_CALL(GetEngagementDepths),
    QD_CALL(EnableVolumeTracking),
    QD_CALL(GetRemovedVolumes),
    QD_CALL(GetNotificationHandler),
    QD_CALL(SetProgressHandler),
    QD_CALL(LogCustomMessage),
    QD_CALL(SetFloatingPointExceptionsEnabled),
    QD_CALL(GetFloatingPointExceptionEnabled),
    QD_CALL(GetMaxMemoryLoad),
    QD_CALL(SetWirePlaneInterpolation),
    QD_CALL(SetNoCutHistory),
    QD_CALL(GetNoCutHistory),
    QD_CALL(SetClimbAndConventionalThreshold),
    QD_CALL(GetClimbAndConventionalThreshold),
    QD_CALL(DrawDebugOverlay),
    QD_CALL(IterateDebugOverlay),
    QD_CALL(GetExperimentalSettings),
    QD_CALL(SetExperimentalSettings),
    QD_CALL(GetDebugIniSetting),
    QD_CALL(ResetDefaultDebugOutputStream),
    QD_CALL(SetRenderOptions),
    QD_CALL(GetRenderOptions),
    QD_CALL(CanSetStock),
    QD_CALL(InterpolateCut),
    QD_CALL(InterpolateCircularCut),
    QD_CALL(GetNextInterpolatedCutStep),
    {"SetToolColor", MakeCall(static_cast<void (Verifier::*)(float, float, float, float)>(&Verifier::SetToolColor))},
    {"GetGougeList", MakeCall(static_cast<std::vector<VerifierUtil::GougeReport> (Verifier::*)()>(&Verifier::GetGougeList))},
    {"GetExcessList", MakeCall(static_cast<std::vector<VerifierUtil::GougeReport> (Verifier::*)()>(&Verifier::GetExcessList))},
    {"SetMoveID", MakeCall(static_cast<void (Verifier::*)(float)>(&Verifier::SetMoveID))},
    {"GetVerificationResult", MakeCall(static_cast<std::uint32_t (Verifier::*)()>(&Verifier::GetVerificationResult))},
    {"SetMoveModes", MakeCall(static_cast<VerifierUtil::QDV_ERRORCODE (Verifier::*)(bool, bool, bool, bool)>(&Verifier::SetMoveModes))},
    {"ThreadCut", MakeCall(static_cast<bool (Verifier::*)(const Frame&, const Frame&)>(&Verifier::ThreadCut))},
    {"ThreadCut", MakeCall(static_cast<bool (Verifier::*)(const Frame&, const Frame&, float, float, bool)>(&Verifier::ThreadCut))},
    {"BufferedThreadCut", MakeCall(static_cast<void (Verifier::*)(const Frame&, const Frame&)>(&Verifier::BufferedThreadCut))},
    {"BufferedThreadCut", MakeCall(static_cast<void (Verifier::*)(const Frame&, const Frame&, float, float, bool)>(&Verifier::BufferedThreadCut))},
    {"AddCollisionMesh", MakeCall(static_cast<int (Verifier::*)(Verifier::MeshPointer, const std::vector<float>&, const Frame&)>(&Verifier::AddCollisionMesh))},
    {"GetCollidingMeshes", MakeCall(static_cast<void (Verifier::*)(std::vector<int>&)>(&Verifier::GetCollidingMeshes))},
    {"FindToolCollisionTime", MakeCall(static_cast<float (Verifier::*)(const Frame&, const Frame&, float)>(&Verifier::FindToolCollisionTime))},
    {"ActivateThreads", MakeCall(static_cast<void (Verifier::*)()>(&Verifier::ActivateThreads))},
    {"GetEngagementAngles", MakeCall(static_cast<void (Verifier::*)(float&, Verifier::AngleIntervals&, Verifier::AngleIntervals&)>(&Verifier::GetEngagementAngles))},
    {"SetPrecision", [](Verifier& engine, Arguments& arguments)
        { engine.SetPrecision(std::array{0.5f, 1.f, 2.f, 0.f, -1.f, std::nanf("")}[arguments.Pick(6)]); }},
    {"SetMesh", [](Verifier& engine, Arguments& arguments)
        { engine.SetMesh(arguments.Make<Verifier::MeshPointer>(), 1, arguments.Make<Point>(), arguments.Make<Point>()); }},
    {"StartEngagementTracking", [](Verifier& engine, Arguments& arguments)
        { engine.StartEngagementTracking(static_cast<float>(arguments.Pick(3)), 0.1f, 0.1f); }},
    {"SimulateMove", [](Verifier& engine, Arguments& arguments)
        { engine.SimulateMove(VerifierUtil::qdLinearMove(arguments.Make<Frame>(), arguments.Make<Frame>())); }},
    {"save and load the simulation",
        MakeRoad([](Verifier& engine, auto& stream) { engine.SaveSimulation(stream, nullptr); },
            [](Verifier& engine, auto& stream) { engine.LoadSimulation(stream, nullptr); })},
    {"save and load the stock", MakeRoad([](Verifier& engine, auto& stream) { engine.SaveStock(stream, nullptr); },
                                    [](Verifier& engine, auto& stream) { engine.LoadStock(stream, nullptr); })},
    {"save and load a restore point",
        MakeRoad([](Verifier& engine, auto& stream) { engine.SaveRestorePoint(stream); },
            [](Verifier& engine, auto& stream) { engine.LoadRestorePoint(stream); })},
    {"split off and merge", [](Verifier& engine, Arguments& arguments)
        {
            const MillingHost partner;
            engine.SplitOffClampedChunks({arguments.Make<Point>()}, arguments.Make<float>(), *partner.engine);
            engine.MergeChunksAfterSplit(*partner.engine);
        }},
};

void Prepare(Verifier& engine, Arguments& arguments)
{
    engine.ForceDataModel(static_cast<VerifierUtil::WorkpieceRepresentations>(1 + arguments.Pick(3)));
    engine.SetPrecision(1);
    engine.SetStockCube({0, 0, 0}, {30, 20, 10}, {0, 0, 0}, {0, 0, 0});
    engine.SetTool(MillingHost::MakeEndMill(6, 15), 1);
}

/// A known slot in a new stock.
void CheckThatItCuts(Verifier& engine)
{
    engine.Reset();
    engine.SetConstrainBox(false, {}, {});
    engine.ForceDataModel(VerifierUtil::QDV_FM_FIELD);
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    engine.SetPrecision(1);
    engine.SetStockCube({0, 0, 0}, {30, 20, 10}, {0, 0, 0}, {0, 0, 0});
    const float volume = engine.GetCurrentStockVolume();
    engine.SetTool(MillingHost::MakeEndMill(6, 15), 1);
    engine.SetToolBehavior({}, false);
    engine.SetRapidMode(false);
    engine.Cut(MillingHost::At(-10, 10, 5), MillingHost::At(40, 10, 5));
    EXPECT_NEAR(volume - engine.GetCurrentStockVolume(), 30 * 6 * 5, 200);
}

TEST(RandomCalls, EndInAResultOrAnExceptionOfTheInterface)
{
    const char* const wanted = std::getenv("QD_RANDOM_CALLS"); // "first seed,count" for a long run
    unsigned firstSeed = 0;
    unsigned count = 10;
    if (wanted)
        std::sscanf(wanted, "%u,%u", &firstSeed, &count);
    for (unsigned seed = firstSeed; seed < firstSeed + count; ++seed)
    {
        Arguments arguments(seed);
        const MillingHost host;
        Verifier& engine = *host.engine;
        std::string history;
        Prepare(engine, arguments);
        for (int step = 0; step < 60; ++step)
        {
            const NamedCall& call = arguments.Chance(30) ? kCalls[std::size(kCalls) - 1 - arguments.Pick(30)]
                                                         : kCalls[arguments.Pick(std::size(kCalls))];
            history += std::string(call.name) + "; ";
            if (wanted)
                std::cerr << seed << ": " << call.name << std::endl;
            const auto begin = std::chrono::steady_clock::now();
            try
            {
                call.call(engine, arguments);
            }
            catch (const misc::qdException&)
            {
            }
            catch (const misc::float_exception&) // which the host can ask for
            {
            }
            catch (const std::exception& exception)
            {
                ADD_FAILURE() << "seed " << seed << ": " << call.name << " threw " << exception.what() << "\n"
                              << history;
            }
            const std::chrono::duration<double> time = std::chrono::steady_clock::now() - begin;
            if (wanted && time.count() > 5)
                std::cerr << "SLOW " << seed << ": " << call.name << " " << time.count() << " s\n";
        }
        SCOPED_TRACE("seed " + std::to_string(seed) + ": " + history);
        EXPECT_EQ(MessageOf([&] { CheckThatItCuts(engine); }), L"");
    }
}
} // namespace
