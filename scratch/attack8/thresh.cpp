// thresh: the setting EdgesThreshold at odd values
#include "tests/api/MillingHost.h"
#include "tests/api/Switched.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cstdio>
#include <unistd.h>
#include <sys/wait.h>
using H = MillingHost;
// One debug setting is given nine values on three models, and the triangles and lines of a small
// milled part are counted for each. Each case runs in a forked child, so the parent can report a
// crash and go on with the next value. The renderer merely counts, so no OpenGL context is needed.
struct R : VerifierUtil::qdvAbstractRenderer { void DeleteGroup(std::uint32_t) override {} void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t += n; } void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t n) override { l += n; } std::size_t t = 0, l = 0; };
int main()
{
    // Besides zero, negative and NaN, the values reach the ends of float: 1e-38 lies below the
    // smallest normal number, 3e38 just under the largest.
    for (auto value : {L"0.1", L"0", L"-1", L"1e-30", L"1e-38", L"0.00001", L"2", L"3e38", L"nan"})
        for (auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
            if (pid_t p = fork(); p == 0)
            {
                alarm(60);
                try
                {
                    H h({0, 0, 0}, {60, 40, 20}, 1, model); auto& e = *h.engine;
                    // The setting is in place before the first tool and cut, so the whole job runs
                    // under it.
                    e.SetDebugIniSetting("EdgesThreshold", value);
                    // The two ball strokes overlap, which leaves a low ridge between them.
                    e.SetTool(h.MakeEndMill(10, 30), 1); e.Cut(h.At(10, 20, 10), h.At(30, 25, 10)); e.SetTool(h.MakeBallMill(8), 2); e.Cut(h.At(10, 0, 15), h.At(30, 30, 18)); e.Cut(h.At(13, 0, 15), h.At(33, 33, 18));
                    R r; e.Render(&r); std::printf("%ls model %d: %zu triangles, %zu lines\n", value, model, r.t, r.l);
                }
                catch (const misc::qdException& x) { std::printf("%ls model %d: %s\n", value, model, x.GetFullMessage().ToUtf8().c_str()); }
                // The flush must come before _exit, which would drop buffered text.
                std::fflush(stdout); _exit(0);
            }
            else { int st; waitpid(p, &st, 0); if (WIFSIGNALED(st)) std::printf("%ls model %d: signal %d\n", value, model, WTERMSIG(st)), std::fflush(stdout); }
}
