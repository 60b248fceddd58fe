// Helgrind doesn't know `pthread_mutex_clocklock`, with which timed mutexes wait: this one does the same with what it
// knows.
#include <pthread.h>
#include <time.h>

#include <cerrno>

extern "C" __attribute__((visibility("default"))) int pthread_mutex_clocklock(
    pthread_mutex_t* mutex, clockid_t clock, const timespec* until) noexcept
{
    for (;;)
    {
        if (const int error = pthread_mutex_trylock(mutex); error != EBUSY)
            return error;
        timespec now;
        clock_gettime(clock, &now);
        if (now.tv_sec > until->tv_sec || (now.tv_sec == until->tv_sec && now.tv_nsec >= until->tv_nsec))
            return ETIMEDOUT;
        const timespec pause{0, 200000};
        nanosleep(&pause, nullptr);
    }
}
