#include "qdVerifierCore/src/collision/qdvCollisionPoints.h"

#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/nails/qdvNailCallbackCaller.h"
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

void qdvCollisionPoints::NailChanged(
    std::uint32_t i, std::uint32_t j, const NailDirection& direction, const qdvNailChange&, const qdvNailChange& taken)
{
    if (taken.from == taken.to)
        return; // the same stretch comes again with its ends
    constexpr float kPointSize = 6;
    const auto [axisI, axisJ, alongNail] = direction.GetAxisOrder();
    const float x = m_axes[axisI].GetCoordinate(static_cast<std::int32_t>(i));
    const float y = m_axes[axisJ].GetCoordinate(static_cast<std::int32_t>(j));
    for (const float height : {taken.from, taken.to})
        GetGroup().AddPoint(util::FromNewZ(alongNail, util::Vector{x, y, height + direction.GetHeightOffset()}),
            kPointSize, qdvDebugDrawGroup::kRed);
    LogLine() << "Coll-depth: " << std::abs(taken.to - taken.from);
}
} // namespace Verifier
