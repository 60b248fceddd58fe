/*
 * Keeps what is known of the engagement of the last move and draws it as arcs around the tool.
 * `MakeEngagementMaps` bundles the angles with measures of the flutes, and `ShowEngagement` places
 * them at the end position of the last move. Both read the last move from the list, so the maps
 * should be drawn before another move is added.
 */
#include "qdVerifierCore/src/engagement/ShowEngagement.h"

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/engagement/AddArc.h"
#include "qdVerifierCore/src/rendering/qdvVertexDataVisualizer.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvAdditionalToolData.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include <algorithm>
#include <atomic>
#include <cmath>

namespace Verifier
{
using AngleIntervals = qdKinetraVerifier::AngleIntervals;
using Frame = qdKinetraVerifier::Frame;
using Group = qdvDebugDrawGroup;
using Point = qdKinetraVerifier::Point;

std::optional<EngagementMaps> MakeEngagementMaps(const qdvSimulationList& simulation, float precision, float volume,
    const AngleIntervals& byHeight, const AngleIntervals& byRadius)
{
    static std::atomic<std::uint64_t> count = 0;
    const qdvMoveList& moves = simulation.GetMoveList();
    // An empty list has to be ruled out before the last move is fetched below. Written as
    // `!(volume > 0)`, the test also takes a volume that is not a number for nothing removed.
    if (moves.IsEmpty() || (byHeight.empty() && byRadius.empty() && !(volume > 0)))
        return std::nullopt;
    const qdvToolMove& move = moves.GetMoveUnsafe(moves.GetCount() - 1);
    EngagementMaps maps{++count, precision, volume, byHeight, byRadius, GetLengthOfMove(move), 0, 0, 0};
    const qdvAdditionalToolData& toolData = simulation.GetAdditionalToolData();
    // The tool is described upright, so the largest X of a box is a radius and the largest Z a
    // height. Without flutes all three measures stay 0.
    for (const qdvToolElement& element :
        simulation.GetToolList().GetToolOfMove(move).GetElementsOfPart(qdvToolElementType::Flute))
    {
        maps.toolRadius = std::max(maps.toolRadius, element.GetBox().GetMaximum().x);
        maps.fluteHeight = std::max(maps.fluteHeight, element.GetBox().GetMaximum().z);
        if (toolData.HasToolElementProfileData(element.GetId()))
            maps.bottomHeight = std::max(
                maps.bottomHeight, toolData.GetToolElementProfileData(element.GetId()).GetHeightOfLargestRadius());
    }
    return maps;
}

void ShowEngagement(const qdvSimulationList& simulation, const std::optional<EngagementMaps>& maps)
{
    Group& group = Group::Get("engagementMaps");
    // Comes before the check, so that calling this without maps removes the old arcs.
    group.Clear();
    if (!maps)
        return;
    const qdvMoveList& moves = simulation.GetMoveList();
    const qdvToolTrace& trace = moves.GetMoveUnsafe(moves.GetCount() - 1).GetTrace();
    const Frame end = trace.GetEndPosition();
    const Point axis = end.rotation.Rotate({0, 0, 1});
    const Point beside = Cross(axis, trace.GetMoveVector());
    // Along the axis, or without any movement, the cross product is 0 and gives no direction; any
    // one square to the axis has to do then.
    const Point left = Length(beside) > 0 ? Normalized(beside) : axis.GetUnitOrthogonal();
    // With the axis along Z and a move along X, left is Y and ahead is X. An angle of 0 thus
    // points left and a quarter turn ahead, in radians.
    const Point ahead = Cross(left, axis);
    const auto addArcs = [&](const std::vector<std::pair<float, float>>& intervals, float height, float radius,
                             const Group::Color& color)
    {
        const auto toPlace = [&](float angle)
        { return end.position + axis * height + (left * std::cos(angle) + ahead * std::sin(angle)) * radius; };
        for (const auto& interval : intervals)
            AddArc(group, interval, color, toPlace);
    };
    // Each arc lies in the middle of its slice: with a precision of 0.5, the slice with index 2 is
    // drawn at height 1.25.
    for (std::size_t i = 0; i < maps->byHeight.size(); ++i)
        addArcs(maps->byHeight[i], (static_cast<float>(i) + 0.5f) * maps->precision, maps->toolRadius, Group::kGreen);
    // Here the index gives the radius instead, and all rings lie at the height of the end
    // position.
    for (std::size_t i = 0; i < maps->byRadius.size(); ++i)
        addArcs(maps->byRadius[i], 0, (static_cast<float>(i) + 0.5f) * maps->precision, Group::kBlue);
}
} // namespace Verifier
