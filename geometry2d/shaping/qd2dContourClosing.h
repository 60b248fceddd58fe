#pragma once

#include "geometry2d/qd2dContour.h"

/// Contours of lines and arcs; other elements throw where they would have to change.
namespace cadcam
{
/// Lets two elements meet halfway across a gap no wider than the tolerance or 1e-6. False, with nothing changed, for a
/// wider one, and when an arc would lose its shape.
bool JoinEnds(qd2dContour<double>::Element& first, qd2dContour<double>::Element& second, double tolerance);

/// Joins the last element with the first; where that isn't possible, a line leads from one to the other.
void CloseContour(qd2dContour<double>& contour);
} // namespace cadcam
