#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"

#include "qdVerifierCore/src/nails/qdvVertexData.h"
#include "qdVerifierCore/src/rendering/CutMaterialTextures.h"
#include "qdVerifierCore/src/rendering/GetEdgeDirection.h"
#include "qdVerifierCore/src/rendering/ShowsCollision.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "settings/qdDebugSettings.h"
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

constexpr float kDegrees = 180 / std::numbers::pi_v<float>;

Point GetWay(const qdvToolMove& move)
{
    return move.GetTrace().GetEndPosition().position - move.GetTrace().GetStartPosition().position;
}

Point GetStartAxis(const qdvToolMove& move)
{
    return move.GetTrace().GetStartPosition().GetAxis();
}

Point GetEndAxis(const qdvToolMove& move)
{
    return move.GetTrace().GetEndPosition().GetAxis();
}

/// The other modes colour by a value, which a collision mustn't hide.
bool HasCollisionColor(VerifierUtil::WorkpieceDrawModes mode)
{
    switch (static_cast<std::int32_t>(mode))
    {
    case VerifierUtil::WDM_DEVIATION:
    case VerifierUtil::WDM_TOOL_PATH_SEGMENT_LENGTH:
    case VerifierUtil::WDM_HEIGHT_CHANGE:
    case VerifierUtil::WDM_ORIENTATION_CHANGE:
    case VerifierUtil::WDM_CHUNKS:
    case VerifierUtil::WDM_TEXTURE:
    case VerifierUtil::WDM_DEVIATION_OFFSETED:
    case kTargetColors:
    case kToleranceClasses:
    case kMoveFlags:
    case kToolSides:
    case kMoveColors:
        return false;
    default:
        return true;
    }
}

float GetToleranceClass(float deviation, const VerifierUtil::TargetData& target)
{
    return deviation < target.gougeThreshold ? -1.0f : deviation >= target.excessThreshold ? 1.0f : 0.0f;
}

/// Whether the edges of the tool went around its axis while the stock stood still.
bool IsMilled(const qdvToolMove& move, const qdvSimulationList& simulation)
{
    const cadcam::qdToolClass toolClass = simulation.GetToolList().GetToolOfMove(move).GetToolClass();
    return (move.GetState() & (qdvToolMove::kAdded | qdvToolMove::kTurned)) == 0 &&
           toolClass != cadcam::qdToolClass::Extruded && toolClass != cadcam::qdToolClass::Wire;
}
} // namespace

float GetLengthOfMove(const qdvToolMove& move)
{
    return Length(GetWay(move));
}

float GetSlopeOfMove(const qdvToolMove& move)
{
    const Point way = GetWay(move);
    if (way == Point())
        return kNotMeasured;
    const float slope = Dot(Normalized(way), Normalized(GetStartAxis(move) + GetEndAxis(move)));
    return std::asin(std::clamp(slope, -1.0f, 1.0f)) * kDegrees;
}

float GetOrientationChangeOfMove(const qdvToolMove& move)
{
    constexpr float kShortest = 0.0001f;
    const float cosine = Dot(GetStartAxis(move), GetEndAxis(move));
    return std::acos(std::clamp(cosine, -1.0f, 1.0f)) * kDegrees / std::max(GetLengthOfMove(move), kShortest);
}

qdvVertexDataVisualizer::qdvVertexDataVisualizer(const std::function<void()>& onChange)
{
    for (const Mode mode : GetModesWithScheme())
        m_schemes.emplace(mode, qdvColorScheme(GetDefaultStops(mode), onChange));
}

qdvColorData qdvVertexDataVisualizer::GetShownEdgeColor() const
{
    return qdDebugSettings::GetUseEdgesDbgColor() ? qdvColorData::FromFloats(1, 1, 1, 1) : edgeColor;
}

bool qdvVertexDataVisualizer::ShowsDeviation() const
{
    return drawMode == VerifierUtil::WDM_DEVIATION || drawMode == VerifierUtil::WDM_DEVIATION_OFFSETED ||
           drawMode == kTargetColors || drawMode == kToleranceClasses;
}

const qdvToolMove* qdvVertexDataVisualizer::FindMove(const qdvVertexData& data, const Sources& sources)
{
    const std::int64_t move = data.GetMove();
    return move < sources.firstMove ? nullptr : sources.simulation.GetMoveList().FindMove(data.GetMove());
}

qdvColorData qdvVertexDataVisualizer::GetVertexColor(
    const qdvVertexData& data, const Point& place, const Sources& sources) const
{
    const qdvToolMove* const move = FindMove(data, sources);
    const bool isCollision = sources.collisionColors.m_collisionColoring && HasCollisionColor(drawMode) &&
                             ShowsCollision(data, move, sources.collisionColors);
    qdvColorData color = isCollision ? collisionColor : FindColor(data, move, place, sources).value_or(defaultColor);
    constexpr int kOff = -2; // and anything below
    const int drawnMove = qdDebugSettings::GetDrawMove();
    if (drawnMove > kOff && data.GetMove() - static_cast<std::int64_t>(sources.firstMove) == drawnMove)
        color = qdvColorData::FromFloats(0.5f, 0.5f, 0, 1);
    color.alpha = defaultColor.alpha;
    return color;
}

