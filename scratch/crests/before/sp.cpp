/*
 * Measures under callgrind what it costs to render a field cut by a ball mill in rows. Collecting
 * is switched just around Render, so it has to be off at the start, and L drops all it receives.
 */
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <valgrind/callgrind.h>
using namespace VerifierUtil;
struct L : qdvAbstractRenderer { void DeleteGroup(std::uint32_t) override {} void UpdateTriangles(std::uint32_t, const qdvRenderTriangle*, std::size_t, const qdvRenderAttributeArrays&) override {} void UpdateLines(std::uint32_t, const qdvRenderLine*, std::size_t) override {} };
int main() { Host h; h.Field(1, {60, 60, 30}); h.Use(Ball(20), 1);
 // Outside a flat disc of radius 20 the surface falls along an arc of radius 10 into a slope of
 // 1.2. Both formulas give about 3.6 where they meet, at b = 7.68. The height never goes below 5.
 auto tip = [](float x, float y) { float b = std::max(std::hypot(x - 30, y - 30) - 20, 0.f), s = 1.2f, t = std::hypot(1.f, s), f = b < 10 * s / t ? 10 - std::sqrt(100 - b * b) : b * s - 10 * (t - 1); return P(x, y, std::max(25 - f, 5.f)); };
 for (float y = -10; y <= 70; y += 2.5f) for (float x = -10; x < 70; x += 2) h.Cut(tip(x, y), tip(x + 2, y));
 h.Go(), h.e->OnSimulationEnded(); L l; CALLGRIND_START_INSTRUMENTATION; CALLGRIND_TOGGLE_COLLECT; h.e->Render(&l); CALLGRIND_TOGGLE_COLLECT; }
