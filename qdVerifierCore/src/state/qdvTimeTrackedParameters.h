#pragma once

#include "qdVerifierCore/src/tooltraces/qdvCollisionHandling.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/interface/qdvExperimentalSettings.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
/// Two parallel planes: where an endless wire crosses them, its guides go straight. `Dot(normal, p)` is the offset of a
/// plane through p. Without a normal or a distance between them, there are none.
struct qdvWirePlane
{
    cadcam::qdTPoint3d<float> normal;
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
