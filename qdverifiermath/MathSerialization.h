#pragma once

#include "qdverifiermath/Frame.h"

/// The stored form of the value types: what an archive needs to know of them.
namespace cadcam
{
template <class Archive, class T>
void serialize(Archive& archive, qdTPoint3d<T>& point, unsigned int)
{
    archive& point.x;
    archive& point.y;
    archive& point.z;
}
} // namespace cadcam

namespace MATH
{
template <class Archive, class T>
void serialize(Archive& archive, Quaternion<T>& rotation, unsigned int)
{
    archive& rotation.w;
    archive& rotation.x;
    archive& rotation.y;
    archive& rotation.z;
}

template <class Archive, class T>
void serialize(Archive& archive, Frame<T>& frame, unsigned int)
{
    archive& frame.position;
    archive& frame.rotation;
}
} // namespace MATH
