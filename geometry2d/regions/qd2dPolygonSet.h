#pragma once

#include "qdverifiermath/qdTPoint2d.h"

#include <memory>
#include <span>
#include <vector>

namespace cadcam
{
/// A region that is put together from any number of polygons. They may overlap, touch and run either way round.
///
/// Corners lie on a grid, so that pieces which only nearly fit still unite safely.
class qd2dPolygonSet
{
public:
    using Point = qdTPoint2d<double>;
    using Polygon = std::vector<Point>; ///< the first point isn't repeated

    /// No coordinate may ever be larger than that. The grid's step is some billionth of it.
    explicit qd2dPolygonSet(double largestCoordinate);
    qd2dPolygonSet(qd2dPolygonSet&& other) noexcept;
    ~qd2dPolygonSet();

    void Add(std::span<const Point> polygon);

    /// Moves the border outwards, or inwards by a distance below 0, with round corners.
    void Grow(double distance, double tolerance);

    /// Leaves out corners, as long as the border moves no farther than the tolerance.
    void Simplify(double tolerance);

    std::vector<Polygon> GetHoles() const;

    /// Polygons that cover the region. Slits join holes with the outline around them.
    std::vector<Polygon> GetPolygons() const;

    /// Lies between two places along x, its lower and its upper side being straight.
    struct Trapezoid
    {
        double first;
        double last;
        double lowFirst;
        double lowLast;
        double highFirst;
        double highLast;
    };

    /// The region in pieces that only touch.
    std::vector<Trapezoid> GetTrapezoids() const;

private:
    struct Data;

    std::unique_ptr<Data> m_data;
    double m_scale;
};
} // namespace cadcam
