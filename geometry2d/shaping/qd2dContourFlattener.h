#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
template <class T>
class qd2dContourFlattener
{
public:
    /// Copies of the curve's elements one by one: nested contours opened up, polylines as single lines.
    static qd2dContour<T> Flatten(const qd2dGeometry<T>& geometry);
};
} // namespace cadcam
