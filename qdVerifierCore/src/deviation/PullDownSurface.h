#pragma once

#include "meshes/Declarations.h"
#include "meshes/TriangleTree.h"

#include <string>

namespace Verifier::ge
{
/// Makes a surface what a tool from above could reach at best: undersides go, and from every edge below which it is
/// hollow, a wall hangs down to its lowest point. The triangles get the owner. The notes are for the debug log, which
/// only the engine's own thread may write.
std::vector<cadcam::TriangleTree::Triangle> PullDown(
    const cadcam::qdTMesh<float>& mesh, std::int32_t owner, std::vector<std::string>& notes);
} // namespace Verifier::ge
