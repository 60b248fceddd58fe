#pragma once

#include "tools/Declarations.h"

namespace Verifier
{
class NcSideFiles;
class NcText;

/// Describes a tool by the shapes of its parts, from the tip upwards. Tools without such a form leave a comment; those
/// of free speed shapes throw `qdcadcamError::ToolKindNotHandled`.
void PrintTool(NcText& text, const cadcam::qdTool& tool, NcSideFiles& sideFiles);
} // namespace Verifier
