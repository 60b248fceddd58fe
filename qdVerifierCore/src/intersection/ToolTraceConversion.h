#pragma once

#include "qdVerifierCore/src/names/Declarations.h"

#include <vector>

namespace Verifier
{
namespace ToolTraceUtil
{
/// Replaces a trace by straight pieces, and returns how far the trace may be from them.
float ConvertToGeneralLinearToolTrace(
    const qdvToolTrace& trace, std::vector<qdvGeneralLinearToolTrace>& pieces, const qdvWorkpiece& workpiece);

/// The same for an arc, with the given deviation.
void DivideArc(const qdvToolTrace& arc, float deviation, std::vector<qdvGeneralLinearToolTrace>& pieces);
} // namespace ToolTraceUtil
} // namespace Verifier
