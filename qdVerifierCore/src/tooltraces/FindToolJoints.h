#pragma once

#include "geometry2d/qdvRevolvedToolElementProfileData.h"
#include "qdVerifierCore/src/names/Declarations.h"

#include <vector>

namespace Verifier
{
/// Where the elements of a tool stand on each other, one record for each element: at the end of the wider one, with the
/// radius of the narrower one. Of several ways up through the tool, the one with the most elements counts. Sides
/// without a neighbour have radius 0.
std::vector<qdvToolElementJoints> FindToolJoints(const qdvTool& tool);
} // namespace Verifier
