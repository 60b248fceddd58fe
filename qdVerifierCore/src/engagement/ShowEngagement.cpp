#include "qdVerifierCore/src/engagement/ShowEngagement.h"

#include "qdVerifierCore/src/engagement/AddArc.h"
#include "qdVerifierCore/src/state/qdvSimulationList.h"
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include <algorithm>
#include <cmath>

namespace Verifier
{
using AngleIntervals = qdKinetraVerifier::AngleIntervals;
using Frame = qdKinetraVerifier::Frame;
using Group = qdvDebugDrawGroup;
using Point = qdKinetraVerifier::Point;

void ShowEngagement(const qdvSimulationList& simulation, float thickness, const AngleIntervals& byHeight,
    const AngleIntervals& byRadius)
{
    Group& group = Group::Get("engagementMaps");
    group.Clear();
    const qdvMoveList& moves = simulation.GetMoveList();
    if (moves.IsEmpty())
        return;
    const qdvToolMove& move = moves.GetMoveUnsafe(moves.GetCount() - 1);
    const qdvTool& tool = simulation.GetToolList().GetToolOfMove(move);
    float toolRadius = 0;
    for (const qdvToolElement& element : tool.GetElementsOfPart(qdvToolElementType::Flute))
        toolRadius = std::max(toolRadius, element.GetBox().GetMaximum().x);

    const Frame end = move.GetTrace().GetEndPosition();
    const Point axis = end.rotation.Rotate({0, 0, 1});
    const Point way = move.GetTrace().GetMoveVector();
    const Point beside = Cross(axis, way);
    const Point left = Length(beside) > 0 ? Normalized(beside) : axis.GetUnitOrthogonal();
    const Point ahead = Cross(left, axis);
    const auto addArcs = [&](const std::vector<std::pair<float, float>>& intervals, float height, float radius,
                             const Group::Color& color)
    {
        const auto toPlace = [&](float angle)
        { return end.position + axis * height + (left * std::cos(angle) + ahead * std::sin(angle)) * radius; };
        for (const auto& interval : intervals)
            AddArc(group, interval, color, toPlace);
    };
    for (std::size_t i = 0; i < byHeight.size(); ++i)
        addArcs(byHeight[i], (static_cast<float>(i) + 0.5f) * thickness, toolRadius, Group::kGreen);
    for (std::size_t i = 0; i < byRadius.size(); ++i)
        addArcs(byRadius[i], 0, (static_cast<float>(i) + 0.5f) * thickness, Group::kBlue);
}
} // namespace Verifier
