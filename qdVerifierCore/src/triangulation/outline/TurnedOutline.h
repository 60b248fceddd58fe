#pragma once

#include "qdVerifierCore/src/triangulation/outline/TurnedEnds.h"

#include <array>
#include <optional>

namespace Verifier::Dual::Outline
{
/// What the outline of a stock with a thread tells of an end of a nail.
struct TurnedOutline
{
    /// `way` leads out of the material. `runsAlong`: the nail runs along a surface, so it doesn't end on that, but
    /// where the next one begins.
    TurnedOutline(
        const qdvExtFieldWorkpiece& stock, const End& end, const Vector& way, bool runsAlong, const Axis& axis);

    /// What the end shows, and where, if a thread meets a chamfer there.
    std::optional<End> shown;

    /// The surfaces on both sides of the one at the end, if that is narrow and belongs to a thread: on each side the
    /// first one that isn't narrow, or that ends at an edge where the stock turns the other way.
    std::optional<std::array<End, 2>> sides;

    double reach; ///< how far from the end nails have been asked, in their distances
};
} // namespace Verifier::Dual::Outline
