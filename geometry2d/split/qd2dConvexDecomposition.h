#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <vector>

namespace cadcam
{
/// Whether the polyline, closed by a line if it is open, always turns to the same side. Three points do.
template <class T>
bool IsConvex(const qd2dPolyLine<T>& polyLine);

class qd2dConvexDecomposition
{
public:
    /// Appends the fewest convex pieces that lie between the corners of the polygon, closed and counter-clockwise.
    /// Throws for a polygon that is open or meets itself. The time grows with the cube of the number of corners.
    static void Decompose(const qd2dPolyLine<double>& polygon, std::vector<qd2dPolyLine<double>>& pieces);
};
} // namespace cadcam
