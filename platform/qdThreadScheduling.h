#pragma once

namespace platform
{
/// Lets the calling thread give way to all that wake up beside it. Returns false when it has done so before, or when
/// the host has chosen how it is scheduled.
bool StartGivingWay();
void StopGivingWay();
} // namespace platform
