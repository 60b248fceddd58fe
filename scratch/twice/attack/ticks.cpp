// Ticks of a control: a mill that goes down or ahead by little each move. What does each move report?
#include "/work/desk/judgeH/frame.inc"
// Runs a mill through 100 tiny moves per case and sums up what the engine reports for each:
// whether material went and how much volume. Every case has its own host and block, so none sees
// the cuts of another. Each move is buffered and simulated alone, which ties the results to that
// one move.
int main(int, char**)
{
    // The step is the way from a to b over n: 0.08 down in 100 moves is 0.0008 each.
    struct Case { const char* what; float nails; P a, b; int n; int tool; } cases[] = {
        {"plunge by 0.0008 a move, nails 0.12", 0.12f, {10, 10, 8}, {10, 10, 7.92f}, 100, 0},
        {"plunge by 0.002 a move, nails 0.5", 0.5f, {10, 10, 8}, {10, 10, 7.8f}, 100, 0},
        {"ramp by 2 degrees, 0.02 a move, nails 0.12", 0.12f, {8, 10, 8}, {10, 10, 7.93f}, 100, 0},
        {"ball along a groove, 0.002 a move, nails 0.12", 0.12f, {8, 10, 8}, {8.2f, 10, 8}, 100, 1},
        {"ball down, 0.001 a move, nails 0.12", 0.12f, {8, 10, 8}, {8, 10, 7.9f}, 100, 1},
    };
    for (const auto& c : cases)
    {
        Host h; h.Block(c.nails, {20, 20, 10});
        h.e->EnableVolumeTracking(true);
        h.e->SetTool(c.tool ? Ball(6) : End(6), 1);
        std::vector<VerifierUtil::VerificationResult> r;
        // Brings the mill down from above the block first, so the loop measures only the small
        // moves.
        h.e->BufferedCut({{c.a.x, c.a.y, 12}, {}}, {c.a, {}}), h.e->SimulateBufferedCuts(r);
        const float before = h.e->GetCurrentStockVolume();
        int cutting = 0; double sum = 0, least = 1e9, most = 0; std::vector<float> all;
        for (int i = 0; i < c.n; ++i)
        {
            // Drops older results, as at(0) below must be this move's.
            r.clear();
            h.e->BufferedCut({c.a + (c.b - c.a) * (float(i) / c.n), {}}, {c.a + (c.b - c.a) * (float(i + 1) / c.n), {}});
            h.e->SimulateBufferedCuts(r);
            std::vector<float> v; h.e->GetRemovedVolumes(v);
            cutting += r.at(0).removedMaterial;
            sum += v.at(0), least = std::min<double>(least, v[0]), most = std::max<double>(most, v[0]), all.push_back(v[0]);
        }
        std::printf("%-48s %3d of %d moves removed something; volumes %.5f to %.5f, sum %.4f\n", c.what, cutting, c.n, least, most, sum);
    }
}
