#include "qdVerifierCore/src/rendering/GetShownSpace.h"

#include "settings/qdDebugSettings.h"

namespace Verifier
{
geom::TAlignedBox3<float> GetShownSpace()
{
    constexpr float kFar = geom::TAlignedBox3<float>::kFar;
    if (!qdDebugSettings::GetClipDisplay())
        return {{-kFar, -kFar, -kFar}, {kFar, kFar, kFar}};
    return {{qdDebugSettings::GetDisplayMinX(), qdDebugSettings::GetDisplayMinY(), qdDebugSettings::GetDisplayMinZ()},
        {qdDebugSettings::GetDisplayMaxX(), qdDebugSettings::GetDisplayMaxY(), qdDebugSettings::GetDisplayMaxZ()}};
}
} // namespace Verifier
