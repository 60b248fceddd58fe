/*
 * Puts a purple box into the debug group of the given name, and a text at its centre on request.
 */
#include "qdVerifierCore/src/workpiece/ShowAdditiveBox.h"

#include "qdVerifierUtil/src/debugdraw/qdvDebugDrawGroup.h"
#include "settings/qdDebugSettings.h"

namespace Verifier
{
void ShowAdditiveBox(const char* groupName, const geom::TAlignedBox3<float>& box, const wchar_t* name)
{
    constexpr qdvDebugDrawGroup::Color kPurple{0.5f, 0, 0.5f, 1};
    // Comes before the group is looked up, so nothing is touched when drawing is off.
    if (!qdDebugSettings::GetShowAdditiveBoxes() || !box.IsValid())
        return;
    qdvDebugDrawGroup& group = qdvDebugDrawGroup::Get(groupName);
    group.AddBox(box, kPurple);
    if (qdDebugSettings::GetShowAdditiveNames())
        group.AddText(box.GetCenter(), name, kPurple);
}
} // namespace Verifier
