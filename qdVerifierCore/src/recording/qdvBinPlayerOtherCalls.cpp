/*
 * Replays logged commands that are looked up by number in a table. The lookup first notes the text
 * of the call as the one that would have failed, then runs the entry's function with a context of
 * engine, reader and names of written files. That function takes its arguments from the log, works
 * on the engine or just describes the call, and returns the text of the step. The reader moves
 * forward through one stream, so a function has to consume what was recorded for its command, even
 * values it drops; otherwise the next command would be read from the wrong place.
 */
#include "foundation/files/qdFileFunctions.h"
#include "foundation/qdException.h"
#include "qdVerifierCore/src/recording/CallArguments.h"
#include "qdVerifierCore/src/recording/CallFields.h"
#include "qdVerifierCore/src/recording/LogCommand.h"
#include "qdVerifierCore/src/recording/StepTexts.h"
#include "qdVerifierCore/src/recording/qdvBinPlayer.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"
#include "settings/qdDebugSettings.h"

#include <map>
#include <set>

/// What a log can hold besides the calls of the table: states, texts, the colours of draw modes, and calls that the
/// interface no longer has.
namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Frame = MATH::Frame<float>;

// Bundles what a replayed call may touch. It holds references alone, so it must not outlive the
// player that lends them; PlayOtherCall builds it anew for each call.
struct Context
{
    qdvRecordedEngine& engine;
    qdvCallReader& reader;
    std::set<misc::qdstring>& writtenFiles; ///< by this replay

    // Fills existing variables, in the order in which they are passed.
    template <class... Values>
    void Read(Values&... values) const
    {
        CallFields::Fields(reader, values...);
    }
    // Reads one value. Use one statement per value where the order matters: C++ doesn't fix the
    // order in which function arguments are evaluated, but the log does.
    template <class T>
    T Read() const
    {
        T value{};
        Read(value);
        return value;
    }
    // Goes through the reader's own Archive instead of CallFields. The two aren't interchangeable:
    // a command has to be read the way it was written.
    template <class T>
    T ReadArchived() const
    {
        T value{};
        reader.Archive(value);
        return value;
    }
    Point ReadDoubles() const
    {
        Point point;
        CallFields::Doubles(reader, point);
        return point;
    }
};

/// Makes a call and describes it, as a rule with the text.
using PlayCall = misc::qdstring (*)(const Context&, const char* text);

/// Reads the values one after the other, works with them and puts them into the text.
template <auto Work, class... Values>
misc::qdstring Play(const Context& context, const char* text)
{
    // The tuple value-initialises its elements, so numbers start at zero and flags at false.
    std::tuple<Values...> values;
    return std::apply(
        [&](auto&... value)
        {
            context.Read(value...);
            // The values are passed as lvalues, so if Work changes one, the text shows the changed
            // value. With std::invoke, Work can be a lambda that takes the engine or a pointer to
            // a member function of it. If it throws, no text is returned.
            std::invoke(Work, context.engine, value...);
            return FormatStep(text, value...);
        },
        values);
}

/// Calls that only leave their name.
template <class... Values>
constexpr PlayCall Describe = Play<[](auto&&...) {}, Values...>;

// The recorded text goes to the log of the replay, while the description of the step is just the
// name of the call.
misc::qdstring PlaySystemInformation(const Context& context, const char* text)
{
    LogLine() << "ZRB System Information:\n" << context.Read<misc::qdstring>();
    return text;
}

/// What concerns the replay itself or this machine may differ.
const std::set<misc::qdstring> kFreeSettings = {L"ZrbProfiling", L"CustomZrbPrecision", L"ZrbCutHistory", L"ZrbDraw",
    L"ZrbLogEnabled", L"debugOverlay", L"iniwatcher", L"LogDurations", L"LogFilesLocation", L"NCLogEnabled",
    L"ProfilingOnConsole", L"ShowDebugMessages"};

