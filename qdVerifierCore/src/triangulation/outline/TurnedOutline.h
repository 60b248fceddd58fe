#pragma once

#include "qdVerifierCore/src/triangulation/outline/TurnedEnds.h"

#include <array>
#include <optional>

namespace Verifier::Dual::Outline
{
/// What the outline of a stock with a thread tells of an end.
struct TurnedOutline
{
    /// A nail that runs along a surface doesn't end on it, but where the next one begins. The way leads out of the
    /// material.
    TurnedOutline(
        const qdvExtFieldWorkpiece& stock, const End& end, const Vector& way, bool runsAlong, const Axis& axis);

    /// Where a thread meets a chamfer: what the end shows, and where.
    std::optional<End> shown;

    /// What lies beside the surface at the end, if that is narrow and of a thread: on both sides the first one that
    /// isn't, or that ends at an edge where the stock turns the other way.
    std::optional<std::array<End, 2>> sides;

    double reach; ///< how far from the end nails have been asked, in their distances
};
} // namespace Verifier::Dual::Outline
