#pragma once

#include "geometry2d/qd2dGeometry.h"

namespace cadcam
{
/// How far from the origin a curve reaches: what its rounding errors are measured against.
template <class T>
class qdScaleCalculator
{
public:
    /// 0 for an empty contour.
    static T GetScale(const qd2dGeometry<T>& geometry);
};
} // namespace cadcam
