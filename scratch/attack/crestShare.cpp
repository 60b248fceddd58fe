// How much of a thin crest the mesh shows on average, with upright nails only, by its width and angle. Compare two versions.
#include "shop.h"
// Measures which part of a thin crest's volume reaches the mesh, for five widths and six angles.
// Slots on both sides clear the upper half of the block and leave the crest, and twelve shifts by
// a twelfth of the precision average out where it lies on the grid.
int main()
{
    for (double w : {0.3, 0.5, 0.8, 1.0, 1.3}) for (double tilt : {0., 0.02, 5., 15., 30., 44.})
    {
        double sum = 0, squares = 0; const int n = 12;
        for (int i = 0; i < n; ++i)
        {
            auto e = NewEngine(); e->SetPrecision(1); e->ForceDataModel(VerifierUtil::QDV_FM_EXTFIELD); e->SetStockCube({0, 0, 0}, {40, 40, 12}, {0, 0, 0}, {40, 40, 12}); e->SetCollisionTolerance(0);
            e->SetTool(misc::MakeAutoPointer<cadcam::qdEndMill>(6., cadcam::MakeCylinderHolder(50, 30, kMetric), 40, 40, cadcam::MakeCylinderArbor(6, 4, kMetric), kMetric), 0);
            const double a = tilt * kPi / 180, dx = std::cos(a), dy = std::sin(a), m = 20 + i / double(n);
            // Slots 6 wide and 5 apart overlap by 1, so nothing but the crest stays above z 6.
            for (int k = 0; k < 8; ++k) for (int side = -1; side <= 1; side += 2) { const double o = side * ((6 + w) / 2 + 5 * k), x = 20 - dy * o, y = m + dx * o; e->Cut({{float(x - 60 * dx), float(y - 60 * dy), 6}, {}}, {{float(x + 60 * dx), float(y + 60 * dy), 6}, {}}); }
            const double share = (MeshVolume(*e->GetMesh(nullptr, 0, false)) - 40 * 40 * 6) / (w * 6 * 40 / std::cos(a)); sum += share; squares += share * share;
        }
        // Rounding can turn a tiny variance negative, hence the lower bound before the root.
        std::printf("w %.1f tilt %5.2f: share %.3f +- %.3f\n", w, tilt, sum / n, std::sqrt(std::max(0., squares / n - sum * sum / n / n)));
    }
}
