// outline NUMBER...: where outlines of turning stocks cross each other in programs of the judge
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/turning/TraceProfile.h"
#include "qdVerifierCore/src/turning/qdvRotationalField.h"
#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier; using namespace Verifier::Programs;
using P = cadcam::qdTPoint2d<double>;
// Its sign tells on which side of the line through a and b the point c lies; it is 0 on the line.
static double Side(P a, P b, P c) { return Cross(b - a, c - a); }
int main(int argc, char** argv)
{
    for (int k = 1; k < argc; ++k)
    {
        const Program program = DrawProgram(strtoul(argv[k], nullptr, 10));
        qdvRecordedEngine e; program.Simulate(e, L"4");
        // Comes before the workpiece is asked for its turning axis below, along which the field is
        // made.
        e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        const auto& stock = e.GetActiveWorkpiece();
        const auto axis = stock.GetSpindleState().GetTurningAxis();
        const auto field = CreateRotationalField(stock, axis, 0);
        auto outlines = TraceProfile(field);
        std::vector<std::array<P, 2>> sides; std::vector<std::pair<int, int>> at;
        int n = 0;
        // Takes the sides of all outlines into one list, and beside each its outline and its index
        // there, for the output. No side is added from the last point of an outline to its first.
        for (auto& o : outlines) { for (std::size_t i = 1; i < o.GetPoints().size(); ++i) sides.push_back({o.GetPoints()[i - 1], o.GetPoints()[i]}), at.push_back({n, (int)i - 1}); ++n; }
        std::printf("%s: %d outlines, %zu sides, places %g..%g step %g, radii step %g\n", argv[k], n, sides.size(), field.places[0], field.places.back(), field.places[1] - field.places[0], field.radii[3] - field.radii[2]);
        // Goes through each pair once, as j stays below i; the work grows with the square of the
        // number of sides.
        for (std::size_t i = 0; i < sides.size(); ++i) for (std::size_t j = 0; j < i; ++j)
        {
            auto [a, b] = sides[i]; auto [c, d] = sides[j];
            // Two sides cross if the ends of each lie on different sides of the other. Neighbours
            // share an end, which gives 0, so they don't count, and neither do sides on one line.
            if (Side(a, b, c) * Side(a, b, d) < 0 && Side(c, d, a) * Side(c, d, b) < 0)
            {
                std::printf(" %d.%d and %d.%d cross: (%g %g)-(%g %g) and (%g %g)-(%g %g)\n", at[i].first, at[i].second, at[j].first, at[j].second, a.x, a.y, b.x, b.y, c.x, c.y, d.x, d.y);
                // The middle of the first side chooses which nails to show. Its x is compared with
                // places along the axis and its y with radii.
                const double x = (a.x + b.x) / 2, y = (a.y + b.y) / 2;
                // Within 1.1 steps there are two or three places if they are evenly spaced. Each
                // interval is printed with both of its ends and their normals, to see which nail
                // led the outline astray.
                for (std::size_t c2 = 0; c2 < field.places.size(); ++c2) if (std::abs(field.places[c2] - x) < 1.1 * (field.places[1] - field.places[0])) { std::printf("    place %g:", field.places[c2]); for (auto& iv : field.radialNails[c2]) std::printf(" [%g (%.2f %.2f) %g (%.2f %.2f)]", iv.low.place, iv.low.normal.x, iv.low.normal.y, iv.high.place, iv.high.normal.x, iv.high.normal.y); std::puts(""); }
                // The same for the nails along the axis, at radii within 1.5 steps of the middle.
                for (std::size_t r = 1; r < field.radii.size(); ++r) if (std::abs(field.radii[r] - y) < 1.5 * (field.radii[3] - field.radii[2])) { std::printf("    radius %g:", field.radii[r]); for (auto& iv : field.axialNails[r]) std::printf(" [%g (%.2f %.2f) %g (%.2f %.2f)]", iv.low.place, iv.low.normal.x, iv.low.normal.y, iv.high.place, iv.high.normal.x, iv.high.normal.y); std::puts(""); }
            }
        }
    }
}
