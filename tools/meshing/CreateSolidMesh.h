#pragma once

#include "meshes/qdTMesh.h"
#include "tools/Declarations.h"

namespace cadcam
{
/// The surface of a tool part, in the part's own frame. It is closed, its normals point outwards, and it strays from
/// the true surface by no more than the tolerance. Growth moves it outwards, or inwards when it is negative. When
/// nothing is left of an extruded solid it is empty. Solids given as meshes are copied as they are, but for their point
/// precision: all results have the same, so that they can be merged.
///
/// Throws when nothing is left of a revolved solid, and a `qdcadcamException` for the holders of turning inserts, which
/// `ConvertToGenericExtrudedTool` makes solid.
QD_API misc::qdAutoPointer<qdTMesh<double>> CreateSolidMesh(
    const qdSolidDefinition<double>& solid, double tolerance, double growth);
} // namespace cadcam
