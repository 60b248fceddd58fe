#pragma once

#include <map>
#include <string>

namespace qdDebugSettings::detail
{
class RegisteredSettingBase;

/// The settings by their keys; it doesn't own them.
using Registry = std::map<std::string, RegisteredSettingBase*>;

/// The key of a name: letter case doesn't count. The host's language has no say in it, or "I" would lose its "i".
std::string ToLowerKey(const std::string& name);
} // namespace qdDebugSettings::detail
