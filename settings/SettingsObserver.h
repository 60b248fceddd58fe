#pragma once

#include "foundation/qdstring.h"

namespace qdDebugSettings
{
/// What follows the settings for the whole process: the support log, the log file and the overlay, which live above.
/// The operations run in this order after every load, on the thread that loads; what they throw is reported.
class SettingsObserver
{
public:
    /// With `SupportLog` set, sets the logging switches by name.
    virtual void ApplySupportLog() = 0;

    /// Opens the log file in the directory unless it is open there already.
    virtual void OpenLogFile(const misc::qdstring& directory) = 0;
    virtual void CloseLogFile() = 0;

    /// Sets again by name what the user has set in the overlay, since loading has reset it.
    virtual void ReapplyOverrides() = 0;

    virtual void LogMessage(const misc::qdstring& message) = 0;

protected:
    ~SettingsObserver() = default;
};

/// Sets the one observer, or none. It must outlive all loads, also those of the thread that watches the settings file.
void SetSettingsObserver(SettingsObserver* observer);

namespace detail
{
/// Tells the observer and all engines. Loading does so by itself; who sets values by name calls it afterwards.
void OnSettingsChanged();
} // namespace detail
} // namespace qdDebugSettings
