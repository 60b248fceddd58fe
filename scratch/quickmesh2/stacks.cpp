// Preloaded: samples the stacks of the main thread (by its own processor time) while a benchmark measures.
#include <benchmark/benchmark.h>
#include <execinfo.h>
#include <time.h>
#include <signal.h>
#include <unistd.h>
#include <sys/syscall.h>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <atomic>
namespace {
// The samples have a fixed place, since a signal handler mustn't allocate.
std::atomic<bool> on{false}; constexpr int D=40; struct S{int n; void* a[D];}; S s[60000]; int n=0; timer_t t; long iters=0;
template <class R, class... A> R Call(const char* name, A... a){ return reinterpret_cast<R(*)(A...)>(dlsym(RTLD_NEXT,name))(a...); }
void Tick(int){ if(!on||n>=60000) return; s[n].n=backtrace(s[n].a,D); ++n; }
// The first `backtrace` may load a library and allocate, so it is called once here, before signals
// can arrive.
struct W{ W(){ if(!getenv("QD_SAMPLES")) return; void* x[3]; backtrace(x,3); struct sigaction a{}; a.sa_handler=Tick; a.sa_flags=SA_RESTART; sigaction(SIGUSR2,&a,nullptr);
 // The process id is also the main thread's id, so signals go to that thread, every 0.5 ms of its
 // processor time, or of real time with QD_REAL.
 sigevent e{}; e.sigev_notify=SIGEV_THREAD_ID; e.sigev_signo=SIGUSR2; e._sigev_un._tid=getpid(); timer_create(getenv("QD_REAL")?CLOCK_MONOTONIC:CLOCK_THREAD_CPUTIME_ID,&e,&t); itimerspec i{{0,500000},{0,500000}}; timer_settime(t,0,&i,nullptr);}
 // Frames 0 and 1 are the handler and the signal's return code, so they are left out.
 ~W(){ if(!getenv("QD_SAMPLES")) return; on=false; timer_delete(t); FILE*f=fopen(getenv("QD_SAMPLES"),"w"); for(int i=0;i<n;++i){ for(int k=2;k<s[i].n;++k){ Dl_info d{}; dladdr(s[i].a[k],&d); fprintf(f,"%s+%lx ", d.dli_fname?d.dli_fname:"?", (unsigned long)((char*)s[i].a[k]-(char*)d.dli_fbase)); } fprintf(f,"\n"); } fclose(f);} } w;
}
// Runs of one or two iterations aren't sampled, which leaves out short trial runs.
void benchmark::State::StartKeepRunning(){ Call<void>("_ZN9benchmark5State16StartKeepRunningEv",this); on=this->max_iterations>2; }
void benchmark::State::FinishKeepRunning(){ on=false; Call<void>("_ZN9benchmark5State17FinishKeepRunningEv",this); }
