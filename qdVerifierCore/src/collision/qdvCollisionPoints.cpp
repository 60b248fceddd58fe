#include "qdVerifierCore/src/collision/qdvCollisionPoints.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvCoordinateSelector.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <cmath>

namespace Verifier
{
namespace
{
qdvDebugDrawGroup& GetGroup()
{
    return qdvDebugDrawGroup::Get("CollisionPoints");
}
} // namespace

void qdvCollisionPoints::SetStock(const qdvWorkpiece& workpiece)
{
    m_axes = workpiece.GetScaling();
}

void qdvCollisionPoints::BeginMoves(std::uint64_t)
{
    GetGroup().Clear();
}

void qdvCollisionPoints::SetCoordinateSelector(const qdvCoordinateSelector& selector)
{
    m_direction = selector.GetIndex();
}

void qdvCollisionPoints::NailChanged(
    std::uint32_t i, std::uint32_t j, float heightOffset, const qdvNailChange&, const qdvNailChange& taken)
{
    if (taken.low == taken.high)
        return; // the same stretch comes again with its ends
    constexpr float kPointSize = 6;
    const float x = m_axes[(m_direction + 1) % 3].GetCoordinate(static_cast<std::int32_t>(i));
    const float y = m_axes[(m_direction + 2) % 3].GetCoordinate(static_cast<std::int32_t>(j));
    for (const float height : {taken.low, taken.high})
        GetGroup().AddPoint(util::FromNewZ(m_direction, util::Vector{x, y, height + heightOffset}), kPointSize,
            qdvDebugDrawGroup::kRed);
    LogLine() << "Coll-depth: " << std::abs(taken.high - taken.low);
}
} // namespace Verifier
