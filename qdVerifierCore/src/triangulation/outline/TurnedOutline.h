#pragma once

#include "qdVerifierCore/src/triangulation/outline/TurnedEnds.h"

#include <array>
#include <optional>

namespace Verifier::Dual::Outline
{
/// Tells what a picture shows at a nail end on or beside a thread. It follows the outline of the stock: its section
/// with the half-plane beside the thread's axis, into which all nail ends around are turned.
struct TurnedOutline
{
    /// - `way`: the direction in which the nail leaves the material.
    /// - `runsAlong`: whether the nail runs along a surface. Then it doesn't end on that, but where the next one
    /// begins.
    TurnedOutline(NailsInSight& nails, const End& end, const Vector& way, bool runsAlong, const Axis& axis);

    /// If a thread meets a chamfer there: the surface to show at this nail end, and the place of the end on it.
    std::optional<End> shown;

    /// If the nail ends on a root or crest that is narrower than the nails are apart: the surfaces on both sides of
    /// that, which are shown instead. Other narrow surfaces between are skipped, unless the outline turns back there.
    std::optional<std::array<End, 2>> sides;
};
} // namespace Verifier::Dual::Outline
