#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveSpindle.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>

namespace Verifier
{
/// The settings that influence the result of a cut. They are read once for all moves of a call, so that all passes and
/// threads use the same values.
struct CutSettings
{
    // Which parts of a tool do what.
    int forceSimulateHoles = qdDebugSettings::GetForceSimulateHoles();
    bool openCaps = qdDebugSettings::GetOpenCaps();
    bool safeCollisionChecking = qdDebugSettings::GetSafeCollisionChecking();
    bool cutWithFullCollisionElement = qdDebugSettings::GetCutWithFullCollisionElement();
    bool delayCollisionCuts = qdDebugSettings::GetDelayCollisionCuts();

    // How a part is swept.
    EccentricSettings eccentric;
    // The setting may have any value.
    double contourTolerance = std::max(qdDebugSettings::GetToolContourToleranceMultiplier(), 1e-4);
    int meshTools = qdDebugSettings::GetMeshTools();
    bool ignoreThreadingMeshHolder = qdDebugSettings::GetIgnoreThreadingMeshHolder();
    float generalMeshToolTolerance = qdDebugSettings::GetGeneralMeshToolTolerance();
    float solidStampingMaxError = qdDebugSettings::Get5xSolidStampingMaxError();
    float solidStampingMaxAngle = qdDebugSettings::Get5xSolidStampingMaxAngle();
    int discrete5x = qdDebugSettings::GetDiscrete5x();
    bool newTurningFlute = qdDebugSettings::GetNewTurningFlute();
    bool newTurningHolder = qdDebugSettings::GetNewTurningHolder();
    bool enablePunching = qdDebugSettings::GetEnablePunching();
    bool skipRetractPunching = qdDebugSettings::GetSkipRetractPunching();

    // What of a wire cuts.
    float wireMaxStepAngle = qdDebugSettings::GetWireMaxStepAngle();
    int wireMinStep = qdDebugSettings::GetWireMinStep();
    int wireMaxStep = qdDebugSettings::GetWireMaxStep();
    int wireMinPartition = qdDebugSettings::GetWireMinPartition();
    int wireMaxPartition = qdDebugSettings::GetWireMaxPartition();

    /// The greatest angle, in degrees, by which a tool may turn in one step; `wanted` unless a setting says otherwise.
    float GetStampingAngle(float wanted) const
    {
        return solidStampingMaxAngle > 0 && solidStampingMaxAngle < qdDebugSettings::kNotSet ? solidStampingMaxAngle
                                                                                             : wanted;
    }
};
} // namespace Verifier
