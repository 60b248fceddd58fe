#pragma once

#include "geometry2d/qd2dContour.h"
#include "qdverifiermath/qdMatrix.h"

namespace cadcam
{
template <class T>
class qd2dContourTransformationVisitor
{
public:
    using Element = typename qd2dContour<T>::Element;

    /// A copy, moved by the first two rows of the matrix. Arcs throw when the matrix would make ellipses of them, and
    /// point elements always do.
    static qd2dContour<T> Transform(const qd2dContour<T>& contour, const qdMatrix<T, 3, 3>& matrix);
    static Element Transform(const qd2dGeometry<T>& geometry, const qdMatrix<T, 3, 3>& matrix);
};
} // namespace cadcam
