#pragma once

#include "geometry2d/qd2dContour.h"

/// Cutting arcs at their extreme points, where the pieces then meet exactly. The results are copies: polylines as
/// single lines, nested contours opened up, arcs without a sweep left out.
namespace cadcam
{
/// No piece turns back in y.
template <class T>
class qd2dGeometryYMonotoneSplitter
{
public:
    static qd2dContour<T> Split(const qd2dGeometry<T>& geometry);
};

/// No piece turns back in x.
template <class T>
class qd2dGeometryXMonotoneSplitter
{
public:
    static qd2dContour<T> Split(const qd2dGeometry<T>& geometry);
};
} // namespace cadcam
