#pragma once

#include "tools/turning/qdGenericExtrudedTool.h"

namespace cadcam
{
/// The same turning tool with extruded solids for insert and holder, both hanging down from the profile plane. Gaps in
/// their outlines are closed up to the tolerance. A generic extruded tool gives a copy; other tools throw.
QD_API misc::qdAutoPointer<qdGenericExtrudedTool> ConvertToGenericExtrudedTool(
    const qdTool& tool, double profileTolerance);
} // namespace cadcam
