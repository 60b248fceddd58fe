#pragma once

#include "tools/parts/qdExtrudedSolidDefinition.h"

namespace cadcam
{
class qdChainSawTool;

/// The blade as an outline in the x-z plane with a thickness. Throws `misc::qdException` when corner radius, widths and
/// length don't go together.
qdExtrudedSolidDefinition<double> MakeSawBlade(const qdChainSawTool& tool);
} // namespace cadcam
