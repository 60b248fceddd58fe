#pragma once

#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

#include <functional>
#include <utility>

namespace Verifier
{
/// Adds a line through the places of all angles between two.
void AddArc(qdvDebugDrawGroup& group, const std::pair<float, float>& angles, const qdvDebugDrawGroup::Color& color,
    const std::function<qdvDebugDrawGroup::Place(float)>& toPlace);
} // namespace Verifier