// Compares the settings at recording time with those of this process and warns about differences,
// without changing a setting. The layout is that of qdvBinRecorder::RecordSettings: a count, then
// pairs of name and value.
misc::qdstring PlaySettings(const Context& context, const char* text)
{
    std::map<misc::qdstring, misc::qdstring> recorded;
    for (auto count = context.Read<std::int32_t>(); count > 0; --count)
    {
        // The name needs its own statement. In `recorded[Read()] = Read()` the right side would be
        // evaluated first, and name and value would change places.
        const auto name = context.Read<misc::qdstring>();
        recorded[name] = context.Read<misc::qdstring>();
    }
    std::vector<misc::qdstring> names;
    std::vector<misc::qdstring> values;
    std::vector<misc::qdstring> descriptions;
    // Names and values belong together by index, which the loop below relies on.
    qdDebugSettings::GetSettings(names, values, descriptions);
    std::map<misc::qdstring, misc::qdstring> current;
    for (std::size_t i = 0; i < names.size(); ++i)
        current[names[i]] = values[i];

    misc::qdstring report;
    for (const auto& [name, value] : recorded)
    {
        // The loop runs over the recorded settings, so one that exists only in the current process
        // isn't reported.
        const auto found = current.find(name);
        if (kFreeSettings.contains(name) || (found != current.end() && found->second == value))
            continue;
        // A setting A recorded as 1 that is now 2 gives "A = 1, actual: 2"; one that is gone gives
        // "A = 1 - does not exist anymore". The map sorts the lines by name.
        report +=
            L"\n" + name + L" = " + value +
            (found == current.end() ? misc::qdstring(L" - does not exist anymore") : L", actual: " + found->second);
    }
    if (!report.empty())
        LogLine() << "Warning: some differences in debug-settings have been detected:" << report;
    return text;
}

/// Calls that were followed by what they loaded: of a file, which isn't needed any more, or of another engine that gave
/// a part of its stock to this one or took it back.
template <auto Load, class... Name>
misc::qdstring PlayLoad(const Context& context, const char* text)
{
    // The name, if the call has one, stands before the state in the stream, so it must be read
    // before Load takes over the same stream.
    const misc::qdstring description = Describe<Name...>(context, text);
    Load(context.engine, context.reader.GetStream());
    return description;
}

constexpr auto kLoadState = [](auto& engine, auto& stream) { engine.LoadState(stream); };
constexpr auto kLoadStock = [](auto& engine, auto& stream) { engine.DeserializeCurrentStock(stream); };
constexpr auto kMerge = [](auto& engine, auto& stream)
{
    // The other engine exists just for this merge: it is filled from the stream, gives its chunks
    // to the replaying engine and is destroyed at the end of the lambda.
    qdvRecordedEngine source;
    source.LoadSimulation(stream, nullptr);
    engine.MergeChunksAfterSplit(source);
};

// What goes to another engine is lost to a replay.

misc::qdstring PlaySplitOffClampedChunks(const Context& context, const char* text)
{
    std::vector<Point> positions;
    float tolerance = 0;
    context.reader.Archive(positions, tolerance);
    // The split needs an engine to receive the chunks. This one is dropped on return, while the
    // replaying engine goes on with what the split left it.
    qdvRecordedEngine target;
    context.engine.SplitOffClampedChunks(positions, tolerance, target);
    return text;
}

// Works like PlaySplitOffClampedChunks, but chooses the chunks by their ids instead of by
// positions and a tolerance.
misc::qdstring PlaySplitOffChunksWithIds(const Context& context, const char* text)
{
    const auto ids = context.ReadArchived<std::vector<int>>();
    qdvRecordedEngine target;
    context.engine.SplitOffChunksWithIds(ids, target);
    return text;
}

