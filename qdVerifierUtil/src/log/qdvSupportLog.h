#pragma once

namespace Verifier
{
/// One setting for all that a support case needs.
class qdvSupportLog
{
public:
    /// With the setting SupportLog, turns on all logs and lets them go to the folder that it names.
    static void Apply();
};
} // namespace Verifier
