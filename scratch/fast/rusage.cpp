// Preloaded: one thread, and page faults, user and system time of each benchmark run.
#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <cstdio>
#include <dlfcn.h>
#include <thread>
// Stands in front of the benchmark library's own start and finish functions and forwards to them
// through dlsym, taking the thread's resource usage in between.
unsigned std::thread::hardware_concurrency() noexcept { return 1; }
static rusage before;
static double T(const timeval& t){ return t.tv_sec*1e3+t.tv_usec/1e3; }
// The snapshot comes last, so the library's own start work is not counted.
void benchmark::State::StartKeepRunning(){ reinterpret_cast<void(*)(void*)>(dlsym(RTLD_NEXT,"_ZN9benchmark5State16StartKeepRunningEv"))(this); getrusage(RUSAGE_THREAD,&before); }
// Usage is read before printing and forwarding, then divided by the iterations.
void benchmark::State::FinishKeepRunning(){ rusage n; getrusage(RUSAGE_THREAD,&n); double k=max_iterations; fprintf(stderr,"faults %.0f user %.2f sys %.2f ms n %.0f\n",(n.ru_minflt-before.ru_minflt)/k,(T(n.ru_utime)-T(before.ru_utime))/k,(T(n.ru_stime)-T(before.ru_stime))/k,k); reinterpret_cast<void(*)(void*)>(dlsym(RTLD_NEXT,"_ZN9benchmark5State17FinishKeepRunningEv"))(this); }
