#pragma once

#include "qdVerifierCore/src/simulation/qdvCollisionHandling.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/interface/qdvExperimentalSettings.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
/// Where the way of a wire is interpolated: at two heights over a point.
struct qdvWirePlane
{
    cadcam::qdTPoint3d<float> point;
    float lower = 0;
    float upper = 0;

    friend bool operator==(const qdvWirePlane&, const qdvWirePlane&) = default;
};

/// The values that the host may change between moves: each move is simulated with those that held for it.
struct qdvTimeTrackedParameters
{
    VerifierUtil::TurningRotaryAxis rotaryAxis = VerifierUtil::X_AXIS;
    float cuttingTolerance = 0;
    qdvCollisionHandling::Tolerances collisionTolerances;
    qdvCollisionHandling::SafetyDistances safetyDistances;
    bool forceCorrectMaterialRemoval = false;
    qdvWirePlane wirePlane;
    VerifierUtil::qdvExperimentalSettings experimentalSettings;
    bool noCutHistory = false;

    friend bool operator==(const qdvTimeTrackedParameters&, const qdvTimeTrackedParameters&) = default;
};
} // namespace Verifier
