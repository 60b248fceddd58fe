// The thread sanitizer of g++ 12 doesn't see who gets a timed mutex, and would take all that it guards for races. The
// linker puts this in front of the function that does it.
#include <sanitizer/tsan_interface.h>

#include <pthread.h>

extern "C"
{
    /// Mesa knows what it does.
    __attribute__((visibility("default"))) const char* __tsan_default_suppressions()
    {
        return "race:_dri.so";
    }

    /// A test lets a forked process start threads.
    __attribute__((visibility("default"))) const char* __tsan_default_options()
    {
        return "die_after_fork=0";
    }

    int __real_pthread_mutex_clocklock(pthread_mutex_t* mutex, clockid_t clock, const timespec* until);

    int __wrap_pthread_mutex_clocklock(pthread_mutex_t* mutex, clockid_t clock, const timespec* until)
    {
        __tsan_mutex_pre_lock(mutex, __tsan_mutex_try_lock);
        const int error = __real_pthread_mutex_clocklock(mutex, clock, until);
        __tsan_mutex_post_lock(mutex, error ? __tsan_mutex_try_lock_failed : __tsan_mutex_try_lock, 0);
        return error;
    }
}
