#pragma once

#include "geometry2d/qd2dContour.h"
#include "tools/turning/inserts/qdGrooveTurningTool.h"

namespace cadcam
{
/// The outline of the whole insert. Its tip points along +y, or along -x in a holder of type C, and the arc of the
/// tip's first corner is centred on the origin.
qd2dContour<double> BuildGrooveInsertContour(const qdGrooveTurningTool& tool);

namespace qdTypedExtrudedToolConverterHelper
{
/// What brings an insert that stands on the x axis, left side at 0, to that place.
qdTPoint2d<double> GetTranslatePoint(const qdGrooveTurningTool& tool);
} // namespace qdTypedExtrudedToolConverterHelper
} // namespace cadcam
