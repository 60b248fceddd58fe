#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "tools/Declarations.h"

namespace Verifier
{
namespace qdvMoveIntersection
{
struct LinearizedToolTrace;
}
} // namespace Verifier

namespace Verifier::qdvCollisionHandling
{
/// How deep a part of the tool may go into the material before that is a collision.
struct Tolerances
{
    PerToolPart<float> m_parts{};
    float m_rapid = 0;             ///< of all parts in rapid moves
    float m_rapidAcceleration = 0; ///< length of rapid travel after a cut that still counts as cut
    float m_epsilon = 0;           ///< how near two coordinates of the stock may be to count as one

    bool operator==(const Tolerances&) const = default;
};

/// How near a part of the tool may come to the material.
struct SafetyDistances
{
    PerToolPart<float> m_parts{};

    /// Throws for a part that doesn't exist.
    float GetForToolElement(qdvToolElementType type) const;

    bool operator==(const SafetyDistances&) const = default;
};

float GetToolElementCollisionTolerance(qdvToolElementType part, const Tolerances& tolerances);

/// By how much a part shrinks before it is checked for collisions: zero or negative. Never less than the segments may
/// be beside the true way, nor in rapid moves, which may slide along finished walls, than the rounding.
float ComputeToolElementOffsetForCollision(qdvToolElementType part, const cadcam::qdTool& tool, bool isRapid,
    const qdvMoveIntersection::LinearizedToolTrace& segments, const Tolerances& tolerances);

/// Whether the tool leaves along its own axis, or stands still.
bool IsAxialMove(const qdvRevolvedLinearToolTrace& trace);
} // namespace Verifier::qdvCollisionHandling
