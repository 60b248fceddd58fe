// nomemory FIRST STEP COUNT: fails all allocations above 100 bytes for a while from the n-th on, in a child each, and shows where the process ends for it
#include "common.h"
#include <atomic>
#include <csignal>
#include <execinfo.h>
#include <new>
#include <sys/wait.h>
// Allocations fail while their number is in from..until, the end excluded. A from of 1L << 60 is
// never reached and so turns failing off.
static std::atomic<long> counted{0}; static std::atomic<long> from{1L << 60}, until{0};
// Small requests are neither counted nor failed. A request for 0 bytes asks for 1, as malloc may
// return null for 0, which would look like a failure here.
void* operator new(std::size_t n) { if (n > 100) { const long i = ++counted; if (i >= from && i < until) throw std::bad_alloc(); } if (void* p = std::malloc(n ? n : 1)) return p; throw std::bad_alloc(); }
// Has to match the malloc in operator new.
void operator delete(void* p) noexcept { std::free(p); }
void operator delete(void* p, std::size_t) noexcept { std::free(p); }
// Turns failing off first, since backtrace may allocate itself. The symbols go straight to the
// descriptor, which needs no malloc. The parent then reports exit 7.
static void Died() { from = 1L << 60; void* b[40]; const int n = backtrace(b, 40); write(1, "UNCAUGHT\n", 9); backtrace_symbols_fd(b, n, 1); _exit(7); }
int main(int n, char** a)
{
    const long first = atol(a[1]), step = atol(a[2]), count = atol(a[3]), length = n > 4 ? atol(a[4]) : 50;
    for (long k = 0; k < count; ++k)
    {
        // Each window runs in a fresh child, so a crash ends just that one and the parent goes on.
        // Status 3 says that the child made fewer allocations than the window's start, so later
        // windows would miss too and the loop ends.
        if (const int child = fork()) { int s; waitpid(child, &s, 0); if (!WIFEXITED(s) || WEXITSTATUS(s)) printf("at %ld: %s %d\n", first + k * step, WIFEXITED(s) ? "exit" : "signal", WIFEXITED(s) ? WEXITSTATUS(s) : WTERMSIG(s)), fflush(stdout); if (WIFEXITED(s) && WEXITSTATUS(s) == 3) break; continue; }
        std::set_terminate(Died);
        {
        // Engine, stock, first cuts and saved file are made before counting starts, so that
        // failures hit only the steps under test.
        Eng e = MakeEngine(); e->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e->SetPrecision(1); e->SetStockCube({0, 0, 0}, {300, 200, 60}, {0, 0, 0}, {0, 0, 0});
        e->SetTool(BallMill(20), 1); std::vector<VerifierUtil::VerificationResult> r;
        auto waves = [&](float z) { for (int j = 0; j < 50; ++j) for (int i = 0; i < 30; ++i) e->BufferedCut(At(10 * i, j * 4, z + 5 * sin(i * .5 + j)), At(10 * i + 10, j * 4, z + 5 * sin(i * .5 + .5 + j))); };
        waves(40); e->SimulateBufferedCuts(r);
        const std::string name = "/tmp/lc/nomem" + std::to_string(getpid()); const misc::qdstring file(name.c_str()); e->SaveSimulation(file, nullptr);
        // from is set last, so nothing fails while the other two change. With FIRST 100, STEP 10,
        // k 2 and the usual length of 50, allocations 120 to 169 fail.
        counted = 0; until = first + k * step + length; from = first + k * step;
        // A misc::qdException is the accepted answer to a lack of memory. Another std::exception
        // is reported, with failing turned off for the printing and the steps after it. Anything
        // else that is thrown ends in Died.
        const auto tryIt = [&](auto work) { try { work(); } catch (const misc::qdException&) {} catch (const std::exception& x) { from = 1L << 60; printf("at %ld: no misc::qdException but %s\n", first + k * step, x.what()); fflush(stdout); } };
        tryIt([&] { waves(20); e->SimulateBufferedCuts(r); });
        tryIt([&] { e->GetMesh(nullptr, 0.1f, false); });
        tryIt([&] { e->LoadSimulation(file, nullptr); });
        if (getenv("FREE")) from = 1L << 60; // memory is back before the engine goes
        unlink(name.c_str());
        }
        // The engine has gone at the brace above, so its destructor was tested too; _exit alone
        // would have skipped it.
        from = 1L << 60; _exit(counted < first + k * step ? 3 : 0);
    }
}
