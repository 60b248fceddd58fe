#pragma once

#include "meshes/qdTMesh.h"
#include "tools/Declarations.h"

namespace cadcam
{
/// The surface of the tool's parts in the mask (`qdToolPartMask`), in the frame of the tool, with tolerance and growth
/// as in `CreateSolidMesh`. Revolved parts that follow each other are one body; all others have surfaces of their own.
///
/// Throws for a saw of which only the thickness is known.
QD_API misc::qdAutoPointer<qdTMesh<double>> CreateToolMesh(
    const qdTool& tool, std::uint32_t partMask, double tolerance, double growth = 0);
} // namespace cadcam
