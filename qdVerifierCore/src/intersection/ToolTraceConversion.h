#pragma once

#include "qdVerifierCore/src/names/Declarations.h"

#include <vector>

namespace Verifier
{
namespace ToolTraceUtil
{
/// How far an arc's surface may be from its true place, as most arcs are cut as straight pieces.
float GetArcTolerance(const qdvWorkpiece& workpiece);

/// Replaces a trace by straight pieces, and returns how far the trace may be from them. Where more than the tip
/// matters, `reach` says how far from the tip.
float ConvertToGeneralLinearToolTrace(const qdvToolTrace& trace, std::vector<qdvGeneralLinearToolTrace>& pieces,
    const qdvWorkpiece& workpiece, float reach = 0);

/// The same for an arc, with the given deviation.
void DivideArc(
    const qdvToolTrace& arc, float deviation, std::vector<qdvGeneralLinearToolTrace>& pieces, float reach = 0);
} // namespace ToolTraceUtil
} // namespace Verifier
