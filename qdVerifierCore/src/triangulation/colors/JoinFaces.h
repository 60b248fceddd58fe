#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/fields/GridPart.h"

namespace Verifier
{
class FieldBorders;

/// A bit of kinds that only tell which tool has finished a face. Kinds that say more, like a collision, don't have it.
constexpr Dual::SurfaceKind kOfFace = 0x80000000;

/// Tidies the border between two tools that have finished one smooth face. Rows of one tool reach into those of the
/// other, which leaves teeth and crumbs of its colour along the border. Nails there get the kind that most nails around
/// them have, if all these kinds have the bit `kOfFace`. Whatever else a tool has left keeps its kind, however thin it
/// was.
///
/// `borders` must know the same kinds. `isOnBoard`: the field is one board of several, and shows steep faces only where
/// no other board does it better.
void JoinFaces(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard = false);

constexpr std::int32_t kReachOfFaces = 12; ///< so many nails away, others can change the kind of a nail
} // namespace Verifier
