#pragma once

#include "qdVerifierCore/src/intersection/qdvMoveSpindle.h"

#include <optional>
#include <vector>

namespace Verifier
{
class qdvGeneralLinearToolTrace;

namespace ToolTraceUtil
{
/// Fills the pieces with straight ones that follow the trace, and returns how far the trace may be from them. On a
/// stock that turns they follow it but for turns about the same axis.
float ConvertToGeneralLinearToolTrace(const qdvToolTrace& trace, std::vector<qdvGeneralLinearToolTrace>& pieces,
    const qdvWorkpiece& workpiece, const qdvMoveSpindle& spindle = {});

/// The centre of a level way on which a tool stands upright, if it is round within a small part of that distance.
std::optional<cadcam::qdTPoint3d<float>> FindCenterOfLevelArc(const qdvToolTrace& trace, float nailDistance);

/// Fills the pieces with arcs between which such a way turns back along X or Y.
void DivideLevelArc(const qdvToolTrace& trace, std::vector<qdvGeneralLinearToolTrace>& pieces);
} // namespace ToolTraceUtil
} // namespace Verifier
