#pragma once

#include "foundation/qdstring.h"
#include "settings/qdDebugSettings.h"

#include <mutex>

namespace qdDebugSettings
{
/// Sets a value that outlasts every load of the settings file: somebody has chosen it in the overlay. Throws as
/// `SetValue`, and remembers nothing then.
void Override(const misc::qdstring& name, const misc::qdstring& value);
void ClearOverrides(); ///< and loads the settings file

namespace detail
{
void ReapplyOverrides();
std::mutex& GetOverridesMutex(); ///< held while they change or are applied

/// Lets the log and all engines follow the settings. Loading does so by itself; who sets values by name calls it
/// afterwards.
void OnSettingsChanged();
} // namespace detail
} // namespace qdDebugSettings
