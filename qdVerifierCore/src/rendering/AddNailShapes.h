#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

namespace Verifier
{
/// For debugging: draws what debug settings ask for: the material on the nails, their ends and normals, groups,
/// undercuts and defects, and the outlines of the material in the planes of the grid. Nails along X are red, along Y
/// green and along Z blue; darker where nothing has cut them yet.
void AddNailShapes(qdvDebugDrawGroup& group, qdvExtFieldWorkpiece& stock);

/// For debugging: adds shapes for a stock that turns, in the half-plane beside its axis. The setting
/// RotationalDebugView shows the material at each place and radius, RotationalConversionView the profile that was found
/// in it. `refineFactor` is that of `CreateRotationalField`.
void AddTurnedShapes(qdvDebugDrawGroup& group, const qdvExtFieldWorkpiece& stock, int refineFactor);
} // namespace Verifier
