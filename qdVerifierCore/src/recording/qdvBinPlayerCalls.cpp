/*
 * Turns a command number into a call on the engine and a text about it. PlayCall expands the
 * tables of calls into cases, and each case hands its row to PlayRow, which reads the arguments
 * from the log, makes the call and describes it. A row is described by a format, as a cut, or by a
 * Replay function that also makes the call itself. The Replay object brings along what such a
 * function needs besides the arguments. When a call fails, its description is left in failedCall
 * before the exception travels on to TryCall.
 */
#include "foundation/ClassicStream.h"
#include "foundation/files/qdFileFunctions.h"
#include "qdVerifierCore/src/recording/CallArguments.h"
#include "qdVerifierCore/src/recording/CallFields.h"
#include "qdVerifierCore/src/recording/LogCommand.h"
#include "qdVerifierCore/src/recording/StepTexts.h"
#include "qdVerifierCore/src/recording/qdvBinPlayer.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/recording/qdvToolFile.h"
#include "qdVerifierCore/src/tooltraces/DescribeTool.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/interface/qdvChunkDetectionHandler.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"
#include "tools/approximation/qdToolToGenericToolConverter.h"
#include "tools/qdTool.h"

#include <algorithm>
#include <cctype>
#include <span>
#include <sstream>

/// The calls of the table.
namespace Verifier
{
namespace
{
using Point = StepPoint;
using Frame = StepFrame;

// Lives for one PlayCall and is built before the arguments are read. The references matter: what
// the reader finds out while reading, such as trackedParts, is visible here afterwards, which a
// copy would miss.
struct Replay
{
    qdKinetraVerifier& engine;
    std::optional<bool> motionsRapid;                       ///< for logs whose motions don't say it
    const std::optional<std::array<bool, 4>>& trackedParts; ///< of the tool, where its behavior tells them
    const bool& areToolsActive;
    const ActiveTools& activeTools;
    misc::qdstring& failedCall;
    std::uint32_t stepCount; ///< before this one

