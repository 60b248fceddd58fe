#pragma once

#include "qdVerifierGeom/qd2dBoundingBox.h"

#include <vector>

namespace cadcam
{
template <class T>
class qdUniquePointsSet;

/// One point for each place, made of many that denote the same places only nearly. Each coordinate is shared on its
/// own, so that upright and level lines stay so.
template <>
class qdUniquePointsSet<double>
{
public:
    using Point = qdTPoint2d<double>;

    /// Coordinates that differ by no more than the tolerance become one.
    qdUniquePointsSet(const std::vector<Point>& points, double tolerance);

    /// What one of the given points has become; any other throws.
    Point Find(const Point& point) const;

    /// In the order of y, then x; those on the border included.
    std::vector<Point> GetPointsInBox(const qd2dBoundingBox<double>& box) const;
    const std::vector<Point>& GetAllPoints() const { return m_points; }

private:
    Point Unify(const Point& point) const;

    double m_tolerance;
    std::vector<double> m_xValues; ///< ascending, as are the others
    std::vector<double> m_yValues;
    std::vector<Point> m_points;
};
} // namespace cadcam
