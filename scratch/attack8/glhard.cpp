// glhard: pictures under odd OpenGL states and views, with 1, 4 and 8 samples; all models
#define GL_GLEXT_PROTOTYPES
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "qdVerifierUtil/src/interface/qdDrawingTypes.h"
#include <cmath>
#include <cstdio>
#include <functional>
#include <limits>
#include <unistd.h>
#include <sys/wait.h>
using H = MillingHost;
// Each combination of sample count, model and GL state runs in a forked child of its own. The
// child mills a small block, draws it once in the ordinary state, applies the odd state, then
// draws twice more and checks for GL errors and for state the engine failed to put back. The
// parent waits for the child and reports a signal if one ended it, so a crash or a hang costs one
// case and not the whole run.
struct S { const char* name; std::function<void()> set; };
int main()
{
    const double nan = std::numeric_limits<double>::quiet_NaN(), inf = std::numeric_limits<double>::infinity();
    // Matrix mode goes back to GL_MODELVIEW, so that Draw finds the same mode whichever state is
    // chosen.
    auto proj = [](std::array<double, 16> m) { glMatrixMode(GL_PROJECTION); glLoadMatrixd(m.data()); glMatrixMode(GL_MODELVIEW); };
    // The setters run in the child once the context is current. Some provoke errors on purpose:
    // glLineWidth(0) is refused and leaves the old width, and a hundred pushes overrun the matrix
    // or attribute stack. Such errors are drained, as they say nothing about the engine.
    std::vector<S> states{
        {"plain", [] {}},
        {"width0", [] { glLineWidth(0); glGetError(); }},
        {"width1e30", [] { glLineWidth(1e30f); }}, {"widthtiny", [] { glLineWidth(1e-30f); }}, {"widthinf", [=] { glLineWidth(inf); glGetError(); }}, {"widthnan", [=] { glLineWidth(nan); glGetError(); }},
        {"lines", [] { glPolygonMode(GL_FRONT_AND_BACK, GL_LINE); }}, {"points", [] { glPolygonMode(GL_FRONT_AND_BACK, GL_POINT); }},
        {"cull", [] { glEnable(GL_CULL_FACE); glCullFace(GL_FRONT_AND_BACK); }}, {"cw", [] { glFrontFace(GL_CW); }},
        {"nosamples", [] { glDisable(GL_MULTISAMPLE); }}, {"shading", [] { glEnable(GL_SAMPLE_SHADING); glMinSampleShading(0.25f); }},
        {"viewport0", [] { glViewport(0, 0, 0, 0); }}, {"viewport1", [] { glViewport(0, 0, 1, 1); }}, {"viewportfar", [] { glViewport(-3000, 4000, 64, 64); }},
        {"proj0", [=] { proj({}); }}, {"projnan", [=] { proj({nan, nan, nan, nan, nan, nan, nan, nan, nan, nan, nan, nan, nan, nan, nan, nan}); }}, {"projinf", [=] { proj({inf, 0, 0, 0, 0, inf, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}); }},
        {"model0", [=] { std::array<double, 16> m{}; glLoadMatrixd(m.data()); }}, {"modelhuge", [] { glScaled(1e30, 1e30, 1e30); }}, {"modeltiny", [] { glScaled(1e-30, 1e-30, 1e-30); }},
        {"perspective", [=] { glMatrixMode(GL_PROJECTION); glLoadIdentity(); glFrustum(-1, 1, -1, 1, 1, 1000); glMatrixMode(GL_MODELVIEW); glTranslated(-30, -20, -100); }},
        {"inside", [=] { glMatrixMode(GL_PROJECTION); glLoadIdentity(); glFrustum(-1, 1, -1, 1, 1e-3, 1000); glMatrixMode(GL_MODELVIEW); glTranslated(-30, -20, -20); }},
        {"deep", [] { for (int i = 0; i < 100; ++i) glPushMatrix(); while (glGetError()) ; }}, {"attribs", [] { for (int i = 0; i < 100; ++i) glPushAttrib(GL_ALL_ATTRIB_BITS); while (glGetError()) ; }},
        {"logic", [] { glEnable(GL_COLOR_LOGIC_OP); }}, {"blendoff", [] { glDisable(GL_BLEND); }},
    };
    for (int samples : {1, 4, 8})
        for (auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
            for (auto& s : states)
                if (pid_t p = fork(); p == 0)
                {
                    // SIGALRM ends a child that hangs for a minute, and the parent then prints it
                    // as a signal.
                    alarm(60);
                    try
                    {
                        // The context is made after the fork, so no GL state passes from one case
                        // to the next.
                        OpenGLView v(64, samples); if (samples > 1) glEnable(GL_MULTISAMPLE);
                        H h({0, 0, 0}, {60, 40, 20}, 1, model); auto& e = *h.engine;
                        e.SetTool(h.MakeEndMill(10, 30), 1); e.Cut(h.At(-10, 20, 10), h.At(70, 20, 10)); e.SetTool(h.MakeBallMill(8), 2); e.Cut(h.At(10, 0, 15), h.At(30, 40, 12));
                        e.SetToolVisibility(false);
                        // An error here comes before the odd state is set and is therefore told
                        // apart from the ones below.
                        v.Clear(); e.Draw(); if (auto x = glGetError()) std::printf("error before %x\n", x);
                        // Errors raised by the setter must be gone before the next draw, or they
                        // would be blamed on it.
                        s.set(); while (glGetError()) ;
                        // These are read back after the setter, so they hold what GL accepted and
                        // not what was asked for.
                        float width, shade; glGetFloatv(GL_LINE_WIDTH, &width); glGetFloatv(GL_MIN_SAMPLE_SHADING_VALUE, &shade); GLint mode[2]; glGetIntegerv(GL_POLYGON_MODE, mode); bool ms = glIsEnabled(GL_MULTISAMPLE), ss = glIsEnabled(GL_SAMPLE_SHADING), cull = glIsEnabled(GL_CULL_FACE), blend = glIsEnabled(GL_BLEND);
                        // The second draw starts from whatever the first one left behind, so a
                        // state that is not restored can show up here too.
                        v.Clear(); e.Draw(); e.Draw(); const auto x = glGetError();
                        float width2, shade2; glGetFloatv(GL_LINE_WIDTH, &width2); glGetFloatv(GL_MIN_SAMPLE_SHADING_VALUE, &shade2); GLint mode2[2]; glGetIntegerv(GL_POLYGON_MODE, mode2);
                        // Exact comparison of the floats is right, since both are read back from
                        // the same GL value with no arithmetic between.
                        const bool same = width == width2 && shade == shade2 && mode[0] == mode2[0] && ms == bool(glIsEnabled(GL_MULTISAMPLE)) && ss == bool(glIsEnabled(GL_SAMPLE_SHADING)) && cull == bool(glIsEnabled(GL_CULL_FACE)) && blend == bool(glIsEnabled(GL_BLEND));
                        if (x || !same) std::printf("%s, %d samples, model %d: error %x, state %s\n", s.name, samples, model, x, same ? "same" : "changed");
                    }
                    catch (const misc::qdException& x) { std::printf("%s, %d samples, model %d: %s\n", s.name, samples, model, x.GetFullMessage().ToUtf8().c_str()); }
                    // _exit does not flush stdio, so without the flush the child's lines would be
                    // lost when output goes to a file or pipe. The parent flushes its own signal
                    // lines for a related reason: fork copies an unflushed buffer, and the text
                    // would come out twice.
                    std::fflush(stdout); _exit(0);
                }
                else { int st; waitpid(p, &st, 0); if (WIFSIGNALED(st)) std::printf("%s, %d samples, model %d: signal %d\n", s.name, samples, model, WTERMSIG(st)), std::fflush(stdout); }
    std::puts("done");
}
