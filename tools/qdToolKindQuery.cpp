/*
 * Answers questions about a tool's kind, partly by a visitor that reports the family and partly by
 * looking at the one cutting part of a generic tool.
 */
#include "tools/qdToolKindQuery.h"

#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/qdGenericTool.h"
#include "tools/qdToolFinder.h"
#include "tools/revolved/qdRevolvedTool.h"

namespace cadcam
{
namespace
{
/// The solid of a generic tool's only cutting part, when it is of the kind.
template <class Solid>
const Solid* GetOnlyCuttingSolid(const qdTool* tool)
{
    // A null tool gives null here too, which is why the callers need no check of their own.
    const auto* genericTool = dynamic_cast<const qdGenericTool*>(tool);
    if (!genericTool || genericTool->GetCuttingParts().size() != 1)
        return nullptr;
    const auto& [part, placement] = genericTool->GetCuttingParts().front();
    // Null when the solid is of another class. Otherwise it points into the part, and the caller
    // does not own it.
    return dynamic_cast<const Solid*>(&part->GetSolidDefinition());
}
} // namespace

qdToolKindQuery::qdToolKindQuery(const qdTool& tool)
{
    // The finder holds references to both members, so the visit fills them directly.
    qdToolFinder finder(m_toolClass, m_isTyped);
    tool.AcceptVisitor(finder);
}

bool IsWireTool(const qdTool& tool)
{
    return qdToolKindQuery(tool).GetToolClass() == qdToolClass::Wire;
}

bool IsRevolvedTool(const qdTool* tool)
{
    return dynamic_cast<const qdRevolvedTool*>(tool) || GetOnlyCuttingSolid<qdRevolvedSolidDefinition<double>>(tool);
}

const qdWireSolidDefinition<double>* GetWireSolidDefinition(const qdTool* tool)
{
    return GetOnlyCuttingSolid<qdWireSolidDefinition<double>>(tool);
}
} // namespace cadcam
