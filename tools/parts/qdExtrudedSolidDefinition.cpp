#include "tools/parts/qdExtrudedSolidDefinition.h"

#include "foundation/qdcadcamException.h"
#include "geometry2d/qd2dContourBoxes.h"
#include "geometry2d/shaping/qd2dContourGapCloser.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "tools/parts/GetScaledContour.h"

namespace cadcam
{
namespace
{
constexpr std::uint32_t kEmptyContour = 2190;

/// The contour without gaps and closed, or an empty one when nothing is left of it.
template <class T>
qd2dContour<T> GetRepairedContour(const qd2dContour<T>& contour, T gapTolerance)
{
    qd2dContour<T> repaired =
        contour.IsValid(0) ? qd2dContour<T>(contour) : qd2dContourGapCloser::CloseGaps(contour, gapTolerance, true);
    if (repaired.IsEmpty())
        return repaired;

    const auto start = repaired.GetStartPoint();
    const auto end = repaired.GetEndPoint();
    if (end != start)
        repaired.AddGeometry(misc::MakeAutoPointer<qd2dLine<T>>(end, start));
    if (!repaired.IsClosed())
        misc::ThrowException("The contour is invalid, repairing it failed!");
    return repaired;
}

template <class T>
qd2dPolyLine<T> GetClosedPolygon(const qd2dContour<T>& contour)
{
    constexpr double kSharePerDiagonal = 1e-4;
    const T tolerance = kSharePerDiagonal * contour.GetBoundingBox().GetDiagonalLength();
    auto polygon = qd2dGeometryPolygonizer<T>::Polygonize(contour, tolerance);
    if (polygon.GetPoints().empty())
        throw qdcadcamException(kEmptyContour);
    if (!polygon.IsClosed())
        polygon.Close();
    return polygon;
}

/// The same outlines as closed polylines, without those that come down to a line.
template <class T>
typename qdExtrudedSolidDefinition<T>::PolygonProfile GetPolygonProfile(
    const typename qdExtrudedSolidDefinition<T>::ContourProfile& profile)
{
    constexpr std::size_t kPointsOfTriangle = 4; // the first one again at the end
    typename qdExtrudedSolidDefinition<T>::PolygonProfile result{{}, profile.offset, profile.normal};
    for (const auto& contour : profile.outlines)
    {
        if (contour.IsEmpty())
            continue;
        auto polygon = GetClosedPolygon(contour);
        if (polygon.GetPoints().size() >= kPointsOfTriangle)
            result.outlines.push_back(std::move(polygon));
    }
    return result;
}

/// A point of the profile's frame in the tool's: the plane's normal becomes the axis with the given index.
template <class T>
qdTPoint3d<T> ToToolFrame(const qdTPoint3d<T>& point, int normalAxis)
{
    switch (normalAxis)
    {
    case 0:
        return {point.z, point.x, point.y};
    case 1:
        return {point.x, point.z, point.y};
    default:
        return point;
    }
}
} // namespace

template <class T>
qdExtrudedSolidDefinition<T>::qdExtrudedSolidDefinition(Units units) : qdSolidDefinition<T>(units)
{
}

template <class T>
qdExtrudedSolidDefinition<T>::qdExtrudedSolidDefinition(const std::vector<qd2dContour<T>>& contours, T gapTolerance,
    const qdTPoint3d<T>& extrusionVector, T planeOffset, Units units)
    : qdSolidDefinition<T>(units), m_extrusion(extrusionVector)
{
    m_contour.offset = planeOffset;
    for (const auto& contour : contours)
    {
        if (contour.IsEmpty())
            continue;
        auto repaired = GetRepairedContour(contour, gapTolerance);
        if (!repaired.IsEmpty())
            m_contour.outlines.push_back(std::move(repaired));
    }
    m_polygon = GetPolygonProfile<T>(m_contour);
}

template <class T>
qdExtrudedSolidDefinition<T>::qdExtrudedSolidDefinition(
    const ContourProfile& profile, const qdTPoint3d<T>& extrusionVector, Units units)
    : qdSolidDefinition<T>(units),
      m_contour(profile),
      m_polygon(GetPolygonProfile<T>(profile)),
      m_extrusion(extrusionVector)
{
}

template <class T>
qdExtrudedSolidDefinition<T>& qdExtrudedSolidDefinition<T>::operator=(const qdExtrudedSolidDefinition& other)
{
    m_contour = ContourProfile(other.m_contour); // assigned contours would share their elements
    m_polygon = other.m_polygon;
    m_extrusion = other.m_extrusion;
    qdSolidDefinition<T>::operator=(other);
    return *this;
}

template <class T>
qdTPoint3d<T> qdExtrudedSolidDefinition<T>::ToTool(const qdTPoint3d<T>& point) const
{
    const auto& normal = m_contour.normal;
    return ToToolFrame(point, normal.x == 1 ? 0 : normal.y != 1 && normal.z == 1 ? 2 : 1);
}

template <class T>
qd3dBoundingBox<T> qdExtrudedSolidDefinition<T>::GetBoundingBox() const
{
    const auto outlineBox = GetContoursBoundingBox(m_contour.outlines);
    if (!outlineBox.IsInitialized())
        return {};

    const qdTPoint3d<T> lowest{outlineBox.GetMinX(), outlineBox.GetMinY(), m_contour.offset};
    const qdTPoint3d<T> highest{outlineBox.GetMaxX(), outlineBox.GetMaxY(), m_contour.offset};
    qd3dBoundingBox<T> box(lowest, highest);
    box.Extend(qd3dBoundingBox<T>(lowest + m_extrusion, highest + m_extrusion));

    const T coordinates[] = {m_contour.normal.x, m_contour.normal.y, m_contour.normal.z};
    for (int axis = 0; axis < 3; ++axis)
    {
        if (coordinates[axis] == 1)
            return {ToToolFrame(box.GetMinimum(), axis), ToToolFrame(box.GetMaximum(), axis)};
    }
    return {};
}

template <class T>
void qdExtrudedSolidDefinition<T>::AcceptVisitor(qdSolidDefinitionVisitorGetter<T>& visitor) const
{
    visitor.Visit(*this);
}

template <class T>
void qdExtrudedSolidDefinition<T>::Scale(Units, const double& factor)
{
    for (auto& contour : m_contour.outlines)
        contour = GetScaledContour<T>(contour, factor);
    m_contour.offset *= factor;
    m_extrusion *= factor;
    m_polygon = GetPolygonProfile<T>(m_contour);
}

template class qdExtrudedSolidDefinition<double>;
} // namespace cadcam
