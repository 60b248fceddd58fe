// Preloaded behind count2.so: samples where a benchmark spends its measured time (PROF_OUT names the file), for sample.py
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <link.h>
#include <sys/time.h>
#include <ucontext.h>
static unsigned long pcs[1 << 20]; static volatile unsigned long n; static volatile bool active;
static unsigned long base, end;
// Runs in a signal handler, so it takes no lock: the atomic add gives each sample its own slot. n
// goes on counting when the array is full, and further samples are dropped.
static void on(int, siginfo_t*, void* c) { if (!active) return; unsigned long i = __sync_fetch_and_add(&n, 1); if (i < (1 << 20)) pcs[i] = ((ucontext_t*)c)->uc_mcontext.gregs[REG_RIP]; }
// Returning 1 ends the walk after the first object, which is the program itself. Its loaded
// segments come in ascending order, so the last one sets end.
static int cb(dl_phdr_info* i, size_t, void*) { base = i->dlpi_addr; for (int k = 0; k < i->dlpi_phnum; k++) if (i->dlpi_phdr[k].p_type == PT_LOAD) end = base + i->dlpi_phdr[k].p_vaddr + i->dlpi_phdr[k].p_memsz; return 1; }
namespace benchmark { class State { public: void PauseTiming(); void ResumeTiming(); void StartKeepRunning(); void FinishKeepRunning(); }; }
#define NEXT(name) ((void (*)(void*))dlsym(RTLD_NEXT, name))(this)
// Sampling stops before the library's own pausing and starts again only after its resuming, which
// keeps that work out of the samples.
void benchmark::State::PauseTiming() { active = false; NEXT("_ZN9benchmark5State11PauseTimingEv"); }
void benchmark::State::ResumeTiming() { NEXT("_ZN9benchmark5State12ResumeTimingEv"); active = true; }
void benchmark::State::StartKeepRunning() { NEXT("_ZN9benchmark5State16StartKeepRunningEv"); active = true; }
void benchmark::State::FinishKeepRunning() { active = false; NEXT("_ZN9benchmark5State17FinishKeepRunningEv"); }
__attribute__((constructor)) static void start() {
  if (!getenv("PROF_OUT")) return;
  dl_iterate_phdr(cb, nullptr);
  struct sigaction a{}; a.sa_sigaction = on; a.sa_flags = SA_SIGINFO | SA_RESTART; sigaction(SIGPROF, &a, nullptr);
  // Fires after each 1000 microseconds of processor time of the whole process, so waiting adds no
  // samples.
  itimerval t{{0, 1000}, {0, 1000}}; setitimer(ITIMER_PROF, &t, nullptr); }
__attribute__((destructor)) static void stop() {
  if (!getenv("PROF_OUT")) return;
  // A zero timer stops the signals before the samples are read.
  itimerval t{}; setitimer(ITIMER_PROF, &t, nullptr);
  FILE* f = fopen(getenv("PROF_OUT"), "w");
  // Addresses in the program are written relative to base, so they stay the same wherever it is
  // loaded: 0x5000 with base 0x4000 gives 0x1000. Others get the name of their symbol, if there is
  // one.
  for (unsigned long i = 0; i < n && i < (1 << 20); i++) { Dl_info d; if (pcs[i] >= base && pcs[i] < end) fprintf(f, "0x%lx\n", pcs[i] - base); else fprintf(f, "%s\n", dladdr((void*)pcs[i], &d) && d.dli_sname ? d.dli_sname : "kernel-or-libc"); }
  fclose(f); }
