#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
class qdvWorkpiece;

/// The quarter beside the axis that pictures and meshes of a turning stock leave out when the setting TurningSection
/// wants to look into it; else a box that isn't valid.
geom::TAlignedBox3<float> GetTurningSection(const qdvWorkpiece& workpiece);
} // namespace Verifier
