// host MODEL NAILS MODE JOB OUT : writes the triangles of the picture
#include "tests/api/MillingHost.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <string>
#include <functional>
using VerifierUtil::qdvRenderTriangle; using VerifierUtil::qdvRenderLine;
// Searches for a list of cuts whose picture depends on whether it is rendered after each cut or
// only at the end, then shortens the list as long as the difference remains. main makes 60 random
// cuts, and Differs has Draw run the list both ways on fresh blocks. All turns the groups of R
// into one sorted list, so neither group numbers nor triangle order matter in the comparison. The
// cuts that remain are printed, followed by the triangles found in only one of the two pictures.
struct R : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { t.erase(g); }
    // Groups that a render does not mention keep their triangles, so after many renders the map
    // holds the latest state of each group. This is what gets compared with a single render.
    void UpdateTriangles(std::uint32_t g, const qdvRenderTriangle* a, std::size_t n, const VerifierUtil::qdvRenderAttributeArrays&) override { t[g].assign(a, a + n); }
    void UpdateLines(std::uint32_t, const qdvRenderLine*, std::size_t) override {}
    std::map<std::uint32_t, std::vector<qdvRenderTriangle>> t;
};
void Write(const R& r, const char* out)
{
    FILE* f = std::fopen(out, "wb");
    for (auto& [g, all] : r.t)
        for (auto& q : all)
        {
            float v[24]; int k = 0;
            for (auto& p : q.positions) { v[k++] = p.x; v[k++] = p.y; v[k++] = p.z; }
            for (auto& p : q.normals) { v[k++] = p.x; v[k++] = p.y; v[k++] = p.z; }
            for (float c : {q.colors[0].red, q.colors[0].green, q.colors[0].blue}) v[k++] = c;
            v[k++] = g; v[k++] = 0; v[k++] = 0;
            std::fwrite(v, 4, 24, f);
        }
    std::fclose(f);
}
using H = MillingHost;
void Circle(H& h, float x, float y, float z, float r)
{
    h.engine->CircularCut(h.At(x + r, y, z), h.At(x - r, y, z), {x, y, z}, {0, 0, 1});
    h.engine->CircularCut(h.At(x - r, y, z), h.At(x + r, y, z), {x, y, z}, {0, 0, 1});
}
float Form(float x, float y) { return 20 + 4 * std::sin(x / 9) * std::cos(y / 7); }
void Rows(H& h, float step, float r, float x0, float x1, float y0, float y1, float sink = 0)
{
    int op = 100;
    for (float y = y0; y <= y1; y += step)
    {
        h.engine->SetOperation(op++);
        for (float x = x0; x + 2 <= x1; x += 2)
        {
            auto at = [&](float x) { return h.At(x, y, Form(x, y) - sink); };
            h.engine->Cut(at(x), at(x + 2));
        }
    }
}
void Job(H& h, int job)
{
    auto& e = *h.engine;
    VerifierUtil::qdvToolBehavior b; b.Shaft.IsCollisionChecked = b.Arbor.IsCollisionChecked = b.Holder.IsCollisionChecked = true;
    e.SetToolBehavior(b, false);
    switch (job)
    {
    case 0: // a form in rows by one ball mill, then a smaller one over a part of it
        e.SetTool(h.MakeBallMill(10), 0); Rows(h, 2, 5, -5, 65, -5, 55);
        e.SetTool(h.MakeBallMill(6), 1); Rows(h, 1.1f, 3, 15, 45, 15, 35, 0.02f);
        break;
    case 1: // rapid moves and short tools graze the form
        e.SetTool(h.MakeBallMill(10), 0); Rows(h, 2, 5, -5, 65, -5, 55);
        e.SetRapidMode(true);
        for (int i = 0; i < 12; ++i) { float x = 5 + 4.3f * i; float z = Form(x, 25) - 0.05f * (i + 1); e.Cut(h.At(x, 20, z), h.At(x + 1, 31, z)); }
        e.SetRapidMode(false);
        e.SetTool(h.MakeEndMill(4, 3, 6, 8, 4, 14), 2); // its shaft and holder hit
        for (int i = 0; i < 8; ++i) e.Cut(h.At(6 + 6 * i, 44, 30), h.At(6 + 6 * i, 44, 18 - 0.4f * i));
        break;
    case 2: // flat: two depths that hardly differ, dots, rings
        e.SetTool(h.MakeEndMill(12, 30), 0);
        for (float y = 0; y <= 50; y += 9) e.Cut(h.At(-10, y, 22), h.At(70, y, 22));
        e.SetTool(h.MakeBallMill(3), 1);
        for (int i = 0; i < 10; ++i) e.Cut(h.At(5 + 5 * i, 8, 30), h.At(5 + 5 * i, 8, 22 - 0.02f * (i + 1)));
        for (int i = 0; i < 5; ++i) Circle(h, 8 + 11 * i, 25, 21.9f, 1 + 0.7f * i);
        e.SetRapidMode(true);
        for (int i = 0; i < 10; ++i) e.Cut(h.At(5 + 5 * i, 40, 30), h.At(5 + 5 * i, 40, 22 - 0.02f * (i + 1)));
        e.SetTool(h.MakeEndMill(2, 30), 3);
        for (int i = 0; i < 8; ++i) e.Cut(h.At(5 + 6 * i, 46, 21.95f), h.At(9 + 6 * i, 46 + 0.2f * i, 21.95f));
        break;
    case 3: // askew walls and slots
        e.SetTool(h.MakeEndMill(8, 30), 0);
        for (int i = 0; i < 6; ++i) e.Cut(h.At(-5, 6 + 8 * i, 20), h.At(65, 9 + 8 * i, 14));
        e.SetTool(h.MakeBallMill(5), 1);
        for (int i = 0; i < 9; ++i) e.Cut(h.At(4 + 6 * i, -5, 18), h.At(8 + 6 * i, 55, 15));
        break;
    case 4: // shallow slots, dots and letters in tool colours
        e.SetTool(h.MakeEndMill(12, 30), 0);
        for (float y = 0; y <= 50; y += 9) e.Cut(h.At(-10, y, 22), h.At(70, y, 22));
        e.SetTool(h.MakeEndMill(2, 30), 1);
        for (int i = 0; i < 10; ++i) e.Cut(h.At(3 + 5.5f * i, 40, 22 - 0.012f * (i + 1)), h.At(6 + 5.5f * i, 46 - 0.9f * i, 22 - 0.012f * (i + 1)));
        for (int i = 0; i < 5; ++i) Circle(h, 8 + 11 * i, 25, 22 - 0.025f * (i + 1), 1 + 0.7f * i);
        e.SetTool(h.MakeBallMill(1), 2);
        for (int i = 0; i < 10; ++i) { float z = 22 - 0.03f * (i + 1); e.Cut(h.At(4 + 5 * i, 8, 23), h.At(4 + 5 * i, 8, z)); e.Cut(h.At(3 + 5 * i, 12, z), h.At(5 + 5 * i, 14, z)); e.Cut(h.At(5 + 5 * i, 14, z), h.At(4 + 5 * i, 15.5f, z)); }
        break;
    }
}

