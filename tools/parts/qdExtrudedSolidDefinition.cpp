/*
 * Builds extruded solids from outlines that may have gaps, and derives polygons and bounding boxes
 * from them. Outlines are repaired once, on construction, so the later methods can take them as
 * closed. All geometry stays in the local frame (u, v, offset) and is turned into the tool's frame
 * only on the way out, by `ToToolFrame`.
 */
#include "tools/parts/qdExtrudedSolidDefinition.h"

#include "geometry2d/qd2dContourBoxes.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "qdverifiermath/PlaceOnAxis.h"
#include "tools/parts/GetScaledContour.h"

namespace cadcam
{
namespace
{
/// The contour without gaps and closed, or an empty one when nothing is left of it.
qd2dContour<double> GetRepairedContour(const qd2dContour<double>& contour, double gapTolerance)
{
    // A contour that is valid at tolerance 0 is just copied; otherwise gaps up to `gapTolerance`
    // are closed first.
    qd2dContour<double> repaired = contour.IsValid(0) ? qd2dContour<double>(contour)
                                                      : qd2dContourGapCloser::CloseGaps(contour, gapTolerance, true);
    if (repaired.IsEmpty())
        return repaired;

    const auto start = repaired.GetStartPoint();
    const auto end = repaired.GetEndPoint();
    // The comparison is exact, so any remaining distance gets a line: a path (0, 0), (10, 0), (10,
    // 5) is closed from (10, 5) back to (0, 0).
    if (end != start)
        repaired.AddGeometry(misc::MakeAutoPointer<qd2dLine<double>>(end, start));
    if (!repaired.IsClosed())
        misc::ThrowException("The contour is invalid, repairing it failed!");
    return repaired;
}

/// A point of the profile's frame in the tool's: the plane's normal becomes the axis with the given index.
qdTPoint3d<double> ToToolFrame(const qdTPoint3d<double>& point, int normalAxis)
{
    return PlaceOnAxis(normalAxis, point.z, {point.x, point.y});
}
} // namespace

qdExtrudedSolidDefinition<double>::qdExtrudedSolidDefinition(const std::vector<qd2dContour<double>>& contours,
    double gapTolerance, const qdTPoint3d<double>& extrusionVector, double planeOffset, Units units)
    : qdSolidDefinition(units), m_extrusion(extrusionVector)
{
    // The normal keeps its default (0, 1, 0), so the offset counts along the tool's y.
    m_contour.offset = planeOffset;
    for (const auto& contour : contours)
    {
        // Skipped contours leave no entry, so positions in `outlines` need not match those in the
        // input.
        if (contour.IsEmpty())
            continue;
        auto repaired = GetRepairedContour(contour, gapTolerance);
        if (!repaired.IsEmpty())
            m_contour.outlines.push_back(std::move(repaired));
    }
}

qdExtrudedSolidDefinition<double>::qdExtrudedSolidDefinition(
    const ContourProfile& profile, const qdTPoint3d<double>& extrusionVector, Units units)
    : qdSolidDefinition(units), m_contour(profile), m_extrusion(extrusionVector)
{
}

qdExtrudedSolidDefinition<double>& qdExtrudedSolidDefinition<double>::operator=(const qdExtrudedSolidDefinition& other)
{
    m_contour = ContourProfile(other.m_contour); // assigned contours would share their elements
    m_extrusion = other.m_extrusion;
    qdSolidDefinition::operator=(other);
    return *this;
}

auto qdExtrudedSolidDefinition<double>::GetPolygon() const -> PolygonProfile
{
    constexpr double kSharePerDiagonal = 1e-4;
    constexpr std::size_t kPointsOfTriangle = 4; // the first one again at the end
    PolygonProfile polygons{{}, m_contour.offset, m_contour.normal};
    for (const auto& contour : m_contour.outlines)
    {
        // Relative to the size of each outline, so the fineness doesn't depend on the units: a
        // diagonal of 50 gives 0.005.
        const double tolerance = kSharePerDiagonal * contour.GetBoundingBox().GetDiagonalLength();
        auto polygon = qd2dGeometryPolygonizer<double>::Polygonize(contour, tolerance);
        // With the first point repeated, three points or fewer enclose no area.
        if (polygon.GetPoints().size() >= kPointsOfTriangle)
            polygons.outlines.push_back(std::move(polygon));
    }
    return polygons;
}

qdTPoint3d<double> qdExtrudedSolidDefinition<double>::ToTool(const qdTPoint3d<double>& point) const
{
    const auto& normal = m_contour.normal;
    // The normal (1, 0, 0) gives axis 0 and (0, 0, 1) gives 2; y goes before z should both be 1.
    return ToToolFrame(point, normal.x == 1 ? 0 : normal.y != 1 && normal.z == 1 ? 2 : 1);
}

qd3dBoundingBox<double> qdExtrudedSolidDefinition<double>::GetBoundingBox() const
{
    const auto outlineBox = GetContoursBoundingBox(m_contour.outlines);
    if (!outlineBox.IsInitialized())
        return {};

    const qdTPoint3d<double> lowest{outlineBox.GetMinX(), outlineBox.GetMinY(), m_contour.offset};
    const qdTPoint3d<double> highest{outlineBox.GetMaxX(), outlineBox.GetMaxY(), m_contour.offset};
    qd3dBoundingBox<double> box(lowest, highest);
    // Joining the start and end positions covers the sweep for either sign of the vector: offset 2
    // with a third component of -5 spans -3 to 2.
    box.Extend(qd3dBoundingBox<double>(lowest + m_extrusion, highest + m_extrusion));

    const double coordinates[] = {m_contour.normal.x, m_contour.normal.y, m_contour.normal.z};
    for (int axis = 0; axis < 3; ++axis)
    {
        if (coordinates[axis] == 1)
            return {ToToolFrame(box.GetMinimum(), axis), ToToolFrame(box.GetMaximum(), axis)};
    }
    return {};
}

// Offset and vector are lengths and must scale with the outlines; the normal is a direction and
// stays.
void qdExtrudedSolidDefinition<double>::Scale(Units, const double& factor)
{
    for (auto& contour : m_contour.outlines)
        contour = GetScaledContour(contour, factor);
    m_contour.offset *= factor;
    m_extrusion *= factor;
}
} // namespace cadcam
