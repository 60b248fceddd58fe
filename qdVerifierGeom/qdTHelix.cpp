/*
 * Builds a helix on the frame of an arc, taking over its radius and sweep.
 */
#include "qdVerifierGeom/qdTHelix.h"

#include "qdVerifierGeom/qdTCSijkGetter.h"

namespace geoDef
{
qdTHelix<double> MakeHelixFromArc(
    const qdTArcCircle<double>& arc, double risePerRadian, const qdTHelix<double>::Location::Link& link)
{
    qdTCSijkGetter<double> axes;
    // Fills the axes, so it must come before they are read; a system with two axes gets i x j as
    // its third.
    arc.GetCoordSystem()->Accept(axes);
    return {{arc.GetBase().radius, risePerRadian, arc.GetBase().sweepAngle},
        misc::MakeAutoPointer<qdTijkCoordSystem3d<double>>(axes.origin, axes.i, axes.j, axes.k), link};
}
} // namespace geoDef
