#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <cstddef>
#include <vector>

/// How closed polylines that don't cross lie within each other. The inclusion number tells how many others go round
/// one: none round an outline, one round a hole, two round an island in a hole.
namespace cadcam::qd2dNesting
{
using PolyLines = std::vector<qd2dPolyLine<double>>;

/// Throws unless all are closed, none meets itself and no two cross. The rest relies on that.
void Check(const PolyLines& polyLines);

/// For each the index of the smallest one around it, its own when there is none. Here they may cross a little.
std::vector<std::size_t> ComputeParents(const PolyLines& polyLines);
std::vector<std::size_t> ComputeInclusionNumbers(const std::vector<std::size_t>& parents);

/// Lets outlines and islands run one way, holes the other.
void OrientByInclusion(PolyLines& polyLines, const std::vector<std::size_t>& inclusionNumbers, bool outerClockwise);
} // namespace cadcam::qd2dNesting
