// bench KIND: instructions of wires that cut a contour. 0 straight, 1 tapered with few long turning moves, 2 many short ones, 3 finite
#include "tests/api/MillingHost.h"
#include "tools/qdWireTool.h"
#include "settings/qdDebugSettings.h"
#include <valgrind/callgrind.h>
#include <cmath>
#include <cstdio>
#include <cstdlib>
// Sends the wire once around a circle of radius 30 about (50, 50) in `count` cuts and lets
// callgrind count instructions only while they are queued and simulated. KIND is required; a
// second argument replaces the 0.3 given to the host. Kinds 1 and 3 take 12 cuts of 30 degrees,
// the others 200.
int main(int argc, char** argv)
{
    const int kind = std::atoi(argv[1]);
    MillingHost host({0, 0, 0}, {100, 100, 30}, argc > 2 ? std::atof(argv[2]) : 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdWireTool>(0.25, kind >= 3 ? 25.0 : 0.0, MillingHost::kMetric, kind < 3), 0);
    host.engine->SetWirePlaneInterpolation({0, 0, 1}, 30, 0);
    const int count = kind == 1 || kind == 3 ? 12 : 200;
    qdDebugSettings::SetValue(L"ParallelSolidThreadCount", L"1");
    // Frame `count` closes the circle: its angle is a full turn, so it meets frame 0 but for
    // rounding.
    const auto frame = [&](int i) -> MillingHost::Frame
    {
        const float a = 2 * 3.14159265f * i / count;
        // Kind 0 has both radii at 30, hence an upright wire; otherwise the upper one swings
        // between 31 and 35.
        const float r = 30, top = kind == 0 ? 30 : 33 + 2 * std::sin(3 * a);
        const float x = 50 + r * std::cos(a), y = 50 + r * std::sin(a);
        const float X = 50 + top * std::cos(a), Y = 50 + top * std::sin(a);
        return {{x, y, 0}, MATH::Quaternion<float>::FromDirection({X - x, Y - y, 30})};
    };
     
    CALLGRIND_START_INSTRUMENTATION;
    for (int i = 0; i < count; ++i)
        host.engine->BufferedCut(frame(i), frame(i + 1));
    std::vector<VerifierUtil::VerificationResult> results;
    host.engine->SimulateBufferedCuts(results);
    CALLGRIND_STOP_INSTRUMENTATION;
     
    std::printf("fall %f\n", host.TakeFall());
}
