#pragma once

#include "geometry2d/shaping/qd2dContourTransformationVisitor.h"

namespace cadcam
{
/// A copy with all lengths multiplied.
template <class T>
qd2dContour<T> GetScaledContour(const qd2dContour<T>& contour, T factor)
{
    qdMatrix<T, 3, 3> scaling;
    scaling(0, 0) = scaling(1, 1) = factor;
    return qd2dContourTransformationVisitor<T>::Transform(contour, scaling);
}
} // namespace cadcam
