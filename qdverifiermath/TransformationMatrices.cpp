/*
 * Builds matrices that rotate, move and mirror points written as columns. Each starts as the
 * identity or as a product of simpler ones, with the linear part in the upper left and the
 * translation in the last column. The rotations in space share `MakeRotation`, which expects an
 * axis of length 1.
 */
#include "qdverifiermath/TransformationMatrices.h"

#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Normalize.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/TVector3.h"

namespace cadcam
{
namespace
{
// Rodrigues' formula: cosine times identity, plus sine times the cross product matrix of the axis,
// plus 1 - cosine times the products of the axis components. It takes cosine and sine since
// `GetRotationFromToMatrix` has them without an angle. Axis (0, 0, 1) with cosine 0 and sine 1
// turns x into y.
template <class T>
qdMatrix<T, 4, 4> MakeRotation(const qdTPoint3d<T>& axis, T cosine, T sine)
{
    const auto& [x, y, z] = axis;
    const qdTPoint3d<T> rows[] = {
        {cosine, -sine * z, sine * y}, {sine * z, cosine, -sine * x}, {-sine * y, sine * x, cosine}};
    qdMatrix<T, 4, 4> matrix;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            matrix(row, column) = axis[row] * axis[column] * (1 - cosine) + rows[row][column];
    return matrix;
}

template <class T>
void SetTranslation(qdMatrix<T, 4, 4>& matrix, const qdTPoint3d<T>& translation)
{
    for (int row = 0; row < 3; ++row)
        matrix(row, 3) = translation[row];
}
} // namespace

template <class T>
qdMatrix<T, 4, 4> GetRotationMatrix(const qdTPoint3d<T>& axis, T angle)
{
    return MakeRotation(axis, MATH::CosDeg(angle), MATH::SinDeg(angle));
}

template <class T>
qdMatrix<T, 4, 4> GetTranslationMatrix(const qdTPoint3d<T>& translation)
{
    qdMatrix<T, 4, 4> matrix;
    SetTranslation(matrix, translation);
    return matrix;
}

template <class T>
qdMatrix<T, 4, 4> GetMirrorMatrix(const qdTPoint3d<T>& normal, const qdTPoint3d<T>& point)
{
    // For normal (0, 0, 1) and point (0, 0, 5) the translation is 10 and z becomes 10 - z: 3 goes
    // to 7, and 5 stays on the plane.
    qdMatrix<T, 4, 4> matrix = GetTranslationMatrix(normal * (2 * Dot(normal, point)));
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            matrix(row, column) -= 2 * normal[row] * normal[column];
    return matrix;
}

qdMatrix<double, 4, 4> GetRotationAroundLineMatrix(
    const qdTPoint3d<double>& point, const qdTPoint3d<double>& axis, double angle)
{
    // The rightmost factor acts first. With the point (1, 0, 0), axis z and 90 degrees, the origin
    // goes to (-1, 0, 0), then (0, -1, 0), then (1, -1, 0).
    return GetTranslationMatrix(point) * GetRotationMatrix(axis, angle) * GetTranslationMatrix(-point);
}

template <class T>
qdMatrix<T, 4, 4> GetRotationFromToMatrix(
    const qdTPoint3d<T>& from, const qdTPoint3d<T>& to, const qdTPoint3d<T>& translation)
{
    // In single precision the axis of nearly parallel directions would be lost.
    const auto source = Normalize(static_cast<qdTPoint3d<double>>(from));
    const auto target = Normalize(static_cast<qdTPoint3d<double>>(to));
    const auto axis = Cross(source, target);
    const double sine = Length(axis);
    const double cosine = Dot(source, target);
    // Parallel directions have no cross product to take the axis from. Equal ones then get cosine
    // 1, which is the identity; opposite ones get -1, a half turn about a perpendicular.
    const auto rotation = sine > kRounding
                              ? MakeRotation(axis / sine, cosine, sine)
                              : MakeRotation(Verifier::math::AnyPerpendicular(source), cosine > 0 ? 1.0 : -1.0, 0.0);
    qdMatrix<T, 4, 4> matrix;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            matrix(row, column) = static_cast<T>(rotation(row, column));
    SetTranslation(matrix, translation);
    return matrix;
}

template <class T>
qdMatrix<T, 3, 3> Get2dRotationMatrix(const qdTPoint2d<T>& center, T angle)
{
    const T cosine = MATH::CosDeg(angle);
    const T sine = MATH::SinDeg(angle);
    // The last column is the centre minus the turned centre, which keeps the centre in place: for
    // (1, 0) and 90 degrees it is (1, -1).
    return qdMatrix<T, 3, 3>({cosine, -sine, center.y * sine - center.x * cosine + center.x, //
        sine, cosine, center.y - (center.x * sine + center.y * cosine),                      //
        0, 0, 1});
}

template qdMatrix<float, 4, 4> GetRotationMatrix(const qdTPoint3d<float>&, float);
template qdMatrix<double, 4, 4> GetRotationMatrix(const qdTPoint3d<double>&, double);
template qdMatrix<float, 4, 4> GetTranslationMatrix(const qdTPoint3d<float>&);
template qdMatrix<double, 4, 4> GetTranslationMatrix(const qdTPoint3d<double>&);
template qdMatrix<float, 4, 4> GetMirrorMatrix(const qdTPoint3d<float>&, const qdTPoint3d<float>&);
template qdMatrix<double, 4, 4> GetMirrorMatrix(const qdTPoint3d<double>&, const qdTPoint3d<double>&);
template qdMatrix<float, 4, 4> GetRotationFromToMatrix(
    const qdTPoint3d<float>&, const qdTPoint3d<float>&, const qdTPoint3d<float>&);
template qdMatrix<double, 4, 4> GetRotationFromToMatrix(
    const qdTPoint3d<double>&, const qdTPoint3d<double>&, const qdTPoint3d<double>&);
template qdMatrix<float, 3, 3> Get2dRotationMatrix(const qdTPoint2d<float>&, float);
template qdMatrix<double, 3, 3> Get2dRotationMatrix(const qdTPoint2d<double>&, double);
} // namespace cadcam
