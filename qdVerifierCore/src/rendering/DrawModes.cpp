/*
 * Defines how each draw mode colours the stock, in one table that joins a mode with its flags, its
 * default stops and the functions that find a colour or measure a move. FindDrawMode picks the
 * entry, whose findColor then turns a PointToColor into a colour, or into nothing where the point
 * has no move, target or other value to show. Some of these functions look a value up in the
 * scheme, others pick a stop by its position, and a few ignore the scheme. Entries with only a
 * measure function yield a number for a whole move instead. The functions change no shared state;
 * only FindDrawMode remembers something, separately for each thread.
 */
#include "qdVerifierCore/src/rendering/DrawModes.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/rendering/CutMaterialTextures.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/FindPassingTime.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "qdVerifierCore/src/tooltraces/qdvToolTrace.h"
#include "tools/qdToolFamilyVisitor.h"

#include <algorithm>
#include <bit>
#include <cmath>
#include <numbers>

namespace Verifier
{
namespace
{
using Point = cadcam::qdTPoint3d<float>;
using Stops = std::vector<qdvColorScheme::Stop>;
using Color = std::optional<qdvColorData>;

// Multiply radians by it to get degrees, and divide degrees by it to get radians.
constexpr float kDegrees = 180 / std::numbers::pi_v<float>;
constexpr float kTop = qdvColorScheme::kOpenEnd;

constexpr qdvColorData Rgb(std::uint8_t red, std::uint8_t green, std::uint8_t blue)
{
    return {red, green, blue, 255};
}

constexpr qdvColorData kCycle[] = {Rgb(247, 202, 98), Rgb(98, 247, 127), Rgb(98, 143, 247), Rgb(247, 98, 218),
    Rgb(179, 247, 98), Rgb(98, 247, 240), Rgb(165, 98, 247), Rgb(247, 98, 105)};

template <class GetColor>
Stops MakeStops(int first, int last, const GetColor& getColor)
{
    // Both ends belong to the range, so 0 to 47 gives 48 stops. A range whose first number is
    // above its last gives none.
    Stops stops;
    for (int i = first; i <= last; ++i)
        stops.push_back({static_cast<float>(i), getColor(i)});
    return stops;
}

const Stops kTools = MakeStops(0, 47, [](int tool) { return kCycle[tool % 8]; });

/// The cycle leaves three colours out after 24.
const Stops kOperations =
    MakeStops(1, 37, [](int operation) { return kCycle[(operation <= 24 ? operation - 1 : operation + 2) % 8]; });

constexpr std::array kChunkColors{Rgb(255, 0, 128), Rgb(255, 128, 0), Rgb(0, 255, 128), Rgb(0, 128, 26),
    Rgb(128, 0, 255), Rgb(128, 255, 0), Rgb(128, 0, 0), Rgb(128, 128, 0), Rgb(255, 128, 255), Rgb(128, 0, 128),
    Rgb(0, 255, 0), Rgb(0, 128, 128), Rgb(0, 0, 128), Rgb(128, 255, 255), Rgb(255, 255, 0), Rgb(128, 255, 128),
    Rgb(128, 128, 255), Rgb(0, 128, 128), Rgb(255, 255, 128), Rgb(255, 0, 0)};
// Chunk numbers start at 1 and array positions at 0, hence the subtraction.
const Stops kChunks = MakeStops(1, kChunkColors.size(), [](int chunk) { return kChunkColors[chunk - 1]; });

const Stops kDeviation{{-8, Rgb(128, 0, 0)}, {-4, Rgb(255, 0, 0)}, {-2, Rgb(255, 128, 0)}, {-1, Rgb(255, 255, 0)},
    {1, Rgb(0, 128, 0)}, {2, Rgb(0, 255, 255)}, {4, Rgb(0, 128, 255)}, {8, Rgb(0, 0, 255)}, {kTop, Rgb(0, 0, 128)}};

const Stops kSegmentLength{{0, Rgb(255, 26, 26)}, {0.1f, Rgb(255, 51, 26)}, {0.2f, Rgb(255, 102, 26)},
    {0.3f, Rgb(255, 153, 26)}, {0.4f, Rgb(255, 204, 26)}, {0.5f, Rgb(255, 255, 26)}, {0.6f, Rgb(204, 204, 51)},
    {0.7f, Rgb(153, 153, 102)}, {0.8f, Rgb(102, 102, 153)}, {0.9f, Rgb(51, 51, 204)}, {1, Rgb(26, 26, 255)},
    {kTop, Rgb(0, 26, 255)}};

const Stops kHeightChange{{-1, Rgb(153, 26, 26)}, {-0.8f, Rgb(153, 51, 51)}, {-0.6f, Rgb(153, 77, 77)},
    {-0.4f, Rgb(153, 102, 102)}, {-0.2f, Rgb(153, 128, 128)}, {0, Rgb(153, 153, 153)}, {0.2f, Rgb(128, 128, 153)},
    {0.4f, Rgb(102, 102, 153)}, {0.6f, Rgb(77, 77, 153)}, {0.8f, Rgb(51, 51, 153)}, {1, Rgb(26, 26, 153)},
    {kTop, Rgb(0, 26, 153)}};

const Stops kOrientationChange{{0, Rgb(0, 128, 255)}, {0.1f, Rgb(26, 128, 229)}, {0.2f, Rgb(51, 128, 204)},
    {0.3f, Rgb(77, 128, 178)}, {0.4f, Rgb(102, 128, 153)}, {0.5f, Rgb(128, 128, 128)}, {0.6f, Rgb(153, 128, 102)},
    {0.7f, Rgb(178, 128, 77)}, {0.8f, Rgb(204, 128, 51)}, {0.9f, Rgb(229, 128, 26)}, {1, Rgb(255, 128, 26)},
    {kTop, Rgb(255, 0, 0)}};

// FindFlagColor picks these by position: the first is for moves without any of its flags, the last
// for the flag that it tests first. Reordering them changes what the colours mean.
const Stops kMoveFlagColors{{0, Rgb(247, 202, 98)}, {1, Rgb(247, 143, 98)}, {2, Rgb(179, 98, 247)},
    {3, Rgb(98, 143, 247)}, {4, Rgb(179, 247, 98)}, {5, Rgb(230, 247, 247)}};

const Stops kRemovedVolume{{0, Rgb(0, 255, 0)}, {25, Rgb(128, 255, 0)}, {50, Rgb(255, 255, 0)}, {75, Rgb(255, 191, 0)},
    {100, Rgb(255, 128, 0)}};

Point GetStartAxis(const qdvToolMove& move)
{
    return move.GetTrace().GetStartPosition().GetAxis();
}

Point GetEndAxis(const qdvToolMove& move)
{
    return move.GetTrace().GetEndPosition().GetAxis();
}

/// The slope of a move in degrees. Moves that stand still have none.
float GetSlope(const qdvToolMove& move)
{
    const Point way = move.GetTrace().GetMoveVector();
    // A vector of length 0 has no direction and can't be normalized, so this has to come before
    // the next step.
    if (way == Point())
        return kNotMeasured;
    // The sum of both axes points halfway between them if they are equally long. Its product with
    // the way is the sine of the angle between the way and the plane square to the axis: 0.5 gives
    // 30 degrees, and a move straight against the axis gives -90.
    const float slope = Dot(Normalized(way), Normalized(GetStartAxis(move) + GetEndAxis(move)));
    // Rounding can push the product slightly past 1, where asin would return NaN.
    return std::asin(std::clamp(slope, -1.0f, 1.0f)) * kDegrees;
}

/// How much the tool axis turns in a move, in degrees per unit of length.
float GetOrientationChange(const qdvToolMove& move)
{
    // Keeps the division below defined for moves that only turn. A turn of 1 degree on the spot
    // counts as 1 / 0.0001 = 10000 degrees per unit.
    constexpr float kShortest = 0.0001f;
    // This is the cosine only if both axes have length 1, as they aren't normalized here. A turn
    // of 5 degrees over a length of 10 gives 0.5.
    const float cosine = Dot(GetStartAxis(move), GetEndAxis(move));
    return std::acos(std::clamp(cosine, -1.0f, 1.0f)) * kDegrees / std::max(GetLengthOfMove(move), kShortest);
}

float GetRemovedVolume(const qdvToolMove& move)
{
    // A negative volume means that there is no value. FindRemovedVolumeColor draws the same line
    // at 0 but returns no colour there, so keep both in step.
    return move.GetRemovedVolume() < 0 ? kNotMeasured : move.GetRemovedVolume();
}

Color FindRemovedVolumeColor(const PointToColor& point)
{
    return point.move && point.move->GetRemovedVolume() >= 0 ? point.scheme.FindColor(point.move->GetRemovedVolume())
                                                             : std::nullopt;
}

// Returns the target that the deviation of the point refers to, or null if the point has no
// deviation or its index lies past the end of the list. The pointer leads into the caller's list
// and must not outlive it.
const VerifierUtil::TargetData* FindTarget(const PointToColor& point)
{
    const auto& targets = point.sources.targets;
    return point.data.HasDeviation() && point.data.GetDeviationTarget() < targets.size()
               ? &targets[point.data.GetDeviationTarget()]
               : nullptr;
}

// The offset is a template parameter so that both variants are plain functions, which the function
// pointer in DrawMode can hold. With a deviation of 0.5 and an offset of 0.3, one looks up 0.5 and
// the other 0.2.
template <bool hasOffset>
Color FindDeviationColor(const PointToColor& point)
{
    const float offset = hasOffset ? point.sources.deviationOffset : 0;
    return FindTarget(point) ? point.scheme.FindColor(point.data.GetDeviation() - offset) : std::nullopt;
}

Color FindToleranceColor(const PointToColor& point)
{
    const VerifierUtil::TargetData* const target = FindTarget(point);
    if (!target)
        return std::nullopt;
    const float deviation = point.data.GetDeviation();
    // The limits are treated differently: a deviation equal to gougeThreshold is still within
    // tolerance, while one equal to excessThreshold is already excess. With limits of -0.1 and
    // 0.1, -0.1 gives 0 and 0.1 gives 1.
    return point.scheme.FindColor(deviation < target->gougeThreshold     ? -1.0f
                                  : deviation >= target->excessThreshold ? 1.0f
                                                                         : 0.0f);
}

// The colour comes from the target itself, so the scheme has no influence and the mode has no
// stops.
Color FindTargetColor(const PointToColor& point)
{
    const VerifierUtil::TargetData* const target = FindTarget(point);
    return target ? Color(qdvColorData::FromFloats(target->red, target->green, target->blue, target->alpha))
                  : std::nullopt;
}

/// The colour of the stop with the number of the tool. Tools without one share the first colour.
Color FindToolColor(const PointToColor& point)
{
    const Stops& stops = point.scheme.GetStops();
    // The check for empty stops protects the call of front below.
    if (!point.move || stops.empty())
        return std::nullopt;
    const std::int64_t number = point.sources.simulation.GetToolNumber(point.move->GetParameters());
    // Looks for an equal number and not for a range, since tool numbers are names and not amounts.
    // Stop values lose their fraction first, and the first match wins. With the default stops 0 to
    // 47, tool 50 finds none and looks like tool 0.
    const auto stop = std::ranges::find(stops, number,
        [](const qdvColorScheme::Stop& candidate) { return static_cast<std::int64_t>(candidate.value); });
    return stop == stops.end() ? stops.front().color : stop->color;
}

Color FindOperationColor(const PointToColor& point)
{
    return point.move ? point.scheme.FindColor(static_cast<float>(point.move->GetParameters().operation))
                      : std::nullopt;
}

Color FindChunkColor(const PointToColor& point)
{
    const Stops& stops = point.scheme.GetStops();
    // Negative ids must leave here, because the remainder below is taken with an unsigned size and
    // would turn them into some arbitrary stop.
    if (point.data.chunkId < 0 || stops.empty())
        return std::nullopt;
    // Goes by position and ignores the values of the stops. With 20 stops, id 0 takes the first
    // colour, id 19 the last, and id 20 the first again.
    return stops[point.data.chunkId % stops.size()].color;
}

Color FindTextureColor(const PointToColor& point)
{
    // Unlike most of its neighbours this gives a colour even without a move, as uncut material has
    // a mark of its own.
    return point.move ? CutMaterialTextures::kCut : CutMaterialTextures::kUncut;
}

Color FindNewMoveColor(const PointToColor& point)
{
    return point.move ? point.scheme.FindColor(0) : std::nullopt;
}

/// The first flag that is set decides.
Color FindFlagColor(const PointToColor& point)
{
    if (!point.move)
        return std::nullopt;
    // Bit numbers in the state of a move, in order of precedence: if bits 9 and 16 are both set, 9
    // wins.
    constexpr std::array kBits{9, 11, 10, 17, 16};
    const Stops& stops = point.scheme.GetStops();
    const auto isSet = [state = point.move->GetState()](int bit) { return (state >> bit & 1) != 0; };
    // Counts from the end, so the order of the stops is the reverse of kBits. Bit 9 gives stop 5,
    // bit 11 gives 4, bit 16 gives 1, and with no bit set the search ends at end(), which gives 0.
    const auto stop = static_cast<std::size_t>(kBits.end() - std::ranges::find_if(kBits, isSet));
    // Schemes with fewer than six stops leave the moves without a colour whose stop is missing.
    return stop < stops.size() ? Color(stops[stop].color) : std::nullopt;
}

/// Whether the edges of the tool went around its axis while the stock stood still.
bool IsMilled(const qdvToolMove& move, const qdvSimulationList& simulation)
{
    const cadcam::qdToolClass toolClass = simulation.GetToolList().GetToolOfMove(move).GetToolClass();
    // Either of the two flags is enough to rule a move out.
    return (move.GetState() & (qdvToolMove::Added | qdvToolMove::Turned)) == 0 &&
           toolClass != cadcam::qdToolClass::Extruded && toolClass != cadcam::qdToolClass::Wire;
}

/// How the edges of a tool went along a surface that it has cut, turning clockwise: from -1, against the tool's own way
/// as in climb milling, to 1, with it as in conventional milling. On surfaces square to the axis they go all ways: 0.
/// The normal points out of the material.
float GetEdgeDirection(const qdvToolTrace& trace, const Point& place, const Point& normal)
{
    // A share of the whole move, in which time runs from 0 to 1.
    constexpr float kInstant = 1e-3f;
    constexpr float kFlat = 0.05f; // the sine of the angle to a surface square to the axis
    const float time = FindPassingTime(trace, place, 0);
    // The way is taken from two axis points just before and after the cut at this place, as it can
    // differ from place to place. At either end of the move the clamping leaves only one side, so
    // a time of 0 compares 0 with 0.001.
    const Point way = FindAxisPoint(trace, std::min(time + kInstant, 1.0f), place, 0) -
                      FindAxisPoint(trace, std::max(time - kInstant, 0.0f), place, 0);
    // With the axis along Z and a normal along X, the edge goes along Y. A tool moving along Y
    // then gives 1, and one moving the other way -1.
    const Point edge = Cross(trace.GetPositionAt(time).GetAxis(), normal);
    // If axis and normal have length 1, this length is the sine of the angle between them, and
    // 0.05 is about 3 degrees. The second test keeps a way of length 0 from being normalized.
    return Length(edge) < kFlat || way == Point() ? 0 : Dot(Normalized(edge), Normalized(way));
}

/// Climb milling has the first colour, conventional milling the second.
Color FindSideColor(const PointToColor& point)
{
    if (!point.move || !IsMilled(*point.move, point.sources.simulation))
        return std::nullopt;
    const Stops& stops = point.scheme.GetStops();
    const float direction = GetEdgeDirection(point.move->GetTrace(), point.place, point.data.normal);
    // A direction of 0 also lands on the first stop here, but the next test takes it out.
    const std::size_t stop = direction > 0 ? 1 : 0;
    // The threshold is an angle and the direction a cosine, so a larger threshold lets more
    // through: with 30 degrees the limit is about 0.87. The separate test for 0 matters at 90
    // degrees, where the limit is about 0 and wouldn't stop it.
    if (stop >= stops.size() || direction == 0 ||
        std::abs(direction) < std::cos(point.sources.climbAndConventionalThreshold / kDegrees))
        return std::nullopt;
    return stops[stop].color;
}

Color FindMoveColor(const PointToColor& point)
{
    // Takes the bytes of the operation number as they lie in memory, alpha included, without any
    // lookup. This compiles only while both types have the same size.
    return point.move ? Color(std::bit_cast<qdvColorData>(point.move->GetParameters().operation)) : std::nullopt;
}
} // namespace

std::span<const DrawMode> GetDrawModes()
{
    using enum VerifierUtil::WorkpieceDrawModes;
    constexpr auto unnamed = [](int mode) { return static_cast<DrawMode::Mode>(mode); };
    // Plain stock has to stay first, as FindDrawMode falls back on the front entry. The entries
    // copy the stops above, which must therefore be initialized before the first call. The fields
    // have to follow the order of their declaration in DrawMode.
    static const std::vector<DrawMode> kModes{
        {.mode = WDM_SOLID, .name = L"WDM_SOLID"},
        {.mode = WDM_DEVIATION,
            .name = L"WDM_DEVIATION",
            .hidesCollisions = true,
            .showsDeviation = true,
            .findColor = FindDeviationColor<false>,
            .stops = kDeviation},
        {.mode = WDM_TOOL, .name = L"WDM_TOOL", .showsFaces = true, .findColor = FindToolColor, .stops = kTools},
        {.mode = WDM_OPERATION,
            .name = L"WDM_OPERATION",
            .needsCutHistory = true,
            .showsFaces = true,
            .findColor = FindOperationColor,
            .stops = kOperations},
        {.mode = WDM_TOOL_PATH_SEGMENT_LENGTH,
            .name = L"WDM_TOOL_PATH_SEGMENT_LENGTH",
            .hidesCollisions = true,
            .needsCutHistory = true,
            .stops = kSegmentLength,
            .measure = GetLengthOfMove},
        {.mode = WDM_HEIGHT_CHANGE,
            .name = L"WDM_HEIGHT_CHANGE",
            .hidesCollisions = true,
            .needsCutHistory = true,
            .stops = kHeightChange,
            .measure = GetSlope},
        {.mode = WDM_ORIENTATION_CHANGE,
            .name = L"WDM_ORIENTATION_CHANGE",
            .hidesCollisions = true,
            .needsCutHistory = true,
            .stops = kOrientationChange,
            .measure = GetOrientationChange},
        {.mode = WDM_CHUNKS,
            .name = L"WDM_CHUNKS",
            .hidesCollisions = true,
            .findColor = FindChunkColor,
            .stops = kChunks},
        {.mode = WDM_TEXTURE,
            .name = L"WDM_TEXTURE",
            .hidesCollisions = true,
            .showsFaces = true,
            .findColor = FindTextureColor},
        {.mode = WDM_WDM_TEXTURE_PLUS_COLLISIONS,
            .name = L"WDM_WDM_TEXTURE_PLUS_COLLISIONS",
            .showsFaces = true,
            .findColor = FindTextureColor},
        {.mode = unnamed(10), .hidesCollisions = true, .showsDeviation = true, .findColor = FindTargetColor},
        {.mode = unnamed(11),
            .hidesCollisions = true,
            .showsDeviation = true,
            .findColor = FindToleranceColor,
            .stops = {{-1, Rgb(128, 0, 0)}, {0, Rgb(51, 51, 51)}, {1, Rgb(0, 0, 128)}}},
        {.mode = unnamed(12), .findColor = FindNewMoveColor, .stops = {{1, Rgb(0, 255, 0)}}},
        {.mode = WDM_DEVIATION_OFFSETED,
            .name = L"WDM_DEVIATION_OFFSETED",
            .hidesCollisions = true,
            .showsDeviation = true,
            .findColor = FindDeviationColor<true>,
            .stops = kDeviation},
        {.mode = unnamed(14), .hidesCollisions = true, .findColor = FindFlagColor, .stops = kMoveFlagColors},
        {.mode = kToolSides,
            .hidesCollisions = true,
            .needsCutHistory = true,
            .findColor = FindSideColor,
            .stops = {{-1, Rgb(212, 255, 0)}, {1, Rgb(255, 212, 0)}}},
        {.mode = WDM_REMOVED_VOLUME,
            .name = L"WDM_REMOVED_VOLUME",
            .needsCutHistory = true,
            .findColor = FindRemovedVolumeColor,
            .stops = kRemovedVolume,
            .measure = GetRemovedVolume},
        {.mode = kMoveColors, .hidesCollisions = true, .findColor = FindMoveColor},
    };
    // The vector never changes after it is built, so the span and pointers to its entries hold
    // until the program ends.
    return kModes;
}

/// Remembers the last answer, as every painted nail asks, mostly for the same mode.
const DrawMode& FindDrawMode(DrawMode::Mode mode)
{
    // One for each thread, so painting threads neither wait for nor disturb each other.
    thread_local const DrawMode* last = nullptr;
    if (!last || last->mode != mode)
    {
        const auto modes = GetDrawModes();
        const auto known = std::ranges::find(modes, mode, &DrawMode::mode);
        // For an unknown mode this points to the plain stock, whose own mode differs from the one
        // asked for, so the next call with that mode searches again.
        last = known == modes.end() ? &modes.front() : &*known;
    }
    return *last;
}

// Serves as the measure of the segment length mode and as the divisor in GetOrientationChange. It
// can be 0, so whoever divides by it needs a lower limit.
float GetLengthOfMove(const qdvToolMove& move)
{
    return Length(move.GetTrace().GetMoveVector());
}
} // namespace Verifier
