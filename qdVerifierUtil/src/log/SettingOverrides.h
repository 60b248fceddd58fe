#pragma once

#include "foundation/qdstring.h"

#include <map>
#include <mutex>
#include <string>

namespace Verifier
{
/// The settings that somebody has switched in the overlay. They outlast every load of the settings file.
class SettingOverrides
{
public:
    static SettingOverrides& GetInstance();

    /// Sets the value, too. Throws as `qdDebugSettings::SetValue`, and remembers nothing then.
    void Set(const misc::qdstring& name, const misc::qdstring& value);

    void Reapply();
    void Clear(); ///< and loads the settings file

private:
    std::mutex m_mutex;
    std::map<std::string, misc::qdstring> m_values; ///< by the name in small letters
};
} // namespace Verifier
