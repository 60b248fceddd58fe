/*
 * Turns a changed stretch of one nail into a box in x, y, z and reports it to the listener;
 * without a listener, nothing happens.
 */
#include "qdVerifierCore/src/nails/qdvExtFieldRenderUpdateProxy.h"

#include "foundation/qdException.h"

#include <algorithm>

namespace Verifier
{
qdvExtFieldRenderUpdateProxy::qdvExtFieldRenderUpdateProxy(qdvChangedBoxListener& listener,
    const VerifierUtil::qdFieldCoordinateScaling& first, const VerifierUtil::qdFieldCoordinateScaling& second,
    std::uint32_t nailDirection)
    : m_listener(&listener), m_first(first), m_second(second), m_nailDirection(nailDirection)
{
    // `MarkChanged` would take anything but 1 and 2 for 0, so other values must be refused here.
    if (nailDirection > 2)
        misc::ThrowException("Unexpected nail-direction in "
                             "qdvExtFieldRenderUpdateProxy::qdvExtFieldRenderUpdateProxy!");
}

void qdvExtFieldRenderUpdateProxy::MarkChanged(std::uint32_t i, std::uint32_t j, float low, float high) const
{
    if (!m_listener)
        return;

    constexpr float kMarginShare = 0.1f;
    // The margins give the box some thickness even if low equals high. Spacings 2 and 3 give 0.2
    // and 0.3 across the nail, and the smaller 0.2 along it.
    const float firstMargin = m_first.spacing * kMarginShare;
    const float secondMargin = m_second.spacing * kMarginShare;
    const float heightMargin = std::min(firstMargin, secondMargin);
    const float a = m_first.GetLine(static_cast<std::int32_t>(i));
    const float b = m_second.GetLine(static_cast<std::int32_t>(j));

    using Point = cadcam::qdTPoint3d<float>;
    // Puts the nail's coordinates back in order: for direction 1 the first axis is z and the
    // second x, so (1, 2) at height 3 becomes (2, 3, 1).
    const auto place = [this](float first, float second, float height)
    {
        return m_nailDirection == 2   ? Point{first, second, height}
               : m_nailDirection == 1 ? Point{second, height, first}
                                      : Point{height, first, second};
    };
    m_listener->OnBoxChanged({place(a - firstMargin, b - secondMargin, low - heightMargin),
        place(a + firstMargin, b + secondMargin, high + heightMargin)});
}
} // namespace Verifier
