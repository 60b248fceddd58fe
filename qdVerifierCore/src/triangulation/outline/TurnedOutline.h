#pragma once

#include "qdVerifierCore/src/triangulation/outline/TurnedEnds.h"

#include <array>
#include <optional>

namespace Verifier::Dual::Outline
{
/// What the outline of a turned stock tells of an end.
struct TurnedOutline
{
    /// A nail that runs along a surface doesn't end on it, but where the next one begins. The way leads out of the
    /// material.
    TurnedOutline(
        const qdvExtFieldWorkpiece& stock, const End& end, const Vector& way, bool runsAlong, const Axis& axis);

    /// Where a thread meets a chamfer, and in low steps: what the end shows, and where.
    std::optional<End> shown;

    /// What lies beside the surface at the end, if that is narrow: on both sides the first one that isn't, or that ends
    /// at an edge where the stock turns the other way.
    std::optional<std::array<End, 2>> sides;

    /// Whether the stock is round there, or a thread. What a mill has left beside a narrow turned surface doesn't
    /// count.
    bool isRound;

    double radius = 0; ///< of a fillet between the sides, in nail distances

    double reach; ///< how far from the end nails have been asked, in their distances
};
} // namespace Verifier::Dual::Outline
