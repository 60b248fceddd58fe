/*
 * Puts a listener into the process-wide set on construction and takes it out on destruction.
 */
#include "settings/SettingsListener.h"

#include "settings/SettingsListeners.h"

namespace qdDebugSettings
{
SettingsListener::SettingsListener()
{
    detail::GetSettingsListeners().Add(*this);
}

SettingsListener::~SettingsListener()
{
    detail::GetSettingsListeners().Remove(*this);
}
} // namespace qdDebugSettings
