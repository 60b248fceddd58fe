/*
 * Simulates one drawn program, builds the rotational field of its stock about the turning axis,
 * traces outlines from that field and reports which of their segments cross. The search runs
 * twice, first on the outlines as traced and then after the eliminator of parallel segments has
 * worked on them, so a crossing that shows up only in the second pass comes from that
 * simplification. With a place and a radius after the program's number, it also prints the nails
 * of the field near them.
 */
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"
#include "geometry2d/shaping/qdParallelSegmentsEliminator.h"
#include <cstdio>
#include <cstdlib>
#include <algorithm>
using namespace Verifier; using namespace Verifier::Programs;
using P = cadcam::qdTPoint2d<double>;
int main(int argc, char** argv)
{
    const Program program = DrawProgram(strtoul(argv[1], nullptr, 10));
    qdvRecordedEngine e; program.Simulate(e, L"4"); if (program.pause == Pause::Zoom) e.DecreaseZoom(); e.MarkChunks();
    const auto& stock = e.GetActiveWorkpiece(); const auto axis = stock.GetSpindleState().GetTurningAxis();
    auto field = CreateRotationalField(stock, axis, 0);
    std::printf("axis %d precision %g, places %zu radii %zu, eps %g\n", (int)axis, stock.GetPrecision(), field.places.size(), field.radii.size(), stock.GetRelativeEpsilon());
    auto outlines = TraceProfile(field);
    for (int pass = 0; pass < 2; ++pass)
    {
        struct S { P a, b; int o, i; }; std::vector<S> all; int o = 0;
        // Segment i runs from point i-1 to point i, so an outline of m points gives m-1 segments.
        // An empty outline gives none but still takes a number.
        for (auto& l : outlines) { auto& p = l.GetPoints(); for (std::size_t i = 1; i < p.size(); ++i) all.push_back({p[i-1], p[i], o, (int)i}); ++o; }
        std::printf("pass %d: %d outlines, %zu segments\n", pass, o, all.size()); int n = 0;
        // All segments lie in one vector, so comparing addresses takes each pair once and never
        // pairs a segment with itself.
        for (auto& s : all) for (auto& t : all) if (&s < &t)
        {
            auto side = [](P a, P b, P c) { return Cross(b - a, c - a); };
            // Two segments cross if the ends of each lie strictly on opposite sides of the other.
            // For (0,0)-(2,2) and (0,2)-(2,0) the sides are 4 and -4, then -4 and 4, and both
            // products are -16. A shared corner makes a product 0, so neighbours along an outline
            // don't count. n grows only for real crossings, and seven of them are printed per
            // pass.
            if (side(s.a, s.b, t.a) * side(s.a, s.b, t.b) < 0 && side(t.a, t.b, s.a) * side(t.a, t.b, s.b) < 0 && ++n < 8)
                std::printf("  cross %d/%d (%.5f %.5f)-(%.5f %.5f) with %d/%d (%.5f %.5f)-(%.5f %.5f)\n", s.o, s.i, s.a.x, s.a.y, s.b.x, s.b.y, t.o, t.i, t.a.x, t.a.y, t.b.x, t.b.y);
        }
        for (auto& l : outlines) cadcam::qdParallelSegmentsEliminator::Eliminate(l, stock.GetRelativeEpsilon());
    }
    if (argc > 2) { double x = atof(argv[2]), y = atof(argv[3]);
      for (std::size_t i = 0; i < field.places.size(); ++i) if (std::abs(field.places[i]-x) < 0.5) { std::printf("place %.5f:", field.places[i]); for (auto& [l, h] : field.radialNails[i]) if (std::abs(l.place-y)<1.5||std::abs(h.place-y)<1.5) std::printf(" [%.5f %.5f]", l.place, h.place); std::puts(""); }
      for (std::size_t i = 0; i < field.radii.size(); ++i) if (std::abs(field.radii[i]-y) < 0.3) { std::printf("radius %.5f:", field.radii[i]); for (auto& [l, h] : field.axialNails[i]) std::printf(" [%.5f %.5f]", l.place, h.place); std::puts(""); } }
}
