// The thread sanitizer of g++ 12 doesn't see how OpenMP forks and joins, nor who gets a timed mutex: it would take all
// that they guard for races. The linker puts these in front of the functions that do it.
#include <sanitizer/tsan_interface.h>

#include <pthread.h>

extern "C"
{
/// Mesa knows what it does.
__attribute__((visibility("default"))) const char* __tsan_default_suppressions()
{
    return "race:_dri.so";
}

using Work = void (*)(void*);

void __real_GOMP_parallel(Work work, void* data, unsigned threadCount, unsigned flags);
int __real_pthread_mutex_clocklock(pthread_mutex_t* mutex, clockid_t clock, const timespec* until);

void __wrap_GOMP_parallel(Work work, void* data, unsigned threadCount, unsigned flags)
{
    struct Region
    {
        Work work;
        void* data;
        char fork;
        char join;
    } region{work, data, 0, 0};
    __tsan_release(&region.fork);
    __real_GOMP_parallel(
        [](void* argument)
        {
            Region& region = *static_cast<Region*>(argument);
            __tsan_acquire(&region.fork);
            region.work(region.data);
            __tsan_release(&region.join);
        },
        &region, threadCount, flags);
    __tsan_acquire(&region.join);
}

int __wrap_pthread_mutex_clocklock(pthread_mutex_t* mutex, clockid_t clock, const timespec* until)
{
    __tsan_mutex_pre_lock(mutex, __tsan_mutex_try_lock);
    const int error = __real_pthread_mutex_clocklock(mutex, clock, until);
    __tsan_mutex_post_lock(mutex, error ? __tsan_mutex_try_lock_failed : __tsan_mutex_try_lock, 0);
    return error;
}
}
