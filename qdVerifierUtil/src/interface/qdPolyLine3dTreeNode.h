#pragma once

#include "meshes/qd3dPolyLine.h"

#include <vector>

namespace VerifierUtil
{
/// A closed line in a plane, with those right inside it: holes in what an outline bounds, islands in a hole, and so on.
class qdPolyLine3dTreeNode
{
public:
    cadcam::qd3dPolyLine<float> polyLine;
    std::vector<qdPolyLine3dTreeNode> children;
};
} // namespace VerifierUtil
