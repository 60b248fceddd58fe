#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"

namespace Verifier
{
class qdvFieldWorkpiece;

namespace qdvMoveIntersection
{
/// Cuts with any solid that a mesh bounds, out of a height field.
Result IntersectMove_Mesh_Field(
    const LinearSegment& segment, qdvFieldWorkpiece& workpiece, const Parameters& parameters);

/// The same out of all boards of nails.
Result IntersectMove_Mesh_ExtField(
    const LinearSegment& segment, qdvExtFieldWorkpiece& workpiece, const Parameters& parameters);
} // namespace qdvMoveIntersection
} // namespace Verifier
