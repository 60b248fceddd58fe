// Gouges and excess at the ends of targets, boxes and open sheets, that end at round places: to compare two worktrees.
#include "api/qdVerifier.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/qdEndMill.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include <cstdio>
#include <random>
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
int main()
{
    // The standard fixes what mt19937 yields for a seed, so two builds get the same jobs and their
    // output can be compared line by line.
    std::mt19937 dice(7);
    // Each call takes one number, and some calls depend on earlier results, so a roll that is
    // added or moved changes the jobs after it. The count must be above zero.
    const auto roll = [&](int count) { return static_cast<int>(dice() % count); };
    for (int job = 0; job < 300; ++job)
    {
        const float precision = std::array{1.f, 0.5f, 2.f, 0.7f}[roll(4)];
        // Places lie on multiples of the precision in about two jobs of three, and on multiples of
        // its half in the others.
        const float unit = roll(3) ? precision : precision / 2;
        // The high end is left out: place(20, 50) at a unit of 0.5 gives 10 to 24.5.
        const auto place = [&](int low, int high) { return (low + roll(high - low)) * unit; };
        const float left = roll(2) ? 0 : place(-10, 10), front = roll(2) ? 0 : place(-10, 10);
        const float right = left + place(20, 50), back = front + place(20, 50);
        const bool isWhole = roll(2);
        // At least 20 units less two insets of at most 7 leave at least 6, so a target can't turn
        // inside out. A whole one ends exactly where the stock does.
        const float l = isWhole ? left : left + place(1, 8), r = isWhole ? right : right - place(1, 8);
        const float f = isWhole ? front : front + place(1, 8), b = isWhole ? back : back - place(1, 8);
        const bool isSheet = roll(2), pullDown = roll(2), zGouge = roll(2);
        qdKinetraVerifier* engine = CreateVerifier();
        engine->ForceDataModel(roll(5) ? VerifierUtil::QDV_FM_FIELD : VerifierUtil::QDV_FM_DEXELBLOCK);
        engine->SetPrecision(precision);
        engine->SetStockCube({left, front, 0}, {right, back, 10}, {}, {});
        engine->SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(200., cadcam::MakeCylinderHolder(0, 0, kMetric), 60., 50.,
                            cadcam::MakeCylinderArbor(0, 0, kMetric), kMetric), 1);
        engine->EnableZGouge(zGouge);
        const auto mesh = isSheet
            ? misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeMesh<float>({{l, f, 8}, {r, f, 8}, {r, b, 8}, {l, b, 8}}, {{0, 1, 2}, {0, 2, 3}}))
            : misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({l, f, 0}, {r, b, 8}));
        engine->SetTargets({{mesh, -0.2f, 0.2f, 1, 1, 1, 1}}, pullDown, false);
        // Along the front side of the stock and 10 past both ends, one below the target's top at
        // 8.
        engine->Cut({{left - 10, front, 7}, {}}, {{right + 10, front, 7}, {}});
        for (const bool isGouge : {true, false})
        {
            const auto reports = isGouge ? engine->GetGougeList() : engine->GetExcessList();
            std::printf("job %d %g %d%d%d%d %s: %zu", job, precision, isWhole, isSheet, pullDown, zGouge, isGouge ? "gouge" : "excess", reports.size());
            for (const auto& x : reports)
                std::printf(" %g at %g %g %g", x.deviation, x.x, x.y, x.z);
            std::puts("");
        }
        FreeVerifier(engine);
    }
}
