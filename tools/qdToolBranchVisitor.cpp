/*
 * Throws for a tool family that a visitor has not overridden.
 */
#include "tools/qdToolBranchVisitor.h"

#include "foundation/qdcadcamException.h"

namespace cadcam
{
void qdToolBranchVisitor::Default()
{
    throw qdcadcamException(2020);
}
} // namespace cadcam
