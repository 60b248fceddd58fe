/*
 * Has closed polylines cut into triangles by `TriangulateRings`, which works on rings of doubles.
 * One polyline without area ends the job before any ring is made. The roles come from the order
 * alone: the first polyline becomes a counter-clockwise outline, each later one a clockwise hole.
 */
#include "geometry2d/regions/TriangulateContours.h"

#include "qdVerifierGeom/TriangulateRings.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>

namespace WMAdapter
{
namespace
{
template <class T>
bool HasArea(const cadcam::qd2dPolyLine<T>& polyLine)
{
    constexpr T kSmallestExtent = Verifier::Math::Epsilon<T>();
    if (polyLine.GetPoints().size() < 3 || polyLine.GetSignedArea() == 0)
        return false;
    // Rounding can leave a flat polyline a tiny area other than 0, so its box must also be wider
    // and higher than epsilon.
    const cadcam::qd2dBoundingBox<T> box = polyLine.GetBoundingBox();
    const cadcam::qdTPoint2d<T> extent = box.GetSize();
    return extent.x > kSmallestExtent && extent.y > kSmallestExtent;
}

template <class T>
Verifier::geom::Ring ToRing(const cadcam::qd2dPolyLine<T>& polyLine, bool isCounterClockwise)
{
    Verifier::geom::Ring ring;
    for (const cadcam::qdTPoint2d<T>& point : polyLine.GetPoints())
        ring.push_back(static_cast<cadcam::qdTPoint2d<double>>(point));
    // A positive area means counter-clockwise. An outline with area -4 is reversed, and so is a
    // hole with area 4.
    if ((polyLine.GetSignedArea() > 0) != isCounterClockwise)
        std::ranges::reverse(ring);
    return ring;
}
} // namespace

template <class T>
std::vector<Triangle2d<T>> TriangulateContours(const std::vector<cadcam::qd2dPolyLine<T>>& polyLines)
{
    if (!std::ranges::all_of(polyLines, HasArea<T>))
        return {};
    std::vector<Verifier::geom::Ring> rings;
    for (const cadcam::qd2dPolyLine<T>& polyLine : polyLines)
        rings.push_back(ToRing(polyLine, rings.empty()));

    std::vector<Triangle2d<T>> triangles;
    for (const Verifier::geom::FlatTriangle& triangle : Verifier::geom::TriangulateRings(rings))
    {
        Triangle2d<T>& target = triangles.emplace_back();
        // Corners that began as floats come back unchanged, since a double holds each float
        // exactly.
        std::ranges::transform(triangle, target.corners.begin(),
            [](const auto& corner) { return static_cast<cadcam::qdTPoint2d<T>>(corner); });
    }
    return triangles;
}

template std::vector<Triangle2d<float>> TriangulateContours(const std::vector<cadcam::qd2dPolyLine<float>>&);
template std::vector<Triangle2d<double>> TriangulateContours(const std::vector<cadcam::qd2dPolyLine<double>>&);
} // namespace WMAdapter
