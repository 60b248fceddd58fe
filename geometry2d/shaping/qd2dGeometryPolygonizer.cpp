#include "geometry2d/shaping/qd2dGeometryPolygonizer.h"

#include "foundation/Require.h"
#include "geometry2d/measure/qd2dLength.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dPoint.h"
#include "qdverifiermath/MATH.h"
#include "qdverifiermath/Rounding.h"
#include "qdverifiermath/qdvReal.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace cadcam
{
namespace
{
template <class T>
int CountChords(const qd2dArc<T>& arc, T tolerance)
{
    constexpr double kMostChords = 1 << 26; // a gigabyte of points
    const double sweep = std::abs(arc.GetSweepAngle()) * std::numbers::pi / 180;
    const double count = std::ceil(sweep / GetArcStepAngle(tolerance, arc.GetRadius()));
    misc::Require(count <= kMostChords,
        std::is_same_v<T, float> ? "cadcam::qd2dGeometryPolygonizer<float>::CompileArc: Polygonized arc size exceeded "
                                   "1Gb memory.Polygonization tolerance is too small"
                                 : "cadcam::qd2dGeometryPolygonizer<double>::CompileArc: Polygonized arc size exceeded "
                                   "1Gb memory.Polygonization tolerance is too small");
    return std::max(1, static_cast<int>(count));
}

template <class T>
void AddPoints(const qd2dGeometry<T>& geometry, T tolerance, qd2dPolyLine<T>& result)
{
    misc::Visit(
        geometry, &qd2dGeometry<T>::AcceptVisitor,
        [&](const qd2dPolyLine<T>& polyLine)
        {
            // Only the points that lie on the end of the result are left out, not duplicates within the polyline.
            const auto& source = polyLine.GetPoints();
            auto& target = result.GetPoints();
            auto first = source.begin();
            if (!target.empty())
                first = std::ranges::find_if_not(source, [&](const auto& p) { return IsSamePoint(p, target.back()); });
            target.insert(target.end(), first, source.end());
        },
        [&](const qd2dContour<T>& contour)
        {
            if (!contour.IsEmpty() && IsZeroLength(contour))
                return result.AddPoint(contour.GetStartPoint());
            for (const auto& element : contour.GetElements())
                AddPoints(*element, tolerance, result);
        },
        [&](const qd2dArc<T>& arc)
        {
            if (arc.GetRadius() < kRounding)
                return result.AddPoint(arc.GetCenter());

            const int count = CountChords(arc, tolerance);
            const T step = arc.GetSweepAngle() / count;
            result.AddPoint(arc.GetStartPoint());
            for (int i = 1; i < count; ++i)
                result.AddPoint(arc.GetPointAtAngle(i * step + arc.GetStartAngle()));
            result.AddPoint(arc.GetEndPoint());
        },
        [&](const qd2dLine<T>& line) { result.AddLinePoints(line); },
        [&](const qd2dPoint<T>& point) { result.AddPoint(point.GetPoint()); });
}
} // namespace

template <class T>
T GetArcStepAngle(T tolerance, T radius)
{
    constexpr T kSmallestStep = Verifier::Math::Epsilon<T>();
    constexpr double kFlat = 1e-8; // the cosine has too few digits for less
    const double sagitta = std::clamp<T>(tolerance / radius, 0, 1);
    const double halfStep = sagitta < kFlat ? std::sqrt(2 * sagitta) : MATH::AcosClamped(1 - sagitta);
    return std::max(static_cast<T>(2 * halfStep), kSmallestStep);
}

template <class T>
qd2dPolyLine<T> qd2dGeometryPolygonizer<T>::Polygonize(const qd2dGeometry<T>& geometry, T tolerance)
{
    qd2dPolyLine<T> result;
    AddPoints(geometry, tolerance, result);
    if (!IsZeroLength(result, 0) && geometry.GetStartPoint() == geometry.GetEndPoint())
        result.Close();
    return result;
}

template <class T>
std::vector<qd2dPolyLine<T>> qd2dGeometryPolygonizer<T>::PolygonizeAll(
    const std::vector<qd2dPolyLine<T>>& polyLines, T tolerance)
{
    std::vector<qd2dPolyLine<T>> results;
    for (const qd2dPolyLine<T>& polyLine : polyLines)
        if (qd2dPolyLine<T> result = Polygonize(polyLine, tolerance); result.GetPoints().size() > 1)
            results.push_back(std::move(result));
    return results;
}

template float GetArcStepAngle(float, float);
template double GetArcStepAngle(double, double);
template class qd2dGeometryPolygonizer<float>;
template class qd2dGeometryPolygonizer<double>;
} // namespace cadcam
