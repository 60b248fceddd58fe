#pragma once

#include "qdVerifierCore/src/intersection/LinearSegment.h"
#include "tools/Declarations.h"

namespace Verifier::qdvMoveIntersection
{
/// Cuts with a wire. The stock must be an extended field. An endless wire cuts through the whole stock.
///
/// Two points of the wire move straight: its ends, if it has any; otherwise the points where it crosses the host's
/// guide planes; without these, the tool position and a point at a fixed distance from it. An upright wire also follows
/// arcs.
Result IntersectMove_Wire(const cadcam::qdWireSolidDefinition<double>& wire, const LinearSegment& segment,
    qdvWorkpiece& workpiece, const Parameters& parameters);

/// Lets the stock know where the wire of a move has gone, if that has a wire, and where a move has filled the slits of
/// earlier ones. Returns a box around the wire's way.
geom::TAlignedBox3<float> RememberWire(const qdvSimulationList& list, std::uint64_t move, qdvWorkpiece& workpiece);
} // namespace Verifier::qdvMoveIntersection
