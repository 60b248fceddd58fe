// Meshes and cuts of typed tools: print them with two versions and compare.
#include "shop.h"
#include "tests/tools/RevolvedTools.h"
#include "tests/api/MillingHost.h"
#include <random>
using namespace cadcam;
// Prints mesh volumes and cutting results for a fixed set of tools plus random typed ones, as text
// to be compared between two runs. The first loop builds the random tools in millimetres or inches
// and prints the refused ones. The second meshes several part masks of each tool, then makes two
// cuts in a fresh engine. Nothing is judged here. The draws depend on the standard library and on
// the order in which the compiler evaluates arguments, so both runs need the same ones.
int main()
{
    using S = qdTypedRevolvedTool::Shoulder; std::mt19937 r(7);
    RevolvedTools tools = MakeRevolvedTools(); int refused = 0;
    // A quarter of the values stay as drawn, a quarter are rounded to thousandths and half to
    // whole numbers, which makes equal sizes likely.
    auto n = [&](double a, double b) { const double x = std::uniform_real_distribution<>(a, b)(r); switch (r() % 4) { case 0: return x; case 1: return std::round(x * 1000) / 1000; default: return std::max(a, std::round(x)); } };
    for (int i = 0; i < 260; ++i)
    {
        // Every fifth tool is in inches. Its sizes are divided by 25.4, so 10 becomes about 0.394
        // and the tool stays as large as a metric one.
        const bool inch = i % 5 == 0; const double f = inch ? 1 / 25.4 : 1; const auto u = inch ? measures::qdMeasurable::Units::Inch : kMetric;
        // A third of the tools have a shoulder exactly as long as the flute, and a third have sd
        // larger than d by only 1e-5 or 1e-3 mm. The rest may have sd smaller than d.
        const double d = n(2, 20) * f, flute = n(4, 30) * f, shoulder = flute + (r() % 3 ? n(1, 30) * f : 0), sd = r() % 3 == 0 ? d + (r() % 2 ? 1e-5 : 1e-3) * f : n(1, 25) * f;
        const auto holder = MakeCylinderHolder(n(10, 50) * f, n(5, 40) * f, u); const auto arbor = MakeCylinderArbor(r() % 2 ? sd : n(3, 20) * f, n(1, 10) * f, u);
        // The try is inside the loop, so a refused tool only leaves a line in the output. Later
        // tools move up, and the numbers printed below are places in tools, not values of this i.
        try {
            switch (i % 7) {
            case 0: tools.push_back(misc::MakeAutoPointer<qdDrill>(d, holder, shoulder, flute, arbor, n(60, 170), S(sd, flute, u), u)); break;
            case 1: tools.push_back(misc::MakeAutoPointer<qdSpherMill>(d, holder, shoulder, flute, arbor, S(sd, flute, u), u)); break;
            case 2: tools.push_back(misc::MakeAutoPointer<qdSlotMill>(d, holder, flute, arbor, 0.1 * d, qdCornerRadiusType::Corner, shoulder, S(sd, flute, u), u)); break;
            case 3: tools.push_back(misc::MakeAutoPointer<qdLolMill>(d, holder, shoulder, flute, arbor, 0.7 * d, S(sd, flute, u), u)); break;
            case 4: tools.push_back(misc::MakeAutoPointer<qdEndMill>(d, holder, shoulder, flute, arbor, u)); break;
            // The flute is held to a third of d, so it is shorter than half the diameter.
            case 5: tools.push_back(misc::MakeAutoPointer<qdSpherMill>(d, holder, shoulder, std::min(flute, d / 3), arbor, u)); break;
            case 6: tools.push_back(misc::MakeAutoPointer<qdDrill>(d, holder, shoulder, flute, arbor, 180.0, S(sd, flute, u), u)); break;
            }
            if (getenv("V")) std::printf("tool %zu d %g flute %g shoulder %g sd %g\n", tools.size() - 1, d, flute, shoulder, sd);
        } catch (const misc::qdException& x) { std::printf("refused %d %s\n", i, x.GetFullMessage().ToUtf8().c_str()); }
    }
    int i = 0;
    for (const auto& tool : tools)
    {
        std::printf("%d %s", i++, typeid(*tool).name() + 10);
        try {
            // Takes four single bits of the mask, then the first two together and all four. The
            // mesh tolerance follows the tool's diameter, so small and large tools are meshed
            // about equally finely.
            for (int mask : {1, 2, 4, 8, 3, 15}) { const auto m = CreateToolMesh(*tool, mask, 0.01 * tool->GetToolDiameter()); double w = 0; std::map<std::pair<unsigned, unsigned>, int> e; const auto& p = m->GetPoints();
                for (const auto& t : m->GetTriangles()) { const auto& v = t.vertexIndices; w += Dot(p[v[0]], Cross(p[v[1]], p[v[2]])) / 6; for (int k = 0; k < 3; ++k) { unsigned a = v[k], b = v[(k + 1) % 3]; if (a < b) ++e[{a, b}]; else --e[{b, a}]; } }
                int open = 0; for (auto& [k, c] : e) open += c != 0; std::printf(" %.4g%s", w, open ? "OPEN" : "");
                // V picks a tool by its number, which is i - 1 because i has already moved on, and
                // M picks the mask, 1 if unset. Rounding the radius lets the points around one
                // ring fall together in the set, so each ring prints once.
                if (getenv("V") && atoi(getenv("V")) == i - 1 && mask == (getenv("M") ? atoi(getenv("M")) : 1)) { std::set<std::pair<float, float>> q; for (auto& v : p) q.insert({float(v.z), float(std::round(std::hypot(v.x, v.y) * 1e5) / 1e5)}); for (auto& [z, x] : q) std::printf("\n  z %g r %g", z, x); } }
            // A new engine and stock for each tool keep one tool's cuts out of the next one's
            // figures.
            auto e = NewEngine(); e->SetPrecision(0.5f); e->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e->SetStockCube({0, 0, 0}, {60, 50, 40}, {0, 0, 0}, {60, 50, 40});
            // The behavior is read first and written back with only the three collision flags
            // changed, so its other settings stay.
            e->SetCollisionTolerance(0.1f); e->SetTool(tool, 0); VerifierUtil::qdvToolBehavior b; e->GetToolBehavior(b, false); b.Shaft.IsCollisionChecked = b.Arbor.IsCollisionChecked = b.Holder.IsCollisionChecked = true; e->SetToolBehavior(b, false);
            // Plunges from z 50, above the stock top at 40, down to 10.
            e->Cut({{20, 25, 50}, {}}, {{20, 25, 10}, {}}); std::printf(" | %.0f %x", e->GetCurrentStockVolume(), e->GetVerificationResult());
            // Works on the stock the plunge left, so a difference there carries over into this
            // volume. The axis tilts further during the move.
            e->Cut({{20, 25, 30}, Q::FromDirection({0.3f, 0, 1})}, {{40, 25, 25}, Q::FromDirection({0.3f, 0.2f, 1})}); std::printf(" %.0f %x", e->GetCurrentStockVolume(), e->GetVerificationResult());
        } catch (const misc::qdException& x) { std::printf(" %s", x.GetFullMessage().ToUtf8().c_str()); }
        std::printf("\n");
    }
}
