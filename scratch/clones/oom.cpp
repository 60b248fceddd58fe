// oom PROGRAM FIRST STEP [single] [threads]: each run fails another allocation (or all from there on)
#include <bits/stdc++.h>
#include <atomic>
#include <sys/wait.h>
#include <unistd.h>
#include <execinfo.h>
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "foundation/qdException.h"
#include "settings/qdDebugSettings.h"
// How many more allocations succeed; below zero nothing is counted and none is made to fail. The
// flag failed records that the limit was reached.
static std::atomic<long> left{-1}; static bool single = false; static std::atomic<bool> failed{false};
void* operator new(std::size_t n)
{
    // With 3 left, three allocations succeed and the fourth fails. After that, single switches the
    // counting off, while otherwise 0 stays, so later ones fail too.
    if (left.load(std::memory_order_relaxed) >= 0) { const long l = left.fetch_sub(1); if (l <= 0) { failed = true; if (!single) left = 0; else left = -1; throw std::bad_alloc(); } }
    void* p = std::malloc(n); return p ? p : throw std::bad_alloc();
}
// Has to match the malloc in operator new above.
void operator delete(void* p) noexcept { std::free(p); }
void operator delete(void* p, std::size_t) noexcept { std::free(p); }
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
using namespace Verifier; using namespace Verifier::Programs;
// Takes the picture and drops it: only the making of it is tested.
struct View : VerifierUtil::qdvAbstractRenderer { void DeleteGroup(std::uint32_t) override {} void UpdateTrianglesBasic(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t) override {} void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {} } view;
// Stops the failing first, then reports with calls that need no heap. The exit code 9 lets the
// parent count the run as ended.
static void Term() { left = -1; void* b[60]; int n = backtrace(b, 60); write(2, "TERMINATE\n", 10); backtrace_symbols_fd(b, n, 2); _exit(9); }
// Every run is a child process of its own, so whatever a failed allocation leaves behind can't
// influence the next. The parent only collects one line of text from each and counts equal ones.
int main(int c, char** v)
{
    // The first backtrace may load a library and allocate. Done here, that is over before any
    // allocation is made to fail.
    void* b[2]; backtrace(b, 2); std::set_terminate(Term);
    // Any fifth argument means four threads, whatever its value.
    const unsigned number = strtoul(v[1], 0, 10); long first = atol(v[2]), step = atol(v[3]); single = c > 4 && *v[4] == '1'; const wchar_t* threads = c > 5 ? L"4" : L"1";
    std::map<std::string, int> outcomes;
    for (long n = first;; n += step)
    {
        int fd[2]; pipe(fd);
        if (fork() == 0)
        {
            // Other pauses than Zoom are dropped from the program.
            Program program = DrawProgram(number); if (program.pause != Pause::Zoom) program.pause = Pause::None;
            qdvRecordedEngine engine; std::string text = "done", what = "cut";
            try { 
                // Counting starts right before Simulate, so setting up the program and the engine
                // can't fail. The variable what follows the stages, so that a message tells which
                // one was hit.
                left = n; program.Simulate(engine, threads); what = "mesh"; engine.GetMesh(nullptr, 0.05f, false); what = "chunks"; engine.MarkChunks(); what = "picture"; engine.Render(&view); what = "box"; engine.GetMeshInBoundingBox({-9999,-9999,-9999},{(float)program.origin.x+8,9999,9999},0); what = "section"; engine.GetIntersectionPlanesStock({0,0,1},{(float)program.origin.z+7.3f});
 if (program.model != VerifierUtil::QDV_FM_FIELD && getenv("REFINE")) { what = "refine"; auto o = program.origin; engine.Refine({VerifierUtil::RefineBox{{(float)o.x+3,(float)o.y+3,(float)o.z},{(float)o.x+9,(float)o.y+9,(float)o.z+9},2,0}}); what = "refined mesh"; engine.GetMesh(nullptr, 0, false); } left = -1; }
            catch (const misc::qdException& e) { left = -1; const auto m = e.GetFullMessage().ToWString(); text = what + ": " + std::string(m.begin(), m.end()); }
            catch (const std::exception& e) { left = -1; text = what + " std " + e.what(); }
            // If the limit was never reached, the number exceeds all allocations there are, and
            // the parent can stop. A run that finished although one failed has swallowed the
            // error.
            if (!failed) text = "enough"; else if (text == "done") text = "swallowed";
            // Leaves without destructors and without flushing the output buffer inherited from the
            // parent, which would print its text twice.
            write(fd[1], text.data(), text.size()); _exit(0);
        }
        // The parent closes its own writing end, or read would wait forever for a child that ended
        // without a word.
        close(fd[1]); char buffer[400]; const auto size = read(fd[0], buffer, 400); close(fd[0]); int status; wait(&status);
        // Any abnormal end outweighs the text. The number is the raw status, so exit code 9
        // appears as 2304.
        std::string text = status ? "ENDED " + std::to_string(status) : std::string(buffer, std::max<ssize_t>(size, 0));
        // Each different outcome is printed when it first appears, with the number that leads to
        // it.
        if (outcomes[text]++ == 0) printf("%ld %s\n", n, text.c_str()), fflush(stdout);
        // For abnormal ends the first three numbers are given, to have more than one to repeat.
        if (status && outcomes[text] < 4) printf("%ld ended\n", n), fflush(stdout);
        if (text == "enough") break;
    }
    for (auto& [t, k] : outcomes) printf("%d x %s\n", k, t.substr(0, 150).c_str());
}
