// normals FIRST COUNT [v]: ends of nails whose normal isn't that of the surface on which they and those beside them lie.
// Five ends of one move in a cross, in one plane to 0.01 nail distances, whose normal is more than 5 degrees off.
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/nails/ToNewZ.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
using P = cadcam::qdTPoint3d<float>;
int main(int argc, char** argv)
{
    const unsigned first = strtoul(argv[1], nullptr, 10), count = strtoul(argv[2], nullptr, 10);
    long total = 0, totalWrong = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        const Program program = DrawProgram(n);
        if (program.model == VerifierUtil::QDV_FM_FIELD) continue;
        qdvRecordedEngine e; program.Simulate(e, L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
        const auto* stock = e.GetActiveWorkpiece().FindExtended(); if (!stock) continue;
        const float h = stock->GetPrecision();
        int checked = 0, wrong = 0; 
        for (const auto& board : stock->GetSurfaces())
        {
            const int axis = board.GetDirection();
            const float hx = board.GetFirstAxis().spacing, hy = board.GetSecondAxis().spacing;
            // Leaves out the rim, so that all four neighbours exist.
            for (int j = 1; j + 1 < board.GetSecondAxis().count; ++j) for (int i = 1; i + 1 < board.GetFirstAxis().count; ++i)
            {
                int k = 0;
                for (const auto& [height, data] : board.FindNail(i, j))
                {
                    // Ends along a nail alternate between entering and leaving the part. k must go
                    // up before the continue below, or the ends after a skipped one would change
                    // kind.
                    const bool isExit = k++ % 2;
                    if (!data.HasMove()) continue;
                    float at[4]; bool ok = true; int m = 0;
                    for (auto [a, b] : {std::pair(1, 0), {-1, 0}, {0, 1}, {0, -1}})
                    {
                        // Takes the nearest end on the nail beside it that is of the same kind and
                        // move and within 3 nail distances; without one on some side the cross is
                        // dropped.
                        int l = 0; bool found = false; float best = 3 * h;
                        for (const auto& [z, d] : board.FindNail(i + a, j + b))
                            if ((l++ % 2) == isExit && d.moveWord == data.moveWord && std::abs(z - height) < best) { best = std::abs(z - height); at[m] = z; found = true; }
                        ok = ok && found; ++m;
                    }
                    // In a plane the middle is the mean of both sides: at h = 0.5, 10 and 10.2
                    // around 10.1 pass, around 10.11 they miss by 0.02, over the limit of 0.005.
                    if (!ok || std::abs(at[0] + at[1] - 2 * height) > 0.01f * h || std::abs(at[2] + at[3] - 2 * height) > 0.01f * h) continue;
                    ++checked;
                    // The slopes come from the two sides; with 10.2 and 10 at hx = 0.5 the first
                    // is 0.2. An exit faces up the nail, an entry down, hence the sign.
                    const P normal = Normalized(P{-(at[0] - at[1]) / (2 * hx), -(at[2] - at[3]) / (2 * hy), 1}) * (isExit ? 1.f : -1.f);
                    // 0.996 is the cosine of about 5 degrees, which holds only for unit normals.
                    if (Dot(normal, data.normal) > 0.996f) continue;
                    ++wrong;
                    // A third argument prints the first 8 of a program, measured from its origin.
                    if (argc > 3 && wrong <= 8) { const P p = board.ToStock(i, j, height) - P(program.origin), q = util::FromNewZ(axis, data.normal), r = util::FromNewZ(axis, normal);
                        std::printf("   axis %d (%.4f %.4f %.4f) says %.3f %.3f %.3f lies %.3f %.3f %.3f move %d part %d\n", axis, p.x, p.y, p.z, q.x, q.y, q.z, r.x, r.y, r.z, (int)data.GetMove(), (int)data.GetPart()); }
                }
            }
        }
        total += checked; totalWrong += wrong;
        if (wrong) std::printf("%u: %d of %d wrong\n", n, wrong, checked), std::fflush(stdout);
        if (wrong && argc > 3) std::puts(program.GetText().c_str());
    }
    std::printf("done %u +%u: %ld of %ld wrong\n", first, count, totalWrong, total);
}
