#pragma once

#include "tools/qdGenericTool.h"

namespace cadcam::qdToolToGenericToolConverter
{
/// The same tool as placed solids, so that later code can treat all tools alike. A revolved tool gives one revolved
/// solid for each of its four parts; a generic tool gives a copy, which shares its parts.
QD_API misc::qdAutoPointer<qdGenericTool> Convert(const qdTool& tool);
} // namespace cadcam::qdToolToGenericToolConverter
