/*
 * Throws for the box templates, whose header thus needs no exception header.
 */
#include "qdVerifierGeom/qdBoundingBox.h"

#include "foundation/qdException.h"

namespace cadcam
{
void ThrowUninitializedBoundingBox()
{
    misc::ThrowException("Uninitialized bounding box used");
}
} // namespace cadcam
