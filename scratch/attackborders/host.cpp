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
// Runs one of five fixed milling jobs on a block of 60 x 50 x 30, renders it once and writes the
// triangles as raw floats. main makes the block, gives it a target mesh from a second host in some
// modes, calls Job, then sets the draw mode and the options before rendering into R. Write dumps
// the groups in ascending number, so equal group contents give equal files. Form is the height
// that both the jobs and the target follow through Rows.
struct R : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t g) override { t.erase(g); }
    // An update replaces the whole group; appending would keep outdated triangles.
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
            // One record is 24 floats, 96 bytes: nine for corners, nine for normals, three for the
            // colour of the first corner, then the group and two zeros. A reader must use the same
            // layout.
            float v[24]; int k = 0;
            for (auto& p : q.positions) { v[k++] = p.x; v[k++] = p.y; v[k++] = p.z; }
            for (auto& p : q.normals) { v[k++] = p.x; v[k++] = p.y; v[k++] = p.z; }
            for (float c : {q.colors[0].red, q.colors[0].green, q.colors[0].blue}) v[k++] = c;
            // The group number is stored as a float, which is exact up to 16777216.
            v[k++] = g; v[k++] = 0; v[k++] = 0;
            std::fwrite(v, 4, 24, f);
        }
    std::fclose(f);
}
using H = MillingHost;
void Circle(H& h, float x, float y, float z, float r)
{
    // The circle is made of two half arcs about one centre, so neither has equal start and end
    // points. With x = 8 and r = 1 it goes from 9 to 7 and back to 9.
    h.engine->CircularCut(h.At(x + r, y, z), h.At(x - r, y, z), {x, y, z}, {0, 0, 1});
    h.engine->CircularCut(h.At(x - r, y, z), h.At(x + r, y, z), {x, y, z}, {0, 0, 1});
}
// Heights stay between 16 and 24, inside the block of height 30.
float Form(float x, float y) { return 20 + 4 * std::sin(x / 9) * std::cos(y / 7); }
void Rows(H& h, float step, float r, float x0, float x1, float y0, float y1, float sink = 0)
{
    int op = 100;
    for (float y = y0; y <= y1; y += step)
    {
        // Each row is its own operation. Numbering restarts at 100 in each call, so two calls in
        // one job share numbers.
        h.engine->SetOperation(op++);
        // Only whole steps of 2 are cut: -5 to 65 gives 35 moves, while a shorter rest at the end
        // would be left out.
        for (float x = x0; x + 2 <= x1; x += 2)
        {
            // Both ends of a move lie on the form, lowered by sink; between them the tool goes
            // straight.
            auto at = [&](float x) { return h.At(x, y, Form(x, y) - sink); };
            h.engine->Cut(at(x), at(x + 2));
        }
    }
}
void Job(H& h, int job)
{
    auto& e = *h.engine;
    // Collision checks are switched on for shaft, arbor and holder before any cut, which the short
    // tool of job 1 relies on.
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
        // Each move stays level and goes deeper than the last, from 0.05 to 0.6 below the form's
        // height at y = 25.
        for (int i = 0; i < 12; ++i) { float x = 5 + 4.3f * i; float z = Form(x, 25) - 0.05f * (i + 1); e.Cut(h.At(x, 20, z), h.At(x + 1, 31, z)); }
        e.SetRapidMode(false);
        e.SetTool(h.MakeEndMill(4, 3, 6, 8, 4, 14), 2); // its shaft and holder hit
        for (int i = 0; i < 8; ++i) e.Cut(h.At(6 + 6 * i, 44, 30), h.At(6 + 6 * i, 44, 18 - 0.4f * i));
        break;
    case 2: // flat: two depths that hardly differ, dots, rings
        e.SetTool(h.MakeEndMill(12, 30), 0);
        // Rows 9 apart with a 12 wide tool overlap by 3, which leaves one flat face at 22 for the
        // later shallow cuts.
        for (float y = 0; y <= 50; y += 9) e.Cut(h.At(-10, y, 22), h.At(70, y, 22));
        e.SetTool(h.MakeBallMill(3), 1);
        // The dots end 0.02 to 0.2 below the face at 22, so neighbours differ by only 0.02.
        for (int i = 0; i < 10; ++i) e.Cut(h.At(5 + 5 * i, 8, 30), h.At(5 + 5 * i, 8, 22 - 0.02f * (i + 1)));
        for (int i = 0; i < 5; ++i) Circle(h, 8 + 11 * i, 25, 21.9f, 1 + 0.7f * i);
        // Rapid mode stays on to the end of this job, so the slots of tool 3 are rapid moves too.
        e.SetRapidMode(true);
        for (int i = 0; i < 10; ++i) e.Cut(h.At(5 + 5 * i, 40, 30), h.At(5 + 5 * i, 40, 22 - 0.02f * (i + 1)));
        e.SetTool(h.MakeEndMill(2, 30), 3);
        for (int i = 0; i < 8; ++i) e.Cut(h.At(5 + 6 * i, 46, 21.95f), h.At(9 + 6 * i, 46 + 0.2f * i, 21.95f));
        break;
    case 3: // askew walls and slots
        e.SetTool(h.MakeEndMill(8, 30), 0);
        // Each slot drops from 20 to 14 while y moves by 3, so neither its floor nor its walls
        // follow the axes.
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
        // Each figure is one dot at y = 8 and two joined strokes that meet at y = 14, all at the
        // same depth.
        for (int i = 0; i < 10; ++i) { float z = 22 - 0.03f * (i + 1); e.Cut(h.At(4 + 5 * i, 8, 23), h.At(4 + 5 * i, 8, z)); e.Cut(h.At(3 + 5 * i, 12, z), h.At(5 + 5 * i, 14, z)); e.Cut(h.At(5 + 5 * i, 14, z), h.At(4 + 5 * i, 15.5f, z)); }
        break;
    }
}
int main(int n, char** a)
{
    auto model = static_cast<VerifierUtil::WorkpieceRepresentations>(atoi(a[1]));
    float nails = atof(a[2]); int mode = atoi(a[3]); int job = atoi(a[4]);
    H h({0, 0, 0}, {60, 50, 30}, nails, model);
    if (mode == 1 || mode == 13 || mode == 10 || mode == 11)
    {
        // The target's nails are never finer than 0.4, whatever the block uses. Its rows are 0.7
        // apart and 0.03 below the form.
        H t({0, 0, 0}, {60, 50, 30}, nails < 0.4f ? 0.4f : nails, model);
        t.engine->SetTool(t.MakeBallMill(10), 0);
        Rows(t, 0.7f, 5, -5, 65, -5, 55, 0.03f);
        h.engine->SetTarget(t.engine->GetMesh(nullptr, 0.01f, false), false);
    }
    Job(h, job);
    h.engine->SetDrawMode(static_cast<VerifierUtil::WorkpieceDrawModes>(mode));
    // The colour scheme is fetched by the current draw mode, so SetDrawMode must come first.
    if (mode == 1) { auto* s = h.engine->GetColorScheme(h.engine->GetDrawMode()); if (s) s->ScaleValues(0.02f); }
    // The optional sixth argument is a set of letters in any order; a number directly after q is
    // the mesh quality, as in q2s.
    std::string o = n > 6 ? a[6] : "";
    if (o.find('q') != o.npos) h.engine->SetMeshQuality(atoi(o.c_str() + o.find('q') + 1));
    if (o.find('t') != o.npos) { VerifierUtil::RenderOptions p; p.ReduceTVertices = true; h.engine->SetRenderOptions(p); }
    if (o.find('a') != o.npos) { VerifierUtil::RenderOptions p; p.requestedAttributes = 63; h.engine->SetRenderOptions(p); }
    if (o.find('r') != o.npos) { h.engine->Refine(std::vector<VerifierUtil::RefineBox>{VerifierUtil::RefineBox{{20, 10, 0}, {41, 33, 30}, 3, 0}}); }
    if (o.find('s') != o.npos) { h.engine->SetSectionPlane({0.3f, 1, 0}, 25, true); }
    R r;
    h.engine->Render(&r);
    Write(r, a[5]);
}
