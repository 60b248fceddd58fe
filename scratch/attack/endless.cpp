// Cylinders and stepped shafts that are (nearly) endless.
#include "shop.h"
using namespace cadcam; using Pt = qdTPoint2d<double>;
// Tries four tool profiles with ever larger heights and prints the profile's element count and
// box, then the stock volume after one cut. A refusal is printed in place of what is still to
// come, so a row shows how far its case got.
int main()
{
    // 3e38 lies just below the largest float, while 1e100 fits only a double.
    for (double h : {1e3, 1e6, 1e8, 1e9, 1e10, 1e12, 1e15, 1e20, 1e30, 3e38, 1e100})
        for (int kind = 0; kind < 4; ++kind)
        {
            std::vector<Pt> p = kind == 0 ? std::vector<Pt>{{5, 0}, {5, h}} : kind == 1 ? std::vector<Pt>{{5, 0}, {5, 20}, {8, 20}, {8, h}} : kind == 2 ? std::vector<Pt>{{0, 0}, {5, 3}, {5, 20}, {8, 30}, {8, h}, {0, h}} : std::vector<Pt>{{5, 0}, {h, h}};
            std::printf("%g kind %d: ", h, kind);
            try {
                const qdRevolvedSolidDefinition<double> solid{qd2dPolyLine<double>(p), kMetric};
                const qdGenericRevolvedTool tool(qdHolderDefinition<double>{kMetric}, qdArborDefinition<double>{kMetric}, qdToolShaft::Shaft{misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(solid)}, kMetric);
                std::printf("%zu elements, box %g %g; ", solid.GetProfile().GetElements().size(), solid.GetProfile().GetBoundingBox().GetMaxX(), solid.GetProfile().GetBoundingBox().GetMaxY());
                auto e = NewEngine(); e->SetPrecision(0.5f); e->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e->SetStockCube({0, 0, 0}, {60, 40, 20}, {0, 0, 0}, {60, 40, 20});
                e->SetTool(misc::MakeAutoPointer<qdGenericRevolvedTool>(tool), 0); e->Cut({{20, 20, 5}, {}}, {{40, 20, 5}, {}});
                // The tip is at z 5 and the block ends at 20, so only the lowest 15 of a profile
                // can cut. Kinds 0 and 1 differ only above that and should both leave about 43822,
                // whatever the height.
                std::printf("%.1f", e->GetCurrentStockVolume());
            } catch (const misc::qdException& x) { std::printf("%s", x.GetFullMessage().ToUtf8().c_str()); }
            std::printf("\n");
        }
}
