// Thin crests between slots and steps, at any angle: meshes must be closed, with the volume of the solid, and near it.
#include "shop.h"
#include <random>
// Cuts two parallel slots with a random crest between them and compares the mesh volume with the
// one worked out by hand, also counting open edges. A seed fixes one case, so a printed case can
// be repeated with COUNT 1. The last line sums up the whole range.
int main(int argc, char** argv)
{
    const int first = atoi(argv[1]), count = atoi(argv[2]); int open = 0; double sum = 0, worst = 0; int worstSeed = 0;
    for (int seed = first; seed < first + count; ++seed)
    {
        std::mt19937 r(seed); auto u = [&](double a, double b) { return std::uniform_real_distribution<>(a, b)(r); };
        const float p = 1; auto e = NewEngine(); e->SetPrecision(p); e->ForceDataModel(r() % 3 ? VerifierUtil::QDV_FM_DEXELBLOCK : VerifierUtil::QDV_FM_EXTFIELD);
        e->SetStockCube({0, 0, 0}, {40, 40, 12}, {0, 0, 0}, {40, 40, 12}); e->SetCollisionTolerance(0);
        const double d = r() % 2 ? 6 : u(3, 8); e->SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(d, cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 40, cadcam::MakeCylinderArbor(d, 4, kMetric), kMetric), 0);
        const double w = r() % 3 == 0 ? 0.5 : u(0.05, 1.5), tilt = r() % 2 ? 0 : r() % 2 ? 0.02 : u(-20, 20), z1 = r() % 2 ? 6 : u(2, 11), z2 = r() % 3 ? z1 : u(2, 11); const double a = tilt * kPi / 180; const double m = r() % 2 ? 20 : u(18, 22);
        const double dx = std::cos(a), dy = std::sin(a);
        for (int side = -1; side <= 1; side += 2) { const double o = side * (d + w) / 2; const double x = 20 - dy * o, y = m + dx * o; const float z = side < 0 ? z1 : z2;
            e->Cut({{float(x - 60 * dx), float(y - 60 * dy), z}, {}}, {{float(x + 60 * dx), float(y + 60 * dy), z}, {}}); }
        // The depths are 12 - z1 and 12 - z2. With d 6, both z at 6 and no tilt this is 40 * 6 *
        // 12 = 2880, leaving 16320. The formula needs slots that stay clear of the two other
        // sides: at the extremes of d, w, tilt and m the outer edge still ends about 1.4 before
        // them.
        const double cut = 40 / std::cos(a) * d * (24 - z1 - z2); // both slots leave through the same sides
        const double expected = 40 * 40 * 12 - cut; const auto mesh = e->GetMesh(nullptr, 0, false); const double found = MeshVolume(*mesh); const int gaps = OpenEdges(*mesh);
        // Divided by the block's length of 40, the error reads as an area of the cross section.
        open += gaps != 0; const double off = std::abs(found - expected) / 40; sum += off; if (off > worst) { worst = off; worstSeed = seed; }
        if (gaps || off > 0.0) std::printf("%d: %.4f w %.3f tilt %.3f z %.2f %.2f d %.2f: %.1f instead of %.1f, %d open %s\n", seed, off, w, tilt, z1, z2, d, found, expected, gaps, e->GetDataModel() == VerifierUtil::QDV_FM_DEXELBLOCK ? "block" : "field");
    }
    std::printf("# mean %.4f mm2 worst %.3f (%d), %d open\n", sum / count, worst, worstSeed, open);
}
