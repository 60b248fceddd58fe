#pragma once

#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/fields/GridPart.h"

namespace Verifier
{
class FieldBorders;
class ToolWays;

/// A bit of kinds that only tell which tool has finished a face. Kinds that say more, like a collision, don't have it.
constexpr Dual::SurfaceKind kOfFace = 0x80000000;

/// Tidies the border between the colours of two tools that have finished one smooth face. Where both have cut the same
/// strip, some nails there show the one and some the other, so that the border has teeth and crumbs. Nails beside it
/// get the kind that most nails around them show in this face, again and again:
///
///     a a a b b b         a a a b b b
///     a a b b a b   -->   a a a b b b
///     a a a a b b         a a a b b b
///
/// Only kinds with the bit `kOfFace` change. `borders` must know the same kinds. `isOnBoard`: the field is one board of
/// several, and shows steep faces only where no other board meets them better. Steep walls stay as they are if `ways`
/// tells how they were cut: nails lie far apart there, but these moves know exactly where the border runs.
void JoinFaces(const FieldBorders& borders, GridPart<Dual::SurfaceKind>& kinds, bool isOnBoard = false,
    const ToolWays* ways = nullptr);

constexpr std::int32_t kReachOfFaces = 12; ///< how many nails away others can change the kind of a nail
} // namespace Verifier
