#pragma once

#include "foundation/Require.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"

namespace cadcam
{
/// Centres no farther apart than the distance have no line between them.
template <class T>
void CheckCentersDiffer(const qdTPoint3d<T>& center1, const qdTPoint3d<T>& center2, T distance)
{
    misc::Require(Length(center1 - center2) > distance, "center1 and center2 should be not equal");
}

/// The bounds of two discs that stand upright on the line between their centres.
template <class T>
qd3dBoundingBox<T> GetFrustumBox(const qdTPoint3d<T>& center1, T radius1, const qdTPoint3d<T>& center2, T radius2)
{
    const qdTPoint3d<T> axis = center1 - center2;
    const qdTPoint3d<T> extent =
        qdTPoint3d<T>{std::hypot(axis.y, axis.z), std::hypot(axis.x, axis.z), std::hypot(axis.x, axis.y)} /
        Length(axis);
    qd3dBoundingBox<T> box(center1 - extent * radius1, center1 + extent * radius1);
    box.Extend({center2 - extent * radius2, center2 + extent * radius2});
    return box;
}
} // namespace cadcam
