/*
 * Draws menu items and checkboxes for debug settings. Switches, choices and boxes read the setting
 * anew in each frame, and a click goes through Set as an override. Unless it is clicked, an item
 * offers a tooltip with the value that a click would set, or with the reason why it is disabled.
 */
#include "diagnostics/SettingItems.h"

#include "diagnostics/Widgets.h"
#include "settings/SettingOverrides.h"

#include <boost/algorithm/string/trim.hpp>

#include <cstdlib>

namespace Verifier::SettingItems
{
namespace
{
int GetNumber(const char* setting)
{
    const std::string text = qdDebugSettings::GetValue(setting).ToUtf8();
    // For text that doesn't start with a number atoi gives 0, so "false" counts as off.
    return text == "true" ? 1 : std::atoi(text.c_str());
}
} // namespace

void AddItem(const char* label, const char* setting, bool isChecked, int nextValue, const char* whyNot)
{
    // A disabled item never reports a click, so Set isn't reached when there is a reason.
    if (ImGui::MenuItem(label, nullptr, isChecked, !whyNot))
        Set(setting, nextValue);
    else if (whyNot)
        Widgets::ShowTooltip(whyNot);
    else
        ShowTooltip(setting, nextValue);
}

void AddSwitch(const char* label, const char* setting, const char* whyNot)
{
    const bool isOn = GetNumber(setting) != 0;
    AddItem(label, setting, isOn, !isOn, whyNot);
}

void AddSwitchOff(const char* label, const char* setting)
{
    const bool isOn = GetNumber(setting) != 0;
    AddItem(label, setting, !isOn, !isOn);
}

void AddChoice(const char* label, const char* setting, int value, int otherValue)
{
    const bool isChecked = GetNumber(setting) == value;
    AddItem(label, setting, isChecked, isChecked ? otherValue : value);
}

void AddBox(const char* label, const char* setting)
{
    bool isOn = GetNumber(setting) != 0;
    // Checkbox flips isOn on a click, so Set gets the new state, while the tooltip starts from the
    // unchanged one.
    if (ImGui::Checkbox(label, &isOn))
        Set(setting, isOn);
    else
        ShowTooltip(setting, !isOn);
}

void Set(const char* setting, int value)
{
    qdDebugSettings::Override(setting, misc::ToString(value));
}

void ShowTooltip(const char* setting, int value)
{
    const std::string description =
        boost::trim_copy_if(qdDebugSettings::GetDescription(setting).ToUtf8(), [](char c) { return c == '\n'; });
    Widgets::ShowTooltip(
        std::string(setting) + " := " + std::to_string(value) + (description.empty() ? "" : "\n" + description));
}
} // namespace Verifier::SettingItems
