#pragma once

#include "geometry2d/qd2dContour.h"

namespace cadcam
{
/// Cuts arcs so that no piece turns back in y, or in x. Polylines come out as single lines, nested contours opened up.
template <class T>
class qd2dGeometryYMonotoneSplitter
{
public:
    static qd2dContour<T> Split(const qd2dGeometry<T>& geometry);
};

template <class T>
class qd2dGeometryXMonotoneSplitter
{
public:
    static qd2dContour<T> Split(const qd2dGeometry<T>& geometry);
};
} // namespace cadcam
