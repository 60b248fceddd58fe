// mill: the foot of milled walls for fillets from 1.2 to 2 nails: is it one thing all along? Lines: part of the foot; torn: area with false light, in square nails
#include "/work/desk/judgeH/frame.inc"
#include <qdVerifierUtil/src/interface/qdvAbstractRenderer.h>
using VerifierUtil::qdvRenderLine; using VerifierUtil::qdvRenderTriangle;
// Keeps the latest triangles and lines of each group. An update replaces the whole group, so after
// Render the two maps hold the current picture.
struct Renderer : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { t.erase(g), l.erase(g); }
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t g, const qdvRenderLine* a, std::size_t n) override { l[g].assign(a, a + n); }
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> t; std::map<std::uint32_t, std::vector<qdvRenderLine>> l;
};
int main(int n, char** w)
{
    const float d = 0.2f, top = 6; double sum = 0; int bad = 0;
    const char* only = std::getenv("ONE");
    for (const char* shape : {"boss", "bore", "0", "3", "20", "45"})
    {
        // Only the part of ONE before its first comma counts. strtok writes into its text, hence
        // the copy of the environment's string.
        if (only && std::string(shape) != std::strtok(strdup(only), ",")) continue;
        for (const float r : {1.2f, 1.33f, 1.43f, 1.5f, 1.6f, 1.67f, 1.71f, 1.8f, 2.f})
        {
            std::printf("%4s R %.2f:", shape, r);
            for (const float shift : {0.f, 0.2f, 0.5f, 0.8f})
            {
                // The shift moves floor and wall by parts of a nail, so that they fall differently
                // between the nails: 0.5 gives z 3.1 and c.x 10.41.
                Host h; const float R = r * d, z = 3 + shift * d; const P c{10.31f + shift * d, 9.87f, 0}; const float B = 5; const float T = 3; // mill of diameter 6
                h.Block(d, {20, 20, top}); h.Use(Bull(2 * T, R), 1);
                // The second letter is tested first: a shape such as "0" ends there, and its third
                // character must not be read.
                const bool isBoss = shape[1] == 'o' && shape[2] == 's', isBore = shape[1] == 'o' && !isBoss;
                // For a straight wall, way runs along it and out points to the side where the mill
                // goes.
                const float a = isBoss || isBore ? 0 : std::atof(shape) * kPi / 180; const P way{std::cos(a), std::sin(a), 0}, out{std::sin(a), -std::cos(a), 0};
                float length;
                // The mill's centre runs at 8 around a boss and at 2 in a bore; with its radius of
                // 3 both leave a wall of radius 5.
                if (isBoss) h.Circle(c.x, c.y, B + T, z), length = 2 * kPi * B;
                else if (isBore) h.Circle(c.x, c.y, B - T, z), length = 2 * kPi * B;
                else h.Cut(c + out * T - way * 5 + P{0, 0, z}, c + out * T + way * 5 + P{0, 0, z}), length = 10;
                h.Go(); h.e->OnSimulationEnded();
                // Brings all shapes to one cross-section, so the tests below need no cases. A
                // point at radius 5.2 and 0.1 above the floor of a boss becomes {0.2, 0, 0.1}.
                // Round walls give 0 along the wall and so pass the length test in near.
                const auto local = [&](const P& p, P& normal) -> P { // from the wall, along, up; normal points from the wall
                    if (isBoss || isBore) { const P q{p.x - c.x, p.y - c.y, 0}; const float rho = Length(q); normal = q * ((isBoss ? 1 : -1) / rho); return {isBoss ? rho - B : B - rho, 0, p.z - z}; }
                    normal = out; return {Dot(p - c, out), Dot(p - c, way), p.z - z}; };
                Renderer p; h.e->Render(&p); P nn;
                double line = 0, round = 0, sharp = 0;
                // The fillet's centre is at R, R from wall and floor. The last condition keeps the
                // upper rim of the wall out.
                const auto near = [&](const P& q) { return std::abs(q.y) < 5 && std::hypot(q.x - R, q.z - R) < R * 1.6f + 2 * d && q.z < top - z - d; };
                for (auto& [g, all] : p.l) for (auto& a : all) if (near(local((a.start + a.end) / 2, nn))) line += Length(a.end - a.start);
                // Half the cross product is the triangle's area; a third of that goes to each
                // corner, which is judged by itself.
                for (auto& [g, all] : p.t) for (auto& a : all) { const float area = Length(Cross(a.positions[1] - a.positions[0], a.positions[2] - a.positions[0])) / 6;
                    for (int i = 0; i < 3; ++i) { const P q = local(a.positions[i], nn); if (!near(q)) continue;
                        // 0 is a normal straight out of the wall, pi / 2 one straight up from the
                        // floor.
                        const float have = std::atan2(a.normals[i].z, Dot(a.normals[i], nn));
                        // On the fillet the normal points to its centre: with R 0.3, a point at
                        // 0.088, 0.088 gives 45 degrees. Floor points slightly higher than R come
                        // out near -pi; without the full turn added they would be clamped to the
                        // wall's 0 instead of pi / 2.
                        float angle = std::atan2(R - q.z, R - q.x); if (angle < -kPi / 2 - 0.3f) angle += 2 * kPi; const float ideal = std::clamp(angle, 0.f, kPi / 2);
                        // round gathers what is wrong for a fillet, sharp what is wrong for a
                        // plain corner, where only the two end angles are right.
                        const float limit = 0.3f; if (std::abs(have - ideal) > limit) round += area; if (std::min(std::abs(have), std::abs(have - kPi / 2)) > limit / 2) sharp += area; } }
                // The foot may be shown as a fillet or as a corner, so only the smaller error
                // counts. Likewise a line may be missing or complete, but not partial: L 0.5 is
                // torn, L 0 with F 0.4 is not.
                const double L = line / length, F = std::min(round, sharp) / d / d; const bool torn = (L > 0.001 && L < 0.97) || L > 1.03 || F > 1; sum += F, bad += torn;
                std::printf("  %5.3f %6.1f%c", L, F, torn ? '*' : ' ');
                // With PNG set, the first case is drawn and the program ends, so ONE chooses the
                // shape to see.
                if (std::getenv("PNG")) { Canvas cv; cv.Draw(*h.e, {c.x + (isBoss || isBore ? B * 0.7f : 0), c.y - (isBoss || isBore ? B * 0.7f : 0), z, 4, -50, 30}, std::getenv("PNG")); return 0; }
            }
            std::puts(""); std::fflush(stdout);
        }
    }
    std::printf("torn %d, false light %.2f\n", bad, sum);
}
