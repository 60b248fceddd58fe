#include "qdVerifierCore/src/workpiece/ShowAdditiveBox.h"

#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
void ShowAdditiveBox(const char* groupName, const cadcam::qd3dBoundingBox<float>& box, const wchar_t* name)
{
    constexpr qdvDebugDrawGroup::Color kPurple{0.5f, 0, 0.5f, 1};
    if (!qdDebugSettings::GetShowAdditiveBoxes() || !box.IsInitialized())
        return;
    qdvDebugDrawGroup& group = qdvDebugDrawGroup::Get(groupName);
    group.AddBox(box, kPurple);
    if (qdDebugSettings::GetShowAdditiveNames())
        group.AddText((box.GetMinimum() + box.GetMaximum()) / 2, name, kPurple);
}
} // namespace Verifier
