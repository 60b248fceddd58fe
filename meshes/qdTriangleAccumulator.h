#pragma once

#include "meshes/qdTMeshBuilder.h"

namespace cadcam
{
using qdTriangleAccumulator = qdTMeshBuilder<double>;
}
