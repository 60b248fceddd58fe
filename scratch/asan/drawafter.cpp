// drawafter MODEL SEED CUTS: draws, measures and asks after every short cut, so that only parts of the surface are made anew. 0 field, 1 boards
#include "qdVerifierUtil/src/interface/qdExperimentalMethods.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/meshes/MeshTesting.h"
#include <cstdio>
#include <cstdlib>
#include <random>
using F = MATH::Frame<float>;
using P = cadcam::qdTPoint3d<float>;
// Builds a random stock, then makes short random cuts and draws after each. Between cut and
// drawing it may change the view, the workpiece or the precision, or ask for meshes, sections and
// gouges, so that each drawing starts from a surface only partly out of date. The seed decides
// everything through one shared generator, so a run can be repeated from its arguments.
int main(int argc, char** argv)
{
    const int model = std::atoi(argv[1]), count = std::atoi(argv[3]);
    std::minstd_rand random(std::atoi(argv[2]) * 7919 + 1);
    // Each call moves the generator on, so adding, removing or reordering a call changes all that
    // follows for every seed.
    const auto choose = [&](int n) { return int(random() / 7 % n); };
    const float precision = choose(2) ? 0.5f : 0.37f;
    const P size = model ? P{float(40 + choose(30)), float(30 + choose(30)), 20} : P{float(20 + choose(260)), float(20 + choose(180)), 20};
    MillingHost host({0, 0, 0}, size, precision, model ? VerifierUtil::QDV_FM_DEXELBLOCK : VerifierUtil::QDV_FM_FIELD);
    auto& e = *host.engine;
    if (choose(3) == 0) e.SetStockCylinder(20, size.y / 2, {size.x / 2, size.y / 2, 0}, {0, 0, 1}, {}, {});
    // The view has to be there before the first drawing, as OpenGL needs a context.
    const OpenGLView view(60);
    e.SetTarget(misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({2, 2, 0}, {size.x - 2, size.y - 2, 12})), false);
    const std::vector<MillingHost::Tool> tools{MillingHost::MakeEndMill(8, 20), MillingHost::MakeEndMill(3, 20), MillingHost::MakeBallMill(6),
        MillingHost::MakeBallMill(2), MillingHost::MakeEndMill(60, 20)};
    const auto fixture = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {6, 6, 6}));
    constexpr VerifierUtil::WorkpieceDrawModes modes[] = {VerifierUtil::WDM_SOLID, VerifierUtil::WDM_DEVIATION, VerifierUtil::WorkpieceDrawModes(2), VerifierUtil::WorkpieceDrawModes(3)};
    e.SetTool(tools[0], 0);
    e.Draw();
    misc::qdstring point;
    // The try is inside the loop: an exception ends its own step, drawing included, and the next
    // cut goes on with the same engine.
    for (int i = 0; i < count; ++i)
        try
        {
            e.SetMoveID(float(i));
            // The wide mill is the fifth tool and rarely taken, in 1 of 4 * 8 * 5 = 160 steps, as
            // it would soon clear away the stock.
            if (choose(4) == 0) { const int t = choose(choose(8) ? 4 : 5); e.SetTool(tools[t], t); }
            // Runs from 5 before the stock to 5 beyond it, rounded to whole numbers or
            // thousandths. For a size of 40, a draw of 500 gives 0.5 * 50 - 5 = 20.
            const auto at = [&](float s) { const float r = choose(2) ? 1.f : 0.001f; return std::round(choose(1000) / 1000.f * (s + 10) / r) * r - 5; };
            // One start in six lies at -1, under the bottom of the stock, which cuts right
            // through.
            P from{at(size.x), at(size.y), choose(6) ? 6.f + choose(14) : -1.f};
            P to = from + P{float(choose(30) - 15), float(choose(30) - 15), choose(3) ? 0.f : float(choose(5) - 2)};
            F f{from}, t{to};
            // Only boards get tilted tools. Both ends share the rotation, so the tool keeps its
            // direction along a straight cut.
            if (model && choose(3) == 0) f.rotation = t.rotation = MATH::Quaternion<float>::FromDirection({choose(3) * 0.2f, choose(3) * 0.2f, 1});
            if (choose(5) == 0) e.CircularSweepCut(f, float(choose(400)), from + P{float(1 + choose(9)), 0, 0}, {0, 0, 1}, 0, 0);
            else e.Cut(f, t);
            // Numbers from 16 to 19 do nothing more, so one step in five is a plain cut and
            // drawing.
            const int what = choose(20);
            if (what == 0) e.SetDrawMode(modes[choose(4)]);
            if (what == 1) e.SetSectionPlane({0, 1, 0}, size.y / 2, choose(2));
            if (what == 2) point = e.GetExperimentalMethods().CreateRestorePoint();
            if (what == 3 && point != misc::qdstring()) e.GetExperimentalMethods().Restore(point);
            if (what == 4) e.MarkChunks();
            if (what == 5) e.DeleteChunksNotTouching({{1, 1, 1}}, 1);
            // The margins also keep the box from being flat when the move has no length in some
            // direction.
            if (what == 6) { P a = from - P{8, 8, 8}, b = to + P{9, 9, 9}; e.GetMeshInBoundingBox(Minimum(a, b), Maximum(a, b), 0.01f); }
            if (what == 7) e.GetMesh(nullptr, 0.01f, choose(2));
            if (what == 8) e.GetMeshAboveZLevel(10, 0.01f);
            if (what == 9) e.GetIntersectionPlanesStock({0, 0, 1}, {5.f, 10.f});
            if (what == 10) e.GetGougeList();
            // The zoom is drawn and undone within the step, so the drawing below has to return to
            // the whole part.
            if (what == 11) { e.IncreaseZoomToBB(Minimum(from, to) - P{5, 5, 5}, Maximum(from, to) + P{5, 5, 5}); e.Draw(); e.DecreaseZoom(); }
            if (what == 12) e.Refine({{{from.x - 9, from.y - 9, -9}, {from.x + 9, from.y + 9, 99}, 2 + choose(3), 0}});
            if (what > 12 && what < 16)
            {
                // The fixture is put near the start of the cut, checked and taken out again, so
                // that fixtures do not gather over the run.
                const int id = e.AddCollisionMesh(fixture, {0.5f, 3.f}, {from + P{float(choose(9)) - 4, 0, float(choose(9)) - 7}, MATH::Quaternion<float>::FromDirection({0.1f * choose(3), 0, 1})});
                e.CheckCollisionMeshes();
                e.RemoveCollisionMesh(id);
            }
            e.Draw();
            if (choose(4) == 0) { P a, b; float m, d; int p, q; e.SelectSurfaceInfo(choose(60), choose(60), {}, &a, &b, &m, &d, &p, &q); }
        }
        catch (const misc::qdException& x) { std::printf("%s\n", x.GetFullMessage().ToUtf8().c_str()); }
    std::printf("seed %s: %g x %g, %zu triangles\n", argv[2], size.x, size.y, std::size_t(e.GetTrianglesDrawn()));
}
