#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
/// What pictures and meshes of a turning stock leave out when settings want to look into it: a quarter beside the axis
/// for TurningSection, or half of it for RotationalDebugView, which shows nails there. Else a box that isn't valid.
geom::TAlignedBox3<float> GetTurningSection(const qdvWorkpiece& workpiece);
} // namespace Verifier
