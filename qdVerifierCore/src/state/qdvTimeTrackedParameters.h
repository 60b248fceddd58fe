#pragma once

#include "qdVerifierCore/src/tooltraces/qdvCollisionHandling.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"
#include "qdVerifierUtil/src/interface/qdvExperimentalSettings.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace Verifier
{
/// The two parallel planes in which the guides of an endless wire move on straight lines. A point p lies in a plane if
/// `Dot(normal, p)` is `lower` or `upper`. There are no planes if the normal is 0 or both values are the same.
struct qdvWirePlane
{
    cadcam::qdTPoint3d<float> normal;
    float lower = 0;
    float upper = 0;

    friend bool operator==(const qdvWirePlane&, const qdvWirePlane&) = default;
};

/// The settings that the host may change between moves. Each move is stored with the ones that hold for it.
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
