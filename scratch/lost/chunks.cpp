/*
 * Shows what refining does to the chunks of a program with a fault in its surface. The program is
 * drawn by number and stripped of moves that the fault does not need, then simulated and divided
 * into chunks. Volumes and connected parts are printed for the whole mesh and for each chunk, once
 * before and once after a box is refined.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/meshes/MeshTesting.h"
#include <cstdio>
#include <cstdlib>
#include <numeric>
#include <map>
using namespace Verifier; using namespace Verifier::Programs;
void Show(qdvRecordedEngine& engine, const Vector& o, const char* what)
{
    std::puts(what);
    const auto print = [&](const auto& mesh, const std::string& name) {
        const auto& pts = mesh.GetPoints();
        std::vector<unsigned> set(pts.size()); std::iota(set.begin(), set.end(), 0u);
        // Finds the root of a point's set, halving the path on the way to keep later searches
        // short.
        const auto find = [&](unsigned i) { while (set[i] != i) i = set[i] = set[set[i]]; return i; };
        // Triangles belong to one part if they share point indices; equal positions under
        // different indices do not join them.
        for (const auto& [a, b, c] : GetCorners(mesh)) set[find(a)] = find(b), set[find(b)] = find(c);
        struct Part { double volume = 0; int count = 0; Vector low{1e9, 1e9, 1e9}, high{-1e9, -1e9, -1e9}; };
        std::map<unsigned, Part> parts;
        double sum = 0;
        for (const auto& [a, b, c] : GetCorners(mesh)) {
            Part& part = parts[find(a)]; ++part.count;
            // Signed volume of the tetrahedron from o to the triangle. Over a closed part these
            // sum to its volume, and a shell facing the other way counts as negative.
            const double v = Dot(Vector(pts[a]) - o, Cross(Vector(pts[b]) - o, Vector(pts[c]) - o)) / 6; part.volume += v; sum += v;
            for (auto i : {a, b, c}) for (int k = 0; k < 3; ++k) { const double x = pts[i][k] - o[k]; part.low[k] = std::min(part.low[k], x); part.high[k] = std::max(part.high[k], x); } }
        std::printf("%s: %.4f, %zu parts\n", name.c_str(), sum, parts.size());
        for (const auto& [i, p] : parts) std::printf("   %.4f %d triangles %.3f %.3f %.3f to %.3f %.3f %.3f\n", p.volume, p.count, p.low.x, p.low.y, p.low.z, p.high.x, p.high.y, p.high.z);
    };
    print(*engine.GetMesh(nullptr, 0, false), "whole");
    std::vector<int> ids; engine.GetChunks(ids);
    for (int id : ids) print(*engine.GetChunkMesh(id, nullptr, 0), "chunk " + std::to_string(id));
}
int main(int argc, char** argv)
{
    const unsigned n = std::strtoul(argv[1], nullptr, 10);
    Program program = DrawProgram(n);
    for (std::size_t i = program.moves.size(); i-- > 0;)
    {
        const Move move = program.moves[i];
        program.moves.erase(program.moves.begin() + i);
        // A move goes back in only if the fault vanished without it. Going from the last to the
        // first keeps the lower indices valid after an erase.
        if (FindFaultInSurface(program, n).empty()) program.moves.insert(program.moves.begin() + i, move);
    }
    qdvRecordedEngine engine;
    program.Simulate(engine, L"4");
    engine.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
    engine.MarkChunks();
    Show(engine, program.origin, "coarse");
    // The second argument is the factor, the next three the lower corner of the box and the last
    // three its upper corner.
    VerifierUtil::RefineBox part{{}, {}, std::atoi(argv[2]), 0};
    for (int i = 0; i < 3; ++i) part.minimum[i] = std::atof(argv[3 + i]), part.maximum[i] = std::atof(argv[6 + i]);
    engine.Refine({part});
    Show(engine, program.origin, "refined");
}