#include <set>
#include <algorithm>
#include <cstring>
using Tri = std::array<float, 12>;
// Triangles are reduced to nine coordinates and the colour of the first corner; normals and groups
// are dropped, so differences in them go unnoticed.
std::vector<Tri> All(const R& r)
{
    std::vector<Tri> v;
    for (auto& [g, all] : r.t) for (auto& q : all)
    {
        int first = 0; auto key = [&](int i) { return std::array{q.positions[i].x, q.positions[i].y, q.positions[i].z}; };
        // The triangle is turned to begin with its smallest corner, so C A B and A B C become
        // equal. The order around it is kept, so a triangle with reversed winding still counts as
        // different.
        for (int i : {1, 2}) if (key(i) < key(first)) first = i;
        Tri t; int k = 0;
        // Adding 0.0f turns minus zero into plain zero, so the two do not print differently.
        for (int j = 0; j < 3; ++j) for (float x : key((first + j) % 3)) t[k++] = x + 0.0f;
        t[9] = q.colors[0].red; t[10] = q.colors[0].green; t[11] = q.colors[0].blue;
        v.push_back(t);
    }
    // Both the plain comparison in Differs and set_difference in main need this order.
    std::ranges::sort(v);
    return v;
}
struct Cut { int tool; H::Point a, b; };

