#pragma once

#include "meshes/TriangleTree.h"

#include <string>

namespace cadcam
{
template <class T>
class qdTMesh;
}

namespace Verifier::ge
{
/// Makes a surface what a tool from above could reach at best: undersides go, and from every edge below which it is
/// hollow, a wall hangs down to its lowest point. The triangles get the owner, and
/// the debug log gets to know of it from who takes the notes: the engine's own thread.
std::vector<cadcam::TriangleTree::Triangle> PullDown(
    const cadcam::qdTMesh<float>& mesh, std::int32_t owner, std::vector<std::string>& notes);
} // namespace Verifier::ge
