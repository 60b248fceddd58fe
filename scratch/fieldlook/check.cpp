// check: how far the picture's triangles of a torus-shaped fillet stray, by place and by normal
#define main gallery_main
#include "gallery.cpp"
#undef main
#include <qdVerifierUtil/src/interface/qdvAbstractRenderer.h>
// Measures how well rendered triangles follow a known rounded shape. The renderer only collects
// the triangles, which main gets from a small cut made through Host. main then picks the corners
// near one quarter of the fillet and compares each with the exact surface, a ring of radius 7
// around 61, 41, 11 with a tube radius of 2.
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    std::vector<VerifierUtil::qdvRenderTriangle> all;
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
    void UpdateTrianglesBasic(std::uint32_t, const VerifierUtil::qdvRenderTriangle* t, std::size_t n) override { all.insert(all.end(), t, t + n); }
};
int main(int n, char** w)
{
    const bool shows = n > 1;
    Host h;
    h.Field(0.25f, {80, 60, 20});
    h.Use(Bull(10, 2), 0), h.Round(15, 15, 65, 45, 4, 9);
    h.Go();
    Renderer r;
    h.e->Render(&r);
    double sumN = 0, sumP = 0, worstN = 0, worstP = 0; int count = 0;
    for (const auto& t : r.all)
        for (int i = 0; i < 3; ++i)
        {
            const P p = t.positions[i];
            const P d{p.x - 61, p.y - 41, 0};
            // Keeps corners beyond the centre in both x and y, and leaves out the flat floor and
            // what lies outside the fillet.
            if (d.x < 0.3f || d.y < 0.3f || p.z > 11.3f || p.z < 9.02f || Length(d) < 7.05f || Length(d) > 9.3f) continue;
            const P ring = P{61, 41, 11} + Normalized(d) * 7;
            // Below z 11 the true normal points to the ring's centre line; above it the wall is
            // upright and the normal points to the axis.
            const P out = p.z < 11 ? ring - p : P{} - Normalized(d);
            // A corner at radius 8.2 and z 9.4 is 1.2 and 1.6 from the ring, so 2 away and off by
            // 0. The clamp keeps rounding from pushing the cosine out of the range of acos, and
            // 57.3 turns radians into degrees.
            const double a = std::acos(std::clamp(Dot(Normalized(out), Normalized(t.normals[i])), -1.f, 1.f)) * 57.3, e = p.z < 11 ? std::abs(Length(out) - 2) : std::abs(Length(d) - 9);
            sumN += a, sumP += e, worstN = std::max(worstN, a), worstP = std::max(worstP, e), ++count;
            if (shows && (a > 8 || e > 0.05))
                std::printf("%7.3f %7.3f %6.3f  r %5.3f  off %5.3f  turned %4.1f  n %5.2f %5.2f %5.2f  truth %5.2f %5.2f %5.2f\n", p.x, p.y, p.z, Length(d), e, a, t.normals[i].x, t.normals[i].y, t.normals[i].z, Normalized(out).x, Normalized(out).y, Normalized(out).z);
        }
    std::printf("%d corners: turned %.2f (worst %.1f), off %.4f (worst %.3f)\n", count, sumN / count, worstN, sumP / count, worstP);
}
