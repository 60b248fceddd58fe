#pragma once

#include "geometry2d/qd2dGeometry.h"

namespace cadcam
{
template <class T>
class qd2dGeometryTangentCalc
{
public:
    /// The direction of travel at a parameter from 0 to 1, not of unit length.
    static qdTPoint2d<T> CalculateDirection(const qd2dGeometry<T>& geometry, T parameter);
};
} // namespace cadcam