/// The host's vectors are gone, so the log gets what they had.
misc::qdstring PlayCuttingResults(const Context& context, const char* text)
{
    bool arbor = false;
    bool cutting = false;
    bool holder = false;
    bool nonCutting = false;
    // The log says which result vectors were missing, the reverse of what the text shows. Z
    // belongs to pResultsForXYZ, Y to pResultsForZXY and X to pResultsForYZX.
    bool lacksZ = false;
    bool lacksY = false;
    bool lacksX = false;
    context.Read(arbor, cutting, holder, nonCutting, lacksZ, lacksY, lacksX);
    // One existing vector is enough to ask for the results. With lacksZ false and the other two
    // true, the argument is true and the text ends with the values true, false, false.
    context.engine.LogCuttingResults(!lacksZ || !lacksY || !lacksX);
    return FormatStep(text, arbor, cutting, holder, nonCutting, !lacksZ, !lacksY, !lacksX);
}

/// The host's callbacks are gone, too. Others take their place, so that moves cost what they cost the host.
misc::qdstring PlaySetNailCallbacks(const Context& context, const char* text)
{
    struct Receiver : VerifierUtil::qdRawNailAccess::Callback
    {
        void ReceiveNails(std::span<const VerifierUtil::qdRawNailAccess::Nail>) override {}
    };
    // Static, because the engine is given its address and this function returns before the moves
    // that follow. One receiver can serve all three directions, as it has no state.
    static Receiver receiver;
    // The recorded numbers merely tell whether the host had set a callback. They are never turned
    // into pointers, only compared with zero and shown in the text.
    std::uint64_t xy = 0;
    std::uint64_t yz = 0;
    std::uint64_t zx = 0;
    std::uint64_t batchSize = 0;
    context.Read(xy, yz, zx, batchSize);
    // A direction without a callback at the host stays without one here: xy = 0 passes nullptr,
    // any other number passes the receiver.
    context.engine.GetExperimentalMethods().SetNailCallback(
        xy ? &receiver : nullptr, yz ? &receiver : nullptr, zx ? &receiver : nullptr, batchSize);
    return FormatStep(text, xy, yz, zx, batchSize);
}

/// Changes the colours of a draw mode.
template <auto Operation>
misc::qdstring PlayColors(const Context& context, const char* text)
{
    // The mode stands before the arguments of the operation in the log, and it selects the scheme
    // that is changed.
    const auto mode = context.Read<VerifierUtil::WorkpieceDrawModes>();
    // Holds one variable for each argument that the operation takes, so the signature of the
    // operation decides what is read. Changing that signature changes how existing logs are read.
    typename CallArguments<decltype(Operation)>::HeldArguments held;
    return std::apply(
        [&](auto&... arguments)
        {
            context.Read(arguments...);
            (context.engine.GetColorScheme(mode)->*Operation)(arguments...);
            return FormatStep(text, mode, arguments...);
        },
        held);
}

// Calls of older hosts.

/// Places the tool so that its axis points along the given one.
Frame MakeFrame(const Point& position, const Point& axis)
{
    // A zero axis has no direction from which a rotation could be made.
    if (axis == Point{})
        throw qdcadcamException(qdcadcamError::NullVector);
    return {position, MATH::Quaternion<float>::FromDirection(axis)};
}

// Replays a cut that was recorded as positions and tool axes instead of frames. Both positions
// come before both axes in the log.
misc::qdstring PlayCutByAxes(const Context& context, const char* text)
{
    const Point start = context.ReadDoubles();
    const Point end = context.ReadDoubles();
    const Point startAxis = context.ReadDoubles();
    const Point endAxis = context.ReadDoubles();
    // Both frames are made before the engine is called, so a zero axis at either end throws before
    // anything is cut.
    const Frame startFrame = MakeFrame(start, startAxis);
    const Frame endFrame = MakeFrame(end, endAxis);
    context.engine.Cut(startFrame, endFrame);
    // The result is asked for after the cut, so it describes this move.
    return text + GetCutDebugText(startFrame, endFrame) + L" returned " +
           misc::ToString(context.engine.GetVerificationResult());
}

