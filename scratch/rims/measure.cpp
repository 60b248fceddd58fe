// measure FROM TO: cones and hills whose round rim a ball mill finishes in rows; how much of each rim has a line, and where it is missing (degrees)
#include "frame.inc"
#include "ways.inc"
#include "cam.inc"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
using namespace VerifierUtil;
// Keeps the latest lines of each group. An update replaces the group's former lines, so nothing is
// counted twice.
struct Lines : qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t group) override { lines.erase(group); }
    void UpdateTriangles(std::uint32_t, const qdvRenderTriangle*, std::size_t, const qdvRenderAttributeArrays&) override {}
    void UpdateLines(std::uint32_t group, const qdvRenderLine* all, std::size_t count) override { lines[group].assign(all, all + count); }
    std::map<std::uint32_t, std::vector<qdvRenderLine>> lines;
};
int main(int c, char** a)
{
    const int from = c > 1 ? atoi(a[1]) : 0, to = c > 2 ? atoi(a[2]) : 1000; const bool verbose = getenv("V");
    int n = 0; double sums[2][5] = {}, overs[2][5] = {};
    for (const int boards : {0, 1}) for (int s = 0; s < 5; ++s) for (const float ball : {20.f, 40.f}) for (const float row : {1.1f, 2.f, 2.5f}) for (const float aside : {0.f, 0.37f})
    {
        // After the increment the case's number is n - 1, and both bounds are inclusive: 3 and 5
        // run cases 3, 4 and 5.
        if (n++ < from || n - 1 > to) continue;
        const float slope = std::array{0.7f, 1.f, 1.2f, 2.f, 3.f}[s], top = 30, r0 = 40, mid = 70 + aside;
        Host h; // nails 1 mm
        if (boards) h.Block(1, {140, 140, 32}); else h.Field(1, {140, 140, 32});
        // The height is flat at 30 up to radius 40, then falls by slope down to a floor of 5.
        // Slope 1 reaches the floor at radius 65.
        h.Use(Ball(ball), 1), Rows(h, [&](float x, float y) { return std::clamp(top + (r0 - std::hypot(x - mid, y - mid)) * slope, 5.f, top); }, {-10, -10, 0}, {150, 150, 0}, ball / 2, row, 1.8f * row);
        h.Go(); Lines l; h.e->Render(&l);
        std::array<float, 720> covered{}; double length = 0, extra = 0;
        for (const auto& [g, all] : l.lines) for (const auto& line : all)
        {
            const P m = (line.start + line.end) / 2; const float r = std::hypot(m.x - mid, m.y - mid);
            // Leaves out lines near the block's sides and on the floor, which don't belong to the
            // rim.
            if (m.x < 2 || m.y < 2 || m.x > 138 || m.y > 138 || m.z < 5.5f) continue;
            const float len = Length(line.end - line.start);
            if (std::abs(r - r0) > 1.5f || m.z < top - 4) { extra += len; continue; }
            length += len;
            // Bins are half a degree wide. The factor stays below 360 so that an angle of exactly
            // pi lands in bin 719 and not past the end.
            for (int k = 0; k <= 20; ++k) { const P p = line.start + (line.end - line.start) * (k / 20.f); covered[int((std::atan2(p.y - mid, p.x - mid) / kPi + 1) * 359.999f)] = 1; }
        }
        int gaps = 0; std::string where;
        // Empty bins 10 to 13 print as -175..-174. A gap across 180 degrees shows as two runs.
        for (int i = 0; i < 720; ++i) if (!covered[i]) { ++gaps; if (i == 0 || covered[i - 1]) where += " " + std::to_string(i / 2 - 180); if (i == 719 || covered[i + 1]) where += ".." + std::to_string(i / 2 - 180); }
        // Length beyond the covered share: a full circumference of lines with 72 empty bins gives
        // 0.1.
        const double over = length / (2 * kPi * r0) - 1 + gaps / 720.;
        // These are sums over the twelve cases of a slope, not averages.
        sums[boards][s] += gaps / 7.2, overs[boards][s] += extra;
        if (verbose) std::printf("%3d %s slope %.1f ball %.0f row %.1f aside %.2f: missing %5.1f %%, over %4.1f %%, elsewhere %4.0f:%s\n", n - 1, boards ? "boards" : "field ", slope, ball, row, aside, gaps / 7.2, over * 100, extra, where.c_str()), std::fflush(stdout);
    }
    for (const int b : {0, 1}) { std::printf(b ? "boards" : "field "); for (int s = 0; s < 5; ++s) std::printf("  %6.1f (%4.0f)", sums[b][s], overs[b][s]); std::printf("\n"); }
}
