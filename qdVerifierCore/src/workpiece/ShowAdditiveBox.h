#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"

namespace Verifier
{
/// Draws a box that bounds material to come, when ShowAdditiveBoxes is on; with ShowAdditiveNames also its name.
void ShowAdditiveBox(const char* group, const cadcam::qd3dBoundingBox<float>& box, const wchar_t* name);
} // namespace Verifier
