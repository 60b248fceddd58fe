/*
 * Turns a 2D profile into a stock about a coordinate axis, deriving radius, length, origin and box
 * from the profile's bounds.
 */
#include "qdVerifierUtil/src/stocks/qdvInitStockRevolved.h"

#include "foundation/Require.h"
#include "geometry2d/qd2dContour.h"

namespace VerifierUtil
{
qdvInitStockRevolved::qdvInitStockRevolved(const Contour& profile, std::int32_t axis)
    : m_profile(misc::MakeAutoPointer<Contour>(profile)), m_axis(axis)
{
    constexpr float Point::*kCoordinates[] = {&Point::x, &Point::y, &Point::z};
    misc::Require(axis >= 0 && axis <= 2, "Cannot define revolved stock about an axis other than X, Y or Z!");
    float Point::*const along = kCoordinates[axis];

    const auto bounds = profile.GetBoundingBox();
    bounds.CheckInitialized();
    m_radius = bounds.GetMaximum().y;
    m_length = bounds.GetMaximum().x - bounds.GetMinimum().x;
    m_origin.*along = bounds.GetMinimum().x;

    // A profile with x from 0 to 50 and y up to 10, turned about Z, fills (-10, -10, 0) to (10,
    // 10, 50).
    Point end{m_radius, m_radius, m_radius};
    Point start = -end;
    start.*along = bounds.GetMinimum().x;
    end.*along = bounds.GetMaximum().x;
    SetBoundingBox(Box(start, end));
}
} // namespace VerifierUtil
