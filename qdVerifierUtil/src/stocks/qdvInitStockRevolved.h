#pragma once

#include "geometry2d/Declarations.h"
#include "qdVerifierUtil/src/stocks/qdvInitStockGeometry.h"

#include <cstdint>

namespace VerifierUtil
{
/// A profile that is turned about X, Y or Z. Its x runs along that axis, its y away from it.
class qdvInitStockRevolved : public qdvInitStockKind<qdvInitStockRevolved>
{
public:
    using Contour = cadcam::qd2dContour<float>;
    using Point = cadcam::qdTPoint3d<float>;

    /// The axis is 0, 1 or 2.
    qdvInitStockRevolved(const Contour& profile, std::int32_t axis);

    const Contour& GetProfile() const { return *m_profile; }
    std::int32_t GetAxis() const { return m_axis; }
    float GetRadius() const { return m_radius; }
    float GetLength() const { return m_length; }
    const Point& GetOrigin() const { return m_origin; } ///< where the stock begins on its axis

private:
    misc::qdAutoPointer<const Contour> m_profile; ///< a copy that nobody changes, so clones may share it
    std::int32_t m_axis;
    float m_radius = 0;
    float m_length = 0;
    Point m_origin;
};
} // namespace VerifierUtil
