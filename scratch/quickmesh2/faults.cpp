// preload: faults during each benchmark
#include <benchmark/benchmark.h>
#include <sys/resource.h>
#include <dlfcn.h>
#include <cstdio>
// Finds the next definition of a mangled name, here the library's own method that the one below
// hides. The types must fit that method, with `this` first.
template <class R, class... A> R Call(const char* name, A... a){ return reinterpret_cast<R(*)(A...)>(dlsym(RTLD_NEXT,name))(a...); }
static rusage a;
void benchmark::State::StartKeepRunning(){ Call<void>("_ZN9benchmark5State16StartKeepRunningEv",this); getrusage(RUSAGE_SELF,&a); }
// Usage is read before the library's own finish, so its work isn't counted; the figures are per
// iteration.
void benchmark::State::FinishKeepRunning(){ rusage b; getrusage(RUSAGE_SELF,&b); auto s=[](timeval t){return t.tv_sec*1e3+t.tv_usec/1e3;}; double n=this->max_iterations; fprintf(stderr,"n %g faults %.0f user %.2f ms sys %.2f ms\n",n,(b.ru_minflt-a.ru_minflt)/n,(s(b.ru_utime)-s(a.ru_utime))/n,(s(b.ru_stime)-s(a.ru_stime))/n); Call<void>("_ZN9benchmark5State17FinishKeepRunningEv",this); }
