/*
 * Cuts a mesh with parallel planes into nested outlines, bounds the part of a box that matters for
 * this, and finds the mesh's highest point over a region. The work is done in double precision in
 * a frame with two coordinates across the direction and a height along it, and results are lifted
 * back to float points. Callers' levels are values of the dot product with a direction of any
 * length, while the frame's heights are true distances, so levels are divided by that length
 * before the two meet. Directions that are too short give empty results from the section, region
 * and top searches.
 */
#include "qdVerifierCore/src/stockmesh/StockSections.h"

#include "geometry2d/intersect/qd2dBoxRelations.h"
#include "geometry2d/intersect/qd2dPointLocator.h"
#include "geometry2d/regions/qd2dNesting.h"
#include "geometry2d/shaping/qd2dContourUtils.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include "meshes/MeshCut.h"
#include "qdVerifierUtil/src/interface/qdVerifierException.h"
#include "qdverifiermath/Quaternion.h"
#include "qdverifiermath/Range.h"
#include "qdverifiermath/Rounding.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <limits>
#include <optional>

namespace Verifier::StockSections
{
namespace
{
using ExactPoint = cadcam::qdTPoint3d<double>;
using FlatPoint = cadcam::qdTPoint2d<double>;
using PolyLines = std::vector<cadcam::qd2dPolyLine<double>>;

/// Coordinates for planes at right angles to a direction: two within each plane, and the height along the direction.
class PlaneFrame
{
public:
    // The axes are built from each other, so `m_w`, `m_u` and `m_v` must stay declared in this
    // order: members are initialized as declared, not as listed here.
    explicit PlaneFrame(const ExactPoint& direction)
        : m_w(Normalized(direction)),
          m_u(MATH::Quaternion<double>::FromDirection(m_w).Rotate({1, 0, 0})),
          m_v(Cross(m_w, m_u))
    {
    }

    FlatPoint Flatten(const ExactPoint& point) const { return {Dot(point, m_u), Dot(point, m_v)}; }
    double GetHeight(const ExactPoint& point) const { return Dot(point, m_w); }
    // Undoes `Flatten` and `GetHeight` together, apart from the rounding to float.
    Point Lift(const FlatPoint& point, double height) const
    {
        return static_cast<Point>(m_u * point.x + m_v * point.y + m_w * height);
    }

private:
    ExactPoint m_w;
    ExactPoint m_u;
    ExactPoint m_v;
};

/// Makes a tree of lines, each with the lines directly inside it as its children. `parents` has for each line the index
/// of the line around it; an outermost line is its own parent. Without a `parent`, begins with the outermost lines.
Region MakeNodes(const std::vector<cadcam::qd3dPolyLine<float>>& lines, const std::vector<std::size_t>& parents,
    std::optional<std::size_t> parent)
{
    Region nodes;
    for (std::size_t i = 0; i < lines.size(); ++i)
        if (parent ? parents[i] == *parent && i != *parent : parents[i] == i)
        {
            nodes.emplace_back();
            nodes.back().polyLine = lines[i];
            nodes.back().children = MakeNodes(lines, parents, i);
        }
    return nodes;
}

Region MakeRegion(
    const std::vector<cadcam::MeshCut::Outline>& outlines, const PlaneFrame& frame, double height, double tolerance)
{
    // Outlines that are too small are dropped before the nesting is computed, so that `flatLines`,
    // `lines` and the parents share the same indices.
    PolyLines flatLines;
    for (const cadcam::MeshCut::Outline& outline : outlines)
    {
        cadcam::qd2dPolyLine<double> line;
        for (const ExactPoint& point : outline)
            line.GetPoints().push_back(frame.Flatten(point));
        cadcam::qdParallelSegmentsEliminator::Eliminate(line, tolerance);
        // Eliminating points can shrink an outline to a line or less; such a rest encloses nothing
        // and is left out.
        constexpr std::size_t kTriangle = 4; // points, as the first one is repeated at the end
        if (line.GetPoints().size() >= kTriangle)
            flatLines.push_back(std::move(line));
    }
    std::vector<cadcam::qd3dPolyLine<float>> lines(flatLines.size());
    for (std::size_t i = 0; i < lines.size(); ++i)
        for (const FlatPoint& point : flatLines[i].GetPoints())
            lines[i].GetPoints().push_back(frame.Lift(point, height));
    return MakeNodes(lines, cadcam::qd2dNesting::ComputeParents(flatLines), {});
}

// Puts the lines of all depths into one flat list, each before the lines inside it. The nesting
// itself isn't kept.
void AddPolyLines(const Region& region, const PlaneFrame& frame, PolyLines& polyLines)
{
    for (const auto& [polyLine, children] : region)
    {
        if (!polyLine.IsClosed())
            throw qdVerifierException(qdVerifierException::OpenSection);
        polyLines.emplace_back();
        for (const Point& point : polyLine.GetPoints())
            polyLines.back().AddPoint(frame.Flatten(static_cast<ExactPoint>(point)));
        polyLines.back().Close();
        AddPolyLines(children, frame, polyLines);
    }
}

/// A triangle in the coordinates of a `PlaneFrame`.
struct FlatTriangle
{
    std::array<FlatPoint, 3> corners;
    std::array<double, 3> heights;

