#pragma once

#include "qdVerifierCore/src/triangulation/SweptPlaces.h"
#include "qdVerifierCore/src/triangulation/ToolWays.h"
#include "qdVerifierCore/src/triangulation/outline/End.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"

namespace Verifier::Dual::Outline
{
/// Around which the stock turns, or the tool that has left a surface.
struct Axis
{
    Vector place{};
    Vector way{};
    double radius = 0;   ///< of the way around it
    double rise = 0;     ///< along it, of a thread that turns by 1; 0 if none is known
    bool isWhole = true; ///< the tool may go all around it, and not only on an arc, as mills come and leave
    const SweptPlaces* swept = nullptr;
    const ToolWays::Cutter* cutter = nullptr; ///< which has left the thread
};

Axis FindSpindle(const qdvExtFieldWorkpiece& stock);

/// Of the helix on which a tool has left an end, or of the spindle.
Axis FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, const qdvVertexData& end);

/// The same for one of several ends: other tools have left the crests of a thread. Mills that follow no helix have
/// none, as leaning faces may seem to rise around the spindle.
std::optional<Axis> FindAxis(const qdvExtFieldWorkpiece& stock, const SweptPlaces& swept, std::span<const End> ends);
} // namespace Verifier::Dual::Outline