/// Stocks that no host can define any more.
misc::qdstring DescribeStock(const Context& context, const char* text)
{
    std::unique_ptr<VerifierUtil::qdvInitStockGeometry> stock;
    float precision = 0;
    Point corner;
    Point oppositeCorner;
    // The corners are in the log only from this version on. Reading them from an earlier log would
    // eat into the data that follows, and skipping them in a later one would leave them to be
    // taken for the next command.
    if (context.reader.GetVersion() >= CallFields::kFirstWithCorners)
        context.reader.Archive(stock, precision, corner, oppositeCorner);
    else
        context.reader.Archive(stock, precision);
    return text;
}

// The geometry is read just to get past it; it is freed on return, and the engine's stock stays as
// it was.
misc::qdstring DescribeAddedStock(const Context& context, const char* text)
{
    std::unique_ptr<VerifierUtil::qdvInitStockGeometry> stock;
    context.reader.Archive(stock);
    return text;
}

misc::qdstring PlayWireCut(const Context& context, const char* text)
{
    // Start, end and the two UV values are each read as a point and dropped. The stock isn't cut,
    // hence the warning.
    for (int i = 0; i < 4; ++i)
        context.ReadDoubles();
    LogLine() << "Warning: wire-cut method no longer exists in verifier-interface!";
    return text;
}

misc::qdstring PlayConstrainArea(const Context& context, const char* text)
{
    const bool enable = context.Read<bool>();
    Point corners[2];
    for (Point& corner : corners)
    {
        // The log holds just x and y of each corner, the minimum first. Reading z as well would
        // take values from whatever follows.
        context.reader.Double(corner.x);
        context.reader.Double(corner.y);
    }
    context.engine.SetConstrainBox(enable, corners[0], corners[1]);
    return text;
}

misc::qdstring PlaySubVolumeSize(const Context& context, const char* text)
{
    VerifierUtil::qdvExperimentalSettings settings;
    // The current settings are fetched first, so that writing them back changes the sub-volume
    // size and keeps the others.
    context.engine.GetExperimentalSettings(settings);
    context.Read(settings.m_subVolumeSize);
    context.engine.SetExperimentalSettings(settings);
    return FormatStep(text, settings.m_subVolumeSize);
}

/// Without its folder, in the current one: a log has no say over other files.
misc::qdstring GetLocalName(const misc::qdstring& name)
{
    // "logs/run/a.bin" becomes "a.bin". Without a separator find_last_of returns npos, and npos +
    // 1 wraps around to 0, so the whole name is kept.
    return name.ToWString().substr(name.ToWString().find_last_of(L"/\\") + 1);
}

/// Whoever sent the log has chosen the name, so only files of the replay are written over.
misc::qdstring PlaySavedMoveList(const Context& context, const char* text)
{
    const auto name = context.Read<misc::qdstring>();
    // The flag after the name isn't used, but it has to be consumed.
    context.Read<bool>();
    const misc::qdstring localName = GetLocalName(name);
    // A file may be written if it doesn't exist yet or if this replay has written it. A second
    // save under the same name therefore replaces the first, as it did at the host.
    if (context.writtenFiles.contains(localName) || !misc::FileExists(localName))
    {
        context.engine.SerializeSimulatedMoveList(localName);
        // Noted only after the write has succeeded, so a name whose write threw doesn't count as a
        // file of the replay.
        context.writtenFiles.insert(localName);
    }
    else
        LogLine() << "The replay leaves " << localName << " as it is, which was there before.";
    // The text has the name as recorded, with its folder, even though the file was written under
    // the local name.
    return FormatStep(text, name);
}

misc::qdstring PlayLoadedMoveList(const Context& context, const char* text)
{
    const auto name = context.Read<misc::qdstring>();
    context.Read<bool>();
    const misc::qdstring localName = GetLocalName(name);
    // A local file comes first, since PlaySavedMoveList puts its files there. Without one, the
    // name is used as recorded.
    context.engine.DeserializeSimulatedMoveList(misc::FileExists(localName) ? localName : name);
    return FormatStep(text, name);
}

