#pragma once

#include "geometry2d/qd2dContour.h"

#include <vector>

/// Copies that share no element with their source.
namespace cadcam::qdGeometryCopy
{
/// A curve of the same kind.
template <class T>
misc::qdAutoPointer<qd2dGeometry<T>> Copy(const qd2dGeometry<T>& geometry)
{
    return geometry.Clone();
}

template <class T>
qd2dContour<T> CopyContour(const qd2dContour<T>& contour)
{
    return contour;
}

template <class T>
std::vector<qd2dContour<T>> CopyContours(const std::vector<qd2dContour<T>>& contours)
{
    return contours;
}
} // namespace cadcam::qdGeometryCopy
