/*
 * Writes a visited tool's family and typed flag into the caller's variables, held by reference.
 */
#include "tools/qdToolFinder.h"

#include "foundation/qdException.h"

namespace cadcam
{
void qdToolFinder::Visit(const qdTool&)
{
    misc::ThrowException("Unable to visit abstract class");
}

void qdToolFinder::VisitFamily(qdToolClass toolClass, bool isTyped)
{
    m_toolClass = toolClass;
    m_isTyped = isTyped;
}
} // namespace cadcam
