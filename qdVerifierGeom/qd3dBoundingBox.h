#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierGeom/qdBoundingBox.h"

namespace cadcam
{
/// An axis-aligned box in space, as hosts and files know it. It becomes a box of the engine and back as needed, and
/// stays empty if it is.
template <class T>
class qd3dBoundingBox : public qdBoundingBox<qdTPoint3d<T>>
{
public:
    using AlignedBox = Verifier::geom::TAlignedBox3<T>;

    using qdBoundingBox<qdTPoint3d<T>>::qdBoundingBox;
    constexpr qd3dBoundingBox() = default;
    constexpr qd3dBoundingBox(const AlignedBox& box)
        : qd3dBoundingBox(box.IsValid() ? qd3dBoundingBox(box.min, box.max) : qd3dBoundingBox())
    {
    }
    constexpr operator AlignedBox() const { return {this->GetMinimum(), this->GetMaximum()}; }

    /// Moves every side out, or in by a negative margin; a box that would turn inside out becomes empty.
    constexpr void Inflate(T dx, T dy, T dz) { this->InflateBy({dx, dy, dz}); }
};
} // namespace cadcam
