// measure FROM TO: rims that a ball mill finishes in rows on three boards; how much of each has a line. Nails 1 mm
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "more.inc"
#include "skin.inc"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
using namespace VerifierUtil;
// Keeps the lines of each group as last sent: an update replaces what the group held and a delete
// drops it, so nothing is counted twice below. Triangles are ignored.
struct Lines : qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t group) override { lines.erase(group); }
    void UpdateTriangles(std::uint32_t, const qdvRenderTriangle*, std::size_t, const qdvRenderAttributeArrays&) override {}
    void UpdateLines(std::uint32_t group, const qdvRenderLine* all, std::size_t count) override { lines[group].assign(all, all + count); }
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};
int main(int c, char** a)
{
    const int part = c > 1 ? atoi(a[1]) : 0, parts = c > 2 ? atoi(a[2]) : 1;
    const bool field = getenv("FIELD");
    int n = 0;
    for (const float angle : {30.f, 35.f, 43.f, 55.f, 67.f}) for (const float stray : {0.003f, 0.03f, 0.1f, 0.2f}) for (const int kind : {0, 1, 2})
    {
        const char* const only = getenv("ONLY");
        // ONLY ("angle,stray,kind") runs one of the 60 cases and ignores the parts. Otherwise the
        // cases are dealt out in turn: with 4 parts, part 1 does cases 1, 5, 9 and so on.
        if (only) { float x, y; int k; std::sscanf(only, "%f,%f,%d", &x, &y, &k); if (x != angle || std::abs(y - stray) > 1e-5f || k != kind) continue; }
        else if (n++ % parts != part) continue;
        const float ball = kind == 1 ? 12 : 36, row = kind == 1 ? 1.1f : 1.8f, turn = kind == 2 ? 0.5f : 0;
        const float slope = std::tan(angle * kPi / 180), top = 20, r0 = 40, mid = 50.23f;
        Host h;
        if (field) h.Field(1, {100, 100, 22}); else h.Block(1, {100, 100, 22});
        h.Use(Ball(ball), 1);
        // Flat at 20 within 40 mm of the middle, then falling by the slope down to 5. At 30
        // degrees that takes 15 / 0.577, about 26 mm.
        const auto f = [&](float x, float y) { return std::clamp(top + (r0 - std::hypot(x - mid, y - mid)) * slope, 5.f, top); };
        const float cs = std::cos(turn), sn = std::sin(turn);
        for (float v = -72; v <= 72; v += row)
        {
            std::vector<P> p;
            for (float u = -72; u <= 72; u += 0.2f) { const float x = mid + cs * u - sn * v, y = mid + sn * u + cs * v; p.push_back({x, y, Drop(f, x, y, ball / 2)}); }
            if (p.size() > 1) h.Path(Thinned(p, stray));
        }
        h.Go(); Lines l; h.e->Render(&l);
        std::array<float, 720> covered{}; double length = 0, extra = 0;
        for (const auto& [g, all] : l.lines) for (const auto& line : all)
        {
            const P m = (line.start + line.end) / 2; const float r = std::hypot(m.x - mid, m.y - mid);
            // Leaves out lines within 2 mm of the block's sides or near the floor, which don't
            // belong to the rim.
            if (m.x < 2 || m.y < 2 || m.x > 98 || m.y > 98 || m.z < 5.5f) continue;
            const float len = Length(line.end - line.start);
            if (std::abs(r - r0) > 1.5f || m.z < top - 4) { extra += len; continue; }
            length += len;
            // 21 points along the line mark its half degrees. 359.999 keeps the angle pi at index
            // 719, inside the array.
            for (int k = 0; k <= 20; ++k) { const P p = line.start + (line.end - line.start) * (k / 20.f); covered[int((std::atan2(p.y - mid, p.x - mid) / kPi + 1) * 359.999f)] = 1; }
        }
        int gaps = 0, pieces = 0;
        // A piece begins where the half degree before is covered, round the end of the array too.
        // A rim without any line has 720 gaps but 0 pieces.
        for (int i = 0; i < 720; ++i) if (!covered[i]) { ++gaps; pieces += covered[(i + 719) % 720] != 0; }
        if (only) for (int i = 0; i < 720; ++i) { const bool b = !covered[i], e = !covered[(i + 719) % 720]; const float w = (i / 360.f - 1) * kPi; if (b != e) std::printf("%s %.2f,%.2f\n", b ? "gap from" : "      to", mid + r0 * std::cos(w), mid + r0 * std::sin(w)); }
        // Length drawn beyond one line over the covered part. With 72 gaps and 226.2 mm of line it
        // is 0.9 - 1 + 0.1 = 0.
        const double over = length / (2 * kPi * r0) - 1 + gaps / 720.;
        std::printf("%.0f stray %.3f kind %d: missing %5.1f gaps %d over %4.1f elsewhere %4.0f\n", angle, stray, kind, gaps / 7.2, pieces, over * 100, extra), std::fflush(stdout);
    }
}
