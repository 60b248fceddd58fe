/*
 * Scales 2D and 3D vectors, in float or double, to length 1.
 */
#include "qdverifiermath/Normalize.h"

#include "qdverifiermath/qdcadcamException.h"

namespace cadcam
{
template <class Point>
Point Normalize(const Point& v)
{
    constexpr std::uint32_t kNullVector = 2189;
    // Checked before the division, because the null vector has no direction and its length is a
    // zero divisor.
    if (v == Point{})
        throw qdcadcamException(kNullVector);
    return v / Length(v);
}

template qdTPoint2d<float> Normalize(const qdTPoint2d<float>&);
template qdTPoint2d<double> Normalize(const qdTPoint2d<double>&);
template qdTPoint3d<float> Normalize(const qdTPoint3d<float>&);
template qdTPoint3d<double> Normalize(const qdTPoint3d<double>&);
} // namespace cadcam
