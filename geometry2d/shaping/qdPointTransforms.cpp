#include "geometry2d/shaping/qdPointTransforms.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Rounding.h"

#include <cmath>
#include <numbers>

namespace cadcam
{
template <class T>
void TransformPoint(qdTPoint3d<T>& point, const qdMatrix<T, 4, 4>& matrix, bool isDirection)
{
    const auto multiplyRow = [&matrix, p = point, w = isDirection ? T(0) : T(1)](int row)
    { return matrix(row, 0) * p.x + matrix(row, 1) * p.y + matrix(row, 2) * p.z + matrix(row, 3) * w; };

    point = {multiplyRow(0), multiplyRow(1), multiplyRow(2)};
    if (const T w = isDirection ? T(1) : multiplyRow(3); w != 1)
        point = {point.x / w, point.y / w, point.z / w};
}

void TransformPoint(qdTPoint3d<float>& point, const qdMatrix<float, 3, 3>& matrix)
{
    const auto multiplyRow = [&matrix, p = point](int row)
    { return matrix(row, 0) * p.x + matrix(row, 1) * p.y + matrix(row, 2) * p.z; };
    point = {multiplyRow(0), multiplyRow(1), multiplyRow(2)};
}

void TranslatePolyLine(qd2dPolyLine<double>& polyLine, const qdTPoint2d<double>& offset)
{
    for (qdTPoint2d<double>& point : polyLine.GetPoints())
        point += offset;
}

void RotatePolyLine(qd2dPolyLine<double>& polyLine, double angle)
{
    if (std::abs(angle) <= kRounding)
        return;
    const double radians = angle * std::numbers::pi / 180;
    const double cosine = MATH::Cos(radians);
    const double sine = MATH::Sin(radians);
    for (qdTPoint2d<double>& point : polyLine.GetPoints())
        point = {point.x * cosine - point.y * sine, point.y * cosine + point.x * sine};
}

template void TransformPoint(qdTPoint3d<float>&, const qdMatrix<float, 4, 4>&, bool);
template void TransformPoint(qdTPoint3d<double>&, const qdMatrix<double, 4, 4>&, bool);
} // namespace cadcam
