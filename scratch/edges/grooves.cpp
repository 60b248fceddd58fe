// grooves FALL [TIP ANGLE NAILS]: V grooves with a narrow floor that falls by FALL degrees, in many directions: how much of the line on
// each side of the floor there is (percent), left | right; and what runs across it. FIELD=1: on a height field.
#include "../judgeL/frame.inc"
#include "../judgeL/ways.inc"
#include <qdVerifierUtil/src/interface/qdvAbstractRenderer.h>
struct Lines : VerifierUtil::qdvAbstractRenderer
{
    std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderLine>> lines;
    void DeleteGroup(std::uint32_t g) override { lines.erase(g); }
    void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t, const VerifierUtil::qdvRenderAttributeArrays&) override {}
    void UpdateLines(std::uint32_t g, const VerifierUtil::qdvRenderLine* a, std::size_t n) override { lines[g].assign(a, a + n); }
};
int main(int n, char** w)
{
    const double fall = n > 1 ? std::atof(w[1]) : 12, tip = n > 2 ? std::atof(w[2]) : 0.3, angle = n > 3 ? std::atof(w[3]) : 30, nails = n > 4 ? std::atof(w[4]) : 0.16;
    for (int d = 0; d <= 90; d += 9)
    {
        Host h;
        std::getenv("FIELD") ? h.Field(nails, {12, 12, 8}, {-12, -12, 0}) : h.Block(nails, {12, 12, 8}, {-12, -12, 0});
        h.Use(angle > 0 ? Cone(tip, angle, 12) : End(tip), 1);
        const float a = d * kPi / 180 + 0.003f, s = std::tan(fall * kPi / 180);
        const P way = On(0, 0, 1, a, 0), side{-way.y, way.x, 0};
        h.Cut(way * -20.f + P{0.05f, 0.02f, 4 + 20 * s}, way * 20.f + P{0.05f, 0.02f, 4 - 20 * s});
        h.Go();
        Lines r;
        h.e->Render(&r);
        double left = 0, right = 0, across = 0, off = 0;
        for (const auto& [g, all] : r.lines)
            for (const auto& l : all)
            {
                const P m = (l.start + l.end) / 2 - P{0.05f, 0.02f, 0}, v = l.end - l.start;
                if (std::abs(Dot(m, way)) > 8 || std::abs(Dot(m, side)) > tip / 2 + nails || std::abs(m.x) > 11 || std::abs(m.y) > 11) continue;
                (Dot(m, side) > 0 ? left : right) += std::abs(Dot(v, way));
                across += std::abs(Dot(v, side));
            }
        std::printf("%3d:%4.0f |%4.0f  %4.1f\n", d, left / 0.16, right / 0.16, across);
    }
}
