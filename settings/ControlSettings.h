#pragma once

#include "settings/RegisteredSetting.h"

namespace qdDebugSettings::detail
{
/// What the settings file asks of the pass that reads it. These settings live as long as the pass, so nobody else
/// knows them.
struct ControlSettings
{
    /// Enters them in the registry of the pass, which must not be used after them.
    explicit ControlSettings(Registry& registry);

    RegisteredSetting<bool> printHelp;
    RegisteredSetting<bool> popupHelp;
    RegisteredSetting<bool> printValues;
    RegisteredSetting<bool> popupValues;
    RegisteredSetting<bool> iniWatcher;
};
} // namespace qdDebugSettings::detail
