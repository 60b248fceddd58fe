/*
 * Tests whether a cut at one end of a block changes the rendered mesh at the other. The block is
 * cut and rendered, cut once more at low x and rendered again, and the vertices beyond x = 30 are
 * compared. An optional argument leaves out one cut by number.
 */
#include "api/qdVerifier.h"
#include "tests/api/MillingHost.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cstdio>
#include <cstdlib>
#include <map>
#include <set>
using H = MillingHost;
// Keeps a copy of the triangles by group; an update replaces the whole group.
struct R : VerifierUtil::qdvAbstractRenderer { std::map<unsigned, std::vector<VerifierUtil::qdvRenderTriangle>> t; void DeleteGroup(std::uint32_t i) override { t.erase(i); } void UpdateTriangles(std::uint32_t i, const VerifierUtil::qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[i].assign(a, a + n); } void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
 // A set of positions, so the order of triangles and their division into groups do not matter, but
 // the floats must match exactly.
 std::set<std::array<float, 3>> Far() const { std::set<std::array<float, 3>> s; for (auto& [i, a] : t) for (auto& k : a) for (auto& p : k.positions) if (p.x > 30) s.insert({p.x, p.y, p.z}); return s; } };
int main(int c, char** v)
{
    const int drop = c > 1 ? atoi(v[1]) : -1;
    H host({0, 0, 0}, {50, 40, 12}, 0.49f, VerifierUtil::QDV_FM_DEXELBLOCK); auto& e = *host.engine;
    // The count goes up for a dropped cut too, so the numbers 0 to 6 stay with their cuts; -1
    // drops none.
    int n = 0; const auto cut = [&](H::Point a, H::Point b) { if (n++ != drop) e.Cut(host.At(a.x, a.y, a.z), host.At(b.x, b.y, b.z)); };
    e.SetTool(H::MakeEndMill(7, 30), 3); cut({12, 6, 10}, {32, 14, 10}); cut({12, 7, 10}, {28, 22, 10});
    e.SetTool(H::MakeEndMill(8, 30), 2); cut({47, 4, 10}, {53.2, 16, 10}); cut({47, 5, 10}, {35, 14, 10});
    e.SetTool(H::MakeBallMill(8.7), 3); cut({37.1, 17, 10}, {77, 12.2, 10.01});
    e.SetTool(H::MakeBallMill(28), 0); cut({8, 13, 10}, {24, 25, 10});
    R a; e.ForceRedraw(); e.Render(&a);
    e.SetTool(H::MakeBallMill(10.43), 1); cut({7.5, 16.9, 9.95}, {-19, 19.6, 10});
    R b; e.ForceRedraw(); e.Render(&b);
    auto x = a.Far(), y = b.Far(); std::printf("%zu %zu same %d\n", x.size(), y.size(), x == y);
    for (auto& p : x) if (!y.count(p)) std::printf(" - %.4f %.4f %.4f\n", p[0], p[1], p[2]);
    for (auto& p : y) if (!x.count(p)) std::printf(" + %.4f %.4f %.4f\n", p[0], p[1], p[2]);
}
