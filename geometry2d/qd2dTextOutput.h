#pragma once

#include "foundation/streams/qdTxtOutput.h"
#include "geometry2d/qd2dContour.h"

/// Shapes in readable text, a value a line.
namespace cadcam
{
const misc::qdTxtOutput& operator<<(const misc::qdTxtOutput& output, const qdTPoint2d<double>& point);
const misc::qdTxtOutput& operator<<(const misc::qdTxtOutput& output, const qd2dBoundingBox<double>& box);

/// Polylines appear as single lines.
const misc::qdTxtOutput& operator<<(const misc::qdTxtOutput& output, const qd2dContour<double>& contour);
} // namespace cadcam
