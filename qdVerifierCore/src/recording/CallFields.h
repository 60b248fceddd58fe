/*
 * Gives calls function objects that walk through their arguments in the order of the log. InOrder
 * hands every value to Field, which picks the representation by type; others step in where a log
 * differs from the call, be it in order, in number format or by age. Branches on kIsReading are
 * settled at compile time, while versions, layouts and revisions are tested as the log is used.
 * Nothing here labels a value, so reading one field too many or too few shifts all that follow.
 */
#pragma once

#include "foundation/qdException.h"
#include "qdVerifierCore/src/recording/StoredArguments.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include "qdverifiermath/qdMatrix.h"

#include <cmath>

/// How the arguments of calls lie in a log. Each function serves both ways: `log` is a `qdvCallWriter`, and the
/// arguments are the host's; or it is a `qdvCallReader`, and they are to be filled. What a call returns through its
/// arguments comes as `ResultOf`.
namespace Verifier::CallFields
{
using Point = cadcam::qdTPoint3d<float>;
using Frame = MATH::Frame<float>;

template <class Log, class Value>
void Field(Log& log, Value& value)
{
    using Type = std::remove_const_t<Value>;
    if constexpr (std::is_arithmetic_v<Type>)
        log.Number(value);
    else if constexpr (std::is_enum_v<Type>)
    {
        // Every enumeration goes through 32 bits, whatever its own size. A number that has no
        // enumerator gets through here; ToKnown deals with those of three types.
        auto number = static_cast<std::int32_t>(value);
        log.Number(number);
        if constexpr (Log::kIsReading)
            value = static_cast<Type>(number);
    }
    else if constexpr (std::is_same_v<Type, misc::qdstring>)
        log.Text(value);
    else if constexpr (std::is_same_v<Type, Point>)
    {
        log.Number(value.x);
        log.Number(value.y);
        log.Number(value.z);
    }
    else if constexpr (std::is_same_v<Type, Frame>)
    {
        // The position goes through Double although its members are floats, and the rotation
        // through Number with w first.
        log.Double(value.position.x);
        log.Double(value.position.y);
        log.Double(value.position.z);
        log.Number(value.rotation.w);
        log.Number(value.rotation.x);
        log.Number(value.rotation.y);
        log.Number(value.rotation.z);
    }
    else if constexpr (std::is_same_v<Type, misc::qdAutoPointer<cadcam::qdTMesh<float>>>)
        log.Mesh(value);
    else if constexpr (std::is_same_v<Type, misc::qdAutoPointer<const cadcam::qdTool>>)
        log.Tool(value);
    else
        log.Archive(value);
}

// What a call returns takes no room in the log. A layout that needs its earlier contents uses the
// value inside, as Selection does.
template <class Log, class T>
void Field(Log&, ResultOf<T>&)
{
}
// Without this overload a const result would go to the general template and into an archive.
template <class Log, class T>
void Field(Log&, const ResultOf<T>&)
{
}

// A group that isn't there is skipped as a whole, and its values stay as they were, in reading
// too.
template <class Log, class... Values>
void Field(Log& log, SometimesStored<Values...>& stored)
{
    if (stored.areThere)
        std::apply([&log](auto&... values) { (Field(log, values), ...); }, stored.values);
}

// The fold runs from left to right, so the order of the arguments is their order in the log. It
// also takes temporaries such as those of When, which Field itself can't bind.
template <class Log, class... Values>
void Fields(Log& log, Values&&... values)
{
    (Field(log, values), ...);
}

// Field puts a Point through Number instead, so the two can't stand in for each other.
template <class Log>
void Doubles(Log& log, auto& point)
{
    log.Double(point.x);
    log.Double(point.y);
    log.Double(point.z);
}

/// The number of items, and each of them.
template <class Log, class Items, class Transfer>
void List(Log& log, Items& items, const Transfer& transferItem)
{
    // In reading, the size is replaced by the log's count, and the list has to be empty. With two
    // items already in it and a count of 3, the first three would be filled and the two at the end
    // left blank.
    std::uint64_t count = items.size();
    log.Size(count);
    for (std::uint64_t i = 0; i < count; ++i)
    {
        if constexpr (Log::kIsReading)
            items.emplace_back(); // one by one: the count is only what the log says
        transferItem(items[i]);
    }
}

/// Whether the host passed an object: it can't go into a log itself.
template <class Log, class Pointer>
void IsGiven(Log& log, Pointer& pointer)
{
    bool isGiven = false;
    // These branches must be constexpr: only the replay's objects have isGiven, and the host's
    // pointers are merely tested.
    if constexpr (!Log::kIsReading)
        isGiven = static_cast<bool>(pointer);
    log.Number(isGiven);
    if constexpr (Log::kIsReading)
        pointer.isGiven = isGiven;
}

// The functions that the table names.

/// One after the other, each as its type has it.
inline constexpr auto InOrder = []<class Log>(Log& log, auto&&... arguments) { Fields(log, arguments...); };

/// One after the other in one archive.
inline constexpr auto InArchive = []<class Log>(Log& log, auto&&... arguments) { log.Archive(arguments...); };

inline constexpr auto PointsInDoubles = []<class Log>(Log& log, auto&& point, auto&&... others)
{
    Doubles(log, point);
    Fields(log, others...);
};

inline constexpr auto Presence = []<class Log>(Log& log, auto&& object) { IsGiven(log, object); };

/// The corners behind the others of a stock's definition.
inline constexpr std::uint32_t kFirstWithCorners = 884;

/// Stocks and collision meshes; those of other calls never came into archives.
inline constexpr std::uint32_t kFirstWithMeshesInArchives = 867;

inline constexpr auto MeshesOfStock =
    []<class Log>(Log& log, auto&& meshes, auto&& precision, auto&& corner, auto&& oppositeCorner)
{
    if (log.GetLayout() >= 3)
        return Fields(log, meshes, precision, corner, oppositeCorner);
    // Before layout 3 a log has one mesh and no precision. At version 884 the mesh shares an
    // archive with the corners, at 870 it is alone in one, and at 860 it goes through Mesh. What
    // isn't there keeps its value, and a recording writes nothing here.
    if constexpr (Log::kIsReading)
    {
        auto& mesh = meshes.emplace_back();
        if (log.GetVersion() >= kFirstWithCorners)
            log.Archive(mesh, corner, oppositeCorner);
        else if (log.GetVersion() >= kFirstWithMeshesInArchives)
            log.Archive(mesh);
        else
            log.Mesh(mesh);
    }
};

inline constexpr auto CylinderStock = []<class Log>(Log& log, auto&& length, auto&& radius, auto&& base, auto&& axis,
                                          auto&& corner, auto&& oppositeCorner)
{ Fields(log, length, radius, base, axis, When(log.GetVersion() >= kFirstWithCorners, corner, oppositeCorner)); };

inline constexpr auto CubeStock =
    []<class Log>(Log& log, auto&& stockCorner, auto&& oppositeStockCorner, auto&& corner, auto&& oppositeCorner)
{ Fields(log, stockCorner, oppositeStockCorner, When(log.GetVersion() >= kFirstWithCorners, corner, oppositeCorner)); };

inline constexpr auto RevolvedStock = []<class Log>(
                                          Log& log, auto&& profile, auto&& axis, auto&& corner, auto&& oppositeCorner)
{
    if (log.GetLayout() >= 3)
        return Fields(log, profile, axis, corner, oppositeCorner);
    // Older layouts have the axis before the profile.
    Fields(log, axis);
    if (log.GetVersion() >= kFirstWithCorners)
        log.Archive(profile, corner, oppositeCorner);
    else
        log.Archive(profile);
};

/// One layout had a flag that means nothing any more.
inline constexpr auto Precision = []<class Log>(Log& log, auto&& precision)
{
    // Has to be consumed in layout 1, or whatever follows would be read from its place.
    bool unused = false;
    Fields(log, precision, When(log.GetLayout() == 1, unused));
};

inline constexpr auto ToleranceFirst = []<class Log>(Log& log, auto&& positions, auto&& tolerance)
{
    constexpr std::uint32_t kFirstWithHeader = 439;
    // The tolerance stands before the positions at any age, against the order of the arguments.
    Fields(log, tolerance);
    if constexpr (Log::kIsReading)
        if (log.GetVersion() < kFirstWithHeader)
            return log.BareArchive(positions);
    Fields(log, positions);
};

/// Older logs know only straight moves.
inline constexpr auto MoveAndTolerance = []<class Log>(Log& log, auto&& move, auto&& tolerance)
{
    constexpr std::uint32_t kFirstWithMoves = 855;
    if constexpr (Log::kIsReading)
        if (log.GetVersion() < kFirstWithMoves)
        {
            // Both ends and the tolerance share one archive here. The move is made from the ends,
            // so a replay gets a move from these logs, too.
            Frame start;
            Frame end;
            log.Archive(start, end, tolerance);
            move = std::make_unique<VerifierUtil::qdLinearMove>(start, end);
            return;
        }
    log.Archive(move, tolerance);
};

inline constexpr auto Arc = []<class Log>(Log& log, auto&& start, auto&& end, auto&& center, auto&& normal)
{
    Fields(log, start, end);
    Doubles(log, center);
    Doubles(log, normal);
};

inline constexpr auto Sweep = []<class Log>(Log& log, auto&& start, auto&& angle, auto&& center, auto&& normal,
                                  auto&& height, auto&& radiusChange)
{
    // Looks at the three numbers by reference, so it sees what a reading has filled in. Only
    // not-a-number is refused; infinities pass.
    const auto check = [&]
    {
        constexpr const wchar_t* kText = Log::kIsReading ? L"Attempted to play an invalid number from the ZRB log: "
                                                         : L"Attempted to record an invalid number to the ZRB log: ";
        for (const float value : {angle, height, radiusChange})
            if (std::isnan(value))
                throw misc::qdException(0, kText + misc::ToString(value, 0));
    };
    Fields(log, start, angle);
    Doubles(log, center);
    Doubles(log, normal);
    Fields(log, height, radiusChange);
    // Comes last because a reading has the numbers only now. In a recording the fields are already
    // written when it throws.
    check();
};

/// What the host's list held before the call.
inline constexpr auto EarlierResults = []<class Log>(Log& log, auto&& results)
{ List(log, results.value, [&](auto& result) { Fields(log, result.collisionFlags, result.removedMaterial); }); };

inline constexpr auto MeshDistances = []<class Log>(Log& log, auto&& id, auto&& distances)
{
    Fields(log, id);
    List(log, distances, [&](auto& distance) { Fields(log, distance); });
};

/// Older logs have no alpha.
inline constexpr std::uint32_t kFirstWithAlpha = 427;

template <class Log, class Value>
void Alpha(Log& log, Value& alpha)
{
    // A missing alpha becomes 1 in reading instead of staying as it was, unlike the values behind
    // When.
    if (log.GetVersion() >= kFirstWithAlpha)
        Fields(log, alpha);
    else if constexpr (Log::kIsReading)
        alpha = 1;
}

inline constexpr auto ColorWithAlpha = []<class Log>(Log& log, auto&& red, auto&& green, auto&& blue, auto&& alpha)
{
    Fields(log, red, green, blue);
    Alpha(log, alpha);
};

inline constexpr auto ToolColors = []<class Log>(
                                       Log& log, auto&& flute, auto&& shaft, auto&& arbor, auto&& holder, auto&& alpha)
{
    Doubles(log, flute);
    Doubles(log, shaft);
    Doubles(log, arbor);
    Doubles(log, holder);
    Alpha(log, alpha);
};

// The id comes first in the log though it is the second argument; Tools keeps the same order for
// each item.
inline constexpr auto ToolWithId = []<class Log>(Log& log, auto&& tool, auto&& customId)
{ Fields(log, customId, tool); };

inline constexpr auto Tools = []<class Log>(Log& log, auto&& tools)
{ List(log, tools, [&](auto& parameters) { Fields(log, parameters.customId, parameters.tool); }); };

/// Whatever came first in a log stands first here, too.
inline constexpr auto ToolBehavior = []<class Log>(Log& log, auto&& behavior, auto&& cutToolOnly)
{
    constexpr std::uint32_t kFirstWithRevision = 512;
    using Part = VerifierUtil::qdvToolElementBehavior;
    // Goes part by part, through all the given flags for each. One call with four flags gives four
    // values of the first part, then four of the next; separate calls give one round per flag.
    const auto ofEachPart = [&](auto... flags)
    {
        for (auto* const part : behavior.GetParts())
            (Fields(log, part->*flags), ...);
    };
    const auto vector = [](auto& values) { return Point{values[0], values[1], values[2]}; };

    // A recording states revision 6 and thus writes the groups below except that of revision 5. A
    // reading stays at 0 if the log is older than 512, and then finds only the first four flags of
    // the parts and cutToolOnly.
    std::int32_t revision = Log::kIsReading ? 0 : 6;
    if (log.GetVersion() >= kFirstWithRevision)
        Fields(log, revision);
    ofEachPart(
        &Part::RemovesMaterial, &Part::IsCollisionChecked, &Part::RapidCollisionReportSuppressed, &Part::SimulateHoles);
    if (revision >= 1)
        ofEachPart(&Part::SimulateThicknessInTurning);
    if (revision >= 2)
        ofEachPart(&Part::IsSafetyDistanceChecked);
    if (revision >= 3)
    {
        Point position = vector(behavior.EccentricPosition);
        Point direction = vector(behavior.EccentricDirection);
        Fields(log, behavior.EccentricMode);
        log.Archive(position, direction);
        if constexpr (Log::kIsReading)
        {
            behavior.EccentricPosition = {position.x, position.y, position.z};
            behavior.EccentricDirection = {direction.x, direction.y, direction.z};
        }
    }
    if (revision >= 4)
        ofEachPart(&Part::AddMaterial);
    // Exactly 5: logs of revision 4 don't have these values yet, and those of 6 have them no
    // longer.
    if constexpr (Log::kIsReading)
        if (revision == 5)
        {
            auto& [flute, shaft, arbor, holder] = log.trackedParts.emplace(); // has a call of its own now
            Fields(log, flute, shaft, arbor, holder);
        }
    Fields(log, cutToolOnly);
};

/// Those without a mesh stay out.
inline constexpr auto Targets = []<class Log>(Log& log, auto&& targets, auto&& pullDown, auto&& multiBody)
{
    constexpr std::uint32_t kFirstWithFlags = 943;
    const auto transfer = [&](auto& target)
    {
        Fields(log, target.mesh, target.gougeThreshold, target.excessThreshold, target.red, target.green, target.blue,
            target.alpha);
    };
    // Counts what will be written: of three targets with one lacking a mesh, 2. A reading replaces
    // this number by the log's count, and a negative count yields no targets.
    std::int32_t count = 0;
    for (const VerifierUtil::TargetData& target : targets)
        count += target.mesh ? 1 : 0;
    Fields(log, count);
    if constexpr (Log::kIsReading)
        for (; count > 0; --count)
            transfer(targets.emplace_back());
    else
        for (const VerifierUtil::TargetData& target : targets)
            if (target.mesh)
                transfer(target);
    if (log.GetVersion() >= kFirstWithFlags)
        Fields(log, pullDown, multiBody);
};

/// The log doesn't say which one was meant.
inline constexpr auto OfAllTargets = []<class Log>(Log& log, auto&& visible, auto&& id)
{
    // The id is never written, so a replay gets -1 whatever the host passed.
    Fields(log, visible);
    if constexpr (Log::kIsReading)
        id = -1;
};

inline constexpr auto OfAllLabels = []<class Log>(Log&, auto&& index)
{
    if constexpr (Log::kIsReading)
        index = -1;
};

inline constexpr auto CollisionMesh = []<class Log>(Log& log, auto&& mesh, auto&& distances, auto&& position)
{
    if (log.GetVersion() >= kFirstWithMeshesInArchives)
        return log.Archive(mesh, distances, position);
    Fields(log, mesh);
    // The distances may be a single number or a list; the type decides, and a list brings its
    // count along.
    if constexpr (std::is_arithmetic_v<std::decay_t<decltype(distances)>>)
        Fields(log, distances);
    else
        List(log, distances, [&](auto& distance) { Fields(log, distance); });
    Fields(log, position);
};

inline constexpr auto EngagementTracking =
    []<class Log>(Log& log, auto&& precision, auto&& minimumLength, auto&& minimumBottomLength)
{
    constexpr std::uint32_t kLastWithPrecisionOnly = 648;
    // At 648 only the precision is there; 649 is the first with both lengths.
    Fields(log, precision, When(log.GetVersion() > kLastWithPrecisionOnly, minimumLength, minimumBottomLength));
};

inline constexpr auto MeshFile = []<class Log>(Log& log, auto&& fileName, auto&& tolerance, auto&& withColors)
{
    constexpr std::uint32_t kFirstWithColors = 1001;
    // The text follows even without a file name, then empty, so the tolerance keeps its place. A
    // replay reads it anyway, and the flag decides whether the operation gets it.
    IsGiven(log, fileName);
    if constexpr (Log::kIsReading)
        log.Text(fileName.value);
    else
        log.Text(fileName ? *fileName : misc::qdstring());
    Fields(log, tolerance, When(log.GetVersion() >= kFirstWithColors, withColors));
};

/// The options had two flags before they had bits.
inline constexpr auto RenderOptions = []<class Log>(Log& log, auto&& options)
{
    constexpr std::uint32_t kFirstWithRevision = 499;
    constexpr std::uint32_t kFirstWithBits = 791;
    std::int32_t revision = Log::kIsReading ? 0 : 2;
    if (log.GetVersion() >= kFirstWithRevision)
        Fields(log, revision);
    Fields(log, options.ShowEdges, options.ShowColorEdges, options.ReduceTVertices);
    // Revision 1 exists in two forms: below 791 it has two flags, later the bits. Revision 0 has
    // neither, and the requested attributes stay as they were.
    if (revision >= 2 || (revision == 1 && log.GetVersion() >= kFirstWithBits))
        Fields(log, options.requestedAttributes);
    else if constexpr (Log::kIsReading)
        if (revision == 1)
        {
            bool deviations = false;
            bool operations = false;
            Fields(log, deviations, operations);
            options.requestedAttributes =
                deviations * options.RequestDeviationAttributes + operations * options.RequestOperationIdAttributes;
        }
};

/// Point and deviation are what the host's variables held before the call.
inline constexpr auto Selection = []<class Log>(
                                      Log& log, auto&& x, auto&& y, auto&& point, auto&& deviation, auto&&, auto&&)
{
    Fields(log, x, y);
    Doubles(log, point.value);
    Fields(log, deviation.value);
};

/// Which results the host wanted.
inline constexpr auto SurfaceInfo = []<class Log>(Log& log, auto&& x, auto&& y, auto&& projection, auto&&... results)
{
    Fields(log, x, y);
    // Sixteen numbers, row by row. One flag per result follows, by which a replay passes a place
    // or null.
    for (int row = 0; row < 4; ++row)
        for (int column = 0; column < 4; ++column)
            Fields(log, projection(row, column));
    (IsGiven(log, results), ...);
};

inline constexpr auto SurfaceInfo3d = []<class Log>(Log& log, auto&& position, auto&& point, auto&& normal,
                                          auto&& moveId, auto&& deviation, auto&& partId, auto&& toolId, auto&&, auto&&,
                                          auto&&, auto&&, auto&&, auto&& maxAllowedDistance)
{
    constexpr std::uint32_t kLastWithoutDistance = 676;
    Fields(log, position);
    // The five unnamed parameters leave no trace, so a replay can't tell whether the host asked
    // for those results.
    IsGiven(log, point);
    IsGiven(log, normal);
    IsGiven(log, moveId);
    IsGiven(log, deviation);
    IsGiven(log, partId);
    IsGiven(log, toolId);
    // Up to 676 a reading sets a number near the lower end of float instead.
    if (log.GetVersion() > kLastWithoutDistance)
        Fields(log, maxAllowedDistance);
    else if constexpr (Log::kIsReading)
        maxAllowedDistance = -3e38f;
};

/// The boxes follow in a call of their own.
inline constexpr auto WithoutBoxes = []<class Log>(Log& log, auto&& delay, auto&&) { Fields(log, delay); };

/// An archive since revision 7; before, the members one by one, more with each revision.
inline constexpr auto ExperimentalSettings = []<class Log>(Log& log, auto&& settings)
{
    constexpr std::uint32_t kFirstWithRevision = 499;
    // A recording states 7 and returns with the archive, so the single fields below concern
    // readings only.
    std::int32_t revision = Log::kIsReading ? 0 : 7;
    if (log.GetVersion() >= kFirstWithRevision)
        Fields(log, revision);
    if (revision >= 7)
        return log.Archive(settings);
    // A group is there from its revision on, so a log of revision 3 ends after m_targetsFinal and
    // the other settings keep their values.
    Fields(log, settings.m_eliminateTVertices, settings.m_subVolumeSize,
        When(revision >= 1, settings.m_solidStampingMaxAngle5x),
        When(revision >= 2, settings.m_decimationQuality, settings.m_solidStampingMaxError),
        When(revision >= 3, settings.m_targetsFinal), When(revision >= 4, settings.m_fastMeshDecimation),
        When(revision >= 5, settings.m_correctStampingRotation, settings.m_disable2dHoleOptimization,
            settings.m_refineFactorParallelNails, settings.m_suppressRedrawOnWorkpieceDrawModeChange),
        When(revision >= 6, settings.m_disableParallelTriangulation, settings.m_enableSharpEdges));
};
} // namespace Verifier::CallFields
