#pragma once

#include "meshes/qdTMesh.h"

namespace cadcam
{
class qdSpeedShapeTool;

/// The closed surface of the blade without arbor and holder, with its normals outwards. Growth makes every length
/// larger by what both of its ends move, and every radius once. Throws `misc::qdException` for dimensions that no blade
/// can have; empty when nothing is left of it.
misc::qdAutoPointer<qdTMesh<double>> CreateSpeedShapeMesh(
    const qdSpeedShapeTool& tool, double tolerance, double growth);
} // namespace cadcam
