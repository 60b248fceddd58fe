// A grooving tool plunges into a bar. Its blade is well within its own groove, but collides.
#define main main2
#include "/work/desk/breaker/lathe/holders.cpp"
#undef main
int main()
{
    const Q bar{};
    for (double side : {0.3, 0.6, 0.9})
        for (double low : {5., 6., 7.9, 8.5})
        for (float end : {5.f, 2.5f, 1.f, 0.2f})
                {
                    qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e.SetPrecision(0.5); e.SetCollisionTolerance(0); e.SetRapidCollisionTolerance(0);
                    e.SetStockCylinder(40, 9, {0, 0, 0}, bar.Rotate({0, 0, 1}), {}, {}); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
                    // The blade keeps the same margin on both sides of a tip that is 2 wide: 0.3
                    // leaves it from 0.3 to 1.7, 0.9 makes it only 0.2 wide. The insert ends at 8,
                    // so a blade from 8.5 begins behind it and the lower ones overlap it.
                    Tool t = kTools[1]; t.holderThick = 1; t.holder = {{low, side}, {low, 2 - side}, {30, 2 - side}, {30, side}};
                    e.SetTool(Make(t), 1);
                    VerifierUtil::qdvToolBehavior b; e.GetToolBehavior(b, false); b.Flute.SimulateThicknessInTurning = b.Holder.SimulateThicknessInTurning = true; b.Holder.IsCollisionChecked = true; e.SetToolBehavior(b, false);
                    auto at = [&](float x, float z) { return Frame{bar.Rotate({x, 0, z}), bar}; };
                    // The bar's radius is 9, so the move starts outside. At the end radius 0.2 a
                    // blade from 5 stands at 5.2, well inside the bar, with only the groove around
                    // it.
                    e.Cut(at(10, 20), at(end, 20));
                    const auto f = e.GetVerificationResult(); std::printf("blade from %g, %g within, to radius %g: %x\n", low, side, end, f);
                }
}
