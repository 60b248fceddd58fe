#pragma once

namespace platform
{
// The system's numbers for who runs.
int GetProcessId();
int GetThreadId();

/// A process that this one forks calls the action before anything else.
void CallInForks(void (*action)());

/// Before each fork, and after it in both processes. What a lock guards is whole then, and the new process can take it.
void CallAroundForks(void (*before)(), void (*after)());

template <class T>
T& GetOfProcess();

/// Whoever is forked while another thread makes the object would wait for that forever, so it is made at once.
template <class T>
inline const bool isMadeWhenLibraryLoads = (GetOfProcess<T>(), true);

/// The only `T` of the process, which is never destroyed. A process that is forked from this one gets a new one, as it
/// has none of the threads that work with this one.
template <class T>
T& GetOfProcess()
{
    static_cast<void>(isMadeWhenLibraryLoads<T>);
    static T* object = nullptr;
    [[maybe_unused]] static const bool isReady = []
    {
        object = new T;
        CallInForks([] { object = new T; });
        return true;
    }();
    return *object;
}
} // namespace platform
