// Inserts with flat holders turn a bar in many short moves, with collision checks: volumes, flags and the time a move takes.
#include "api/qdVerifier.h"
#include "geometry2d/qd2dLine.h"
#include "tools/parts/qdExtrudedSolidDefinition.h"
#include "tools/turning/qdGenericExtrudedTool.h"
#include <chrono>
#include <cstdio>
#include <cstdlib>
using Frame = MATH::Frame<float>;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
using Solid = cadcam::qdExtrudedSolidDefinition<double>;
// A closed outline with straight sides, given a thickness. The corners go around in order, and the
// last is joined to the first: of four, the last line runs from corner 3 to corner 0.
Solid Make(const std::vector<cadcam::qdTPoint2d<double>>& corners, double thickness, double offset)
{
    cadcam::qd2dContour<double> outline;
    for (std::size_t i = 0; i < corners.size(); ++i)
        outline.AddGeometry(
            misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
    return Solid({outline}, 1e-6, {0, 0, -thickness}, offset, kMetric);
}
int main(int argc, char** argv)
{
    // With a number, only that job runs; without one, or with a negative one, all eight do. Text
    // that isn't a number gives 0, thus job 0.
    const int chosen = argc > 1 ? std::atoi(argv[1]) : -1;
    // The bits of a job choose its case: 1 the thick holder, 2 the flute's thickness, 4 deep waves
    // beside the centre. Job 5 has the first and the last.
    for (int job = 0; job < 8; ++job)
    {
        if (chosen >= 0 && job != chosen)
            continue;
        qdKinetraVerifier* engine = CreateVerifier();
        engine->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
        engine->SetPrecision(0.4f);
        engine->SetStockCylinder(100, 20, {0, 0, 0}, {0, 0, 1}, {}, {});
        engine->SetTurningRotaryAxis(VerifierUtil::Z_AXIS);
        engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        const misc::qdAutoPointer<const cadcam::qdTool> tool = misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(
            cadcam::qdCuttingPartDefinition<double>(Make({{0, 0}, {8, 1}, {9, 8}, {1, 7}}, 3, 0)),
            cadcam::qdHolderDefinition<double>(
                Make({{3, 4}, {8, 2}, {30, 2}, {30, 25}, {6, 25}, {3, 10}}, job & 1 ? 20 : 6, job & 1 ? -1 : -3)),
            kMetric);
        engine->SetTool(tool, 1);
        engine->SetMoveModes(true, true, true, true);
        VerifierUtil::qdvToolBehavior behavior;
        // Read first, so that what isn't set below keeps its value.
        engine->GetToolBehavior(behavior, false);
        behavior.Holder.IsCollisionChecked = true;
        behavior.Flute.SimulateThicknessInTurning = job & 2;
        engine->SetToolBehavior(behavior, false);
        // At 0.2 a move, 400 moves take z from 104 to 24, and 60 moves to 92.
        const int count = chosen < 0 ? 400 : 60;
        unsigned flags = 0;
        int hits = 0;
        const auto start = std::chrono::steady_clock::now();
        float z = 104, x = 18;
        for (int i = 0; i < count; ++i)
        {
            const float next = z - 0.2f;
            // Between 10 and 18 for deep waves, else between 12.8 and 15.2.
            const float deeper = 14 + 4 * std::cos(0.1f * i) * (job & 4 ? 1 : 0.3f);
            const float y = job & 4 ? 0.5f : 0;
            engine->Cut({{x, y, z}, {}}, {{deeper, y, next}, {}});
            // The next move starts where this one ends, so the path has no gaps.
            z = next;
            x = deeper;
            hits += engine->GetVerificationResult() != 0;
        }
        // Includes asking for the result of each move, but not the setup or the volume.
        const double time = std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
        std::printf("%d: volume %.3f hits %d\n", job, engine->GetCurrentStockVolume(), hits);
        // Times differ from run to run, so they go to stderr, and stdout can be compared.
        std::fprintf(stderr, "%d: %.2f ms a move\n", job, 1000 * time / count);
        FreeVerifier(engine);
    }
}
