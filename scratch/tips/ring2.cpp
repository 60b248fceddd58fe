// ring [SLOPE...]: the foot of a turned shoulder for nose radii from 1 to 2.4 nails: is it one thing all around? Lines: part of the ring; torn: area with false light, in nails a length of the ring
#include "/work/desk/judgeH/frame.inc"
#include <qdVerifierUtil/src/interface/qdvAbstractRenderer.h>
using VerifierUtil::qdvRenderLine; using VerifierUtil::qdvRenderTriangle;
// Holds the picture by group; since updates replace and deletions erase, the sums below see no
// outdated triangles or lines.
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { t.erase(g), l.erase(g); }
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t g, const qdvRenderLine* a, std::size_t n) override { l[g].assign(a, a + n); }
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> t; std::map<std::uint32_t, std::vector<qdvRenderLine>> l;
};
int main(int n, char** w)
{
    // sum and bad run over all slopes, radii and shifts, for the last line of output.
    const float d = 0.12f, shaft = 7; double sum = 0; int bad = 0;
    for (int k = 1; k < n; ++k)
    {
        const float slope = atof(w[k]) * kPi / 180;
        for (const float r : {1.33f, 1.43f, 1.5f, 1.6f, 1.67f, 1.71f})
        {
            std::printf("%4s R %.2f:", w[k], r);
            for (const float shift : {0.f, 0.2f, 0.5f, 0.8f, 1.17f})
            {
                // A shift above 1 also moves the shaft by half a nail: 1.17 gives z0 8.14 and s
                // 7.06 instead of 7.
                Host h; const float R = r * d, z0 = 8 + shift * d, s = shaft + (shift > 1 ? 0.5f * d : 0);
                // The nose's centre goes down at s + R, which leaves a shaft of radius s, then
                // outwards, falling by the slope. OnSimulationEnded comes before the picture is
                // taken.
                h.Bar(d, 10, 14); h.Use(Diamond(R), 1); h.Turn({{s + R, 16}, {s + R, z0 + R}, {s + R + 5, z0 + R - 5 * std::tan(slope)}}); h.Go(); h.e->OnSimulationEnded();
                Renderer p; h.e->Render(&p);
                // C is the centre of the fillet, with the distance from the axis as x. top is the
                // angle of the shoulder's normal: 90 degrees for a level shoulder, 70 for a slope
                // of 20.
                const P C{s + R, 0, z0 + R}; const float top = kPi / 2 - slope; const float ring = 2 * kPi * s;
                double line = 0, round = 0, sharp = 0;
                // A line belongs to the foot if its middle lies near C in the plane of radius and
                // height; then its whole length counts.
                for (auto& [g, all] : p.l) for (auto& a : all) { const P m = (a.start + a.end) / 2; if (std::hypot(std::hypot(m.x, m.y) - C.x, m.z - C.z) < R * 1.6f + d) line += Length(a.end - a.start); }
                for (auto& [g, all] : p.t) for (auto& a : all) { const float area = Length(Cross(a.positions[1] - a.positions[0], a.positions[2] - a.positions[0])) / 6;
                    for (int i = 0; i < 3; ++i) { const P q = a.positions[i], nn = a.normals[i]; const float rho = std::hypot(q.x, q.y); if (std::hypot(rho - C.x, q.z - C.z) > R * 1.6f + 2 * d) continue;
                        // The normal is reduced to its radial and its axial part, so one angle
                        // serves all around the ring: 0 is straight out from the shaft.
                        const float have = std::atan2(nn.z, (nn.x * q.x + nn.y * q.y) / rho);
                        // On the fillet the normal points to C; beyond its ends the clamp gives
                        // the shaft's 0 or the shoulder's top. The added turn keeps shoulder
                        // points a little above C from being taken for the shaft.
                        float angle = std::atan2(C.z - q.z, C.x - rho); if (angle < -kPi / 2 - 0.3f) angle += 2 * kPi; const float ideal = std::clamp(angle, 0.f, top);
                        // Each corner is held against a round foot and against a sharp one, the
                        // latter with half the tolerance.
                        const float limit = 0.3f; if (std::abs(have - ideal) > limit) round += area; if (std::min(std::abs(have), std::abs(have - top)) > limit / 2) sharp += area; } }
                // Either form of foot is accepted, so the smaller error counts, in square nails. A
                // line must be absent or go all around: L 0.6 is torn, L 0.0005 with T 0.2 is not.
                const double L = line / ring, T = std::min(round, sharp) / d / d; const bool torn = (L > 0.001 && L < 0.995) || L > 1.005 || T > 0.5; sum += T, bad += torn;
                std::printf("  %5.3f %6.1f%c", L, T, torn ? '*' : ' ');
            }
            std::puts(""); std::fflush(stdout);
        }
    }
    std::printf("torn %d, false light %.2f\n", bad, sum);
}
