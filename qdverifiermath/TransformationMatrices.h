#pragma once

#include "qdverifiermath/qdMatrix.h"
#include "qdverifiermath/qdTPoint3d.h"

// Matrices that place geometry. Angles are in degrees; axes and normals have length 1.
namespace cadcam
{
template <class T>
qdMatrix<T, 4, 4> GetRotationMatrix(const qdTPoint3d<T>& axis, T angle);

template <class T>
qdMatrix<T, 4, 4> GetTranslationMatrix(const qdTPoint3d<T>& translation);

/// Reflects in the plane through the point.
template <class T>
qdMatrix<T, 4, 4> GetMirrorMatrix(const qdTPoint3d<T>& normal, const qdTPoint3d<T>& point = {});

/// Turns about the line through the point.
qdMatrix<double, 4, 4> GetRotationAroundLineMatrix(
    const qdTPoint3d<double>& point, const qdTPoint3d<double>& axis, double angle);

/// Turns one direction into another the shortest way, then translates. Throws `qdcadcamError::NullVector` for a
/// null vector.
template <class T>
qdMatrix<T, 4, 4> GetRotationFromToMatrix(
    const qdTPoint3d<T>& from, const qdTPoint3d<T>& to, const qdTPoint3d<T>& translation);

/// Turns the plane counter-clockwise about a point.
template <class T>
qdMatrix<T, 3, 3> Get2dRotationMatrix(const qdTPoint2d<T>& center, T angle);

inline qdMatrix<double, 3, 3> Get2dRotationMatrix(double angle)
{
    return Get2dRotationMatrix(qdTPoint2d<double>{}, angle);
}
} // namespace cadcam
