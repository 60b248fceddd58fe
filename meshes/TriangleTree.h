#pragma once

#include "meshes/BoxTree.h"
#include "qdVerifierGeom/ConvexDistance.h"
#include "qdverifiermath/qdTPoint3d.h"

#include <array>
#include <cstdint>
#include <limits>
#include <optional>
#include <span>
#include <vector>

namespace cadcam
{
/// Triangles sorted into a tree of boxes, so that a question about a place looks at few of them. Corners may coincide:
/// lines and points are triangles, too. Long ones, as in the fans that fill flat faces, stand in several boxes, each
/// around a piece. Several threads may ask at once.
class TriangleTree
{
public:
    using Point = qdTPoint3d<float>;
    using ExactPoint = qdTPoint3d<double>;

    struct Triangle
    {
        std::array<Point, 3> corners;
        std::int32_t owner; ///< whatever the caller wants to know of a triangle that is found

        std::array<ExactPoint, 3> GetExactCorners() const;
        ExactPoint GetNormal() const; ///< of length 1, or 0 without an area
        ExactPoint GetNearestPoint(const ExactPoint& place) const;
    };

    struct Nearest
    {
        double distance;
        ExactPoint point;
        const Triangle* triangle;
    };

    struct Crossing
    {
        double height; ///< the coordinate along the line
        std::int32_t owner;
    };
    using Crossings = std::vector<Crossing>;

    /// Lines along an axis that stand side by side.
    struct Row
    {
        int axis;
        std::span<const double> places; ///< on the axis after it, ascending
        double place;                   ///< of all on the axis that remains
    };

    explicit TriangleTree(std::vector<Triangle> triangles);

    bool IsEmpty() const { return m_triangles.empty(); }
    const std::vector<Triangle>& GetTriangles() const { return m_triangles; }

    /// Nothing only when no triangle is nearer than the limit. A low limit saves time. The first one counts where
    /// several are as near.
    std::optional<Nearest> FindNearest(
        const ExactPoint& place, double limit = std::numeric_limits<double>::max()) const;

    /// The same for all that lies between some corners: where it comes nearest to a triangle, or a place that they
    /// share.
    std::optional<Verifier::geom::NearestOfConvex> FindNearest(
        std::span<const ExactPoint> convexBody, double limit) const;

    /// The first triangle on a ray whose direction has length 1, whichever side it shows.
    std::optional<Nearest> FindFirst(const ExactPoint& start, const ExactPoint& direction) const;

    /// The owners of all triangles that may come as near to a segment as the distance, each once, in ascending order.
    std::vector<std::int32_t> FindNearSegment(const ExactPoint& start, const ExactPoint& end, double distance) const;

    /// Where a line through the place crosses triangles, in their order. It runs along X (0), Y (1) or Z (2). A line
    /// through an edge or a corner meets only one of the triangles there, so that it enters a closed mesh as often as
    /// it leaves it.
    void FindCrossings(const ExactPoint& place, int axis, Crossings& crossings) const;

    /// The same for each line of a row, which takes far less time than one after the other.
    void FindCrossings(const Row& row, std::vector<Crossings>& crossings) const;

    /// Whether the triangles enclose a place: all as one surface, or those of any one owner, which must follow each
    /// other. Two of three lines along the axes decide, in the order given, so holes in the surface seldom matter.
    bool IsInside(const ExactPoint& place, const std::array<int, 3>& axes, bool byOwner = false) const;

    /// The same by one line only, which is enough where the triangles form closed meshes.
    bool IsInsideAlong(const ExactPoint& place, int axis, bool byOwner = false) const;
    static bool IsInside(const Crossings& ofLine, double height, bool byOwner = false);

private:
    template <class Use>
    void ForCrossings(const Row& row, const Use& use) const;

    std::vector<BoxTree::Item> Divide() const;

    std::vector<Triangle> m_triangles;
    BoxTree m_boxes; ///< around triangles or pieces of them, by index
};
} // namespace cadcam
