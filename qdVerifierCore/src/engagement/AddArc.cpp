/*
 * Draws an arc as short straight lines. From 0 to 0.25 they end at 0.1, 0.2 and 0.25; an interval
 * that is empty or backwards draws nothing.
 */
#include "qdVerifierCore/src/engagement/AddArc.h"

#include <algorithm>

namespace Verifier
{
void AddArc(qdvDebugDrawGroup& group, const std::pair<float, float>& angles, const qdvDebugDrawGroup::Color& color,
    const std::function<qdvDebugDrawGroup::Place(float)>& toPlace)
{
    constexpr float kStep = 0.1f;
    constexpr float kWidth = 2;
    const auto& [from, to] = angles;
    for (float angle = from; angle < to; angle += kStep)
        group.AddLine(toPlace(angle), toPlace(std::min(angle + kStep, to)), color, kWidth);
}
} // namespace Verifier
