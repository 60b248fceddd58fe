/*
 * Places copies of a flat profile round an axis, each turned by an equal share of 360 degrees. If
 * the caller gives no count, it is derived from the tolerance and the largest radius of the
 * profile. Repeated points are dropped once, before copying, so that all copies correspond point
 * by point.
 */
#include "meshes/qdRevolveProfileSrv.h"

#include "foundation/Require.h"
#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/PlaceOnAxis.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
using Verifier::Math::Epsilon;

/// A point of the profile, seen from the axis.
template <class T>
struct RadiusAndHeight
{
    RadiusAndHeight(const qdTPoint2d<T>& point, qdRevolutionAxis axis)
        : radius(axis == qdRevolutionAxis::X ? point.y : point.x),
          height(axis == qdRevolutionAxis::X ? point.x : point.y)
    {
    }

    T radius;
    T height;
};

template <class T>
qdTPoint3d<T> PlaceOnCircle(const RadiusAndHeight<T>& point, T cosine, T sine, qdRevolutionAxis axis)
{
    return PlaceOnAxis(static_cast<int>(axis), point.height, {point.radius * cosine, point.radius * sine});
}
} // namespace

template <class T>
std::vector<qd3dPolyLine<T>> qdRevolveProfileSrv<T>::Revolve(
    const qd2dPolyLine<T>& profile, qdRevolutionAxis axis) const
{
    return Revolve(profile, axis, CalculateStepCount(profile, axis));
}

template <class T>
std::vector<qd3dPolyLine<T>> qdRevolveProfileSrv<T>::Revolve(
    const qd2dPolyLine<T>& profile, qdRevolutionAxis axis, int count)
{
    qd2dPolyLine<T> distinct;
    for (const auto& point : profile.GetPoints())
        distinct.AddPoint(point);

    // The count must not be negative; 0 gives no copies.
    std::vector<qd3dPolyLine<T>> copies(count);
    for (int i = 0; i < count; ++i)
    {
        // With 4 copies the angles are 0, 90, 180 and 270. The start isn't repeated at 360, so a
        // closed surface also needs the last copy joined to the first.
        const double angle = 360. * i / count;
        const T cosine = static_cast<T>(MATH::CosDeg(angle));
        const T sine = static_cast<T>(MATH::SinDeg(angle));
        for (const auto& point : distinct.GetPoints())
            copies[i].GetPoints().push_back(PlaceOnCircle(RadiusAndHeight<T>(point, axis), cosine, sine, axis));
    }
    return copies;
}

template <class T>
int qdRevolveProfileSrv<T>::CalculateStepCount(const qd2dPolyLine<T>& profile, qdRevolutionAxis axis) const
{
    constexpr double kFewest = 10;
    constexpr double kMost = 360;
    constexpr double kMultiple = 5;

    T largest = 0;
    // The absolute value lets a profile on the negative side of the axis count too.
    for (const auto& point : profile.GetPoints())
        largest = std::max(largest, std::abs(RadiusAndHeight<T>(point, axis).radius));
    misc::Require(largest > Epsilon<T>(), "Profile could not be revolved. ( maxRadius = 0)");
    misc::Require(m_tolerance > Epsilon<T>() * Epsilon<T>(), "Profile could not be revolved.(tolerance = 0)");
    // Even the fewest chords can't stray further than the radius.
    if (largest <= m_tolerance)
        return static_cast<int>(kFewest);

    constexpr double kWholeTurn = 2 * std::numbers::pi;
    // For radius 10, tolerance 0.1 and a step angle of, say, 0.3, chords is 5 * floor(20.9) = 100
    // and longEnough is floor(628.3) = 628, so the count is 100.
    const double chords = kMultiple * std::floor(kWholeTurn / GetArcStepAngle(m_tolerance, largest));
    const double longEnough = std::floor(kWholeTurn * largest / m_tolerance); // chords no shorter than the tolerance
    // Clamped while still a double, so a huge ratio can't overflow the int.
    return static_cast<int>(std::clamp(std::min(chords, longEnough), kFewest, kMost));
}

template class qdRevolveProfileSrv<float>;
template class qdRevolveProfileSrv<double>;
} // namespace cadcam
