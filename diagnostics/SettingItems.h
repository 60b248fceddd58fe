#pragma once

/// Items that show and change a setting of the whole process. The overlay's changes outlast a load of the settings
/// file.
namespace Verifier::SettingItems
{
/// With a reason why not it can't be clicked.
void AddItem(const char* label, const char* setting, bool isChecked, int nextValue, const char* whyNot = nullptr);

/// Checked while the setting is on.
void AddSwitch(const char* label, const char* setting, const char* whyNot = nullptr);

/// Checked while it is off.
void AddSwitchOff(const char* label, const char* setting);

/// Checked at the first value; a click changes to the other one.
void AddChoice(const char* label, const char* setting, int value, int otherValue);

/// Outside of menus.
void AddBox(const char* label, const char* setting);

void Set(const char* setting, int value);

/// Of the last item: what a click sets.
void ShowTooltip(const char* setting, int value);
} // namespace Verifier::SettingItems
