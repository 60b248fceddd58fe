#pragma once

#include "qdVerifierGeom/TAlignedBox3.h"
#include "qdVerifierGeom/qd3dBoundingBox.h"

namespace Verifier::geom
{
/// An empty box isn't valid then.
template <class T>
constexpr TAlignedBox3<T> ToAlignedBox(const cadcam::qd3dBoundingBox<T>& box)
{
    return {box.GetMinimum(), box.GetMaximum()};
}
} // namespace Verifier::geom
