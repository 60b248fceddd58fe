// mesh FILE: cuts with ball mills as meshes at random, straight, leaning and swinging, and writes the points of all nails: to compare two builds.
#include "benchmarks/MakeBallMillMesh.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/nails/qdvBoard.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include <cstdio>
#include <random>
using namespace Verifier;
int main(int argc, char** argv)
{
    std::FILE* f = std::fopen(argv[1], "w");
    // The fixed seed gives each run the same cuts, which a comparison of two outputs relies on.
    // One more or one fewer draw anywhere changes all cuts after it.
    std::mt19937 random(7);
    // About half of the values are rounded to whole numbers, so that coordinates often coincide
    // exactly.
    const auto get = [&](float a, float b) { float x = std::uniform_real_distribution<float>(a, b)(random); return random() % 2 ? std::round(x) : x; };
    for (int job = 0; job < 60; ++job)
    {
        qdvRecordedEngine engine;
        // The model follows job % 3 and the kind of motion job % 4, so all pairs come up once in
        // 12 jobs and five times in 60.
        engine.ForceDataModel(job % 3 == 0 ? VerifierUtil::QDV_FM_FIELD : job % 3 == 1 ? VerifierUtil::QDV_FM_EXTFIELD : VerifierUtil::QDV_FM_DEXELBLOCK);
        engine.SetPrecision(0.5f);
        engine.SetStockCube({0, 0, 0}, {40, 40, 20}, {}, {});
        engine.SetTool(benchmarks::MakeBallMillMesh(get(1, 5), 24), 0);
        const auto frame = [&]() -> MATH::Frame<float> {
            // Jobs with job % 4 of 0 or 1 stay upright. The others lean by up to 0.3 in x and y,
            // about 23 degrees at most.
            const cadcam::qdTPoint3d<float> axis{job % 4 > 1 ? get(-1, 1) * 0.3f : 0, job % 4 > 1 ? get(-1, 1) * 0.3f : 0, 1};
            return {{get(-5, 45), get(-5, 45), get(-2, 22)}, MATH::Quaternion<float>::FromDirection(Normalized(axis))}; };
        auto at = frame();
        for (int i = 0; i < 12; ++i)
        {
            auto to = frame();
            // Only jobs with job % 4 == 3 may turn the tool during a cut. The others keep the
            // first rotation, though frame has already made its draws for a new one.
            if (job % 4 != 3) to.rotation = at.rotation;
            if (i % 3 == 0) to.position.z = at.position.z;
            engine.Cut(at, to);
            at = to;
        }
        auto& stock = engine.GetActiveWorkpiece();
        for (const auto& board : stock.GetBoards())
            for (std::size_t n = 0; n < board->GetNailCount(); ++n)
            {
                qdvBoard::Room room;
                std::fprintf(f, "%d %d %zu", job, (int)board->GetDirection(), n);
                // Adding 0.0 turns a negative zero into a plain one, so the sign of a zero makes
                // no difference in the output.
                for (const auto& p : board->ReadNail(n, room))
                    std::fprintf(f, " %.5f %.3f %.3f %.3f", p.height, p.data.normal.x + 0.0, p.data.normal.y + 0.0, p.data.normal.z + 0.0);
                std::fprintf(f, "\n");
            }
    }
}
