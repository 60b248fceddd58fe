#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"

namespace Verifier
{
/// Draws a box that bounds material to be added, if `ShowAdditiveBoxes` is set; with `ShowAdditiveNames` also its name.
void ShowAdditiveBox(const char* group, const geom::TAlignedBox3<float>& box, const wchar_t* name);
} // namespace Verifier