    double GetTop() const { return std::ranges::max(heights); }
};

// The initial height lies below that of any real point, so the first one found replaces it, and
// `FindTop` recognizes by it that nothing was found.
struct HighPoint
{
    FlatPoint point;
    double height = -3e38;
};

/// Finds the highest point of triangles within a region. On each triangle, this is either one of its corners or a point
/// above the region's border.
class TopFinder
{
public:
    // Keeps a reference to the region's lines, so these must outlive the finder.
    explicit TopFinder(const PolyLines& region)
        : m_polyLines(region), m_locator(cadcam::CreateContoursFromPolylines(region))
    {
        for (const auto& polyLine : region)
            m_box.Extend(polyLine.GetBoundingBox());
    }

    const HighPoint& GetTop() const { return m_top; }

    void Visit(const FlatTriangle& triangle)
    {
        cadcam::qd2dBoundingBox<double> box;
        for (const FlatPoint& corner : triangle.corners)
            box.Extend(corner);
        if (!AreBoxesOverlapping(box, m_box, kOnBorder))
            return;
        // Stays true while each corner that beats the best point so far lies in the region. Then
        // the best point is at least as high as the whole triangle, and the border needn't be
        // looked at.
        bool isCovered = true;
        for (int i = 0; i < 3; ++i)
            if (triangle.heights[i] > m_top.height)
            {
                if (m_locator.GetLocation(triangle.corners[i], kOnBorder) != cadcam::qd2dLocation::Outside)
                    m_top = {triangle.corners[i], triangle.heights[i]};
                else
                    isCovered = false;
            }
        // The second test matters when one corner is outside but a higher one is inside: with
        // heights 5 outside and 7 inside, the top is already 7 and the border can't add anything.
        if (isCovered || triangle.GetTop() <= m_top.height)
            return;
        for (const auto& polyLine : m_polyLines)
            for (std::size_t i = 1; i < polyLine.GetPoints().size(); ++i)
                VisitBorder(triangle, polyLine.GetPoints()[i - 1], polyLine.GetPoints()[i]);
    }

private:
    static constexpr double kOnBorder = 1e-6;

    /// Looks at the part of a border segment that lies below or above the triangle. Triangles that are parallel to the
    /// direction are left out: their neighbours share their edges.
    void VisitBorder(const FlatTriangle& triangle, const FlatPoint& from, const FlatPoint& to)
    {
        const auto& [a, b, c] = triangle.corners;
        constexpr double kEdgeOn = 1e-12;
        const double area = Cross(b - a, c - a);
        if (std::abs(area) <= kEdgeOn)
            return;
        // The weights of the three corners at a point, which add up to 1. Dividing by the signed
        // area makes them positive inside the triangle whichever way round its corners go.
        const auto getWeights = [&](const FlatPoint& p) {
            return std::array{Cross(c - b, p - b) / area, Cross(a - c, p - c) / area, Cross(b - a, p - a) / area};
        };
        const std::array<double, 3> first = getWeights(from);
        const std::array<double, 3> last = getWeights(to);
        // Weights change linearly along the segment, so each one cuts off the share where it is
        // negative. A weight going from -0.5 to 0.5 leaves the shares from 0.5 to 1.
        Range<double> covered{0, 1};
        for (int i = 0; i < 3; ++i)
            Clip(covered, first[i], last[i] - first[i], {0, std::numeric_limits<double>::infinity()});
        if (covered.IsEmpty())
            return;
        // The height is linear along the covered part too, so its maximum is at one of the two
        // ends.
        for (const double share : {covered.first, covered.last})
        {
            double height = 0;
            for (int i = 0; i < 3; ++i)
                height += (first[i] + (last[i] - first[i]) * share) * triangle.heights[i];
            if (height > m_top.height)
                m_top = {from + (to - from) * share, height};
        }
    }

