// Loading many moves shows no progress: StoredSimulation.cpp has no ProgressSection for them.
#include "common.h"
// Loads a simulation of a million moves and measures the longest stretch between two calls of the
// progress handler. Each callback that reports progress goes through Tick, which takes the time
// since the one before and keeps the longest. The program returns 1 if that exceeds half a second.
struct Handler : qdKinetraVerifierProgressHandler { int count = 0; double last = Cpu(), longest = 0; void Tick() { const double n = Cpu(); if (n - last > 0.15) printf("%.2f after tick %d\n", n - last, count); ++count; longest = std::max(longest, n - last); last = n; } bool IsAborted() override { return false; }
    void SetCount(std::int32_t) override { Tick(); } void SetPosition(std::int32_t) override { Tick(); } std::uint32_t Advance(std::uint32_t) override { Tick(); return 0; } void SetOperationKind(std::int32_t) override {} void SetText(const misc::qdstring& t) override { printf("text after %.2f: %s\n", Cpu() - last, t.ToUtf8().c_str()); } void End() override { printf("end after %.2f\n", Cpu() - last); } };
int main()
{
    Eng e = MakeEngine(); e->SetPrecision(1); e->SetStockCube({0, 0, 0}, {500, 100, 100}, {0, 0, 0}, {0, 0, 0}); e->SetTool(BallMill(10), 1);
    // Steps of 0.5 along X; after a thousand of them the next move runs back across the stock.
    for (int i = 0; i < 1000000; ++i) e->BufferedCut(At(i % 1000 * .5f, i / 10000, 90), At((i + 1) % 1000 * .5f, i / 10000, 90));
    std::vector<VerifierUtil::VerificationResult> r; e->SimulateBufferedCuts(r);
    // The process number keeps runs at the same time from sharing a file.
    const std::string name = "fault-load-silent" + std::to_string(getpid()); const misc::qdstring file(name.c_str()); e->SaveSimulation(file, nullptr);
    // The clock is set just before loading, so the preparation doesn't count, and a last Tick
    // measures the stretch after the final callback.
    Handler h; e->SetProgressHandler(&h); h.last = Cpu(); const double t = Now(); e->LoadSimulation(file, nullptr); h.Tick(); e->SetProgressHandler(nullptr); unlink(name.c_str());
    printf("a million moves load in %.2f s; longest time without progress: expected below 0.5 s, found %.2f s\n", Now() - t, h.longest); return h.longest > 0.5;
}
