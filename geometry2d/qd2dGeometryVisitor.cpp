/*
 * Provides the shared failure for operations that a curve or visitor doesn't support.
 */
#include "geometry2d/qd2dGeometryVisitor.h"

#include "foundation/qdException.h"

namespace cadcam
{
void ThrowNotImplemented()
{
    misc::ThrowException("Not implemented");
}
} // namespace cadcam
