#pragma once

#include "qdVerifierCore/src/triangulation/moves/SweptPlaces.h"
#include "qdVerifierCore/src/triangulation/moves/ToolWays.h"
#include "qdVerifierCore/src/triangulation/outline/End.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier::Dual::Outline
{
/// The axis around which the stock turned, or around which the tool went that has left a surface.
struct Axis
{
    Vector place{};
    Vector way{};
    double radius = 0; ///< radius of the way around it
    double rise = 0;   ///< along it, of a thread that turns by 1; 0 if none is known
    /// Whether the tool may have gone all around it, and not only on an arc, as mills do when they come and leave.
    bool isWhole = true;
    const SweptPlaces* swept = nullptr;
    const ToolWays::Cutter* cutter = nullptr; ///< the part of the tool that has left the thread
};

Axis FindSpindle(const qdvExtFieldWorkpiece& stock);

/// The axis of the helix on which a tool has left an end of a nail, or else the spindle.
Axis FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, const qdvVertexData& end);

/// The same for several ends together, since other tools may have left the crests of a thread. Returns nothing if mills
/// have left them that follow no helix: leaning faces may seem to rise around the spindle.
std::optional<Axis> FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, std::span<const End> ends);
} // namespace Verifier::Dual::Outline
