#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier
{
/// Borders between colours follow the nails beside them. Where surfaces of two tools hardly differ, that leaves teeth
/// and steps, which nobody sees on a part: in smooth faces borders run evenly.
void SmoothBorders(Dual::Surface& surface, float precision);
} // namespace Verifier
