#pragma once

#include "geometry2d/qd2dContour.h"

#include <cstdint>
#include <vector>

namespace cadcam
{
/// A curve and its place in the list it was taken from: lets a search over pairs handle each pair once.
template <class T>
struct qd2dGeometryWithIndex
{
    typename qd2dContour<T>::Element geometry;
    std::uint64_t index;

    qd2dBoundingBox<T> GetBoundingBox() const { return geometry->GetBoundingBox(); }
};

std::vector<misc::qdAutoPointer<qd2dGeometryWithIndex<double>>> MakeIndexedGeometries(
    const std::vector<qd2dContour<double>::Element>& geometries);
} // namespace cadcam
