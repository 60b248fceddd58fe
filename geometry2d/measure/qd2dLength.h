#pragma once

#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dContour.h"
#include "geometry2d/qd2dPolyLine.h"
#include "qdverifiermath/qdvReal.h"

namespace cadcam
{
/// Lengths up to this count as none.
template <class T>
inline constexpr T kNoLength = Verifier::Math::Epsilon<T>();

/// Whether the curve is no longer than the tolerance. Polylines and contours are measured only until they are longer.
template <class T>
bool IsZeroLength(const qd2dGeometry<T>& geometry, std::type_identity_t<T> tolerance = kNoLength<T>);
template <class T>
bool IsZeroLength(const qd2dPolyLine<T>& polyLine, std::type_identity_t<T> tolerance = kNoLength<T>);
template <class T>
bool IsZeroLength(const qd2dContour<T>& contour, std::type_identity_t<T> tolerance = kNoLength<T>);

/// Whether radius, length, or sweep in degrees is no larger than the tolerance.
template <class T>
bool IsNegligible(const qd2dArc<T>& arc, std::type_identity_t<T> tolerance);

bool IsLongerThan(const qd2dContour<double>& contour, double length, double tolerance = kNoLength<double>);
} // namespace cadcam
