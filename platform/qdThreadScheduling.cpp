#include "platform/qdThreadScheduling.h"

#include <sched.h>

namespace platform
{
namespace
{
bool SetPolicy(int policy)
{
    const sched_param parameters{};
    return sched_setscheduler(0, policy, &parameters) == 0; // 0 is the calling thread
}
} // namespace

// A lower priority would do more, but without privileges a thread never gets back to its old one.
bool StartGivingWay()
{
    return sched_getscheduler(0) == SCHED_OTHER && SetPolicy(SCHED_BATCH);
}

void StopGivingWay()
{
    SetPolicy(SCHED_OTHER);
}
} // namespace platform
