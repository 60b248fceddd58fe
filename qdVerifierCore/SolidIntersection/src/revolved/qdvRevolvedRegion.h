#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdverifiermath/qdTPoint2d.h"

#include <vector>

namespace Verifier::SI
{
/// A region of the half-plane beside a turning axis: x runs along the axis, y is the distance from it. Turned once
/// around the axis it passes a solid; `CutRevolvedRegion` takes that from the nails of a stock.
///
/// The region unites all outlines that it is given. They may overlap and touch, so what a tool sweeps can
/// be put together from simple pieces. Distances below 0 count as 0.
class qdvRevolvedRegion
{
public:
    using Point = cadcam::qdTPoint2d<double>;

    /// A closed chain of lines, arcs and polylines. Small gaps are bridged, and an open one is closed by a line.
    void Add(const cadcam::qd2dContour<float>& outline);

    /// Where corners of a polygon lie on a curve and its sides stray from that by the tolerance at most, the normals
    /// are those of the curve.
    void Add(const cadcam::qd2dRegion& region, double tolerance = 0);

    bool IsEmpty() const { return m_edges.empty(); }
    const Range<double>& GetLengths() const { return m_lengths; } ///< along the axis
    const Range<double>& GetRadii() const { return m_radii; }

    /// Between which places on the axis the region lies, or a little more: in rings of that width around it, from the
    /// innermost one.
    std::vector<Range<double>> FindRings(double width) const;

    /// Where a line across the region enters or leaves it. The normal has the length 1 and points out of the region.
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
    /// ascending and apart. What bounds the region on the outside belongs to it.
    void FindRadii(double place, std::vector<Interval>& intervals) const;
    void FindLengths(double radius, std::vector<Interval>& intervals) const;

private:
    /// A line, or an arc that stays within the box of its ends. The region lies to its left.
    struct Edge
    {
        Point from;
        Point to;
        Point center;
        double radius = 0;  ///< of a line
        Point fromNormal{}; ///< of a line
        Point toNormal{};
    };

    /// An edge passes a line across the region there.
    struct Crossing
    {
        End end;
        int step; ///< 1 into an outline, -1 out of it
    };

    /// Whether every line across an outline passes exactly two of its edges: those at a place on the axis, and those at
    /// a radius.
    struct Simplicity
    {
        bool alongRadius = false;
        bool alongAxis = false;
    };

    void AddLoop(std::vector<Edge> loop, bool isHole, double tolerance = 0);
    static void RoundCorners(std::vector<Edge>& loop, double tolerance);
    static Point GetNormal(const Edge& edge, const Point& place);
    template <double Point::*Fixed, double Point::*Free>
    static Point GetPointAt(const Edge& edge, double place);
    template <double Point::*Fixed, double Point::*Free>
    void Find(double place, const Range<double>& limits, std::vector<Interval>& intervals) const;
    template <double Point::*Fixed>
    static bool IsPassedTwice(const std::vector<Edge>& loop);

    std::vector<Edge> m_edges;
    Simplicity m_isSimple; ///< only when there is a single outline
    Range<double> m_lengths{3e38, -3e38};
    Range<double> m_radii{3e38, -3e38};
    double m_tolerance = 0; ///< how near to the border a line still counts as on it, and how near intervals touch
};
} // namespace Verifier::SI
