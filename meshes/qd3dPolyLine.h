/*
 * Adds to a chain of points only what its exact type decides: which overload a visitor gets, and
 * when the chain is valid.
 */
#pragma once

#include "geometry2d/PointChain.h"
#include "meshes/qd3dLine.h"

namespace cadcam
{
/// A chain of points in space.
template <class T>
class QD_API qd3dPolyLine : public PointChain<qd3dGeometry<T>, qd3dLine<T>>
{
public:
    using PointChain<qd3dGeometry<T>, qd3dLine<T>>::PointChain;
    using qd3dGeometry<T>::AcceptVisitor;

    void AcceptVisitor(qd3dGeometryVisitor<T>& visitor) override { visitor.Visit(*this); }
    void AcceptVisitor(qd3dGeometryConstVisitor<T>& visitor) const override { visitor.Visit(*this); }
    // One point is enough; only a chain without points is invalid.
    bool IsValid() const override { return !this->m_points.empty(); }
};

extern template class qd3dPolyLine<float>;
extern template class qd3dPolyLine<double>;
} // namespace cadcam
