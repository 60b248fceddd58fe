/*
 * Lets a visit end in error 2020 when no override took it.
 */
#include "tools/qdToolVisitor.h"

#include "foundation/qdcadcamException.h"

namespace cadcam
{
void qdToolVisitor::Default()
{
    throw qdcadcamException(2020);
}
} // namespace cadcam
