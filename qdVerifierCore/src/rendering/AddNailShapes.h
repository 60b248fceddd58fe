#pragma once

#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// What settings want to see of the nails: their material, ends and normals, undercuts and defects. Those along X are
/// red, along Y green and along Z blue; darker where nothing has cut them yet.
void AddNailShapes(qdvDebugDrawGroup& group, const qdvExtFieldWorkpiece& stock);
} // namespace Verifier
