#pragma once

#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"
#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"
#include "qdVerifierCore/src/triangulation/outline/End.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier::Dual::Outline
{
/// The axis around which the stock turned, or around which a mill went that has cut a thread.
struct Axis
{
    Vector place{};
    Vector way{};
    double radius = 0; ///< how far the mill's centre was from the axis
    double rise = 0;   ///< how far a thread goes on along the axis per radian; 0 if none is known
    /// Whether the mill may have gone all around the axis, and not only on an arc, as when it comes and leaves.
    bool isWhole = true;
    const SweptPlaces* swept = nullptr;
    const ToolWays::Cutter* cutter = nullptr; ///< the part of the tool that has left the thread
};

Axis FindSpindle(const qdvExtFieldWorkpiece& stock);

/// Returns the axis of the helix that the tool followed when it left a nail end, or else the spindle.
const Axis& FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, const qdvVertexData& end);

/// The same for several ends together, since other tools may have left the crests of a thread. Returns nothing if they
/// come from mills that follow no helix: their leaning faces may look like a thread around the spindle.
std::optional<Axis> FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, std::span<const End> ends);
} // namespace Verifier::Dual::Outline
