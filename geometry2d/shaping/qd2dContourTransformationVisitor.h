#pragma once

#include "geometry2d/qd2dContour.h"
#include "qdverifiermath/qdMatrix.h"

namespace cadcam
{
template <class T>
class qd2dContourTransformationVisitor : public qd2dGeometryConstVisitorParam<T>
{
public:
    /// A copy, moved by the first two rows of the matrix. Arcs throw when the matrix would make ellipses of them, and
    /// point elements always do.
    static qd2dContour<T> Transform(const qd2dContour<T>& contour, const qdMatrix<T, 3, 3>& matrix);
    static typename qd2dContour<T>::Element Transform(const qd2dGeometry<T>& geometry, const qdMatrix<T, 3, 3>& matrix);

    void Visit(const qd2dPolyLine<T>& polyLine) override;
    void Visit(const qd2dContour<T>& contour) override;
    void Visit(const qd2dArc<T>& arc) override;
    void Visit(const qd2dLine<T>& line) override;

private:
    explicit qd2dContourTransformationVisitor(const qdMatrix<T, 3, 3>& matrix) : m_matrix(matrix) {}

    qdTPoint2d<T> Move(const qdTPoint2d<T>& point) const;
    bool IsMirror() const;

    qdMatrix<T, 3, 3> m_matrix;
    qd2dContour<T> m_result;
};
} // namespace cadcam
