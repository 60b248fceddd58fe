#pragma once

#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
/// The part of a turning stock that pictures and meshes leave out, so that one can look inside: a quarter of it if the
/// setting `TurningSection` is on, or half of it for `RotationalDebugView`, which shows nails there. Otherwise the box
/// is invalid.
geom::TAlignedBox3<float> GetTurningSection(const qdvWorkpiece& workpiece);
} // namespace Verifier
