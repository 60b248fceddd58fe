#pragma once

#include "settings/RegisteredSetting.h"

namespace qdDebugSettings::detail
{
/// What the settings file asks of the pass that reads it. These settings live as long as the pass, so nobody else
/// knows them.
struct ControlSettings
{
    /// Enters them in the registry of the pass, which must not be used after them.
    explicit ControlSettings(Registry& registry)
        : printHelp("PrintHelp", false, "Print help into debugView.exe and cout.", registry),
          popupHelp("PopupHelp", false, "Show help in a popup window.", registry),
          printValues(
              "PrintValues", true, "Print values of all changed settings into debugView.exe and cout.", registry),
          popupValues("PopupValues", false, "Show values of all changed settings in a popup window.", registry),
          iniWatcher("IniWatcher", false, "Monitor the ini file and update as soon as it's changed.", registry)
    {
    }

    RegisteredSetting<bool> printHelp;
    RegisteredSetting<bool> popupHelp;
    RegisteredSetting<bool> printValues;
    RegisteredSetting<bool> popupValues;
    RegisteredSetting<bool> iniWatcher;
};
} // namespace qdDebugSettings::detail
