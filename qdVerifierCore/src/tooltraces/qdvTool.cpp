/*
 * Turns a host's tool into a flat list of solids to cut with. The tool is copied, converted to a
 * generic one and split, and only then are its parts listed, because the elements point to solids
 * that the definition owns. An equal tool shares the copy and the definition with the first one,
 * but gets elements of its own that refer to it.
 */
#include "qdVerifierCore/src/tooltraces/qdvTool.h"

#include "foundation/Require.h"
#include "qdVerifierCore/src/tooltraces/qdvToolSplitter.h"
#include "qdverifiermath/qdMatrix.h"
#include "tools/approximation/qdToolToGenericToolConverter.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/qdGenericTool.h"
#include "tools/qdToolKindQuery.h"

namespace Verifier
{
namespace
{
// The first three columns of the placement hold the rotation, and the fourth holds the
// translation.
qdvTransform3d MakeTransform(const cadcam::qdGenericTool::Placement& placement)
{
    math::TMatrix3<double> rotation;
    for (int row = 0; row < 3; ++row)
        for (int column = 0; column < 3; ++column)
            rotation[row][column] = placement(row, column);
    return {
        {placement(0, 3), placement(1, 3), placement(2, 3)}, math::TQuaternion<double>::FromRotationMatrix(rotation)};
}

/// Shares nothing with the host, which may change parts, matrices and meshes at any time.
misc::qdAutoPointer<const cadcam::qdTool> Copy(const cadcam::qdTool& tool)
{
    const auto copy = tool.Clone();
    copy->StopSharing();
    return copy;
}
} // namespace

qdvTool::qdvTool(misc::qdAutoPointer<const cadcam::qdTool> hostTool, std::int32_t index, std::int32_t customId)
    : m_hostTool(std::move(hostTool)), m_index(index), m_customId(customId)
{
    // This checks the member, as the parameter has been moved from, and it has to precede the
    // lines that dereference it.
    misc::Require(m_hostTool, "Verifier::qdvTool::qdvTool: Can't create qdvTool for null-tool!");
    m_class = cadcam::qdToolKindQuery(*m_hostTool).GetToolClass();
    m_original = Copy(*m_hostTool);
    m_definition = cadcam::qdToolToGenericToolConverter::Convert(*m_original);
    qdvToolSplitter::Split(m_definition);
    // The calls must follow the order of the enum, since each one stores its end as the start of
    // the next part.
    AppendElements(qdvToolElementType::Flute, m_definition->GetCuttingParts());
    AppendElements(qdvToolElementType::Shaft, m_definition->GetNonCuttingParts());
    AppendElements(qdvToolElementType::Arbor, m_definition->GetArborParts());
    AppendElements(qdvToolElementType::Holder, m_definition->GetHolderParts());
}

qdvTool::qdvTool(
    const qdvTool& equal, misc::qdAutoPointer<const cadcam::qdTool> hostTool, std::int32_t index, std::int32_t customId)
    : m_hostTool(std::move(hostTool)),
      m_original(equal.m_original),
      m_definition(equal.m_definition),
      m_class(equal.m_class),
      m_index(index),
      m_customId(customId),
      m_firstOfPart(equal.m_firstOfPart)
{
    // Copying the vector as a whole would leave the elements pointing to the other tool.
    for (const qdvToolElement& element : equal.m_elements)
        m_elements.emplace_back(element, *this);
}

qdvTool::qdvTool(const qdvTool& same, std::int32_t index) : qdvTool(same, same.m_hostTool, index, same.m_customId)
{
    // The constructor above leaves all switches on, as an equal tool set anew starts with the
    // defaults; the same tool keeps its own.
    m_partSwitches = same.m_partSwitches;
}

qdvTool::~qdvTool() = default;

qdvTool::Elements qdvTool::GetElementsOfPart(qdvToolElementType type) const
{
    // With two flute solids, one shaft, no arbor and one holder, the array is 0, 2, 3, 3, 4, so
    // the arbor gets an empty span at 3.
    const std::size_t first = m_firstOfPart[ToIndex(type)];
    return Elements(m_elements).subspan(first, m_firstOfPart[ToIndex(type) + 1] - first);
}

template <class Parts>
void qdvTool::AppendElements(qdvToolElementType type, const Parts& parts)
{
    // The index counts through all parts and doesn't start again with each type.
    for (const auto& [part, placement] : parts)
        m_elements.emplace_back(*this, type, static_cast<std::int32_t>(m_elements.size()), part->GetSolidDefinition(),
            MakeTransform(*placement));
    m_firstOfPart[ToIndex(type) + 1] = m_elements.size();
}
} // namespace Verifier
