#pragma once

#include "geometry2d/qd2dContour.h"

/// Cutting arcs at their extreme points, where the pieces then meet exactly. The results are copies: polylines as
/// single lines, nested contours opened up, arcs without a sweep left out.
namespace cadcam
{
template <class T>
class qd2dGeometryYMonotoneSplitter;
template <class T>
class qd2dGeometryXMonotoneSplitter;

/// No piece turns back in y.
template <>
class qd2dGeometryYMonotoneSplitter<double>
{
public:
    static qd2dContour<double> Split(const qd2dGeometry<double>& geometry);
};

/// No piece turns back in x.
template <>
class qd2dGeometryXMonotoneSplitter<double>
{
public:
    static qd2dContour<double> Split(const qd2dGeometry<double>& geometry);
};
} // namespace cadcam
