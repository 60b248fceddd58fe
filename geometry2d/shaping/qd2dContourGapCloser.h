#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam::qd2dContourGapCloser
{
/// A copy without gaps: ends within the tolerance are joined, larger gaps bridged by lines, shorter elements dropped.
/// Without `refitArcs` arcs keep their ends, and short lines join them.
template <class T>
qd2dContour<T> CloseGaps(const qd2dContour<T>& contour, std::type_identity_t<T> tolerance, bool refitArcs);
} // namespace cadcam::qd2dContourGapCloser
