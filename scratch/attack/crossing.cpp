// A cutter whose drawing crosses itself by 0.02 at a step, drawn upwards and downwards: what it cuts, and its mesh.
#include "shop.h"
#include "geometry2d/qd2dArc.h"
using namespace cadcam;
using Pt = qdTPoint2d<double>;
// Builds a stepped cutter from four drawings and prints what it removes in a level move and then
// in a rising, leaning one. Bit 0 of the kind reverses the point order, and bit 1 takes a plain
// step in place of the crossing one, for comparison. A drawing that is refused prints its message
// and the next kind goes on.
int main()
{
    for (int kind = 0; kind < 4; ++kind)
    {
        // The line from (6, 10) to (3.99, 9.99) passes the wall at x = 4 by 0.01 before it turns
        // outwards again.
        std::vector<Pt> up{{0, 0}, {4, 0}, {4, 10}, {6, 10}, {3.99, 9.99}, {6, 12}, {6, 30}, {0, 30}};
        if (kind & 2) up = {{0, 0}, {4, 0}, {4, 10}, {6, 10}, {6, 30}, {0, 30}};
        if (kind & 1) std::reverse(up.begin(), up.end());
        qd2dPolyLine<double> line(up);
        try {
            const qdRevolvedSolidDefinition<double> solid(line, kMetric);
            const qdGenericRevolvedTool tool(qdHolderDefinition<double>{kMetric}, qdArborDefinition<double>{kMetric}, qdToolShaft::Shaft{misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(solid)}, kMetric);
            auto e = NewEngine(); e->SetPrecision(0.25f); e->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
            e->SetStockCube({0, 0, 0}, {60, 40, 20}, {0, 0, 0}, {60, 40, 20});
            e->SetTool(misc::MakeAutoPointer<qdGenericRevolvedTool>(tool), 0);
            const double before = e->GetCurrentStockVolume();
            e->Cut({{20, 20, 5}, {}}, {{40, 20, 5}, {}});
            const double level = before - e->GetCurrentStockVolume();
            // Works on the stock the level move left, so the second number printed is the sum of
            // both moves.
            e->Cut({{20, 20, 5}, {}}, {{40, 20, 8}, Q::FromDirection({0.1f, 0.1f, 1})});
            std::printf("kind %d: level %.1f leaning %.1f", kind, level, before - e->GetCurrentStockVolume());
            std::printf("\n");
        } catch (const misc::qdException& x) { std::printf("kind %d: %s\n", kind, x.GetFullMessage().ToUtf8().c_str()); }
    }
}
