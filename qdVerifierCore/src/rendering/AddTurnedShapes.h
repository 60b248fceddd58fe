#pragma once

#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// What settings want to see of a stock that turns, in the half-plane beside its axis: RotationalDebugView the material
/// at each place and radius, RotationalConversionView the profile that was found in it. The factor is that of
/// `CreateRotationalField`.
void AddTurnedShapes(qdvDebugDrawGroup& group, const qdvExtFieldWorkpiece& stock, int refineFactor);
} // namespace Verifier
