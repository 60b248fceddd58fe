#pragma once

#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"

namespace Verifier
{
class qdvExtFieldWorkpiece;

/// What settings want to see of the nails: their material, ends and normals, groups, undercuts and defects, and the
/// outlines of the material in the planes of the grid. What belongs to nails along X is red, along Y green and along Z
/// blue; darker where nothing has cut them yet.
void AddNailShapes(qdvDebugDrawGroup& group, qdvExtFieldWorkpiece& stock);
} // namespace Verifier