    const PolyLines& m_polyLines;
    cadcam::qd2dPointLocator m_locator;
    cadcam::qd2dBoundingBox<double> m_box;
    HighPoint m_top;
};
} // namespace

std::vector<Region> FindSections(const cadcam::qdTMesh<float>& mesh, const Point& direction,
    const std::vector<float>& levels, const Inexactness& allowed)
{
    std::vector<Region> sections(levels.size());
    const auto exactDirection = static_cast<ExactPoint>(direction);
    const double length = Length(exactDirection);
    // Written as a negation so that a length that isn't a number also ends here.
    if (!(length > cadcam::kShortestDirection) || mesh.GetTrianglesCount() == 0)
        return sections;
    cadcam::qdTMesh<double> exactMesh(mesh.GetUnits());
    exactMesh.Assign(mesh);
    const PlaneFrame frame(exactDirection);
    cadcam::MeshCut cut(exactMesh, exactDirection);
    const auto box = exactMesh.GetBoundingBox();
    // The error of float coordinates grows with their distance from the origin, so it is taken
    // from the farther of the box's two extreme corners.
    const double rounding = cadcam::kStoredError * std::max(Length(box.GetMinimum()), Length(box.GetMaximum()));
    for (std::size_t i = 0; i < levels.size(); ++i)
    {
        cut.SetLevel(levels[i], rounding);
        cut.SpareFlatSides(allowed.ofFlatSides);
        // The cut takes the level as given, since it has the direction in its full length, but the
        // frame has a unit direction. For direction (0, 0, 2) and level 10, the plane is at height
        // 5.
        sections[i] = MakeRegion(cut.FindOutlines(), frame, levels[i] / length, allowed.ofOutlines);
    }
    return sections;
}

// Solves the plane's equation for each axis in turn, letting the other two range over the whole
// box. For direction (1, 1, 0), level 5 and a box from 0 to 3 on each axis, x must be from 2 to 5,
// which leaves 2 to 3. With level 10 it would be from 7 on, so the minimum ends up above the
// maximum and the box is invalid.
AlignedBox FindSpaceOfPlanes(const AlignedBox& box, const Point& direction, const std::vector<float>& levels)
{
    if (levels.empty())
        return {};
    const auto [lowest, highest] = std::ranges::minmax(levels);
    AlignedBox space = box;
    for (int axis = 0; axis < 3; ++axis)
    {
        // Such planes run along this axis and don't limit it; dividing by the component would fail
        // as well.
        if (direction[axis] == 0)
            continue;
        double low = lowest; // range of `direction[axis] * coordinate`, as the other axes can add the rest
        double high = highest;
        for (const int other : {(axis + 1) % 3, (axis + 2) % 3})
        {
            const auto [least, most] =
                std::minmax({double(direction[other]) * box.min[other], double(direction[other]) * box.max[other]});
            low -= most;
            high -= least;
        }
        // Dividing by a negative component swaps the two ends, so they are put in order again.
        const auto [first, last] = std::minmax({low / direction[axis], high / direction[axis]});
        space.min[axis] = static_cast<float>(std::max<double>(box.min[axis], first));
        space.max[axis] = static_cast<float>(std::min<double>(box.max[axis], last));
    }
    return space;
}

// Takes the rectangle around the region across the direction and treats its sides as two pairs of
// planes. The extent along the direction is limited by the box alone.
AlignedBox FindSpaceOfRegion(const AlignedBox& box, const Point& direction, const Region& region)
{
    const auto exactDirection = static_cast<ExactPoint>(direction);
    if (region.empty() || !(Length(exactDirection) > cadcam::kShortestDirection))
        return {};
    const PlaneFrame frame(exactDirection);
    cadcam::qd2dBoundingBox<double> outline;
    // Only the outermost lines are looked at, as their children lie inside them.
    for (const auto& [polyLine, children] : region)
        for (const Point& point : polyLine.GetPoints())
            outline.Extend(frame.Flatten(static_cast<ExactPoint>(point)));
    // Lifting a unit axis at height 0 gives that axis as a direction in space, so the flat
    // coordinates serve directly as levels. The second cut starts from the box that the first one
    // left.
    const auto cut = [&](const AlignedBox& space, const FlatPoint& axis, double low, double high) {
        return FindSpaceOfPlanes(space, frame.Lift(axis, 0), {static_cast<float>(low), static_cast<float>(high)});
    };
    const FlatPoint low = outline.GetMinimum();
    const FlatPoint high = outline.GetMaximum();
    return cut(cut(box, {1, 0}, low.x, high.x), {0, 1}, low.y, high.y);
}

/// Looks at the highest triangles first, and ends when no other triangle can be higher than the point that was found.
Top FindTop(const cadcam::qdTMesh<float>& mesh, const Point& direction, float level, const Region& region)
{
    const auto exactDirection = static_cast<ExactPoint>(direction);
    const double length = Length(exactDirection);
    if (!(length > cadcam::kShortestDirection))
        return {};
    const PlaneFrame frame(exactDirection);
    PolyLines polyLines;
    AddPolyLines(region, frame, polyLines);

    std::vector<FlatTriangle> triangles(mesh.GetTrianglesCount());
    for (std::size_t i = 0; i < triangles.size(); ++i)
        for (int k = 0; k < 3; ++k)
        {
            const auto corner = static_cast<ExactPoint>(mesh.GetPoints()[mesh.GetTriangles()[i].vertexIndices[k]]);
            triangles[i].corners[k] = frame.Flatten(corner);
            triangles[i].heights[k] = frame.GetHeight(corner);
        }
    // Sorted by the highest corner, descending. The early end of the loop below relies on this.
    std::ranges::sort(triangles, std::greater(), &FlatTriangle::GetTop);

    TopFinder finder(polyLines);
    for (const FlatTriangle& triangle : triangles)
    {
        if (triangle.GetTop() <= finder.GetTop().height)
            break;
        finder.Visit(triangle);
    }
    const auto& [point, height] = finder.GetTop();
    if (height <= HighPoint().height)
        return {};
    // The top's height is along the unit direction, hence the level is scaled to match. For
    // direction (0, 0, 2), level 10 and a top at z = 8, the height is 8 - 5 = 3.
    return {static_cast<float>(height - level / length), frame.Lift(point, height)};
}
} // namespace Verifier::StockSections
