#pragma once

#include "geometry2d/qd2dPolyLine.h"

#include <vector>

namespace cadcam
{
/// Whether all corners turn the same way, the one between the ends of an open polyline included. Corners that don't
/// turn at all don't count.
template <class T>
bool IsConvex(const qd2dPolyLine<T>& polygon);

class qd2dConvexDecomposition
{
public:
    /// Appends the fewest convex pieces that lie between the corners of the polygon, closed and counter-clockwise.
    /// Throws for an open polygon and for one that crosses itself.
    static void Decompose(const qd2dPolyLine<double>& polygon, std::vector<qd2dPolyLine<double>>& pieces);
};
} // namespace cadcam
