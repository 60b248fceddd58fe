/*
 * Cuts four equal holes into a block, each with an end mill, a chamfer mill and a toothed cutter
 * that goes round the hole's axis, and then draws a close view of each rim. All cuts go to one
 * engine, so the pictures come after the last hole and show the finished block.
 */
#include "/work/desk/flecks/j/frame.inc"
#include "tests/api/MillingHost.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
int main(int c, char** v)
{
    Canvas canvas;
    constexpr auto kMetric = MillingHost::kMetric;
    constexpr float kTop = 29.5f;
    MillingHost host({0, 0, 0}, {56, 56, kTop}, 0.3f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // Radius and height of the profile: three crests of radius 4 with roots of 2.7 between them,
    // 1.75 apart, then a plain shank up to 50.
    const std::array<cadcam::qdTPoint2d<double>, 13> teeth{{{0, 0}, {2.7, 0}, {4, 0.76}, {4, 0.98}, {2.7, 1.74},
        {4, 2.51}, {4, 2.73}, {2.7, 3.49}, {4, 4.26}, {4, 4.48}, {2.7, 5.24}, {2.7, 50}, {0, 50}}};
    const auto cutter = cadcam::MakeRevolvedSolidFromPoints(teeth, kMetric);
    const std::array<cadcam::qdTPoint2d<float>, 4> holes{{{14, 14}, {42, 14}, {14, 42}, {42, 42}}};
    for (const auto& [x, y] : holes)
    {
        host.engine->SetTool(host.MakeEndMill(10.2, 80), 0);
        host.engine->Cut(host.At(x, y, 40), host.At(x, y, -1));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdChamferMill>(0.2, cadcam::MakeCylinderHolder(40, 30, kMetric), 60, 12,
                cadcam::MakeCylinderArbor(8, 5, kMetric), 0, 45, 14, cadcam::qdCornerRadiusType::None, kMetric),
            1);
        host.engine->Cut(host.At(x, y, 40), host.At(x, y, kTop - 6.1f));
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
                cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
                cadcam::qdCuttingPartDefinition<double>(cutter), kMetric),
            2);
        // The cutter stands 2 beside the hole's axis, so its crests reach a radius of 6 and its
        // roots 4.7. The 1.75 equals the distance of the teeth.
        host.engine->CircularSweepCut(host.At(x + 2, y, 23), 360, {x, y, 23}, {0, 0, 1}, 1.75f, 0);
    }
    for (int i = 0; i < 4; ++i) { View w; w.x = holes[i].x + 5.4f, w.y = holes[i].y + 0.6f, w.z = kTop, w.extent = 3, w.tilt = 0, w.turn = 0; canvas.Draw(*host.engine, w, std::string(v[1]) + std::to_string(i) + ".png"); }
}
