#pragma once

#include "geometry2d/qd2dContour.h"
#include "qdverifiermath/qdTPoint2d.h"

#include <span>
#include <vector>

namespace Verifier::SI
{
/// A region of the half-plane beside a turning axis: x runs along the axis, y is the distance from it. Turned once
/// around the axis it passes a solid; `CutRevolvedRegion` takes that from the nails of a stock.
///
/// The region unites all outlines that it is given. They may overlap, touch and run either way round, so what a tool
/// sweeps can be put together from simple pieces. Distances below 0 count as 0.
class qdvRevolvedRegion
{
public:
    using Point = cadcam::qdTPoint2d<double>;

    /// A closed chain of lines, arcs and polylines. Small gaps are bridged, and an open one is closed by a line.
    void Add(const cadcam::qd2dContour<float>& outline);
    void Add(const cadcam::qd2dContour<double>& outline);

    /// A closed polygon; the first point isn't repeated.
    void Add(std::span<const Point> polygon);

    /// Takes a part out of an outline that surrounds it.
    void AddHole(const cadcam::qd2dContour<float>& outline);

    bool IsEmpty() const { return m_edges.empty(); }

    struct Range
    {
        double first;
        double last;
    };
    const Range& GetLengths() const { return m_lengths; } ///< along the axis
    const Range& GetRadii() const { return m_radii; }

    /// Where a line across the region enters or leaves it. The normal points out of the region.
    struct End
    {
        double place;
        Point normal;
    };
    struct Interval
    {
        End low;
        End high;
    };

    /// The region at a place on the axis, as intervals of the radius, or at a radius, as intervals along the axis:
    /// ascending and apart. The region's own ends belong to it.
    void FindRadii(double place, std::vector<Interval>& intervals) const;
    void FindLengths(double radius, std::vector<Interval>& intervals) const;

private:
    /// A line or a piece of an arc that goes neither back nor down and up again. The region lies to its left.
    struct Edge
    {
        Point from;
        Point to;
        Point center;
        double radius; ///< 0 for a line
    };

    void AddEdges(const cadcam::qd2dContour<double>& outline, bool isHole);
    void AddEdge(const Edge& edge);

    std::vector<Edge> m_edges;
    Range m_lengths{3e38, -3e38};
    Range m_radii{3e38, -3e38};
};
} // namespace Verifier::SI