// The finer picture of the stock that refinement has replaced.

using Box = VerifierUtil::RefineBox;

// Large enough to hold any stock, yet finite: even the distance between two opposite sides, 2e30,
// is far below the largest float of about 3.4e38.
constexpr float kEverywhere = 1e30f;
constexpr Box kWholeSpace{{-kEverywhere, -kEverywhere, -kEverywhere}, {kEverywhere, kEverywhere, kEverywhere}, 0, 0};

constexpr auto kEnableQualityDraw = [](auto& engine, bool enable)
{
    // The recorded call has just a flag, so the delay has to come from here.
    constexpr int kDelay = 1000;
    if (enable)
        engine.StartAutoRefine(kDelay, {});
    else
        engine.StopAutoRefine();
};
constexpr auto kDelayQualityDraw = [](auto& engine, std::int32_t delay)
{
    // Without this condition, changing the delay would switch on a refinement that is off. A delay
    // that arrives while it is off isn't kept: kEnableQualityDraw starts with its own.
    if (engine.IsAutoRefine())
        engine.StartAutoRefine(delay, {});
};

/// One box with the factor, if that asks for more than the stock has.
template <auto Refine>
misc::qdstring PlayQualityBox(const Context& context, const char* text)
{
    cadcam::qd3dBoundingBox<float> box;
    std::int32_t factor = 0;
    context.reader.Archive(box, factor);
    const Point& low = box.GetMinimum();
    const Point& high = box.GetMaximum();
    std::vector<Box> boxes;
    // A factor of 4 gives one box. A factor of 1 or less leaves the list empty, and Refine is
    // still called with it.
    if (factor >= 2)
        boxes.push_back({{low.x, low.y, low.z}, {high.x, high.y, high.z}, factor, 0});
    Refine(context.engine, boxes);
    // Each point fills three places of the text, so the factor is the seventh value. The entry
    // that shows nothing else picks it with %7$d.
    return FormatStep(text, low, high, factor);
}

// The log tells just whether there was a notifier, not which one. The engine isn't told of it.
misc::qdstring DescribeRefineNotifier(const Context& context, const char* text)
{
    return FormatStep(text, misc::qdstring(context.Read<bool>() ? "*" : "NULL"));
}

// The box is read and described, but nothing is refined.
misc::qdstring DescribeZoomBox(const Context& context, const char* text)
{
    const auto box = context.ReadArchived<cadcam::qd3dBoundingBox<float>>();
    return FormatStep(text, box.GetMinimum(), box.GetMaximum());
}

// The text serves twice: as the name of the call before it runs, and as the format for its values,
// so its placeholders have to match what the function passes to FormatStep.
struct OtherCall
{
    PlayCall play;
    const char* text;
};

