#include "tools/qdToolKindQuery.h"

#include "tools/qdTool.h"
#include "tools/qdToolFinder.h"

namespace cadcam
{
qdToolKindQuery::qdToolKindQuery(const qdTool& tool)
{
    qdToolFinder finder(m_toolClass, m_isTyped);
    tool.AcceptVisitor(finder);
}

bool IsWireTool(const qdTool& tool)
{
    return qdToolKindQuery(tool).GetToolClass() == qdToolClass::Wire;
}
} // namespace cadcam
