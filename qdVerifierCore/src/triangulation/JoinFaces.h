#pragma once

#include "qdVerifierCore/src/triangulation/GridPart.h"
#include "qdVerifierCore/src/triangulation/Surface.h"

namespace Verifier
{
class FieldBorders;

/// In kinds that only tell who has finished a face.
constexpr Dual::SurfaceKind kOfFace = 0x80000000;

/// Where two tools finish one smooth face, rows of one reach into those of the other. That leaves teeth and crumbs
/// along the border between them, which go: if both kinds are `kOfFace`. Whatever else a tool has left keeps its kind,
/// however thin it was. The borders know the same kinds. Boards show steep faces only where no other one does it
/// better.
void JoinFaces(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard = false);

constexpr std::int32_t kReachOfFaces = 12; ///< so many nails away others have a say in the kind of one
} // namespace Verifier
