#pragma once

#include "geometry2d/qd2dContour.h"
#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/nails/GridRows.h"
#include "qdverifiermath/qdTPoint2d.h"

#include <vector>

namespace Verifier::SI
{
/// A region in the half-plane beside a turning axis, for instance what a lathe tool sweeps:
///
///     y: distance from the axis
///     |      ______
///     |     |      |___
///     |     |__________|  region
///     +--------------------- x: along the axis
///
/// Turned once around the axis it forms a solid, which `CutRevolvedRegion` removes from a stock.
///
/// The region unites all outlines that are added. They may overlap and touch, so it can be put together from simple
/// pieces. Distances below 0 count as 0.
class qdvRevolvedRegion
{
public:
    using Point = cadcam::qdTPoint2d<double>;

    /// Adds a closed chain of lines, arcs and polylines. Gaps in it are bridged by lines.
    void Add(const cadcam::qd2dContour<float>& outline);

    /// Adds polygons. Where sides differ from a smooth curve through the corners by no more than the tolerance, they
    /// imitate this curve, and the normals change smoothly along them. A tool that moved on a straight `way` has left
    /// exact sides along it, however short they are.
    void Add(const cadcam::qd2dRegion& region, double tolerance = 0, const Point& way = {});

    bool IsEmpty() const { return m_edges.empty(); }
    const Range<double>& GetLengths() const { return m_lengths; } ///< along the axis
    const Range<double>& GetRadii() const { return m_radii; }

    /// Divides the half-plane into rings of this width around the axis, starting at the axis. For each, returns the
    /// range of x in which the region lies, or a slightly larger one.
    std::vector<Range<double>> FindRings(double width) const;

    /// A point where a line enters or leaves the region.
    struct End
    {
        double place = 0; ///< on the line
        Point point;
        std::size_t edge = 0; ///< of the region
    };
    struct Interval
    {
        End low;
        End high;
    };

    /// Intersect the region with a line across the axis, or with one along it at a radius. They return sorted intervals
    /// without overlaps. The region includes its outer border. If `intervals` still holds those of a line nearby, the
    /// next ones are found faster.
    void FindRadii(double place, std::vector<Interval>& intervals) const;
    void FindLengths(double radius, std::vector<Interval>& intervals) const;

    /// The normal at the end of an interval. It has the length 1 and points out of the region.
    Point GetNormal(const End& end) const;

private:
    /// A line, or an arc of a quarter circle at most that bulges no farther than the box of its ends. The region lies
    /// to its left.
    struct Edge
    {
        Point from;
        Point to;
        Point center;
        double radius = 0;  ///< 0 for a line
        Point fromNormal{}; ///< of a line
        Point toNormal{};
    };

    /// Whether each line across the region crosses exactly two edges: for lines across the axis (`alongRadius`) and for
    /// lines along it.
    struct Simplicity
    {
        bool alongRadius = false;
        bool alongAxis = false;
    };

    void AddLoop(std::vector<Edge> loop, bool isHole, double tolerance = 0, const Point& way = {});
    static void RoundCorners(std::vector<Edge>& loop, double tolerance, const Point& way);
    template <double Point::*Fixed, double Point::*Free>
    static double GetPlaceAt(const Edge& edge, double place);
    template <double Point::*Fixed, double Point::*Free>
    static void SetEnd(End& end, std::size_t edge, double line, double place);
    template <double Point::*Fixed, double Point::*Free>
    void FindBetweenTwoEdges(double line, std::vector<Interval>& intervals) const;
    template <double Point::*Fixed, double Point::*Free>
    void Find(double place, const Range<double>& limits, std::vector<Interval>& intervals) const;
    template <double Point::*Fixed>
    static bool IsPassedTwice(const std::vector<Edge>& loop);

    std::vector<Edge> m_edges;
    Simplicity m_isSimple; ///< only set when there is a single outline
    Range<double> m_lengths{3e38, -3e38};
    Range<double> m_radii{3e38, -3e38};
    /// Lines this near to the region's bounds count as on them, and intervals this near to each other become one.
    double m_tolerance = 0;
};
} // namespace Verifier::SI
