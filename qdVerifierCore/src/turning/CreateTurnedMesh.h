#pragma once

#include "foundation/qdAutoPointer.h"
#include "geometry2d/qd2dPolyLine.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

#include <vector>

namespace Verifier
{
/// The solid that closed outlines pass when they turn about X, Y or Z in so many steps. The material lies to their
/// left.
misc::qdAutoPointer<cadcam::qdTMesh<float>> CreateTurnedMesh(
    const std::vector<cadcam::qd2dPolyLine<double>>& outlines, VerifierUtil::TurningRotaryAxis axis, int stepCount);
} // namespace Verifier
