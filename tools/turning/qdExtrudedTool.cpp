/*
 * Hands extruded tools to visitors: a branch visitor gets a qdExtrudedTool, a general one a plain
 * qdTool.
 */
#include "tools/turning/qdExtrudedTool.h"

#include "tools/qdToolBranchVisitor.h"
#include "tools/qdToolVisitor.h"

namespace cadcam
{
void qdExtrudedTool::AcceptVisitor(qdToolBranchVisitor& visitor) const
{
    visitor.Visit(*this);
}

void qdExtrudedTool::AcceptVisitor(qdToolVisitor& visitor) const
{
    visitor.Visit(static_cast<const qdTool&>(*this));
}
} // namespace cadcam
