/*
 * Describes a cone as a truncated one whose second radius is 0, so it inherits all measurements
 * and its visitor operation from there.
 */
#pragma once

#include "meshes/shapes/qdTruncatedCone.h"

namespace cadcam
{
template <class T>
class QD_API qdCone : public qdTruncatedCone<T>
{
public:
    using Point = qdTPoint3d<T>;

    qdCone() : qdCone({0, 0, 0}, 50, {0, 0, 100}, AllFaces) {}
    qdCone(const Point& baseCenter, T radius, const Point& apex, std::uint32_t faces)
        : qdTruncatedCone<T>(baseCenter, radius, apex, 0, faces)
    {
    }
};
} // namespace cadcam
