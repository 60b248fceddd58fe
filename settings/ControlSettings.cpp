/*
 * Defines the switches by which a settings file controls its own listings and watching.
 */
#include "settings/ControlSettings.h"

namespace qdDebugSettings::detail
{
// The registry receives pointers to these members. Without any entry in the file, only
// `printValues` is on, so changed values are printed.
ControlSettings::ControlSettings(Registry& registry)
    : printHelp("PrintHelp", false, "Print help into debugView.exe and cout.", registry),
      popupHelp("PopupHelp", false, "Show help in a popup window.", registry),
      printValues("PrintValues", true, "Print values of all changed settings into debugView.exe and cout.", registry),
      popupValues("PopupValues", false, "Show values of all changed settings in a popup window.", registry),
      iniWatcher("IniWatcher", false, "Monitor the ini file and update as soon as it's changed.", registry)
{
}
} // namespace qdDebugSettings::detail
