#pragma once

#include "qdVerifierCore/src/triangulation/crossings/BlockCrossings.h"
#include "qdVerifierCore/src/triangulation/outline/TurnedEnds.h"

#include <optional>

namespace Verifier::Dual::Outline
{
inline End MakeEnd(const Crossing& crossing)
{
    return {Vector(crossing.position), Vector(crossing.normal), crossing.data};
}

/// Finds the corners that the outline of a thread has in a box. Where the thread begins, ends or meets a chamfer, its
/// faces get narrower than the nails are apart:
///
///      y: distance from the axis       chamfer
///      |   ______        ______
///      |  / crest\      /      `-._    Here the chamfer leaves nearly nothing of the next flank.
///      | / flank  \____/           |
///      |/          root            |
///      +----------------------------- x: along the axis
///
/// 1. `TurnedEnds` collects the nail ends around the box, turned into one half-plane beside the axis.
/// 2. Near a chamfer, those of the next turn of the thread are added, where its faces are still whole.
/// 3. Ends on the same face are joined. Crests and roots that are missing are looked for farther around.
/// 4. Faces that are too narrow to be shown are left out. The corners lie where the others meet.
///
/// - `ends`: the ends of nails around the box.
/// - `mayBeTurned`: there may be a thread around the spindle.
std::optional<OutlineCorners> FindThreadCorners(NailsInSight& nails, const SweptPlaces& swept,
    std::span<const End> ends, const geom::TAlignedBox3<float>& box, bool mayBeTurned);

/// Returns the face that a nail end shows where a thread meets a chamfer, and the place to which it moves for that, in
/// the direction `way` out of the material. Returns nothing elsewhere.
std::optional<End> FindBesideThread(TurnedEnds& ends, bool isWhole, const Vector& way);
} // namespace Verifier::Dual::Outline
