#include "settings/Registry.h"

#include "foundation/qdException.h"
#include "settings/RegisteredSettingBase.h"

#include <boost/algorithm/string/case_conv.hpp>

namespace qdDebugSettings::detail
{
namespace
{
RegisteredSettingBase& Find(const misc::qdstring& name, const Registry& registry, const char* operation)
{
    const auto found = registry.find(ToLowerKey(name.WideToAnsi()));
    if (found == registry.end())
        throw misc::qdException(0, misc::qdstring(operation) + L": Cannot find debug setting \"" + name + L"\"");
    return *found->second;
}
} // namespace

std::string ToLowerKey(const std::string& name)
{
    return boost::algorithm::to_lower_copy(name, std::locale::classic());
}

void SetValue(const misc::qdstring& name, const misc::qdstring& value, const Registry& registry)
{
    Find(name, registry, "qdDebugSettings::detail::SetValue").SetValue(value.WideToAnsi());
}

void SetDefaultValue(const misc::qdstring& name, const misc::qdstring& value, const Registry& registry)
{
    Find(name, registry, "qdDebugSettings::detail::SetDefaultValue").SetDefaultValue(value.WideToAnsi());
}

misc::qdstring GetValue(const misc::qdstring& name, const Registry& registry)
{
    return Find(name, registry, "qdDebugSettings::detail::GetValue").GetValueText();
}

misc::qdstring GetDefaultValue(const misc::qdstring& name, const Registry& registry)
{
    return Find(name, registry, "qdDebugSettings::detail::GetDefaultValue").GetDefaultText();
}

misc::qdstring GetDescription(const misc::qdstring& name, const Registry& registry)
{
    return Find(name, registry, "qdDebugSettings::detail::GetDescription").GetDescription();
}
} // namespace qdDebugSettings::detail
