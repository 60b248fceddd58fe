#pragma once

#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"

#include <span>

namespace cadcam
{
/// The upright side of a cylinder; empty when it has no diameter or no height.
QD_API qd2dPolyLine<double> MakeCylinderProfile(double diameter, double height);

/// Each part stands on the one below: the arbor on the shoulder length, the holder on the arbor.
QD_API qdHolderDefinition<double> MakeCylinderHolder(double diameter, double height, measures::qdMeasurable::Units);
QD_API qdArborDefinition<double> MakeCylinderArbor(double diameter, double height, measures::qdMeasurable::Units);

/// The points are (radius, height) pairs from the bottom of the part to its top; repeated ones are dropped.
QD_API qdRevolvedSolidDefinition<double> MakeRevolvedSolidFromPoints(
    std::span<const qdTPoint2d<double>> points, measures::qdMeasurable::Units);
QD_API qdHolderDefinition<double> MakeHolderFromPoints(
    std::span<const qdTPoint2d<double>> points, measures::qdMeasurable::Units);
QD_API qdArborDefinition<double> MakeArborFromPoints(
    std::span<const qdTPoint2d<double>> points, measures::qdMeasurable::Units);
} // namespace cadcam
