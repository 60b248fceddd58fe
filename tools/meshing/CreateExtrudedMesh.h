#pragma once

#include "meshes/qdTMesh.h"
#include "tools/Declarations.h"

namespace cadcam
{
/// The closed surface of the solid, in the frame of the tool and with its normals outwards. Arcs become chords within
/// the tolerance. Growth moves every face outwards, or inwards when it is negative; empty when nothing is left.
misc::qdAutoPointer<qdTMesh<double>> CreateExtrudedMesh(
    const qdExtrudedSolidDefinition<double>& solid, double tolerance, double growth);
} // namespace cadcam