    /// The engine keeps a tool once that the host sets again, and knows it by the object.
    void TakeActive(std::span<VerifierUtil::qdSetToolParameters> tools) const
    {
        if (!areToolsActive)
            return;
        const std::vector<ActiveTools::Tool> active = activeTools.GetAll();
        // Tools are compared by position, the first with the first and so on. With two active
        // tools and three given ones, the third keeps the object that it came with.
        for (std::size_t i = 0; i < std::min(active.size(), tools.size()); ++i)
            if (AreEqual(*active[i].tool->GetOriginal(), *tools[i].tool)) // or else the host has changed it meanwhile
                tools[i].tool = active[i].tool->GetHostTool();
    }
};

/// Tells the log what the host's handler would have heard.
class DebugHandler : public VerifierUtil::qdvChunkDetectionHandler
{
public:
    // Both overloads only write lines to the log and leave the engine alone.
    void OnChunksChanged(
        qdKinetraVerifier&, int chunksBefore, int chunksNow, int chunksCreated, int chunksRemoved) override
    {
        LogLine() << "qdvChunkDetectionHandler::OnChunksChanged called:";
        LogLine() << "chunksBefore=" << chunksBefore << ", chunksNow=" << chunksNow
                  << ", chunksCreated=" << chunksCreated << ", chunksRemoved=" << chunksRemoved;
    }
    void OnChunksChanged(qdKinetraVerifier&, std::uint64_t before, std::uint64_t now) override
    {
        LogLine() << "qdvChunkDetectionHandler::OnChunksChanged called:";
        LogLine() << "before=" << before << ", now=" << now;
    }
};

misc::qdstring Join(const std::vector<misc::qdstring>& texts)
{
    misc::qdstring joined;
    // The comma depends on whether anything has been joined so far, so empty texts at the front
    // leave no trace: "", "a" gives "a", but "a", "", "b" gives "a,,b".
    for (const misc::qdstring& text : texts)
        joined += joined.empty() ? text : L"," + text;
    return joined;
}

misc::qdstring Join(const std::vector<float>& values)
{
    std::vector<misc::qdstring> texts(values.size());
    std::ranges::transform(values, texts.begin(), [](float value) { return misc::ToString(value, 0); });
    return Join(texts);
}

/// With the setting ZrbConvertToGenericTools.
misc::qdAutoPointer<const cadcam::qdTool> ConvertTool(const misc::qdAutoPointer<const cadcam::qdTool>& tool)
{
    if (!qdDebugSettings::GetZrbConvertToGenericTools())
        return tool;
    return cadcam::qdToolToGenericToolConverter::Convert(*tool);
}

/// With the setting ZrbLogReplaceTools a file has tools that take the place of those with the same number. Returns
/// whether there is one.
bool ReplaceTool(
    const std::vector<VerifierUtil::qdSetToolParameters>& replacements, VerifierUtil::qdSetToolParameters& tool)
{
    // Takes the first entry with the number; further entries with the same number have no effect.
    const auto found = std::ranges::find(replacements, tool.customId, &VerifierUtil::qdSetToolParameters::customId);
    if (found == replacements.end())
        return false;
    // Takes over the whole entry, not just its tool.
    tool = *found;
    return true;
}

std::vector<VerifierUtil::qdSetToolParameters> LoadReplacements()
{
    // Reads the file anew each time, so a caller with several tools should load it once and keep
    // the list.
    return qdvToolFile(qdDebugSettings::GetZrbLogReplaceToolFileName()).Load();
}

/// A format for a cut of any kind and its result.
struct CutText
{
    // A type of its own lets PlayRow tell the format of a cut from a plain format at compile time.
    // The format receives the text from DescribeCut first and the verification result second.
    const char* format;
};

// PlayRow passes all arguments of a cut to DescribeCut, and their types choose the overload. A cut
// with another list of parameters needs another overload here.
misc::qdstring DescribeCut(const Frame& start, const Frame& end)
{
    return GetCutDebugText(start, end);
}

misc::qdstring DescribeCut(const Frame& start, const Frame& end, const Point& center, const Point& normal)
{
    return GetCircularCutDebugText(start, end, center, normal);
}

// The last two numbers are accepted because the arguments come as a whole, but the text leaves
// them out.
misc::qdstring DescribeCut(const Frame& start, float angle, const Point& center, const Point& normal, float, float)
{
    return FormatStep("from %s, sweepAngle(%1.4f), center(%f/%f/%f), normal(%f/%f/%f))", start, angle, center, normal);
}

misc::qdstring DescribeCut(const Frame& start, const Frame& end, float pitch, float startOffset, bool helix)
{
    return GetCutDebugText(start, end) + FormatStep("(pitch %f, startOffset %f, helix %d", pitch, startOffset, helix);
}

// The calls whose replay takes more than making them, or whose description more than a format.

misc::qdstring ReplayPrecision(const Replay& replay, float precision)
{
    constexpr float kNone = 1e-12f;
    const float custom = qdDebugSettings::GetCustomZrbPrecision();
    // A custom precision of zero or below counts as none, and the recorded one is used. Otherwise
    // the text has the recorded one in brackets: 0.25 in place of 0.5 gives
    // "SetPrecision(0.250000000[0.500000000])".
    if (custom <= kNone)
    {
        replay.engine.SetPrecision(precision);
        return FormatStep("SetPrecision(%.9f)", precision);
    }
    replay.engine.SetPrecision(custom);
    return FormatStep("SetPrecision(%.9f[%.9f])", custom, precision);
}

misc::qdstring ReplayNoCutHistory(const Replay& replay, bool enable)
{
    // Square brackets around a name mark a call that is described but not made. The engine then
    // keeps the mode that it is in.
    if (!qdDebugSettings::GetZrbCutHistory())
        return FormatStep("[SetNoCutHistory](%d)", enable);
    replay.engine.SetNoCutHistory(enable);
    return FormatStep("SetNoCutHistory(%d)", enable);
}

misc::qdstring ReplayChunkDetection(const Replay& replay, const HeldObject& handler)
{
    // The log knows only whether the host had a handler, not the handler itself. If there was one,
    // a DebugHandler takes its place; if not, the engine gets an empty pointer.
    misc::qdAutoPointer<VerifierUtil::qdvChunkDetectionHandler> ownHandler;
    if (handler.isGiven)
        ownHandler = misc::MakeAutoPointer<DebugHandler>();
    replay.engine.EnableIncrementalChunkDetection(ownHandler);
    return FormatStep("EnableIncrementalChunkDetection, handler: %d", handler.isGiven);
}

misc::qdstring ReplayBufferedCuts(const Replay& replay, std::vector<VerifierUtil::VerificationResult>& results)
{
    replay.engine.SimulateBufferedCuts(results);
    const auto removed = std::ranges::count_if(results, &VerifierUtil::VerificationResult::removedMaterial);
    // The flags serve as the condition, so a cut counts once however many of them are set: flags
    // of 0, 1 and 3 make two collided cuts.
    const auto collided = std::ranges::count_if(results, &VerifierUtil::VerificationResult::collisionFlags);
    return FormatStep(
        "SimulateBufferedCuts(%d cuts) -> %d removed material, %d collided", results.size(), removed, collided);
}

misc::qdstring ReplayMotion(const Replay& replay, VerifierUtil::qdMotions& motions,
    const VerifierUtil::qdSimulateMotionOptions& options, VerifierUtil::qdSimulateMotionResults& results)
{
    // Must happen before the call. The ids are collected first, and then each motion of tools and
    // meshes gets the one value that held for the engine when this step began.
    if (replay.motionsRapid)
        for (VerifierUtil::qdMotionMap* const map : {&motions.toolMotions, &motions.meshMotions})
        {
            std::vector<std::int32_t> ids;
            map->GetIds(ids);
            for (const std::int32_t id : ids)
                map->SetRapid(id, *replay.motionsRapid);
        }
    replay.engine.SimulateMotion(motions, options, results);
    std::vector<misc::qdstring> meshes;
    // The list of meshes stays empty unless a mesh was hit. A collision without a mesh shows up
    // only in the "collided" number and in the ending "stop on collision".
    if (results.meshCollided)
        for (const VerifierUtil::MeshCollisionReport& report : results.collidingMeshes)
            meshes.push_back(FormatStep(
                "%d@%f,%s", report.meshId, report.safetyDistance, GetPointDebugText({report.x, report.y, report.z})));
    return FormatStep("SimulateMotion(#frames %d | stopOnCollision %d) -> cut %d, collided %d | colliding meshes [",
               motions.GetMaxFrameCount(), options.stopOnCollision, results.cut, results.collided) +
           Join(meshes) + FormatStep("] | lastSimulatedFrameIdx %d", results.lastSimulatedFrameIdx) +
           (results.collided && !results.meshCollided ? L" -> stop on collision" : L"");
}

misc::qdstring ReplaySetTool(const Replay& replay, misc::qdAutoPointer<const cadcam::qdTool>& tool, int customId)
{
    VerifierUtil::qdSetToolParameters parameters{ConvertTool(tool), customId};
    misc::qdstring text = FormatStep("SetTool(tool,%d)", customId);
    // Replacing comes after converting, so a tool from the file is used as the file has it, even
    // when the setting for generic tools is on.
    if (qdDebugSettings::GetZrbLogReplaceTools())
        text += ReplaceTool(LoadReplacements(), parameters) ? L", replaced" : L", not replaced";
    // Comes last, so that the tool compared with the active ones is the one about to be set. It
    // may exchange the pointer in parameters, which is why SetTool below takes the tool from there
    // and not from the argument.
    replay.TakeActive({&parameters, 1});
    replay.engine.SetTool(parameters.tool, customId);
    return text;
}

misc::qdstring ReplaySetTools(const Replay& replay, std::vector<VerifierUtil::qdSetToolParameters>& tools)
{
    misc::qdstring text = L"SetTools(::VerifierUtil::SetToolsParameters)";
    // Changes the list in place; the later steps and the engine work with the same entries.
    for (VerifierUtil::qdSetToolParameters& parameters : tools)
        parameters.tool = ConvertTool(parameters.tool);
    if (qdDebugSettings::GetZrbLogReplaceTools())
    {
        // Loaded once for all tools of the call.
        const auto replacements = LoadReplacements();
        for (VerifierUtil::qdSetToolParameters& parameters : tools)
        {
            const bool isReplaced = ReplaceTool(replacements, parameters);
            LogLine() << "tool with id " << parameters.customId << (isReplaced ? " replaced" : " not replaced");
        }
        // Added whenever the setting is on. Which tools were really found in the file is told by
        // the log lines above.
        text += L" replaced";
    }
    replay.TakeActive(tools);
    replay.engine.SetTools(tools);
    return text;
}

misc::qdstring ReplayToolBehavior(const Replay& replay, const VerifierUtil::qdvToolBehavior& behavior, bool cutToolOnly)
{
    using Part = VerifierUtil::qdvToolElementBehavior;
    // Pairs each flag with its short name. The order here is the order in the text: a part that
    // removes and adds material is shown as "[Removes,Adds]", and a part without flags as "[]".
    constexpr std::pair<bool Part::*, const wchar_t*> kFlags[] = {{&Part::RemovesMaterial, L"Removes"},
        {&Part::IsCollisionChecked, L"Collisions"}, {&Part::RapidCollisionReportSuppressed, L"NoRapidReport"},
        {&Part::SimulateHoles, L"Holes"}, {&Part::SimulateThicknessInTurning, L"TurningThickness"},
        {&Part::IsSafetyDistanceChecked, L"SafetyDist"}, {&Part::AddMaterial, L"Adds"}};
    const auto describe = [&](const Part& part)
    {
        std::vector<misc::qdstring> names;
        for (const auto& [flag, name] : kFlags)
            if (part.*flag)
                names.emplace_back(name);
        return L"[" + Join(names) + L"]";
    };

    if (replay.trackedParts)
    {
        // The array holds the parts in this order. Only the value for the flute reaches the
        // engine; the other three merely cause a line in the log.
        const auto [flute, shaft, arbor, holder] = *replay.trackedParts;
        replay.engine.EnableEngagementTracking(flute);
        if (shaft || arbor || holder)
            LogLine() << "Found engagement tracking enabled for shaft, arbor or holder. This is not supported.";
    }
    replay.engine.SetToolBehavior(behavior, cutToolOnly);
    misc::qdstring text = L"SetToolBehavior(" + describe(behavior.Flute) + L", " + describe(behavior.Shaft) + L", " +
                          describe(behavior.Arbor) + L", " + describe(behavior.Holder);
    if (cutToolOnly)
        text += L", currentCutTool";
    // Position and direction are shown only when a mode is set; the engine has received them in
    // either case.
    if (behavior.EccentricMode != 0)
    {
        const auto list = [](const std::array<float, 3>& vector)
        { return ToShortText(vector[0]) + "," + ToShortText(vector[1]) + "," + ToShortText(vector[2]); };
        text += L", Ecc: " + misc::ToString(behavior.EccentricMode) + L", Pos: (" + list(behavior.EccentricPosition) +
                L"), Dir: (" + list(behavior.EccentricDirection) + L")";
    }
    return text + L")";
}

misc::qdstring ReplayAddCollisionMesh(const Replay& replay, const misc::qdAutoPointer<cadcam::qdTMesh<float>>& mesh,
    const std::vector<float>& distances, const Frame& position)
{
    // The id in the text is the one that this engine has just given, not one from the log.
    const int id = replay.engine.AddCollisionMesh(mesh, distances, position);
    return FormatStep("AddCollisionMesh(mesh, [%s], %s): %d", Join(distances), position, id);
}

misc::qdstring ReplayMeshDistances(const Replay& replay, int id, const std::vector<float>& distances)
{
    replay.engine.SetSafetyDistances(id, distances);
    return FormatStep("SetSafetyDistances(%d, [%s])", id, Join(distances));
}

misc::qdstring ReplayCollidingMeshes(const Replay& replay, std::vector<int>& ids)
{
    replay.engine.GetCollidingMeshes(ids);
    misc::qdstring text;
    // A comma follows each id, the last one too: 3 and 5 give "3,5,".
    for (const int id : ids)
        text += misc::ToString(id) + L",";
    return L"GetCollidingMeshes([" + text + L"])";
}

misc::qdstring ReplayCollisionReports(const Replay& replay, std::vector<VerifierUtil::MeshCollisionReport>& reports)
{
    replay.engine.GetCollidingMeshes(reports);
    std::vector<misc::qdstring> texts;
    for (const VerifierUtil::MeshCollisionReport& report : reports)
        texts.push_back(FormatStep("%d@%f", report.meshId, report.safetyDistance));
    return L"GetCollidingMeshes([" + Join(texts) + L"])";
}

misc::qdstring ReplayCollisionColorMode(const Replay& replay, const VerifierUtil::qdvCollisionColorMode& mode)
{
    replay.engine.SetCollisionColorMode(mode);
    return FormatStep("SetCollisionColoring(%d, %d, %d)", mode.m_collisionColoring, mode.m_projectedCollisionColor,
        mode.m_markCollidingElementsOnly);
}

misc::qdstring ReplayEngagementTracking(
    const Replay& replay, float precision, float minimumLength, float minimumBottomLength)
{
    replay.engine.StartEngagementTracking(precision, minimumLength, minimumBottomLength);
    // The value is a marker and therefore compared exactly. The engine gets it unchanged, and the
    // minimum lengths don't appear in either text.
    return precision == qdvEngagementTracking::kNoPrecision
               ? misc::qdstring(L"StartEngagementTracking(): selected new profile approach")
               : FormatStep("StartEngagementTracking(%f)", precision);
}

misc::qdstring ReplayEngagementAngles(const Replay& replay, float& volume, qdKinetraVerifier::AngleIntervals& byHeight,
    qdKinetraVerifier::AngleIntervals& byRadius)
{
    replay.engine.GetEngagementAngles(volume, byHeight, byRadius);
    // The depth is calculated from the number of height entries, which the call above has just
    // filled in: 8 entries at a precision of 0.5 give a depth of 4.
    return FormatStep("GetEngagementAngles: volume=%f, heightAngles=%d, radiusAngles=%d, depth=%f", volume, byHeight,
        byRadius, replay.engine.GetEngagementPrecision() * static_cast<float>(byHeight.size()));
}

/// Each mesh gets a file of its own in the current folder, whatever the host did with it. What was there before stays.
misc::qdstring ReplayGetMesh(
    const Replay& replay, const HeldResult<misc::qdstring>& fileName, float tolerance, bool withColors)
{
    // The count doesn't include the running step yet, so the step shown as "5: ..." writes
    // GetMesh_4.stl.
    const misc::qdstring file = L"GetMesh_" + misc::ToString(replay.stepCount) + L".stl";
    const bool isWritten = replay.engine.HasStock() && !misc::FileExists(file);
    // The call is made even when no file can be written, then with a null pointer for the name.
    replay.engine.GetMesh(isWritten ? &file : nullptr, tolerance, withColors);
    // The host's file name is only shown. Plain character pointers have to be wrapped, because
    // AddToText gives them no text; the values after them would then move into the wrong places.
    return FormatStep("GetMesh(%s) %s %s with tolerance %f",
        fileName.isGiven ? fileName.value : misc::qdstring(L"NULL"),
        misc::qdstring(isWritten ? L"written to" : L"not written to"), file, tolerance);
}

misc::qdstring ReplayIntersectionPlanes(const Replay& replay, const Point& normal, const std::vector<float>& offsets)
{
    replay.engine.GetIntersectionPlanesStock(normal, offsets);
    misc::qdstring list;
    for (const float offset : offsets)
        list += misc::ToString(offset, 0) + L", ";
    // The normal is turned into text first because the format has a single place for it, while a
    // point given directly would fill three.
    return FormatStep("GetIntersectionPlaneStock(%s, [%s])", GetPointDebugText(normal), list);
}

// Drawing needs the host's window.

misc::qdstring ReplayDraw(const Replay&)
{
    // No call is made in either case; the setting only decides about the brackets.
    return qdDebugSettings::GetZrbDraw() ? L"Draw()" : L"[Draw]()";
}

misc::qdstring ReplayRender(const Replay&, const HeldObject& renderer)
{
    return FormatStep(qdDebugSettings::GetZrbDraw() ? "Render(%d)" : "[Render](%d)", renderer.isGiven);
}

misc::qdstring ReplayForceRedraw(const Replay&)
{
    return L"ForceRedraw()";
}

misc::qdstring ReplayRenderOptions(const Replay& replay, const VerifierUtil::RenderOptions& options)
{
    using Options = VerifierUtil::RenderOptions;
    // The names follow the order of this table, whether they come from a member of their own or
    // from a bit of requestedAttributes. Edges and tool ids together give
    // "SetRenderOptions(ShowEdges,RequestToolIdAttributes)".
    const std::pair<bool, const wchar_t*> flags[] = {{options.ShowEdges, L"ShowEdges"},
        {options.ShowColorEdges, L"ShowColorEdges"}, {options.ReduceTVertices, L"ReduceTVertices"},
        {options.requestedAttributes & Options::RequestDeviationAttributes, L"RequestDeviationAttributes"},
        {options.requestedAttributes & Options::RequestOperationIdAttributes, L"RequestOperationIdAttributes"},
        {options.requestedAttributes & Options::RequestCollisionAttributes, L"RequestCollisionAttributes"},
        {options.requestedAttributes & Options::RequestChunkIdAttributes, L"RequestChunkIdAttributes"},
        {options.requestedAttributes & Options::RequestToolIdAttributes, L"RequestToolIdAttributes"},
        {options.requestedAttributes & Options::RequestModeIdAttributes, L"RequestModeIdAttributes"}};
    std::vector<misc::qdstring> names;
    for (const auto& [isSet, name] : flags)
        if (isSet)
            names.emplace_back(name);
    replay.engine.SetRenderOptions(options);
    return L"SetRenderOptions(" + Join(names) + L")";
}

misc::qdstring ReplaySurfaceInfo3d(const Replay& replay, const Point& position, HeldResult<Point>& point,
    HeldResult<Point>& normal, HeldResult<float>& moveId, HeldResult<float>& deviation, HeldResult<int>& partId,
    HeldResult<int>& toolId, HeldResult<bool>& isCut, HeldResult<bool>& flagged, HeldResult<int>& targetId,
    HeldResult<bool>& hasDeviation, HeldResult<bool>& hasChunk, float maxAllowedDistance)
{
    const bool isFound = replay.engine.SelectSurfaceInfo3d(position, point, normal, moveId, deviation, partId, toolId,
        isCut, flagged, targetId, hasDeviation, hasChunk, maxAllowedDistance);
    auto text = misc::ClassicStream<std::ostringstream>();
    // Results that the host didn't ask for are left out of the text.
    const auto add = [&](const char* name, const auto& result)
    {
        if (result.isGiven)
            text << ", " << name << "=" << result.value;
    };
    const auto toText = [](const Point& p)
    {
        auto coordinates = misc::ClassicStream<std::ostringstream>();
        coordinates << "[" << p.x << "," << p.y << "," << p.z << "]";
        return coordinates.str();
    };
    text << "SelectSurfaceInfo3d(position=" << toText(position);
    // The points are turned into strings and packed as results again, so that the same function
    // can leave them out when they weren't asked for.
    add("vertex", HeldResult<std::string>{point.isGiven, toText(point.value)});
    add("normal", HeldResult<std::string>{normal.isGiven, toText(normal.value)});
    add("moveID", moveId);
    add("deviation", deviation);
    add("partID", partId);
    add("toolID", toolId);
    // The values from isCut to hasChunk are filled by the call but not described.
    text << ", maxAllowedDistance=" << maxAllowedDistance << ") returned " << isFound;
    return text.str();
}

/// There is nobody to take them.
misc::qdstring ReplayAllNails(const Replay&)
{
    return L"GetAllNails()";
}

misc::qdstring ReplayChunkMovability(const Replay& replay, std::int32_t id, const Point& direction)
{
    const auto [distance, obstacle] =
        replay.engine.GetExperimentalMethods().GetChunkMovabilityInDirection(id, direction);
    // The unlimited distance is a marker, so an exact comparison is right here. The text prints
    // the number in both cases.
    const bool isFree = distance == VerifierUtil::ChunkMovability::kUnlimited;
    return FormatStep("GetChunkMovabilityInDirection(%d, (%f,%f,%f)) => %s obstructedByChunk %d distance %f", id,
        direction, misc::qdstring(isFree ? "freely movable" : "obstructed"), obstacle, distance);
}

misc::qdstring ReplayExperimentalSettings(const Replay& replay, const VerifierUtil::qdvExperimentalSettings& settings)
{
    VerifierUtil::qdvExperimentalSettings previous;
    // Has to be read before the new settings are made, or no difference would be left to describe.
    replay.engine.GetExperimentalSettings(previous);
    replay.engine.SetExperimentalSettings(settings);

    auto text = misc::ClassicStream<std::ostringstream>();
    text << "SetExperimentalSettings(";
// Writes the member's own name and its new value, but only if it has changed: from 2 to 3 it adds
// the name, ": 3" and a comma.
#define QD_ADD_CHANGED(member)                                                                                         \
    if (settings.member != previous.member)                                                                            \
        text << #member << ": " << settings.member << ", ";
    // The engine gets all settings, but the text can only show members listed here. A new member
    // needs a line of its own to appear.
    QD_ADD_CHANGED(m_contourPointsMustLieOnWorkpieceGrid)
    QD_ADD_CHANGED(m_correctStampingRotation)
    QD_ADD_CHANGED(m_decimationQuality)
    QD_ADD_CHANGED(m_disable2dHoleOptimization)
    QD_ADD_CHANGED(m_disableParallelTriangulation)
    QD_ADD_CHANGED(m_eliminateTVertices)
    QD_ADD_CHANGED(m_enableSharpEdges)
    QD_ADD_CHANGED(m_fastMeshDecimation)
    QD_ADD_CHANGED(m_refineFactorParallelNails)
    QD_ADD_CHANGED(m_solidStampingMaxAngle5x)
    QD_ADD_CHANGED(m_solidStampingMaxError)
    QD_ADD_CHANGED(m_subVolumeSize)
    QD_ADD_CHANGED(m_suppressRedrawOnWorkpieceDrawModeChange)
    QD_ADD_CHANGED(m_sweepDistMoveRange)
    QD_ADD_CHANGED(m_targetsFinal)
    QD_ADD_CHANGED(m_useSweepDist)
    QD_ADD_CHANGED(m_useTurningToolOctree)
    QD_ADD_CHANGED(m_treatBooleanAsToolOperation)
    QD_ADD_CHANGED(m_meshCuttingMaxStepAngle)
    QD_ADD_CHANGED(m_disableParallelCutting)
    QD_ADD_CHANGED(m_enableSupernailTriangulation)
    QD_ADD_CHANGED(m_enableNewTriangulation)
#undef QD_ADD_CHANGED
    text << ")";
    return text.str();
}

misc::qdstring ReplayRefineNotifier(const Replay&, const HeldObject& notifier)
{
    // The log can't hold the host's notifier, so the engine isn't given one; the brackets say so.
    return notifier.isGiven ? L"[SetRefineNotifier(*)]" : L"[SetRefineNotifier(NULL)]";
}

misc::qdstring ReplayNotificationHandler(const Replay&, const HeldObject& handler)
{
    return handler.isGiven ? L"[SetNotificationHandler(*)]" : L"[SetNotificationHandler(NULL)]";
}

/// Takes a call out of the log, makes it and describes it.
template <class Operation, class Interface, class Fields, class HowToReplay>
misc::qdstring PlayRow(qdvCallReader& reader, const Replay& context, Interface& target, Operation operation,
    const char* name, const Fields& fields, const HowToReplay& replay)
{
    // A format that starts with a letter is the whole text; otherwise the name of the method goes
    // in front. With the name "SetTool", the format "(%d)" becomes "SetTool(%d)".
    const auto describe = [name](const char* text, const auto&... values)
    { return FormatStep((std::isalpha(*text) ? text : std::string(name) + text).c_str(), values...); };
    // Owns the arguments until the step is described. The call writes its results into them, so a
    // text made afterwards shows what came back.
    typename CallArguments<Operation>::HeldArguments held;
    return std::apply(
        [&](auto&... arguments)
        {
            // Stays outside the try block: while the arguments are incomplete there is nothing to
            // describe, and TryCall passes such a failure on.
            CallArguments<Operation>::Transfer(reader, fields, arguments...);
            try
            {
                // The type of replay decides at compile time. A CutText makes the call and then
                // asks the engine for the verification result, anything that isn't a format is a
                // function that makes the call itself, and a plain format is used for the rest.
                if constexpr (std::is_same_v<HowToReplay, CutText>)
                {
                    (target.*operation)(ToKnown(Pass(arguments))...);
                    return describe(replay.format, DescribeCut(arguments...), context.engine.GetVerificationResult());
                }
                else if constexpr (!std::is_convertible_v<const HowToReplay&, const char*>)
                    return replay(context, arguments...);
                else if constexpr (std::is_void_v<decltype((target.*operation)(ToKnown(Pass(arguments))...))>)
                {
                    (target.*operation)(ToKnown(Pass(arguments))...);
                    return describe(replay, arguments...);
                }
                else
                {
                    // The result is added behind the arguments. A format with plain placeholders
                    // reaches it only if the arguments before it have their places, and a point
                    // takes three of them.
                    const auto result = (target.*operation)(ToKnown(Pass(arguments))...);
                    return describe(replay, arguments..., result);
                }
            }
            catch (...)
            {
                // Fills the place of the missing result. Where the format has no such place, the
                // surplus value is dropped.
                const misc::qdstring noResult = L"nothing";
                if constexpr (std::is_same_v<HowToReplay, CutText>)
                    context.failedCall = describe(replay.format, DescribeCut(arguments...), noResult);
                else if constexpr (std::is_convertible_v<const HowToReplay&, const char*>)
                    context.failedCall = describe(replay, arguments..., noResult);
                else
                    context.failedCall = name;
                // TryCall adds the reason to the description left above.
                throw;
            }
        },
        held);
}
} // namespace

misc::qdstring qdvBinPlayer::PlayCall(std::int32_t command)
{
    using Contour = qdKinetraVerifier::Contour;
    using MeshPointer = qdKinetraVerifier::MeshPointer;
    using ToolPointer = qdKinetraVerifier::ToolPointer;
    using AngleIntervals = qdKinetraVerifier::AngleIntervals;

    constexpr std::uint32_t kFirstWithRapidMotions = 784;
    // Older logs don't say for each motion whether it is rapid, so the engine's present mode is
    // taken, before the call can change it. For newer logs the value stays empty and ReplayMotion
    // leaves the motions as they were read.
    const Replay context{m_engine,
        m_reader.GetVersion() < kFirstWithRapidMotions ? std::optional(m_engine.IsRapid()) : std::nullopt,
        m_reader.trackedParts, m_reader.areToolsActive, m_engine.m_tools, m_failedCall, m_stepCount};
    // Clears what an earlier step has left, before PlayRow reads the new arguments. The context
    // refers to this same object and sees the new value.
    m_reader.trackedParts.reset();
    switch (command)
    {
// Makes one case from a row of a table; the columns that a replay doesn't need are ignored.
// Spelling out the result and the parameters picks the right overload, as with the two versions of
// GetCollidingMeshes.
#define QD_PLAY(Interface, target, command, number, how, result, operation, parameters, arguments, replay, fields)     \
    case LogCommand::command:                                                                                          \
        return PlayRow<result(Interface::*) parameters>(                                                               \
            m_reader, context, target, &Interface::operation, #operation, CallFields::fields, replay);
#define QD_COMMAND(...) QD_PLAY(qdKinetraVerifier, context.engine, __VA_ARGS__)
#include "qdVerifierUtil/src/interface/RecordedCalls.inc"
#undef QD_COMMAND
// The same macro with another target: these rows call the experimental methods, which are fetched
// from the engine only when such a command comes up.
#define QD_COMMAND(...) QD_PLAY(VerifierUtil::qdExperimentalMethods, m_engine.GetExperimentalMethods(), __VA_ARGS__)
#include "qdVerifierUtil/src/interface/RecordedExperiments.inc"
#undef QD_COMMAND
#undef QD_PLAY
    default:
        // Commands without a row in either table are handled there, without the context built
        // above.
        return PlayOtherCall(command);
    }
}
} // namespace Verifier