std::optional<qdvColorData> qdvVertexDataVisualizer::FindColor(
    const qdvVertexData& data, const qdvToolMove* move, const Point& place, const Sources& sources) const
{
    const auto* target = data.HasDeviation() && data.GetDeviationTarget() < sources.targets.size()
                             ? &sources.targets[data.GetDeviationTarget()]
                             : nullptr;
    switch (static_cast<std::int32_t>(drawMode))
    {
    case VerifierUtil::WDM_DEVIATION:
        return target ? FindScaledColor(data.GetDeviation()) : std::nullopt;
    case VerifierUtil::WDM_DEVIATION_OFFSETED:
        return target ? FindScaledColor(data.GetDeviation() - sources.deviationOffset) : std::nullopt;
    case kToleranceClasses:
        return target ? FindScaledColor(GetToleranceClass(data.GetDeviation(), *target)) : std::nullopt;
    case kTargetColors:
        if (target)
            return qdvColorData::FromFloats(target->red, target->green, target->blue, target->alpha);
        return std::nullopt;
    case VerifierUtil::WDM_CHUNKS:
    {
        const auto& stops = m_schemes.at(drawMode).GetStops();
        if (data.chunkId < 0 || stops.empty())
            return std::nullopt;
        return stops[data.chunkId % stops.size()].color;
    }
    case VerifierUtil::WDM_TEXTURE:
    case VerifierUtil::WDM_WDM_TEXTURE_PLUS_COLLISIONS:
        return move ? CutMaterialTextures::kCut : CutMaterialTextures::kUncut;
    default:
        break;
    }
    if (!move)
        return std::nullopt;
    switch (static_cast<std::int32_t>(drawMode))
    {
    case VerifierUtil::WDM_TOOL:
        return FindToolColor(sources.simulation.GetToolList().GetToolOfMove(*move).GetIndex());
    case VerifierUtil::WDM_OPERATION:
        return FindScaledColor(static_cast<float>(move->GetParameters().operation));
    case VerifierUtil::WDM_TOOL_PATH_SEGMENT_LENGTH:
        return FindScaledColor(GetLengthOfMove(*move));
    case VerifierUtil::WDM_HEIGHT_CHANGE:
        return FindScaledColor(GetSlopeOfMove(*move));
    case VerifierUtil::WDM_ORIENTATION_CHANGE:
        return FindScaledColor(GetOrientationChangeOfMove(*move));
    case VerifierUtil::WDM_REMOVED_VOLUME:
        return move->GetRemovedVolume() >= 0 ? FindScaledColor(move->GetRemovedVolume()) : std::nullopt;
    case kToolSides:
        return IsMilled(*move, sources.simulation)
                   ? FindSideColor(
                         GetEdgeDirection(move->GetTrace(), place, data.normal), sources.climbAndConventionalThreshold)
                   : std::nullopt;
    case kMoveFlags:
        return FindStateColor(move->GetState());
    case kNewMoves:
        return FindScaledColor(0);
    case kMoveColors:
        return std::bit_cast<qdvColorData>(move->GetParameters().operation);
    default:
        return std::nullopt;
    }
}

/// The first flag that is set decides.
std::optional<qdvColorData> qdvVertexDataVisualizer::FindStateColor(std::uint32_t state) const
{
    constexpr std::array kBits{9, 11, 10, 17, 16};
    const auto& stops = m_schemes.at(drawMode).GetStops();
    const auto isSet = [state](int bit) { return (state >> bit & 1) != 0; };
    const auto stop = static_cast<std::size_t>(kBits.end() - std::ranges::find_if(kBits, isSet));
    return stop < stops.size() ? std::optional(stops[stop].color) : std::nullopt;
}

/// Climb milling has the first colour, conventional milling the second.
std::optional<qdvColorData> qdvVertexDataVisualizer::FindSideColor(float edgeDirection, float threshold) const
{
    const auto& stops = m_schemes.at(drawMode).GetStops();
    const std::size_t stop = edgeDirection > 0 ? 1 : 0;
    if (stop >= stops.size() || edgeDirection == 0 || std::abs(edgeDirection) < std::cos(threshold / kDegrees))
        return std::nullopt;
    return stops[stop].color;
}

std::optional<qdvColorData> qdvVertexDataVisualizer::FindScaledColor(float value) const
{
    return m_schemes.at(drawMode).FindColor(value);
}

/// That of the stop with the tool's number; tools without one share the first colour.
std::optional<qdvColorData> qdvVertexDataVisualizer::FindToolColor(std::int32_t toolNumber) const
{
    const auto& stops = m_schemes.at(kToolColors).GetStops();
    if (stops.empty())
        return std::nullopt;
    const auto stop = std::ranges::find(stops, toolNumber,
        [](const qdvColorScheme::Stop& candidate) { return static_cast<std::int32_t>(candidate.value); });
    return stop == stops.end() ? stops.front().color : stop->color;
}
} // namespace Verifier
