/*
 * Simulates one drawn program in two engines with different setting strings and compares the
 * resulting workpieces nail by nail. It prints the program's text and both volumes, then the first
 * nails that differ and the number of all that do. The engines share nothing but the program, so a
 * difference comes from the setting or from a run that can't be repeated.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeProgram.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
using namespace Verifier; using namespace Verifier::Programs;
int main(int argc, char** argv)
{
    unsigned n = std::strtoul(argv[1], nullptr, 10);
    Program program = DrawProgram(n);
    if (argc > 2) for (std::size_t i = program.moves.size(); i-- > 0;) { // shorten while differing
    }
    std::puts(program.GetText().c_str());
    qdvRecordedEngine a, b;
    // A second argument, whatever its value, makes the first run use "8" instead of "2".
    program.Simulate(a, argc > 2 ? L"8" : L"2"); program.Simulate(b, L"1");
    auto& wa = const_cast<qdvWorkpiece&>(a.GetActiveWorkpiece()); auto& wb = const_cast<qdvWorkpiece&>(b.GetActiveWorkpiece());
    std::printf("%.9g %.9g\n", wa.GetMaterialVolume(), wb.GetMaterialVolume());
    int count = 0, different = 0;
    // Boards and nails are counted on the first workpiece and used as indices into both, so the
    // two must be laid out alike.
    for (std::size_t k = 0; k < wa.GetBoards().size(); ++k)
    {
        const qdvBoard& x = *wa.GetBoards()[k]; const qdvBoard& y = *wb.GetBoards()[k];
        qdvBoard::Room r1, r2;
        for (std::size_t i = 0; i < x.GetNailCount(); ++i)
        {
            // Both nails are in use at once, so each side reads with a Room of its own.
            const auto p = x.ReadNail(i, r1); const auto q = y.ReadNail(i, r2);
            bool same = p.size() == q.size();
            // Heights and normals must be equal exactly; a difference in the last bit counts.
            for (std::size_t j = 0; same && j < p.size(); ++j) same = p[j].height == q[j].height && p[j].data.normal == q[j].data.normal && p[j].data.moveWord == q[j].data.moveWord;
            if (same) continue;
            // Counting goes on after the twelfth, but nothing more is printed.
            if (++different > 12) continue;
            // The index runs along the first axis: with 100 nails on it, nail 205 is (5, 2).
            std::printf("board %u nail %zu (%zu, %zu)\n", x.GetDirection(), i, i % x.GetFirstAxis().count, i / x.GetFirstAxis().count);
            for (const auto* s : {&p, &q}) { for (const auto& e : *s) std::printf("  %.9g (%.6f %.6f %.6f) m%llx", e.height, e.data.normal.x, e.data.normal.y, e.data.normal.z, (unsigned long long)e.data.moveWord); std::puts(""); }
        }
    }
    std::printf("%d differ\n", different);
}
