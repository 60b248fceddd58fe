#include "qdVerifierUtil/src/interface/qdMoveTypes.h"

#include "foundation/qdException.h"

#include <algorithm>

namespace VerifierUtil
{
const qdMotion& qdMotionMap::Get(std::int32_t id) const
{
    const auto motion = m_motions.find(id);
    if (motion == m_motions.end())
        throw misc::qdException(0, L"There is no motion defined for id: " + misc::ToString(id));
    return motion->second;
}

std::size_t qdMotions::GetFrameCount() const
{
    std::size_t count = 0;
    for (const qdMotionMap* map : {&toolMotions, &meshMotions})
        for (const auto& [id, motion] : map->GetAll())
            count = std::max(count, motion.frames.size());
    return count;
}
} // namespace VerifierUtil
