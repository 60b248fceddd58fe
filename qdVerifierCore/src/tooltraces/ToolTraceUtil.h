#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdverifiermath/Frame.h"

#include <cstdint>

namespace Verifier
{
/// Questions about a trace: of which kind it is, where its tip goes, and whether the tool turns on the way.
namespace ToolTraceUtil
{
using Vector = cadcam::qdTPoint3d<float>;

enum class qdvToolTraceType : std::int32_t
{
    UnknownHelix,
    GeneralLinear,
    RevolvedLinear,
    OldThread,
    TwoPointHelix,
    SweepHelix,
    Thread
};
qdvToolTraceType GetToolTraceType(const qdvToolTrace& trace);

/// Whether the stock turns while the tool follows a thread.
bool IsHelixThreadCut(const qdvToolTrace& trace);

/// Whether the tip doesn't go up along the tool's axis at the start, by more than the tolerance. The way counts with
/// length 1 when it is normalised. Throws for a helix of no known kind, like all below.
bool TipIsMovingStartOrientationDownwards(const qdvToolTrace& trace, float tolerance, bool normalize);

float ComputeTipTranslationLength(const qdvToolTrace& trace);

/// Whether the tool tilts or turns about its axis by more than the tolerance, which counts for the way of the axis' tip
/// as well as for the degrees of the turn.
bool HasOrientationChange(const qdvToolTrace& trace, float tolerance);

bool AreParallel(const Vector& a, const Vector& b, float tolerance);
bool AreParallelSameDirection(const Vector& a, const Vector& b, float tolerance);

/// How a tool of revolution moves: planar moves keep an upright tool at its height.
struct qdvRevolvedTraceClass
{
    bool planarFromAbove = false;
    bool planarFromBelow = false;
    bool axisUp = false;
    bool constantAxis = false;
    bool axisChanges = false;
};
qdvRevolvedTraceClass ClassifyRevolvedTrace(const qdvRevolvedLinearToolTrace& trace);

bool IsMovingAlongToolAxis(const qdvRevolvedLinearToolTrace& trace);

/// Along the axis towards the tip.
bool IsPlungingAlongToolAxis(const qdvRevolvedLinearToolTrace& trace);

/// Whether the tool only moves square to its axis.
bool IsMoveWithinToolAxisPlane(const qdvRevolvedLinearToolTrace& trace, float tolerance);
bool IsMoveWithinToolAxisPlane(const qdvToolTrace& trace, float tolerance);

bool IsDirectionNotAboveAxis(
    const Vector& start, const Vector& end, const Vector& axis, float tolerance, bool normalize);
} // namespace ToolTraceUtil
} // namespace Verifier
