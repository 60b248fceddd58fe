#pragma once

#include "qdVerifierCore/src/triangulation/GridPart.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier
{
class FieldBorders;

/// In kinds that only tell who has finished a face.
constexpr Dual::SurfaceKind kOfFace = 0x80000000;

/// Where a tool passes over a face that another one has finished to the same size, it leaves strips and crumbs there,
/// and the face would look torn. Where they are narrow, it is still one face, and they get its kind: if both kinds are
/// `kOfFace`. The borders know the same kinds. On boards these also tell where roundings begin, which are no strips.
void JoinFaces(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard = false,
    const ToolWays* ways = nullptr);

constexpr std::int32_t kReachOfFaces = 12; ///< so many nails away others have a say in the kind of one
} // namespace Verifier
