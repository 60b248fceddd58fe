#pragma once

#include "geometry2d/qd2dGeometry.h"

namespace cadcam
{
template <class T>
class qd2dGeometryTangentCalc
{
public:
    /// The direction of travel at a parameter from 0 to 1, not of unit length; zero when the curve has none. At a joint
    /// it is that of the element before.
    static qdTPoint2d<T> CalculateDirection(const qd2dGeometry<T>& geometry, T parameter);

    /// The same at the ends, of length 1.
    static qdTPoint2d<T> GetStartDirection(const qd2dGeometry<T>& geometry)
    {
        return Normalized(CalculateDirection(geometry, 0));
    }
    static qdTPoint2d<T> GetEndDirection(const qd2dGeometry<T>& geometry)
    {
        return Normalized(CalculateDirection(geometry, 1));
    }
};
} // namespace cadcam