// main must set both before the first Draw, which reads them for each new block.
static VerifierUtil::WorkpieceRepresentations model; static float nails;
// Both ways end with a render after the last cut, so the pictures show the same block; only the
// renders in between differ. One R is kept throughout, so later updates build on earlier ones.
std::vector<Tri> Draw(const std::vector<Cut>& cuts, bool each)
{
    auto set = [](H& h, int t) { h.engine->SetTool(t == 0 ? h.MakeEndMill(10, 30) : t == 1 ? h.MakeBallMill(8) : h.MakeBallMill(4), t); };
    H one({0, 0, 0}, {40, 30, 15}, nails, model); R r; int last = -1;
    // The tool is set only when it changes, and last = -1 forces it for the first cut. If a
    // shortened list loses all cuts between two runs of one tool, the tool change disappears too.
    for (auto& c : cuts) { if (c.tool != last) set(one, last = c.tool); one.engine->Cut({c.a, {}}, {c.b, {}}); if (each) one.engine->Render(&r); }
    one.engine->Render(&r); return All(r);
}
// The comparison is exact, without tolerance: one coordinate off by a rounding step makes the
// pictures differ. Each call simulates the list twice.
bool Differs(const std::vector<Cut>& c) { return Draw(c, true) != Draw(c, false); }
int main(int n, char** a)
{
    model = static_cast<VerifierUtil::WorkpieceRepresentations>(atoi(a[1])); nails = atof(a[2]);
    // The seed comes from the command line, so a failing list can be made again with the same C
    // library.
    std::srand(atoi(a[3]));
    // The value is one of 1000 equal steps from lo, and hi itself is not reached.
    auto rnd = [](float lo, float hi) { return lo + (hi - lo) * (std::rand() % 1000) / 1000.f; };
    std::vector<Cut> cuts;
    for (int i = 0; i < 60; ++i)
    {
        // Tools change in blocks of twelve: 0, 1, 2, 0, 1. Depths lie on eight levels from 12 down
        // to 10.95, so many cuts share a plane; tool 1 sits 0.03 higher, close to a level but not
        // on it.
        int tool = i / 12 % 3 ; float x = rnd(0, 40), y = rnd(0, 30), z = 12 - 0.15f * (std::rand() % 8) + (tool == 1 ? 0.03f : 0);
        // The first 24 cuts may run up to 40 in x and y and cross much of the block; later ones
        // stay within 6.
        float d = i < 24 ? 40 : 6;
        // The end mill, tool 0, moves level, while the ball mills may rise or sink by up to 0.5.
        cuts.push_back({tool, {x, y, z}, {x + rnd(-d, d), y + rnd(-d, d), z + (tool ? rnd(-0.5f, 0.5f) : 0)}});
    }
    if (!Differs(cuts)) return puts("same"), 0;
    // Pieces of 16, 8, 4, 2 and finally 1 cuts are tried. There is one pass per size, so a cut
    // that becomes removable late in the last pass may remain.
    for (size_t step = 16; step; step /= 2)
        for (size_t i = 0; i < cuts.size();)
        {
            // The end is clamped to the list: with 60 cuts, i = 48 and step 16, only cuts 48 to 59
            // go.
            auto c = cuts; c.erase(c.begin() + i, c.begin() + std::min(i + step, c.size()));
            // After a removal i stays, because the next cuts have moved up to that place;
            // otherwise the piece is needed and is skipped.
            if (Differs(c)) cuts = c; else i += step;
        }
    // Nine significant digits are enough to get the identical float back, which matters when the
    // difference hangs on rounding.
    for (auto& c : cuts) std::printf("{%d, {%.9gf, %.9gf, %.9gf}, {%.9gf, %.9gf, %.9gf}},\n", c.tool, c.a.x, c.a.y, c.a.z, c.b.x, c.b.y, c.b.z);
    // x receives triangles seen only when rendering after each cut, y those seen only in the
    // single render. Repeated triangles count by number: two in p and one in q leave one in x.
    auto p = Draw(cuts, true), q = Draw(cuts, false); std::vector<Tri> x, y; std::ranges::set_difference(p, q, std::back_inserter(x)); std::ranges::set_difference(q, p, std::back_inserter(y));
    for (auto* v : {&x, &y}) { std::printf("%zu\n", v->size()); for (auto& t : *v) { for (float f : t) std::printf("%.4f ", f); std::puts(""); } }
}
