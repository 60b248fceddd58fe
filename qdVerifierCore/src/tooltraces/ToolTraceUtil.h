#pragma once

namespace Verifier
{
class qdvRevolvedLinearToolTrace;
class qdvToolTrace;

/// What the simulation asks about a trace before it chooses how to cut.
namespace ToolTraceUtil
{
/// Whether the stock turns while the tool follows a thread.
bool IsHelixThreadCut(const qdvToolTrace& trace);

/// Throws for a helix of no known kind.
float ComputeTipTranslationLength(const qdvToolTrace& trace);

bool IsMovingAlongToolAxis(const qdvRevolvedLinearToolTrace& trace);

/// Whether the tool only moves square to its axis.
bool IsMoveWithinToolAxisPlane(const qdvRevolvedLinearToolTrace& trace, float tolerance);
} // namespace ToolTraceUtil
} // namespace Verifier
