#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <vector>

/// Turns a closed polyline that crosses or touches itself into loops that don't. Each runs counter-clockwise round the
/// outside of what the ones before have left.
///
/// The loops still touch where the polyline passed a place twice. A shift moves them apart there, each into its own
/// corner; it has to be small against the polyline. Throws when there is no room for it, and for an open polyline.
namespace cadcam::qd2dSelfintersectionResolver
{
/// A polyline without crossings comes back as it was, without spikes and very short segments; one that is nothing else
/// gives no loops.
std::vector<qd2dPolyLine<double>> ResolvePolyLines(const qd2dPolyLine<double>& polyLine, double shift);

/// Only the first loop; empty when there is none.
qd2dPolyLine<double> ResolvePolyLine(const qd2dPolyLine<double>& polyLine, double shift);
} // namespace cadcam::qd2dSelfintersectionResolver
