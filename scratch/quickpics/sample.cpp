// Preloaded: samples where the processor is, while a benchmark measures; writes addresses to the file QD_SAMPLES.
// Benchmarks count the processor time of the whole process.
#include <benchmark/benchmark.h>
#include <sys/time.h>
#include <signal.h>
#include <ucontext.h>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <atomic>
#include <thread>
namespace {
// Atomic, because the signal can reach any thread, even several at once.
std::atomic<int> n{0}; std::atomic<bool> on{false};
void* at[4000000];
template <class R, class... A> R Call(const char* name, A... a){ return reinterpret_cast<R(*)(A...)>(dlsym(RTLD_NEXT,name))(a...); }
// The increment gives each handler a slot of its own. Reading the register ties this to Linux on
// x86-64.
void Tick(int, siginfo_t*, void* c){ if(!on) return; int i=n++; if(i<4000000) at[i]=(void*)((ucontext_t*)c)->uc_mcontext.gregs[REG_RIP]; }
// This timer counts the processor time of all threads together and fires after each 1 ms of it.
struct W{ W(){ if(!getenv("QD_SAMPLES")) return; struct sigaction s{}; s.sa_sigaction=Tick; s.sa_flags=SA_SIGINFO|SA_RESTART; sigaction(SIGPROF,&s,nullptr); itimerval t{{0,1000},{0,1000}}; setitimer(ITIMER_PROF,&t,nullptr);}
 // Addresses are written relative to their module, so they can be looked up in its file wherever
 // it was loaded.
 ~W(){ if(!getenv("QD_SAMPLES")) return; on=false; itimerval t{}; setitimer(ITIMER_PROF,&t,nullptr); FILE*f=fopen(getenv("QD_SAMPLES"),"w"); for(int i=0;i<n;++i){ Dl_info d{}; dladdr(at[i],&d); fprintf(f,"%s %lx %s\n", d.dli_fname?d.dli_fname:"?", (unsigned long)((char*)at[i]-(char*)d.dli_fbase), d.dli_sname?d.dli_sname:"?"); } fclose(f);} } w;
}
// Replaces the library's answer, so code that asks it for a number of threads gets 1.
unsigned std::thread::hardware_concurrency() noexcept { return 1; }
void benchmark::State::StartKeepRunning(){ Call<void>("_ZN9benchmark5State16StartKeepRunningEv",this); on=true; }
void benchmark::State::FinishKeepRunning(){ on=false; Call<void>("_ZN9benchmark5State17FinishKeepRunningEv",this); }
// Every benchmark passes through here when it registers, so none has to ask for process time
// itself.
benchmark::internal::Benchmark* benchmark::internal::RegisterBenchmarkInternal(Benchmark* m){ m=Call<Benchmark*>("_ZN9benchmark8internal25RegisterBenchmarkInternalEPNS0_9BenchmarkE",m); return m->MeasureProcessCPUTime(); }
