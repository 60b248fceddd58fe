/*
 * Derives height and profile extents from the virtual `GetBoundingBox`, so a solid class need only
 * supply its box.
 */
#include "tools/parts/qdSolidDefinition.h"

namespace cadcam
{
double qdSolidDefinition<double>::GetHeight() const
{
    const qd3dBoundingBox<double> box = GetBoundingBox();
    // A box from z = -2 to 8 gives 10.
    return box.IsInitialized() ? box.GetMaximum().z - box.GetMinimum().z : 0.0;
}

qd2dBoundingBox<double> qdSolidDefinition<double>::GetProfileBoundingBox() const
{
    const qd3dBoundingBox<double> box = GetBoundingBox();
    return {{box.GetMinimum().x, box.GetMinimum().z}, {box.GetMaximum().x, box.GetMaximum().z}};
}
} // namespace cadcam
