// A facing tool plunges along the face of a bar: its holder is behind its insert. When does it collide?
#define main main2
#include "/work/desk/breaker/lathe/holders.cpp"
#undef main
int main()
{
    for (double thick : {1.5, 6.}) for (float precision : {0.5f, 0.3f}) for (float z : {34.f, 34.8f, 34.99f, 35.f, 35.01f, 35.2f, 36.f}) {
        qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); e.SetPrecision(precision); e.SetCollisionTolerance(0); e.SetRapidCollisionTolerance(0);
        e.SetStockCylinder(39, 15, {0, 0, 0}, {0, 0, 1}, {}, {}); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
        Tool t = kTools[3]; t.holderThick = thick; e.SetTool(Make(t), 1);
        VerifierUtil::qdvToolBehavior b; e.GetToolBehavior(b, false); b.Flute.SimulateThicknessInTurning = b.Holder.SimulateThicknessInTurning = true; b.Holder.IsCollisionChecked = true; e.SetToolBehavior(b, false);
        e.Cut({{16, 0, z}, {}}, {{5, 0, z}, {}});
        std::printf("thick %g precision %g top of the insert %+.2f from the face: %x\n", thick, precision, z + 4 - 39, e.GetVerificationResult());
    }
}
