#include "qdVerifierCore/src/tooltraces/qdvToolElement.h"

#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/parts/qdSolidDefinition.h"

namespace Verifier
{
qdvToolElement::qdvToolElement(const qdvTool& tool, qdvToolElementType type, std::int32_t index, const Solid& solid,
    const qdvTransform3d& transform)
    : m_tool(&tool), m_type(type), m_id{tool.GetIndex(), index}, m_solid(&solid), m_transform(transform)
{
    if (const auto box = solid.GetBoundingBox(); box.IsInitialized())
        m_box = {static_cast<cadcam::qdTPoint3d<float>>(box.GetMinimum()),
            static_cast<cadcam::qdTPoint3d<float>>(box.GetMaximum())};
}
} // namespace Verifier
