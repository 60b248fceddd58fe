#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdverifiermath/MathSerialization.h"

namespace Verifier::geom
{
/// A corner of a stored box. An archive describes each type once, so files tell these corners from other points.
template <class T>
struct TStoredCorner
{
    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        cadcam::serialize(archive, point, version);
    }

    math::TVector3<T> point;
};

template <class Archive, class T>
void serialize(Archive& archive, TAlignedBox3<T>& box, unsigned int)
{
    TStoredCorner<T> min{box.min};
    TStoredCorner<T> max{box.max};
    archive& min;
    archive& max;
    if constexpr (Archive::is_loading::value)
        box = {min.point, max.point};
}
} // namespace Verifier::geom
