/*
 * Checks the axis of a board, and announces each step of a movement to the callbacks one after
 * another. A step arrives in the board's coordinates, with Z along the nails, and is turned to
 * those of the stock first. The callbacks aren't owned, so they must outlive the caller and its
 * copies.
 */
#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdverifiermath/Frame.h"
#include "qdverifiermath/qdcadcamError.h"
#include "qdverifiermath/qdcadcamException.h"

#include <utility>

namespace Verifier
{
NailDirection::NailDirection(std::uint32_t coordinate, float heightOffset)
    : m_coordinate(coordinate), m_heightOffset(heightOffset)
{
    if (coordinate > 2)
        throw qdcadcamException(qdcadcamError::CoordinateOutOfBounds);
}

qdvNailCallbackCaller::qdvNailCallbackCaller(
    Callbacks callbacks, const NailDirection& direction, const qdvInterpolationInterval& interval)
    : m_callbacks(std::move(callbacks)), m_direction(direction), m_interval(interval)
{
}

void qdvNailCallbackCaller::BeginStep(const qdvInterpolationInterval& part, const cadcam::qdTPoint3d<float>& from,
    const cadcam::qdTPoint3d<float>& to, const cadcam::qdTPoint3d<float>& axis) const
{
    const auto toStock = [this](const util::Vector& vector)
    { return util::FromNewZ(m_direction.GetCoordinate(), vector); };
    // Heights count from the offset along the nails, so it must be added while Z is still the nail
    // axis, before `toStock` reorders the coordinates.
    const cadcam::qdTPoint3d<float> offset{0, 0, m_direction.GetHeightOffset()};
    const auto orientation = MATH::Quaternion<float>::FromDirection(toStock(axis));
    const MATH::Frame<float> start{toStock(from + offset), orientation};
    const MATH::Frame<float> end{toStock(to + offset), orientation};

    // Only a copy is restricted, as the next step needs the whole interval again.
    qdvInterpolationInterval interval = m_interval;
    interval.Restrict(part.GetStart(), part.GetEnd());
    for (qdvAbstractNailCallback* callback : m_callbacks)
        callback->BeginSegment(interval, start, end);
}
} // namespace Verifier
