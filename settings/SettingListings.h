#pragma once

#include "foundation/qdstring.h"
#include "settings/Registry.h"

#include <iosfwd>
#include <string>

namespace qdDebugSettings::detail
{
struct ControlSettings;
class MessageOutput;

/// Lists all settings with their defaults, if the settings file asks for it.
void ShowHelp(const Registry& registry, const misc::qdstring& fileName, const ControlSettings& controls,
    const MessageOutput& messages);

/// Lists the settings that were set, with their values, if the settings file asks for it.
void ShowChangedValues(const Registry& registry, const misc::qdstring& fileName, const ControlSettings& controls,
    const MessageOutput& messages);

/// Writes "name=value" and beside it the description, wrapped into a column of its own.
void FormatSettingEntry(
    std::ostream& stream, const std::string& name, const std::string& value, const std::string& description);
} // namespace qdDebugSettings::detail
