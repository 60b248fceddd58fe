#pragma once

#include "foundation/qdAutoPointer.h"
#include "tools/Declarations.h"

namespace Verifier::qdvToolSplitter
{
/// Cuts revolved parts and meshes where another part begins or ends beside them, so that narrow pieces stand apart from
/// the wider ones. When anything was cut, the pointer gets a new tool of all pieces, and the result is true.
bool Split(misc::qdAutoPointer<cadcam::qdGenericTool>& tool);
} // namespace Verifier::qdvToolSplitter
