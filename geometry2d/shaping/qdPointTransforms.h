#pragma once

#include "geometry2d/qd2dPolyLine.h"
#include "qdverifiermath/qdMatrix.h"
#include "qdverifiermath/qdTPoint3d.h"

namespace cadcam
{
/// A direction isn't moved by the matrix's last column.
template <class T>
void TransformPoint(qdTPoint3d<T>& point, const qdMatrix<T, 4, 4>& matrix, bool isDirection);
void TransformPoint(qdTPoint3d<float>& point, const qdMatrix<float, 3, 3>& matrix);

template <class T>
qdTPoint3d<T> GetTransformedPoint(qdTPoint3d<T> point, const qdMatrix<T, 4, 4>& matrix)
{
    TransformPoint(point, matrix, false);
    return point;
}

void TranslatePolyLine(qd2dPolyLine<double>& polyLine, const qdTPoint2d<double>& offset);

/// Counter-clockwise about the origin, in degrees.
void RotatePolyLine(qd2dPolyLine<double>& polyLine, double angle);
} // namespace cadcam
