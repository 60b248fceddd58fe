#pragma once

#include "meshes/TriangleTree.h"

namespace Verifier::ge
{
/// Makes a surface what a tool from above could reach at best: undersides go, and from every edge below which it is
/// hollow, a wall hangs down to its lowest point. The triangles are those of one mesh.
void PullDown(std::vector<cadcam::TriangleTree::Triangle>& triangles);
} // namespace Verifier::ge
