#pragma once

#include "foundation/qdstring.h"

#include <map>
#include <string>

namespace qdDebugSettings::detail
{
class RegisteredSettingBase;

/// The settings by their keys; it doesn't own them.
using Registry = std::map<std::string, RegisteredSettingBase*>;

/// The key of a name: letter case doesn't count. The host's language has no say in it, or "I" would lose its "i".
std::string ToLowerKey(const std::string& name);

/// Access by name. Each throws a `misc::qdException` when the registry doesn't know the name.
void SetValue(const misc::qdstring& name, const misc::qdstring& value, const Registry& registry);
void SetDefaultValue(const misc::qdstring& name, const misc::qdstring& value, const Registry& registry);
misc::qdstring GetValue(const misc::qdstring& name, const Registry& registry);
misc::qdstring GetDefaultValue(const misc::qdstring& name, const Registry& registry);
misc::qdstring GetDescription(const misc::qdstring& name, const Registry& registry);
} // namespace qdDebugSettings::detail
