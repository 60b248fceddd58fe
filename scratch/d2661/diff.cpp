// diff NUMBER: ends of nails that several threads leave otherwise than one, of a disturbed program on boards
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include <cmath>
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    const unsigned n = std::strtoul(argv[1], nullptr, 10);
    Program program = DrawRoundProgram(n, DrawDisturbance(n));
    // Tries each move once, from the last to the first. A move stays out if the fault shows
    // without it too, and returns to its place if the fault vanishes.
    for (std::size_t i = program.moves.size(); i-- > 0;)
    {
        const Move move = program.moves[i];
        program.moves.erase(program.moves.begin() + i);
        if (FindFault(program).empty()) program.moves.insert(program.moves.begin() + i, move);
    }
    std::vector<Nail> all[5];
    struct Point { int direction, i, j; double height; cadcam::qdTPoint3d<float> normal; unsigned move; double area; };
    std::vector<Point> points[5];
    // The first run is the reference. The second repeats it with the same setting, so a difference
    // there does not come from more threads.
    const wchar_t* threads[] = {L"1", L"1", L"2", L"3", L"4"};
    for (int t = 0; t < 5; ++t) {
        qdvRecordedEngine engine;
        std::printf("%d: %s", t, program.Simulate(engine, threads[t]).text.c_str());
        all[t] = ReadNails(engine, {});
        auto& stock = const_cast<qdvWorkpiece&>(engine.GetActiveWorkpiece());
        // The kept volume has to be read before the whole stock is marked as changed, or there
        // would be nothing left to compare the second value with.
        const float kept = stock.GetMaterialVolume();
        stock.MarkChangedInBox(stock.GetStockBox().Grown(1));
        std::printf("volume kept %.9g, measured anew %.9g\n", kept, stock.GetMaterialVolume());
        int d = 0;
        for (const qdvListSurface& board : stock.FindExtended()->GetSurfaces()) {
            for (int j = 0; j < board.GetSecondAxis().count; ++j)
                for (int i = 0; i < board.GetFirstAxis().count; ++i)
                    for (const auto& point : board.GetNail(i, j))
                        points[t].push_back({(int)board.GetDirection(), i, j, point.height, point.data.normal, (unsigned)point.data.moveWord, stock.GetNailVolumes().GetNail(board.GetDirection(), i, j).area});
            ++d;
        }
    }
    for (int t = 1; t < 5; ++t) {
        int count = 0;
        for (std::size_t i = 0; i < all[0].size(); ++i)
            if (all[0][i].points != all[t][i].points && ++count < 12) {
                const Nail& a = all[0][i];
                std::printf("%d threads, nail %d at %.9g %.9g %.9g:", t, a.direction, a.foot.x, a.foot.y, a.foot.z);
                for (double p : a.points) std::printf(" %.9g", p);
                std::printf(" |");
                for (double p : all[t][i].points) std::printf(" %.9g", p);
                std::puts("");
            }
        std::printf("points %zu %zu\n", points[0].size(), points[t].size());
        int others = 0, shown = 0;
        // One additional point would shift all that follow and make them look different, so points
        // are compared only if their numbers agree. Otherwise others stays 0.
        if (points[0].size() == points[t].size())
            for (std::size_t i = 0; i < points[0].size(); ++i) {
                const Point &a = points[0][i], &b = points[t][i];
                // The comparison is exact, without a tolerance, so a difference in the last bit of
                // a height counts.
                if (a.height == b.height && a.normal == b.normal && a.move == b.move) continue;
                ++others;
                if (++shown < 25) std::printf("  dir %d nail %d %d height %.9g %.9g normal %.7f %.7f %.7f | %.7f %.7f %.7f move %x %x\n", a.direction, a.i, a.j, a.height, b.height, a.normal.x, a.normal.y, a.normal.z, b.normal.x, b.normal.y, b.normal.z, a.move, b.move);
            }
        std::printf("%d points differ\n", others);
        std::printf("%d threads: %d of %zu nails differ\n", t, count, all[0].size());
    }
}
