// nose: a part of h94's twisted post; how far vertices of the picture at its thin end stray from the true surface, in nail distances
#include "../judgeL/frame.inc"
#include "../judgeL/ways.inc"
#include "../judgeL/cam.inc"
#include "../judgeL/skin.inc"
#include <qdVerifierUtil/src/interface/qdvAbstractRenderer.h>
#include <set>
// Receives the rendered picture and keeps it by group; a new update replaces the group's former
// content.
struct Faces : VerifierUtil::qdvAbstractRenderer
{
    std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderTriangle>> all;
    std::map<std::uint32_t, std::vector<VerifierUtil::qdvRenderLine>> lines;
    void DeleteGroup(std::uint32_t g) override { all.erase(g); }
    void UpdateTriangles(std::uint32_t g, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { all[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t g, const VerifierUtil::qdvRenderLine* a, std::size_t n) override { lines[g].assign(a, a + n); }
};
int main(int n, char** w)
{
    const float twist = n > 1 ? std::atof(w[1]) : 0.3f, nails = 0.14f;
    Host h; h.Block(nails, {12, 8, 24}, {-12, -8, 0});
    const auto turn = [&](float z) { return -0.2f - twist * (z - 4) / 20; };
    // An ellipse with half axes 10 and 1, turned by an angle that changes with height. The sine
    // term slows a near v = 0 and 0.5 to a fifth of its mean pace, which crowds points at the thin
    // ends.
    const auto s = [&](float u, float v) { const float a = 2 * kPi * v - 0.4f * std::sin(4 * kPi * v), z = 4 + 20 * u, k = turn(z), x = 10 * std::cos(a), y = std::sin(a); return P{x * std::cos(k) - y * std::sin(k), x * std::sin(k) + y * std::cos(k), z}; };
    h.Use(Ball(6), 1), Skin(h, s, 0, 1.1f, 60, 0, 1, 160, 3, 0, {}, -1); h.Go();
    Faces f; h.e->Render(&f);
    // Triangles share corners, so exact coordinates serve as a key to count each vertex once.
    std::set<std::array<float, 3>> seen; int bins[40] = {};
    double sum = 0; int count = 0;
    for (auto& [g, all] : f.all) for (auto& t : all) for (auto& p : t.positions)
        if (p.z > 5 && p.z < 23 && seen.insert({p.x, p.y, p.z}).second)
        {
            // Turns the vertex back by the twist at its height, so one upright ellipse serves for
            // all heights.
            const float k = turn(p.z), X = p.x * std::cos(k) + p.y * std::sin(k), Y = -p.x * std::sin(k) + p.y * std::cos(k);
            if (std::abs(X) < 9.85f || std::abs(X) > 10.5f || std::abs(Y) > 0.5f) continue;
            // The ellipse's equation divided by the length of its gradient approximates the
            // distance, positive outside. X = 10.07, Y = 0 gives 0.07, or 0.5 nail distances.
            const float d = (X * X / 100 + Y * Y - 1) / 2 / std::hypot(X / 100, Y) / nails;
            // Bins are 0.1 wide from -2 on; the first and last also take what lies beyond.
            sum += d * d, ++count; ++bins[std::clamp(int(std::floor(d * 10)) + 20, 0, 39)];
            if (n > 2) std::printf("%.3f %.3f z %.3f: %.2f\n", X, Y, p.z, d);
        }
    std::printf("%d vertices, strays by %.3f;", count, std::sqrt(sum / count));
    for (int i = 0; i < 40; ++i) if (bins[i]) std::printf("  %.1f:%d", (i - 20) / 10., bins[i]);
    // Two thin ends of 18 in height make the 36 printed below.
    double length = 0; for (auto& [g, all] : f.lines) for (auto& l : all) if (l.start.z > 5 && l.start.z < 23) length += std::abs(l.end.z - l.start.z);
    std::printf("\nlines %.1f of 36 (each end once)\n", length);
}
