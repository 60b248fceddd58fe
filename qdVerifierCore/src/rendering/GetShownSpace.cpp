/*
 * Chooses the box in which the stock is shown: all space while clipping is off, else the picked
 * box, or that of the settings if none is picked. A mutex guards the picked box, so it may be set
 * and read from different threads.
 */
#include "qdVerifierCore/src/rendering/GetShownSpace.h"

#include "qdVerifierGeom/Everywhere.h"
#include "settings/qdDebugSettings.h"

#include <mutex>

namespace Verifier
{
namespace
{
std::mutex thePickMutex;
std::optional<geom::TAlignedBox3<float>> thePickedSpace;
} // namespace

geom::TAlignedBox3<float> GetShownSpace()
{
    if (!qdDebugSettings::GetClipDisplay())
        return kEverywhere;
    const std::lock_guard lock(thePickMutex);
    return thePickedSpace.value_or(geom::TAlignedBox3<float>{
        {qdDebugSettings::GetDisplayMinX(), qdDebugSettings::GetDisplayMinY(), qdDebugSettings::GetDisplayMinZ()},
        {qdDebugSettings::GetDisplayMaxX(), qdDebugSettings::GetDisplayMaxY(), qdDebugSettings::GetDisplayMaxZ()}});
}

std::optional<geom::TAlignedBox3<float>> SetPickedSpace(const std::optional<geom::TAlignedBox3<float>>& space)
{
    const std::lock_guard lock(thePickMutex);
    return std::exchange(thePickedSpace, space);
}
} // namespace Verifier