/// By their numbers. Those without a name are in old logs only.
const std::map<std::int32_t, OtherCall> kOtherCalls = {
    {2, {PlayConstrainArea, "SetConstrainArea(bool, min, max)"}},
    {4, {Play<[](auto& engine, std::int32_t operation) { engine.SetOperation(operation); }, std::int32_t>,
            "SetOperationID(ID)"}},
    {7, {PlayCutByAxes, "Cut: "}},
    {8, {PlayWireCut, "WireCut(startXYZ, endXYZ, startUV, endUV)"}},
    {38, {Play<[](auto& engine, std::int32_t number) { engine.SetMoveID(static_cast<float>(number)); }, std::int32_t>,
             "SetMoveNumber(%d)"}},
    {LogCommand::ActivateThreadsWithHandler, {Play<[](auto& engine, auto) { engine.ActivateThreads(); }, std::uint64_t>,
                                                 "ActivateThreadsWithHandler_Deserialize with handler."}},
    {83, {Describe<misc::qdstring>,
             "deprecated LoadSimulation(%s) - WARNING! Just logging, no actual LoadSimulation done!"}},
    {LogCommand::SaveSimulation, {Play<&qdvRecordedEngine::ReplaySave, misc::qdstring>, "SaveSimulation(%s)"}},
    {85, {PlaySavedMoveList, "SerializeSimulatedMoveList(%s)"}},
    {LogCommand::DeserializeSimulatedMoveList, {PlayLoadedMoveList, "DeserializeSimulatedMoveList(%s)"}},
    {LogCommand::SetCuttingResultCallback,
        {PlayCuttingResults, "SetCuttingResultCallback_And_GetTransformationInfotool_part_selector.IsArborPart(): %d; "
                             "tool_part_selector.IsCuttingPart(): %d; tool_part_selector.IsHolderPart(): %d; "
                             "tool_part_selector.IsNonCuttingPart(): %d; pResultsForXYZ: %d; pResultsForZXY: %d; "
                             "pResultsForYZX: %d"}},
    {90, {Describe<>, "deprecated SerializeCurrentStock(stream)"}},
    {LogCommand::SerializeCurrentStock,
        {Play<&qdvRecordedEngine::ReplaySave, misc::qdstring>, "SerializeCurrentStock(%s)"}},
    {92, {Describe<>, "deprecated DeserializeCurrentStock(stream)"}},
    {93, {Describe<misc::qdstring>, "deprecated DeserializeCurrentStock(%s)"}},
    {115, {PlaySubVolumeSize, "SetSubVolumeSize(%d)"}},
    {122, {Play<[](auto& engine) { engine.StartRefine({kWholeSpace}, 0); }>, "deprecated StartQualityDraw()"}},
    {150, {Play<kEnableQualityDraw, bool>, "deprecated SetQualityDrawEnabled(%d)"}},
    {151, {Play<kDelayQualityDraw, std::int32_t>, "[deprecated SetQualityDrawStartDelay(%d)]"}},
    {152, {DescribeRefineNotifier, "[SetRefineNotifier(%s)]"}},
    {LogCommand::SetItemDataOfScheme, {PlayColors<&qdKinetraVerifierColorScheme::SetItemData>,
                                          "GetColorScheme(%d)->SetItemData(%d, %f, %f, %f, %f)"}},
    {LogCommand::AddToScheme,
        {PlayColors<&qdKinetraVerifierColorScheme::Add>, "GetColorScheme(%d)->Add(%f, %f, %f, %f)"}},
    {LogCommand::RemoveFromScheme,
        {PlayColors<&qdKinetraVerifierColorScheme::Remove>, "GetColorScheme(%d)->Remove(%d)"}},
    {LogCommand::ClearScheme, {PlayColors<&qdKinetraVerifierColorScheme::Clear>, "GetColorScheme(%d)->Clear()"}},
    {200, {PlayQualityBox<[](auto&&...) {}>, "[deprecated AddQualityDrawBox(..., %7$d)]"}},
    {201, {Describe<std::int32_t>, "[deprecated RemoveQualityDrawBox(%d)]"}},
    {202, {Describe<>, "[deprecated RemoveQualityDrawBox()]"}},
    {LogCommand::SplitOffClampedChunks, {PlaySplitOffClampedChunks, "SplitOffClampedChunks(...)"}},
    {LogCommand::SplitOffChunksWithIds, {PlaySplitOffChunksWithIds, "SplitOffChunksWithIds(...)"}},
    {LogCommand::SerializeSplitOffTarget,
        {PlayLoad<kLoadState>,
            "SplitOffChunks_TargetDeserialization(): Verifier used as SplitOff target => deserializing"}},
    {207, {Play<[](auto& engine) { engine.StartRefine({kWholeSpace}, 500); }>, "deprecated StartQualityDrawDelayed()"}},
    {208, {Play<[](auto& engine) { engine.StopRefine(); }>, "deprecated ClearQualityDrawQueue()"}},
    {209, {PlayQualityBox<[](auto& engine, auto& boxes) { engine.StartRefine(boxes, 0); }>,
              "deprecated ComputeQualityBoxOnce([(%f/%f/%f)-(%f/%f/%f)], factor = %d)"}},
    {210, {PlayQualityBox<[](auto& engine, auto& boxes) { engine.Refine(boxes); }>,
              "deprecated ComputeQualityBoxOnceAndBlocking([(%f/%f/%f)-(%f/%f/%f)], factor = %d)"}},
    {211, {DescribeZoomBox, "[deprecated SetQualityOnZoomBox([(%f/%f/%f)-(%f/%f/%f))]"}},
    {LogCommand::SetNailCallbacks, {PlaySetNailCallbacks, "SetNailCallbacks(%d, %d, %d, %d)"}},
    {LogCommand::MergeChunksAfterSplit, {PlayLoad<kMerge>, "MergeChunksAfterSplit(...)"}},
    {LogCommand::SerializeMergeSource,
        {PlayLoad<kLoadStock>, "MergeChunksAfterSplit_SourceStockDeserialization(): Verifier used as MergeChunk "
                               "source => deserializing resulting stock"}},
    {240, {Play<[](auto& engine)
               {
                   // The call wants somewhere to put its results, which a replay has no use for.
                   std::vector<VerifierUtil::VerificationResult> unused;
                   engine.SimulateBufferedCuts(unused);
               }>,
              "SimulateMoveSimulationList()"}},
    {LogCommand::LogSystemInformation, {PlaySystemInformation, "LogSystemInformationString()"}},
    {260, {DescribeStock, "deprecated SetStock()"}},
    {261, {DescribeAddedStock, "deprecated AddNewGeo()"}},
    {LogCommand::LoadSimulation, {PlayLoad<kLoadState, misc::qdstring>, "LoadSimulation(%s)"}},
    {LogCommand::DeserializeCurrentStock, {PlayLoad<kLoadStock, misc::qdstring>, "DeserializeCurrentStock(%s)"}},
    {298, {Play<[](auto& engine) { engine.StartEngagementTracking(qdvEngagementTracking::kNoPrecision, 0, 0); }>,
              "StartEngagementTracking(): selected new profile approach"}},
    {LogCommand::LoadStock, {PlayLoad<kLoadState, misc::qdstring>, "LoadStock(%s)"}},
    {LogCommand::SaveStock, {Play<&qdvRecordedEngine::ReplaySave, misc::qdstring>, "SaveStock(%s)"}},
    {LogCommand::SaveRestorePoint,
        {Play<&qdvRecordedEngine::ReplaySavedPoint, misc::qdstring>, "SaveRestorePoint(%s)"}},
    {LogCommand::LoadRestorePoint, {PlayLoad<kLoadState, misc::qdstring>, "LoadRestorePoint(%s)"}},
    {LogCommand::LogDebugSettings, {PlaySettings, "LogDebugSettings()"}},
    {LogCommand::CreateRestorePoint,
        {Play<&qdvRecordedEngine::CreateNamedRestorePoint, misc::qdstring>, "CreateRestorePoint(%s)"}},
};
} // namespace

// Returns the description of the step. Exceptions from the played call pass through to the caller.
misc::qdstring qdvBinPlayer::PlayOtherCall(std::int32_t command)
{
    const auto call = kOtherCalls.find(command);
    if (call != kOtherCalls.end())
    {
        // Set before the call is made, so that the name is there if reading or playing throws. The
        // values aren't known yet, so the text is formatted without them.
        m_failedCall = FormatStep(call->second.text);
        return call->second.play({m_engine, m_reader, m_writtenFiles}, call->second.text);
    }
    LogLine() << "unknown id: " << command;
    // What follows an unknown command can't be skipped, because it is the entry of the table that
    // knows which values to read. The replay has to end here.
    throw misc::qdException(
        0, L"Unknown function Block-Id read in qdvBinPlayer::Deserialize, found " + misc::ToString(command));
}
} // namespace Verifier
