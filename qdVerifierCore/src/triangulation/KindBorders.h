#pragma once

#include "qdVerifierCore/src/triangulation/CellPatches.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier::Dual
{
/// Where the border between kinds of surface passes a cell, if it does so between the four nails along an axis, which
/// all meet one smooth surface there. It looks as far as `UprightNails`.
std::optional<Vector> FindKindBorder(const BlockCrossings& crossings, const Place& cell, const KindFinder& findKind,
    int axis, std::span<const CrossingCorner, 4> patch);
} // namespace Verifier::Dual
