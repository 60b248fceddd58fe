#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/qdvCollisionHandling.h"
#include "qdVerifierUtil/src/interface/qdStockTypes.h"

namespace Verifier
{
/// Finds out how far a tool can go on a move before it first touches what it must not touch. The stock stays as it is.
namespace qdvCollisionTime
{
struct SearchParameters
{
    float precision; ///< length of the way within which the collision begins
    float epsilon;   ///< how near two coordinates of the stock may be to count as one
    float cuttingTolerance;
    VerifierUtil::TurningRotaryAxis rotaryAxis;
    const qdvAdditionalMoveParameters& moveParameters;
    const qdvCollisionHandling::SafetyDistances& safetyDistances;
};

constexpr float kNever = 3e38f;

/// Between 0, the start of the move, and 1, its end; or `kNever`. Throws for a thread.
float FindFirstCollisionTime(qdvWorkpiece& workpiece, const qdvTool& tool, const qdvAdditionalToolData& toolData,
    const qdvToolTrace& trace, const SearchParameters& parameters);
} // namespace qdvCollisionTime
} // namespace Verifier
