#pragma once

namespace Verifier
{
struct OverlayState;

/// The menus that switch debug settings, each with the values that it is for.
void DrawSettingMenus(OverlayState& state);
} // namespace Verifier
