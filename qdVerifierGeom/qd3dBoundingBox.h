#pragma once

#include "qdVerifierGeom/qdBoundingBox.h"

namespace cadcam
{
/// An axis-aligned box in space.
template <class T>
class qd3dBoundingBox : public qdBoundingBox<qdTPoint3d<T>>
{
public:
    using qdBoundingBox<qdTPoint3d<T>>::qdBoundingBox;

    /// Moves every side out, or in by a negative margin; a box that would turn inside out becomes empty.
    constexpr void Inflate(T dx, T dy, T dz) { this->InflateBy({dx, dy, dz}); }
};
} // namespace cadcam
