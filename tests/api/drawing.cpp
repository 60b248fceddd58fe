/*
 * Checks what the engine shows and tells of a milled stock, by comparing pixels, triangles and
 * picked places with values that follow from a few simple cuts. Many tests make a view and a host,
 * let a tool cut, draw, and read colours back. Others gather triangles in a renderer of their own
 * and compare a picture that was updated after moves with one that was made anew. Others again
 * click on the stock, with y counted from the top of the window, or ask for the surface near a
 * place in space. The engine draws with the matrices, lights and state that are current, so tests
 * set these up after the view exists and before they draw.
 */
#define GL_GLEXT_PROTOTYPES // before anybody includes OpenGL

#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "qdVerifierUtil/src/interface/qdvAbstractRenderer.h"
#include "qdverifiermath/qdMatrix.h"
#include "tests/api/MillingHost.h"
#include "tests/api/OpenGLView.h"
#include "tests/foundation/ImpatientUser.h"
#include "tests/meshes/MeshTesting.h"
#include "tools/mills/qdChamferMill.h"
#include "tools/mills/qdRadMill.h"
#include "tools/qdWireTool.h"
#include "tools/revolved/qdGenericRevolvedTool.h"
#include "tools/revolved/qdRevolvedPartBuilders.h"
#include "tools/sawing/qdChainSawTool.h"
#include "tools/shaped/qdOpticDiamondTool.h"
#include "tools/turning/inserts/qdDiamondTurningTool.h"
#include "tools/turning/inserts/qdRegularTurningTools.h"

#include <GL/glu.h>
#include <gtest/gtest.h>

#include <atomic>
#include <functional>
#include <map>
#include <numbers>
#include <optional>
#include <set>
#include <span>
#include <tuple>

namespace
{
using Color = OpenGLView::Color;

constexpr Color kBackground{0, 0, 0};
constexpr Color kStock{255, 0, 0};
// Shows where the first tool that was set on an engine has cut. As long as no light is on, faces
// aren't shaded, so tests may compare colours for equality.
constexpr Color kFirstTool{247, 202, 98};

// A view and a stock that fit together: a pixel is a millimetre wide, and the stock lies with its
// corner in the lower left of the picture, seen from above. Tests that need another stock or model
// make a host of their own and still look at it through this view.
class Drawing : public testing::Test
{
protected:
    Drawing()
    {
        // This has to match kStock, with which tests compare places that no tool has cut.
        m_host.engine->SetMeshColor(1, 0, 0, 1);
        m_host.engine->SetRenderOptions({.ShowEdges = false, .ShowColorEdges = false}); // they lie over the colours
    }

    // Takes one picture from scratch and checks that the engine has caused no OpenGL error. It
    // leaves matrices and lights as the test has set them, so a test can look from elsewhere by
    // changing the matrices first.
    void Draw()
    {
        m_view.Clear();
        m_host.engine->Draw();
        EXPECT_EQ(glGetError(), static_cast<GLenum>(GL_NO_ERROR));
    }

    // Shows 64 millimetres on 64 pixels, so 20 / 64.0 is the place y = 20. It is declared before
    // the host because members are made in this order and destroyed in the opposite one: the view
    // is there before the engine and outlives it.
    OpenGLView m_view{64};
    // Covers the picture up to x = 60 and y = 40, so a strip at the right and the upper third stay
    // background. The nails stand 1 millimetre apart.
    MillingHost m_host{{0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_FIELD};
};

TEST_F(Drawing, ShowsWhatEachToolHasCut)
{
    Draw();
    // 0.3 of the height is y = 19.2, which is on the stock. 0.9 is y = 57.6, beyond its end at 40.
    EXPECT_EQ(m_view.GetColor(0.5, 0.3), kStock);
    EXPECT_EQ(m_view.GetColor(0.5, 0.9), kBackground);

    // The mill is 10 wide and runs along y = 20, so the slot goes from y = 15 to 25. The samples
    // are the middle of its floor and y = 5, where the top is uncut.
    m_host.engine->SetTool(m_host.MakeEndMill(10, 20), 0);
    m_host.engine->Cut(m_host.At(-10, 20, 10), m_host.At(70, 20, 10));
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 20 / 64.0), kFirstTool);
    EXPECT_EQ(m_view.GetColor(0.5, 5 / 64.0), kStock);

    m_host.engine->SetWorkpieceVisibility(false);
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 0.3), kBackground);
}

/// Each piece of such an edge is too short to reach the next pixel.
TEST_F(Drawing, HasWholeEdgesWhereNailsAreFinerThanPixels)
{
    // Edges are as black as the background, so the search below stops at either of them.
    constexpr Color kEdge{0, 0, 0};
    // With nails 0.15 apart and pixels of a millimetre, about seven nails share a pixel.
    MillingHost host({0, 0, 0}, {60, 60, 5}, 0.15f);
    host.engine->SetMeshColor(1, 0, 0, 1);
    host.engine->SetTool(host.MakeEndMill(40, 20), 0);
    // Plunges straight down, which leaves a round pocket of radius 20 and depth 1 in the middle of
    // the stock.
    host.engine->Cut(host.At(30, 30, 10), host.At(30, 30, 4));
    // OpenGL applies the last of these first: the middle of the top goes to the origin, is turned
    // and tilted there, and then moves to the middle of the picture. The search can therefore
    // start at pixel (32, 32), on the floor of the pocket.
    glTranslated(32, 32, 0);
    glRotated(-50, 1, 0, 0);
    glRotated(30, 0, 0, 1);
    glTranslated(-30, -30, -5);
    m_view.Clear();
    host.engine->Draw();
    // Pixels that can be reached from the middle without crossing an edge. The search spreads to
    // the four neighbours of a pixel, and only when the pixel is new here, so that it comes to an
    // end.
    std::set<std::pair<int, int>> inside;
    std::vector<std::pair<int, int>> next{{32, 32}};
    while (!next.empty())
    {
        const auto [x, y] = next.back();
        next.pop_back();
        if (m_view.GetColor(x / 64.0, y / 64.0) != kEdge && inside.emplace(x, y).second)
            next.insert(next.end(), {{x - 1, y}, {x + 1, y}, {x, y - 1}, {x, y + 1}});
        // Tilted by 50 degrees, the floor covers about 3.14 * 20 * 20 * 0.64 = 808 pixels. The
        // whole top would cover 60 * 60 * 0.64 = 2314, so a search that slips through the rim soon
        // passes 1000. Stopping here also keeps it from running on outside.
        ASSERT_LT(inside.size(), 1000) << "the rim has gaps";
    }
}

/// A round notch leaves thin wedges at the side of the stock, and its floor ends behind them.
TEST(Edges, StayBehindThinWedges)
{
    // Shows 20 millimetres on 64 pixels, so that the thin ends of the wedges are wide enough to be
    // sampled.
    const OpenGLView view(20);
    MillingHost host({0, 0, 0}, {60, 60, 20}, 0.25f);
    host.engine->SetMeshColor(1, 0, 0, 1);
    host.engine->SetTool(host.MakeEndMill(50, 20), 0);
    // The radius is 25 and the centre lies at y = 24.5, so the notch breaks through the side y = 0
    // by half a millimetre. There it is open from x = 25.02 to 34.98. Left of it, the wall thins
    // out to almost nothing: 3.8 at x = 16, but 0.03 at x = 24.9.
    host.engine->Cut(host.At(30, 24.5f, 30), host.At(30, 24.5f, 10));
    glTranslated(-15, 2, 0);
    glRotated(-50, 1, 0, 0);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    host.engine->Draw();
    // In the picture, x runs from 1 to 9.9, which is 16 to 24.9 on the stock, just up to the
    // notch. The heights 8 to 11 show the side between about z = 8 and 12, around the floor at z =
    // 10. A black line there would be the edge of the floor, shining through the wedge.
    for (double x = 1; x < 9.9; x += 0.3)
        for (double y = 8; y < 11; y += 0.3)
            EXPECT_NE(view.GetColor(x / 20, y / 20)[0], 0) << "beside the notch at " << x << ", " << y;
}

/// Hosts switch redraws off that only another mode of drawing would need.
TEST_F(Drawing, ShowsCutsAlsoWithoutRedrawsForOtherModes)
{
    VerifierUtil::qdvExperimentalSettings settings;
    // With this, a change of the draw mode alone keeps the picture that was made before. The cut
    // itself must still show up, as the first sample checks.
    settings.m_suppressRedrawOnWorkpieceDrawModeChange = true;
    m_host.engine->SetExperimentalSettings(settings);
    m_host.engine->SetTool(m_host.MakeEndMill(10, 20), 0);
    m_host.engine->Cut(m_host.At(-10, 20, 10), m_host.At(70, 20, 10));
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 20 / 64.0), kFirstTool);
    // In this mode, cuts would have the colour of the stock. The old colour stays because the
    // change asks for no new picture.
    m_host.engine->SetDrawMode(VerifierUtil::WDM_SOLID);
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 20 / 64.0), kFirstTool);
    // Makes the picture anew in spite of the setting, and now the mode that was chosen before
    // takes effect.
    m_host.engine->ForceRedraw();
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 20 / 64.0), kStock);
}

/// Walls along the grid pass between the same nails everywhere, so these don't tell their places.
TEST(UprightNails, ShowGroovesAsWideAsTheyAre)
{
    // The tool sinks by 60 * slope on its way, so it ends at z = 19, 16 or 13. The groove must be
    // 6 wide in each case.
    for (const float slope : {0.0f, 0.05f, 0.1f}) // in which the tool ramps into the stock
    {
        // Shows 16 millimetres on 64 pixels, so four pixels make a millimetre.
        const OpenGLView view(16);
        MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_EXTFIELD);
        host.engine->SetMeshColor(1, 0, 0, 1);
        host.engine->SetRenderOptions({.ShowEdges = false, .ShowColorEdges = false});
        host.engine->SetTool(host.MakeEndMill(6, 20), 0);
        host.engine->Cut(host.At(5, 20, 19), host.At(65, 20, 19 - 60 * slope));
        // Brings the part from x = 30 to 46 and y = 12 to 28 into the picture. The groove, from y
        // = 17 to 23, then lies between 5 and 11 and is seen whole, with stock on both sides.
        glTranslated(-30, -12, 0);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
        host.engine->Draw();
        for (const double x : {0.1, 0.5, 0.9})
        {
            // Counts pixels in one column that don't have the stock's colour. A groove of 6
            // millimetres gives 24 of them, and one more or less is allowed for the pixels at its
            // walls.
            int width = 0; // in quarters of a millimetre
            for (double y = 0.5; y < OpenGLView::kSize; ++y)
                width += view.GetColor(x, y / OpenGLView::kSize) == kStock ? 0 : 1;
            EXPECT_NEAR(width, 24, 1) << "slope " << slope << ", at " << x;
        }
    }
}

TEST_F(Drawing, KeepsColorsApartWithinFlatSurfaces)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {60, 40, 20}, 1, model);
        host.engine->SetMeshColor(1, 0, 0, 1);
        // The mill is 20 wide, so one floor reaches from y = 0 to 20 and the other from 20 to 40.
        // Both lie at z = 10, so that nothing but the colour parts them. The samples at 12 and 28
        // are 8 millimetres away from that border.
        for (const float y : {10.0f, 30.0f})
        {
            // Has the number 0 both times. Still, setting a tool again gives a new colour, as the
            // two expectations below show.
            host.engine->SetTool(host.MakeEndMill(20, 20), 0);
            host.engine->Cut(host.At(-20, y, 10), host.At(80, y, 10));
        }
        m_view.Clear();
        host.engine->Draw();
        EXPECT_EQ(m_view.GetColor(0.5, 12 / 64.0), kFirstTool);
        EXPECT_EQ(m_view.GetColor(0.5, 28 / 64.0), (Color{98, 247, 127})) << model;
    }
}

TEST_F(Drawing, ShowsWhereToolsHaveCollided)
{
    constexpr Color kCollision{255, 51, 51};
    // The last number is the diameter of the holder. It reaches 7 to each side of the axis, the
    // mill itself only 5.
    m_host.engine->SetTool(m_host.MakeEndMill(10, 5, 30, 10, 4, 14), 0);
    m_host.engine->SetMoveModes(true, true, true, true);
    // Goes 4 deep into the stock, which is an ordinary cut without a collision.
    m_host.engine->Cut(m_host.At(-20, 10, 16), m_host.At(80, 10, 16));
    // The tip is 20 below the stock here, so the holder passes through the material. It reaches
    // from y = 23 to 37. The sample at 35 lies in the outer part, beyond the radius of the mill.
    m_host.engine->Cut(m_host.At(-20, 30, -20), m_host.At(80, 30, -20)); // the holder is wider than the rest
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 10 / 64.0), kFirstTool);
    EXPECT_EQ(m_view.GetColor(0.5, 35 / 64.0), kCollision);

    m_host.engine->SetDrawMode(static_cast<VerifierUtil::WorkpieceDrawModes>(14)); // how each move has cut
    Draw();
    // The same place, now with the colour of the tool instead of the mark of the collision.
    EXPECT_EQ(m_view.GetColor(0.5, 35 / 64.0), kFirstTool);
}

TEST_F(Drawing, ShowsGougesInTheirColors)
{
    // The finished part is to be 15 high, while the stock is 20 high. The slot at z = 10 is
    // therefore too deep, and what was left at 20 is too high.
    m_host.engine->SetTarget(
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {60, 40, 15})), true);
    m_host.engine->SetTool(m_host.MakeEndMill(10, 20), 0);
    m_host.engine->Cut(m_host.At(-10, 20, 10), m_host.At(70, 20, 10));
    m_host.engine->SetDrawMode(VerifierUtil::WDM_DEVIATION);
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 20 / 64.0), (Color{255, 0, 0})); // 5 too deep
    EXPECT_EQ(m_view.GetColor(0.5, 5 / 64.0), (Color{0, 0, 255}));  // 5 too high

    // Replaces the target without another cut. Deviations must be measured again for it, since the
    // uncut top at 20 now lies below the wanted 25 and changes from blue to red.
    m_host.engine->SetTarget(
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {60, 40, 25})), true);
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 5 / 64.0), (Color{255, 0, 0})); // 5 too low for the new one

    // Without any stops in the scheme, no deviation has a colour, and the stock shows its own.
    m_host.engine->GetColorScheme(VerifierUtil::WDM_DEVIATION)->Clear();
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 5 / 64.0), kStock);
}

/// A progress bar may run the events of the host's window, and one of them draws.
TEST_F(Drawing, IsAllowedWhileDeviationsAreMeasured)
{
    // Stands for the window of a host: whenever progress is reported, it draws from within the
    // call. The engine is then entered a second time while it is still at work on a picture.
    class Window : public qdKinetraVerifierProgressHandler
    {
    public:
        explicit Window(qdKinetraVerifier& engine) : m_engine(engine) {}

        bool IsAborted() override { return false; }
        void SetCount(std::int32_t) override {}
        void SetOperationKind(std::int32_t) override {}
        void SetPosition(std::int32_t) override
        {
            // Drawing may report progress as well and come back here. The flag was set by the
            // outer call then, and exchange returns true, so that the inner one returns without
            // drawing again and without end.
            if (std::exchange(m_isDrawing, true))
                return;
            m_engine.Draw();
            ++drawnCount;
            m_isDrawing = false;
        }

        int drawnCount = 0;

    private:
        qdKinetraVerifier& m_engine;
        bool m_isDrawing = false;
    };
    m_host.engine->SetTarget(
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {60, 40, 15})), true);
    m_host.engine->SetTool(m_host.MakeEndMill(10, 20), 0);
    m_host.engine->SetDrawMode(VerifierUtil::WDM_DEVIATION);
    // Takes the first picture before the window listens, so what it hears later comes from the
    // cuts and the pictures after them.
    Draw();
    Window window(*m_host.engine);
    // The engine gets the address of a local object, so the handler has to be taken away again
    // before the test ends.
    m_host.engine->SetProgressHandler(&window);
    // The slots are 10 wide and overlap: 7 to 17, 15 to 25 and 23 to 33. Each lies 5 below the
    // target, so its middle must be red at once, although other pictures were drawn while this one
    // was in the making.
    for (const float y : {12.0f, 20.0f, 28.0f})
    {
        m_host.engine->Cut(m_host.At(-10, y, 10), m_host.At(70, y, 10));
        Draw();
        EXPECT_EQ(m_view.GetColor(0.5, y / 64), (Color{255, 0, 0}));
    }
    m_host.engine->SetProgressHandler(nullptr);
    // Otherwise the window would never have drawn, and the test would have shown nothing.
    EXPECT_GT(window.drawnCount, 0);
}

/// Half a stock would look like one that was cut. But after moves that were stopped, the user wants to see how far they
/// have come.
TEST_F(Drawing, LacksTheStockOnlyIfThePictureItselfIsStopped)
{
    // Lets the first question pass and answers yes to those after it, so work stops after it has
    // begun and not before.
    class User : public ImpatientUser
    {
    public:
        bool IsAborted() override { return ++m_questionCount > 1; }

    private:
        // Atomic, so that the count stays right also when questions come from several threads.
        std::atomic<int> m_questionCount = 0;
    };
    User user;
    m_host.engine->SetProgressHandler(&user);
    Draw();
    // The first picture was stopped on its way. Rather than a part of the stock, it shows nothing
    // of it.
    EXPECT_EQ(m_view.GetColor(0.5, 0.3), kBackground);
    Draw();
    // The user still says yes to each question, as the count only grows, but this picture has the
    // stock.
    EXPECT_EQ(m_view.GetColor(0.5, 0.3), kStock);
    m_host.engine->SetProgressHandler(nullptr);
}

TEST_F(Drawing, ShowsTheChunksApart)
{
    m_host.engine->SetTool(m_host.MakeEndMill(10, 40), 0);
    // The tip runs 1 below the stock from end to end, so the slot from x = 15 to 25 parts it in
    // two: 0 to 15 and 25 to 60. The samples at x = 50 and x = 5 lie on different pieces and must
    // have different colours.
    m_host.engine->Cut(m_host.At(20, -10, -1), m_host.At(20, 50, -1));
    m_host.engine->SetDrawMode(VerifierUtil::WDM_CHUNKS);
    Draw();
    EXPECT_EQ(m_view.GetColor(50 / 64.0, 20 / 64.0), (Color{255, 128, 0}));
    EXPECT_EQ(m_view.GetColor(5 / 64.0, 20 / 64.0), (Color{0, 255, 128}));
}

TEST_F(Drawing, TellsClimbFromConventionalMilling)
{
    constexpr Color kClimb{212, 255, 0};
    constexpr Color kConventional{255, 212, 0};
    constexpr auto kSides = static_cast<VerifierUtil::WorkpieceDrawModes>(15);
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        MillingHost host({0, 0, 0}, {60, 60, 20}, 0.5f, model);
        host.engine->SetMeshColor(1, 0, 0, 1);
        host.engine->SetRenderOptions({.ShowEdges = false, .ShowColorEdges = false});
        host.engine->SetDrawMode(kSides);
        // A ball mill with a radius of 5 whose tip is at z = 15 goes in by half its ball. The
        // groove is then as wide as the tool, and both its sides can be sampled.
        host.engine->SetTool(
            misc::MakeAutoPointer<cadcam::qdSpherMill>(10, cadcam::MakeCylinderHolder(50, 30, host.kMetric), 40, 20,
                cadcam::MakeCylinderArbor(10, 4, host.kMetric), host.kMetric),
            0);
        // Runs towards larger x, so its right side is the one with smaller y: of the groove from y
        // = 5 to 15, y = 7 is climb and y = 13 conventional.
        host.engine->Cut(host.At(10, 10, 15), host.At(50, 10, 15));
        // Goes around (30, 40) with a radius of 10, counterclockwise from the left end by (30, 30)
        // to the right end. As it turns left, the right side of the way is the outer one.
        host.engine->CircularCut(host.At(20, 40, 15), host.At(40, 40, 15), {30, 40, 15}, {0, 0, 1}); // to the left
        // Draws each time anew, since the threshold changes between samples while the stock stays
        // the same.
        const auto getColor = [&](double x, double y)
        {
            m_view.Clear();
            host.engine->Draw();
            return m_view.GetColor(x / 64, y / 64);
        };
        EXPECT_EQ(getColor(25, 7), kClimb) << model; // to the right of the way
        EXPECT_EQ(getColor(25, 13), kConventional) << model;
        // The samples lie 13 and 7 away from the centre (30, 40), so on both sides of the way,
        // which has a radius of 10.
        EXPECT_EQ(getColor(30, 27), kClimb) << model; // outside of the arc
        EXPECT_EQ(getColor(30, 33), kConventional) << model;
        // About 13.2 away from the centre, near the end of the arc. The outer side must be told
        // rightly also where the tool has turned to another direction.
        EXPECT_EQ(getColor(43, 38), kClimb) << model;
        EXPECT_EQ(getColor(30, 2), kStock) << model;

        // The move ends at (50, 10). This place is 3.5 further on and 2 to the right, so still
        // within the radius of 5, but only about 30 degrees beside the direction of travel. At
        // first it counts as neither side.
        EXPECT_EQ(getColor(53.5, 8), kStock) << model; // nearly ahead of the tool
        // Changes the colour of what was cut before, without another move.
        host.engine->SetClimbAndConventionalThreshold(80);
        EXPECT_EQ(getColor(53.5, 8), kClimb) << model;
    }
}

TEST_F(Drawing, ShowsToolsTargetsAndFixturesWhereTheyAre)
{
    m_host.engine->SetWorkpieceVisibility(false);
    m_host.engine->SetTool(m_host.MakeEndMill(10, 20), 0);
    // Moves high above the stock. The tool ends at (40, 20), but isn't seen there yet, because its
    // drawing hasn't been switched on.
    m_host.engine->Cut(m_host.At(20, 20, 50), m_host.At(40, 20, 50));
    m_host.engine->SetToolColor({0, 1, 0}, {0, 1, 0}, {0, 1, 0}, {0, 1, 0}, 1);
    Draw();
    EXPECT_EQ(m_view.GetColor(40 / 64.0, 20 / 64.0), kBackground);
    m_host.engine->SetToolVisibility(true);
    // Two tools at once that differ in their holders, 8 and 40 wide. Where each of them is drawn
    // depends on its own moves.
    m_host.engine->SetTools(
        {{m_host.MakeEndMill(4, 20, 30, 4, 4, 8), 0}, {m_host.MakeEndMill(4, 20, 30, 4, 4, 40), 1}});
    Draw();
    EXPECT_EQ(m_view.GetColor(2 / 64.0, 2 / 64.0), kBackground) << "a tool that hasn't moved";
    // Brings the first tool to the origin. Its holder reaches 4 around the axis and covers the
    // pixel at (2, 2). The pixel at (8, 2) would be covered only by the other one, whose holder
    // reaches 20.
    m_host.engine->Cut(m_host.At(20, 20, 50), m_host.At(0, 0, 0));
    Draw();
    EXPECT_EQ(m_view.GetColor(2 / 64.0, 2 / 64.0), (Color{0, 255, 0}));
    EXPECT_EQ(m_view.GetColor(8 / 64.0, 2 / 64.0), kBackground) << "the wider tool hasn't moved";
    // Takes the tool away from the corner again, where the target is to be seen next.
    m_host.engine->Cut(m_host.At(20, 20, 50), m_host.At(40, 20, 50));
    // One box serves twice: as a fixture that is moved to y = 55, where there is no stock, and as
    // the target at the origin. The samples are 2 millimetres inside of each.
    const auto box = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {5, 5, 5}));
    m_host.engine->SetCollisionMeshColor(m_host.engine->AddCollisionMesh(box, 0, m_host.At(0, 55, 0)), 1, 1, 0, 1);
    m_host.engine->SetDrawCollisionMeshes(true);
    m_host.engine->SetTarget(box, false);
    m_host.engine->SetTargetVisibility(true, -1);
    m_host.engine->SetTargetColor(0, 0, 1, 1, -1);
    Draw();
    EXPECT_EQ(m_view.GetColor(40 / 64.0, 20 / 64.0), (Color{0, 255, 0}));
    EXPECT_EQ(m_view.GetColor(2 / 64.0, 57 / 64.0), (Color{255, 255, 0}));
    EXPECT_EQ(m_view.GetColor(2 / 64.0, 2 / 64.0), (Color{0, 0, 255}));
}

TEST_F(Drawing, ShowsFixturesInRedThatWereFoundToCollide)
{
    const MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto getColor = [&]
    {
        m_view.Clear();
        host.engine->Draw();
        return m_view.GetColor(25 / 64.0, 25 / 64.0);
    };
    constexpr Color kYellow{255, 255, 0};
    const auto box = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {10, 10, 40}));
    // Stands from z = 5 to 45, so it goes into the stock, whose top is at 20, and also rises above
    // it. Seen from above, the fixture hides the stock at (25, 25).
    const int id = host.engine->AddCollisionMesh(box, 1, host.At(20, 20, 5));
    host.engine->SetCollisionMeshColor(id, 1, 1, 0, 1);
    host.engine->SetDrawCollisionMeshes(true);
    EXPECT_EQ(getColor(), kYellow);
    // Until somebody asks for this check, the fixture keeps its own colour, although it has been
    // in the stock from the start.
    host.engine->CheckCollisionMeshes();
    EXPECT_EQ(getColor(), (Color{255, 0, 0}));
    // Lifts the fixture to 30, which is 10 above the stock. The red must go with the move itself,
    // as no other check is made.
    host.engine->MoveCollisionMesh(id, host.At(20, 20, 30));
    EXPECT_EQ(getColor(), kYellow);
}

TEST_F(Drawing, ShowsToolsOfEveryFamily)
{
    // Draws a tool where the test has put it, without setting it on the engine or moving it, and
    // returns the colour in the middle of the picture.
    const auto showTool = [this](const MillingHost::Tool& tool)
    {
        m_host.engine->SetCustomToolDrawing(tool);
        Draw();
        return m_view.GetColor(0.5, 0.5);
    };
    constexpr auto kMetric = MillingHost::kMetric;
    m_host.engine->SetWorkpieceVisibility(false);
    m_host.engine->SetToolVisibility(true);
    m_host.engine->SetToolColor({0, 1, 0}, {0, 1, 0}, {0, 1, 0}, {0, 1, 0}, 1);
    m_host.engine->EnableCustomToolDrawingPosition(true);
    // The middle of the view, so a tool that stands around its origin covers the sampled pixel.
    m_host.engine->SetCustomToolDrawingPosition(m_host.At(32, 32, 0));
    const MillingHost::Tool tools[] = {m_host.MakeEndMill(10, 20), misc::MakeAutoPointer<cadcam::qdChainSawTool>(),
        misc::MakeAutoPointer<cadcam::qdOpticDiamondTool>(cadcam::MakeCylinderHolder(20, 30, kMetric),
            cadcam::MakeCylinderArbor(6, 10, kMetric), cadcam::qdOpticDiamondTool::Shape(), kMetric),
        misc::MakeAutoPointer<cadcam::qdWireTool>(4, 10, kMetric, false)};
    for (const auto& tool : tools)
        EXPECT_EQ(showTool(tool), (Color{0, 255, 0})) << typeid(*tool).name();

    m_host.engine->SetCustomToolDrawingPosition(m_host.At(28, 36, 0)); // an insert stands beside its origin
    EXPECT_EQ(showTool(misc::MakeAutoPointer<cadcam::qdSquareTurningTool>(kMetric)), (Color{0, 255, 0}));
}

TEST_F(Drawing, ShowsInsertsInTheirHolders)
{
    constexpr Color kGreen{0, 255, 0};
    m_host.engine->SetWorkpieceVisibility(false);
    m_host.engine->SetToolVisibility(true);
    // Green is for the cutting part and blue for the others. Blue at one of the places below would
    // mean that the holder hides the insert or that a part of it is missing.
    m_host.engine->SetToolColor({0, 1, 0}, {0, 0, 1}, {0, 0, 1}, {0, 0, 1}, 1);
    m_host.engine->EnableCustomToolDrawingPosition(true);
    m_host.engine->SetCustomToolDrawing(misc::MakeAutoPointer<cadcam::qdTriangleTurningTool>(MillingHost::kMetric));
    using Quaternion = MATH::Quaternion<float>;
    // The rightmost turn comes first: it sets the tool upright in the picture, the next turns it
    // by 30 degrees, and the last tilts it by 20.
    const MATH::Frame<float> position{{20, 40, 0}, // seen from above at an angle
        Quaternion::FromAxisAngle(-20, {1, 0, 0}) * Quaternion::FromAxisAngle(30, {0, 0, 1}) *
            Quaternion::FromAxisAngle(90, {1, 0, 0})};
    m_host.engine->SetCustomToolDrawingPosition(position);
    Draw();
    // Places on the face of the insert in the tool's own coordinates, with y = 0. They get
    // narrower upwards, as a triangle does: 2 to 9 at z = 1, 5 to 8 at z = 5, and 7 at z = 9.
    for (const auto& [x, z] :
        {std::pair(2.0f, 1.0f), {5.0f, 1.0f}, {9.0f, 1.0f}, {5.0f, 5.0f}, {8.0f, 5.0f}, {7.0f, 9.0f}})
    {
        // The view looks along the Z axis with a millimetre for each pixel, so x and y of the
        // transformed place already tell the pixel.
        const auto place = position.Transform({x, 0, z});
        EXPECT_EQ(m_view.GetColor(place.x / 64, place.y / 64), kGreen) << x << ", " << z;
    }
}

TEST_F(Drawing, CutsTheStockOpen)
{
    m_host.engine->SetSectionParameters({0, 0, 1}, 1, true, true);
    // A place is kept where its product with the normal, plus the distance, isn't negative. Here
    // that is -z + 10 >= 0. The normal has a length of 2 on purpose: the plane must still lie at
    // 10 and not at 5.
    m_host.engine->SetSectionPlane({0, 0, -2}, 10, true); // what lies above 10 goes
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 0.3), (Color{0, 0, 255}));

    cadcam::qdTPoint3d<float> normal;
    float distance = 0;
    bool isEnabled = false;
    m_host.engine->GetSectionPlane(normal, distance, isEnabled);
    // The normal comes back with a length of 1, and the distance as it was given.
    EXPECT_EQ(normal, (cadcam::qdTPoint3d<float>{0, 0, -1}));
    EXPECT_EQ(distance, 10);
    EXPECT_TRUE(isEnabled);
    // A direction of length zero can't be normalized, so it is refused with an exception and this
    // text.
    EXPECT_EQ(GetError(
                  [&] {
                      m_host.engine->SetSectionPlane({0, 0, 0}, 10, true);
                  }),
        "SetSectionPlane called with zero length normal direction vector.");
}

TEST_F(Drawing, ShowsOtherStocksWhole)
{
    // Tells whether the section is on. It also checks the plane that comes with the answer: the
    // one set below has y = 0, the one that belongs to no section has y = -1.
    const auto isCutOpen = [this]
    {
        cadcam::qdTPoint3d<float> normal;
        float distance = 0;
        bool isEnabled = false;
        m_host.engine->GetSectionPlane(normal, distance, isEnabled);
        EXPECT_EQ(normal.y, isEnabled ? 0 : -1);
        return isEnabled;
    };
    m_host.engine->SetSectionPlane({0, 0, -1}, 10, true);
    m_host.engine->SetTool(m_host.MakeEndMill(10, 20), 0);
    m_host.engine->Cut(m_host.At(-10, 20, 10), m_host.At(70, 20, 10));
    // Cutting leaves the section as it is. Only a new stock switches it off and puts its plane
    // back.
    EXPECT_TRUE(isCutOpen());
    m_host.engine->SetStockCube({0, 0, 0}, {60, 40, 30}, {}, {});
    EXPECT_FALSE(isCutOpen());
}

/// The cut lies in its plane, not on the walls behind it.
TEST_F(Drawing, FillsCutsWithMaterial)
{
    // The target lies within the stock, from z = 2 to 5, well below the section at z = 10. The cut
    // surface has to hide it.
    m_host.engine->SetTarget(
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({20, 10, 2}, {40, 30, 5})), false);
    m_host.engine->SetTargetVisibility(true, -1);
    m_host.engine->SetTargetColor(0, 1, 0, 1, -1);
    m_host.engine->SetTool(m_host.MakeEndMill(10, 20), 0);
    // The slot goes from x = 45 to 55 and down to z = 8. At the height of the section there is no
    // material in it, so one looks through to its floor, and nothing may be filled there.
    m_host.engine->Cut(m_host.At(50, -10, 8), m_host.At(50, 50, 8));
    m_host.engine->SetSectionParameters({0, 0, 1}, 1, true, true);
    m_host.engine->SetSectionPlane({0, 0, -1}, 10, true);
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 20 / 64.0), (Color{0, 0, 255})) << "the target is deeper";
    EXPECT_EQ(m_view.GetColor(50 / 64.0, 20 / 64.0), kFirstTool) << "the slot is deeper, too";
    float depth = 0;
    // Colour alone wouldn't tell at what depth the filling lies. The view shows heights from 1000
    // to -1000 on depths from 0 to 1, so z = 10 has the depth 0.495, and 1000 - 2000 * 0.495 is 10
    // again.
    glReadPixels(30, 20, 1, 1, GL_DEPTH_COMPONENT, GL_FLOAT, &depth);
    EXPECT_NEAR(1000 - 2000 * depth, 10, 0.01f);
}

TEST_F(Drawing, LetsTranslucentThingsShineThrough)
{
    glBlendFunc(GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA);
    m_host.engine->SetTarget(
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({5, 5, 21}, {15, 15, 25})), false);
    m_host.engine->SetTargetVisibility(true, -1);
    m_host.engine->SetTargetColor(0, 0, 1, 0.5f, -1);
    // The result must be the same whether or not the host has switched blending on, so the engine
    // can't rely on it.
    for (const bool isBlending : {false, true})
    {
        (isBlending ? glEnable : glDisable)(GL_BLEND);
        Draw();
        const Color color = m_view.GetColor(10 / 64.0, 10 / 64.0);
        // One looks through the top and the bottom of the target, and each lets half through. Of
        // the red, 255 * 0.5 * 0.5 = 64 is left. The blue adds up to 255 * (0.5 + 0.25) = 191.
        EXPECT_NEAR(color[0], 64, 2) << "the stock through both sides of the target";
        EXPECT_NEAR(color[2], 191, 2);
    }
    m_host.engine->SetMeshColor(1, 0, 0, 0.5f);
    Draw();
    // One layer over the black background gives 255 * 0.5 = 128. If the back of the stock were
    // mixed in too, it would be 191.
    EXPECT_NEAR(m_view.GetColor(0.5, 0.3)[0], 128, 2) << "one sees its front only";
}

TEST_F(Drawing, CutsBesidesTheHost)
{
    // Keeps what has -x + 30 >= 0, the part left of x = 30. It belongs to the host, so the
    // engine's own sections must work together with it and not in its place.
    const GLdouble leftHalf[] = {-1, 0, 0, 30};
    glClipPlane(GL_CLIP_PLANE0, leftHalf);
    glEnable(GL_CLIP_PLANE0);
    m_host.engine->SetSectionParameters({0, 0, 1}, 1, false, true);
    // Keeps y >= 20. Of the samples, (10, 10) is lost to this plane and (50, 30) to the host's.
    m_host.engine->SetSectionPlane({0, 1, 0}, -20, true);
    Draw();
    EXPECT_EQ(m_view.GetColor(10 / 64.0, 30 / 64.0), kStock);
    EXPECT_EQ(m_view.GetColor(10 / 64.0, 10 / 64.0), kBackground);
    EXPECT_EQ(m_view.GetColor(50 / 64.0, 30 / 64.0), kBackground);

    // Keeps x >= 20. With two planes, a place goes only if both of them take it away, so (25, 10)
    // comes back, while (10, 10) has both x and y below 20 and stays away.
    m_host.engine->SetSecondarySectionPlane({1, 0, 0}, -20, true); // together they take a wedge away only
    Draw();
    EXPECT_EQ(m_view.GetColor(10 / 64.0, 30 / 64.0), kStock);
    EXPECT_EQ(m_view.GetColor(25 / 64.0, 10 / 64.0), kStock);
    EXPECT_EQ(m_view.GetColor(10 / 64.0, 10 / 64.0), kBackground);

    // Switches on the six planes that OpenGL guarantees. Those that nobody has defined have zeros
    // for coefficients and keep everything.
    for (GLenum i = 0; i < 6; ++i)
        glEnable(GL_CLIP_PLANE0 + i);
    // A matrix or a set of attributes that is saved but not restored would overflow its stack
    // after a few dozen pictures, and Draw would then report the error.
    for (int i = 0; i < 100; ++i)
        Draw(); // nothing is left to cut with, and nothing piles up
}

TEST_F(Drawing, LeavesTheHostsStateAlone)
{
    m_host.engine->SetRenderOptions({});
    m_host.engine->SetSectionPlane({0, 1, 0}, -20, true);
    // Also with depths that are compared the other way round, with blending, and with several
    // samples for each pixel. These are the cases where the engine has most to change and to put
    // back.
    for (const auto& [depthFunction, isBlending, samples] :
        {std::tuple<GLenum, bool, int>(GL_LESS, false, 1), {GL_GREATER, true, 1}, {GL_LESS, false, 4}})
    {
        const OpenGLView view(64, samples);
        glEnable(GL_DEPTH_TEST);
        glDepthRange(0, 0.5);
        glDepthFunc(depthFunction);
        (isBlending ? glEnable : glDisable)(GL_BLEND);
        Draw();
        // The scale of the depths has to be back at 1 and the stack of matrices at its single
        // entry. The others must be as they were set above, or off as at the start.
        for (const auto& [name, expected] : {std::pair<GLenum, GLenum>(GL_DEPTH_FUNC, depthFunction),
                 {GL_DEPTH_SCALE, 1}, {GL_MODELVIEW_STACK_DEPTH, 1}, {GL_BLEND, isBlending}, {GL_COLOR_MATERIAL, 0}})
        {
            GLint value = 0;
            glGetIntegerv(name, &value);
            EXPECT_EQ(value, expected) << name;
        }
    }
}

/// What hosts set up for their own drawing.
TEST(HostState, SpoilsNothingAndStays)
{
    // Static, so that the functions below can use it without capturing anything. It holds the name
    // of the last object that one of them has made.
    static GLuint object = 0;
    const std::pair<const char*, std::function<void()>> cases[] = {{"nothing", [] {}},
        {"screenshots", [] { glPixelStorei(GL_PACK_ROW_LENGTH, 1 << 20); }},
        {"parts of screenshots", [] { glPixelStorei(GL_PACK_SKIP_PIXELS, 2); }},
        {"screenshots on the graphics card",
            []
            {
                glGenBuffers(1, &object);
                // While a buffer is bound here, glReadPixels takes its pointer for an offset into
                // the buffer. Depths that the engine reads for a pick would then not arrive in its
                // own memory.
                glBindBuffer(GL_PIXEL_PACK_BUFFER, object);
                glBufferData(GL_PIXEL_PACK_BUFFER, 1 << 16, nullptr, GL_STREAM_READ);
            }},
        {"a texture",
            []
            {
                glTexImage2D(GL_TEXTURE_2D, 0, GL_RGB, 1, 1, 0, GL_RGB, GL_UNSIGNED_BYTE, "\0\0\0");
                // The default filter wants smaller versions of the texture as well. Without them
                // the texture is incomplete and has no effect, so the case would check nothing.
                glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, GL_NEAREST);
                glEnable(GL_TEXTURE_2D);
            }},
        {"vertices",
            []
            {
                glGenVertexArrays(1, &object);
                // Arrays that the engine points to its vertices would be recorded in this object
                // of the host, and would stay there after the picture.
                glBindVertexArray(object);
                glEnableVertexAttribArray(3);
            }},
        {"shaders",
            []
            {
                // Replaces the colour of each pixel by zero. A pipeline is in effect as long as no
                // program is in use, so the engine has to put it aside to get its own colours.
                const char* const text = "#version 150 compatibility\nvoid main() { gl_FragColor = vec4(0); }";
                const GLuint program = glCreateShaderProgramv(GL_FRAGMENT_SHADER, 1, &text);
                glGenProgramPipelines(1, &object);
                glUseProgramStages(object, GL_FRAGMENT_SHADER_BIT, program);
                glBindProgramPipeline(object);
            }},
        {"faces that run clockwise", [] { glFrontFace(GL_CW); }},
        {"insides",
            []
            {
                glEnable(GL_CULL_FACE);
                // Together these leave out the faces that look towards the viewer, so one would
                // see the stock from within.
                glCullFace(GL_FRONT);
            }},
        {"a mirrored view",
            []
            {
                // Maps x to 64 - x. The stock is 64 wide and covers the same pixels again, but its
                // triangles run the other way round, which matters for telling fronts from backs.
                glTranslatef(64, 0, 0);
                glScalef(-1, 1, 1);
            }},
        {"glass", [] { glDepthMask(GL_FALSE); }}, {"things in front of all", [] { glDepthFunc(GL_ALWAYS); }},
        {"leaves",
            []
            {
                // Lets no pixel pass at all as long as it is on.
                glEnable(GL_ALPHA_TEST);
                glAlphaFunc(GL_NEVER, 0);
            }},
        {"rubber bands", []
            {
                glEnable(GL_COLOR_LOGIC_OP);
                glLogicOp(GL_INVERT);
            }}};
    // Reads the state that the cases change, and some that drawing itself is likely to need. It is
    // compared before and after as a whole.
    const auto getState = []
    {
        // Each value is written through a reference to the element just added, and before the next
        // one is added, so it doesn't matter that the vector moves its elements as it grows.
        std::vector<GLint> state;
        for (const GLenum name : {GL_PACK_ALIGNMENT, GL_PACK_ROW_LENGTH, GL_PACK_SKIP_PIXELS,
                 GL_PIXEL_PACK_BUFFER_BINDING, GL_UNPACK_ALIGNMENT, GL_TEXTURE_2D, GL_TEXTURE_BINDING_2D,
                 GL_VERTEX_ARRAY_BINDING, GL_LIGHTING, GL_POLYGON_OFFSET_FILL, GL_SAMPLE_SHADING,
                 GL_MIN_SAMPLE_SHADING_VALUE, GL_PROGRAM_PIPELINE_BINDING, GL_FRONT_FACE, GL_CULL_FACE,
                 GL_CULL_FACE_MODE, GL_DEPTH_WRITEMASK, GL_DEPTH_FUNC, GL_ALPHA_TEST, GL_COLOR_LOGIC_OP})
            glGetIntegerv(name, &state.emplace_back());
        return state;
    };
    for (const auto& [name, setUp] : cases)
    {
        SCOPED_TRACE(name);
        OpenGLView view(64);
        MillingHost host({0, 0, 0}, {64, 64, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetMeshColor(1, 0, 0, 1);
        // Comes before the host's settings, since some of them, like the depth mask, would hold
        // for clearing as well.
        view.Clear();
        setUp();
        const std::vector<GLint> before = getState();
        host.engine->Draw();
        MillingHost::Point place;
        // Reading depths is tried under the same settings as drawing. At (30, 30) one sees the top
        // at z = 20. With spoilt depths, the answer would be missing or at another height.
        EXPECT_TRUE(host.engine->SelectSurfaceInfo(30, 30, {}, &place, nullptr, nullptr, nullptr, nullptr, nullptr));
        EXPECT_NEAR(place.z, 20, 0.1f) << "its top hides the rest";
        // Zooming to what is visible is another way to use the depths, and must leave the state
        // alone too.
        host.engine->SetSelectionMode(VerifierUtil::SelectionMode::ZoomIn);
        host.engine->IncreaseZoom();
        EXPECT_EQ(getState(), before);
        // Arrays are looked at in the default object, because the case with vertices has bound
        // another one, which the engine must not have changed either.
        glBindVertexArray(0);
        EXPECT_FALSE(glIsEnabled(GL_COLOR_ARRAY)) << "it would point to what is gone";
        // Pops once more than the host has pushed. This has to fail, or else the engine has left
        // an entry of its own. As OpenGL keeps the first error until it is asked for, it also
        // shows that none came before.
        glPopClientAttrib();
        EXPECT_EQ(glGetError(), GLenum{GL_STACK_UNDERFLOW}) << "nothing is left on the stack";
        // The settings for reading pixels have done their work. They are taken back before the
        // colour is looked at, as they would apply to that as well.
        glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
        glPixelStorei(GL_PACK_ROW_LENGTH, 0);
        glPixelStorei(GL_PACK_SKIP_PIXELS, 0);
        EXPECT_EQ(view.GetColor(0.5, 0.5), kStock);
    }
}

TEST_F(Drawing, IsRefusedWhereHostsHaveNoView)
{
    const EGLDisplay display = eglGetCurrentDisplay();
    const EGLSurface surface = eglGetCurrentSurface(EGL_DRAW);
    const EGLContext usual = eglGetCurrentContext();
    // A core profile lacks the fixed functions, such as the stacks of matrices, which the engine
    // draws with.
    const EGLint core[] = {EGL_CONTEXT_MAJOR_VERSION, 3, EGL_CONTEXT_MINOR_VERSION, 3, EGL_CONTEXT_OPENGL_PROFILE_MASK,
        EGL_CONTEXT_OPENGL_CORE_PROFILE_BIT, EGL_NONE};
    const EGLContext context = eglCreateContext(display, EGL_NO_CONFIG_KHR, EGL_NO_CONTEXT, core);
    ASSERT_TRUE(eglMakeCurrent(display, surface, surface, context));
    // The engine has to say what it needs instead of drawing nothing without a word.
    EXPECT_NE(GetError([&] { m_host.engine->Draw(); }).find("compatibility profile"), std::string::npos);
    // The refusal must not last: with the usual context back, the same engine draws as if nothing
    // had happened.
    eglMakeCurrent(display, surface, surface, usual);
    eglDestroyContext(display, context);
    Draw();
    EXPECT_EQ(m_view.GetColor(0.5, 0.3), kStock);
}

/// From above at an angle, with the middle of the stock in the middle of the picture.
void LookAtAnAngle()
{
    glTranslated(32, 32, 0);
    glRotated(-50, 1, 0, 0);
    glRotated(30, 0, 0, 1);
    glTranslated(-30, -20, -10);
}

TEST_F(Drawing, ShowsFinishedFacesOfTheStockAndNotTheTargetInThem)
{
    LookAtAnAngle();
    // The target shares its top and bottom with the stock and lies 2 within its sides. On the top,
    // both have the same depth, and the stock must win there.
    m_host.engine->SetTarget(
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({2, 2, 0}, {58, 38, 20})), false);
    m_host.engine->SetTargetVisibility(true, -1);
    m_host.engine->SetTargetColor(0, 1, 0, 1, -1);
    Draw();
    int count = 0;
    for (double x = 0.5; x < 64; ++x)
        for (double y = 0.5; y < 64; ++y)
            count += m_view.GetColor(x / 64, y / 64)[1] > 0;
    EXPECT_LT(count, 30) << "dots along its edges";
}

/// As one looks at it and the light comes from there.
TEST_F(Drawing, ShowsRoundToolsTheSameOnBothSides)
{
    m_host.engine->SetWorkpieceVisibility(false);
    m_host.engine->SetToolVisibility(true);
    m_host.engine->EnableCustomToolDrawingPosition(true);
    m_host.engine->SetCustomToolDrawing(m_host.MakeEndMill(10, 20));
    m_host.engine->SetCustomToolDrawingPosition(m_host.At(0, 0, 0));
    // By default this light shines from the viewer straight ahead, so it treats the left and the
    // right side of the tool alike.
    glEnable(GL_LIGHT0);
    // Puts the axis of the tool on x = 32, the line between pixels 31 and 32, so that each column
    // has a partner on the other side.
    glTranslated(32, 10, 0);
    glRotated(-50, 1, 0, 0);
    // Translucent tools are mixed from several layers, whose order could differ between left and
    // right.
    for (const float alpha : {1.0f, 0.4f})
    {
        m_host.engine->SetToolColor({1, 1, 0}, {1, 1, 1}, {0, 0, 1}, {1, 0, 0}, alpha);
        Draw();
        // Compares column x with column 63 - x: the middles are at x + 0.5 and 63.5 - x, which add
        // up to 64. A difference of 12 of 255 is allowed in each colour.
        for (int x = 0; x < 32; ++x)
            for (int y = 0; y < 64; ++y)
                for (int color = 0; color < 3; ++color)
                    EXPECT_NEAR(m_view.GetColor((x + 0.5) / 64, (y + 0.5) / 64)[color],
                        m_view.GetColor((63.5 - x) / 64, (y + 0.5) / 64)[color], 12)
                        << x << ", " << y << " with alpha " << alpha;
    }
}

TEST_F(Drawing, ShowsToolsThatHaveMovedToTheOrigin)
{
    m_host.engine->SetWorkpieceVisibility(false);
    m_host.engine->SetToolVisibility(true);
    m_host.engine->SetToolColor({0, 1, 0}, {0, 1, 0}, {0, 1, 0}, {0, 1, 0}, 1);
    // Moves the stock out of the way, beyond x = 30 and below z = -10, so the corner at the origin
    // shows the tool or nothing.
    m_host.engine->SetStockCube({30, 30, -20}, {60, 60, -10}, {}, {});
    m_host.engine->SetTool(m_host.MakeEndMill(10, 20), 0);
    Draw();
    EXPECT_EQ(m_view.GetColor(2 / 64.0, 2 / 64.0), kBackground) << "where it isn't yet";
    // Ends exactly at the origin. A place of zeros must not be taken for a tool that has never
    // moved.
    m_host.engine->Cut(m_host.At(0, 0, 50), m_host.At(0, 0, 0));
    Draw();
    EXPECT_EQ(m_view.GetColor(2 / 64.0, 2 / 64.0), (Color{0, 255, 0}));
}

TEST_F(Drawing, LightsTheStockWithTheHostsLights)
{
    m_host.engine->SetTool(MillingHost::MakeBallMill(30), 0);
    // The ball has a radius of 15 and its tip is at z = 5, so the groove goes from y = 5 to 35. At
    // y = 20 its floor is level, and at y = 9 its side rises at more than 40 degrees, so light
    // falls on them differently.
    m_host.engine->Cut(m_host.At(-30, 20, 5), m_host.At(90, 20, 5));
    const auto isShaded = [this]
    {
        Draw();
        return m_view.GetColor(0.5, 20 / 64.0) != m_view.GetColor(0.5, 9 / 64.0); // the floor and a side of the groove
    };
    EXPECT_FALSE(isShaded()) << "there is no light";
    // Turning on one lamp is all that the host does. The engine has to switch lighting on for its
    // picture, and off again, as the last line checks.
    glEnable(GL_LIGHT0);
    EXPECT_TRUE(isShaded());
    EXPECT_FALSE(glIsEnabled(GL_LIGHTING));
}

/// An upright one that is as wide as a pixel, and may lie in two of them.
bool HasLine(const OpenGLView& view, double x, double y)
{
    // Adds up the three colours of a pixel in the same row, counted in columns from x.
    const auto getLight = [&](int column)
    {
        const Color color = view.GetColor(x + static_cast<double>(column) / OpenGLView::kSize, y);
        return color[0] + color[1] + color[2];
    };
    // The darker one of the two columns at x must have less than half the light of the brighter
    // one of its surroundings. Beside a stock of 255, a pixel of 100 is a line, as 200 < 255, and
    // one of 130 isn't, as 260 is more. The columns in between are left out, since a line may
    // darken them in part. On black alone, 0 < 0 finds no line.
    return 2 * std::min(getLight(-1), getLight(0)) < std::max(getLight(-3), getLight(2));
}

/// Whatever share of the depths the stock takes.
TEST(Edges, AreWholeInFrontAndHiddenBehind)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
        for (const auto& [nearPlane, farPlane, samples] :
            {std::tuple(460.0, 580.0, 1), {10.0, 1e4, 1}, {1.0, 1e4, 1}, {460.0, 580.0, 4}})
        {
            SCOPED_TRACE(
                testing::Message() << "model " << model << ", near plane " << nearPlane << ", samples " << samples);
            const OpenGLView view(64, samples);
            MillingHost host({0, 0, 0}, {40, 40, 40}, 1, model);
            host.engine->SetMeshColor(1, 0, 0, 1);
            // The matrices are read back by countDark below, so they must stay as they were for
            // the picture.
            glMatrixMode(GL_PROJECTION);
            glLoadIdentity();
            gluPerspective(10, 1, nearPlane, farPlane);
            glMatrixMode(GL_MODELVIEW);
            gluLookAt(-280, -280, 340, 20, 20, 20, 0, 0, 1);
            glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
            host.engine->Draw();
            // The edges at the corners (0, 0) and (40, 40) stand in the middle column, one behind the other.
            const auto countDark = [&](double z0, double z1, float corner)
            {
                std::array<double, 16> model{};
                std::array<double, 16> projection{};
                std::array<int, 4> viewport{};
                glGetDoublev(GL_MODELVIEW_MATRIX, model.data());
                glGetDoublev(GL_PROJECTION_MATRIX, projection.data());
                glGetIntegerv(GL_VIEWPORT, viewport.data());
                int count = 0;
                for (int i = 0; i < 10; ++i)
                {
                    double x = 0;
                    double y = 0;
                    double depth = 0;
                    gluProject(corner, corner, z0 + (z1 - z0) * i / 9, model.data(), projection.data(), viewport.data(),
                        &x, &y, &depth);
                    count += HasLine(view, x / 64, y / 64);
                }
                return count;
            };
            // The corner at (0, 0) is nearest to the eye, so its edge must have no gap.
            EXPECT_EQ(countDark(5, 35, 0), 10);
            // The one at (40, 40) is on the far side. At z = 35, the line of sight goes up by only
            // about 0.75 for each millimetre towards the eye, so it still passes through the
            // stock, and no line may shine through.
            EXPECT_EQ(countDark(20, 35, 40), 0);
        }
}

/// Where a round wall turns away, it rises far within a pixel.
TEST(Edges, AreWholeBetweenColorsOfRoundWalls)
{
    const OpenGLView view(64, 4);
    MillingHost host({0, 0, 0}, {40, 40, 20});
    host.engine->SetToolColor({0, 1, 0}, {0, 1, 0}, {0, 1, 0}, {0, 1, 0}, 1);
    // The mill has a radius of 5 and runs on a circle of 15, so a post with a radius of 10 is
    // left. Each step turns by 5 degrees. The tool changes at steps 0 and 36, so the colours meet
    // on the post at 0 and 180 degrees, which is x = 30 and x = 10 with y = 20.
    for (int i = 0; i < 72; ++i) // around a post, half of it with each tool
    {
        if (i % 36 == 0)
            host.engine->SetTool(MillingHost::MakeEndMill(10, 40), i / 36);
        const auto at = [](int step)
        {
            const float angle = static_cast<float>(step) * std::numbers::pi_v<float> / 36;
            return MillingHost::At(20 + 15 * std::cos(angle), 20 + 15 * std::sin(angle), 2);
        };
        host.engine->Cut(at(i), at(i + 1));
    }
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    // Shows 32 millimetres on 64 pixels, so two pixels make a millimetre.
    glOrtho(-16, 16, -16, 16, 0, 400);
    glMatrixMode(GL_MODELVIEW);
    // Looks along the Y axis, down at 45 degrees. The borders at x = 10 and 30 are then on the
    // very outline of the post, where its wall turns away.
    gluLookAt(20, 120, 110, 20, 20, 10, 0, 0, 1);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    host.engine->Draw();
    // The borders are 10 to the left and right of the middle, so 20 pixels away from column 32.
    // The rows show heights from about 7.5 to 15, between the foot of the post at 2 and its top at
    // 20.
    for (const int column : {12, 52})
        for (int row = 28; row < 40; ++row)
            EXPECT_TRUE(HasLine(view, (column + 0.5) / 64, (row + 0.5) / 64)) << "at " << column << ", " << row;
}

/// A host that draws the triangles himself.
class OwnRenderer : public VerifierUtil::qdvAbstractRenderer
{
public:
    // One corner of a triangle as the engine has handed it over. Corners are kept in the order
    // they come, three for each triangle.
    struct Corner
    {
        MillingHost::Point position;
        MillingHost::Point normal;
        // One of the three colours is enough to tell a red stock from a green one and to notice
        // colours that differ between pictures.
        float green;

        // Compares floats for equality. Pictures that were updated and pictures made anew have to
        // agree to the last bit, not just nearly.
        friend bool operator==(const Corner&, const Corner&) = default;
    };
    using Corners = std::vector<Corner>;

    // Parts of the stock that are gone must be taken out here, or else GetCorners would still
    // return them.
    void DeleteGroup(std::uint32_t group) override { m_groups.erase(group); }
    void UpdateLines(std::uint32_t group, const VerifierUtil::qdvRenderLine*, std::size_t count) override
    {
        m_groups[group].lineCount = count;
    }
    // Notes which attributes the engine gives beside the triangles. It doesn't ask for more than
    // was requested: an array that is null counts as not given.
    void UpdateTriangles(std::uint32_t group, const VerifierUtil::qdvRenderTriangle*, std::size_t,
        const VerifierUtil::qdvRenderAttributeArrays& attributes) override
    {
        // Many corners have the same tool, and the set keeps each number once.
        if (attributes.toolIds)
            m_groups[group].tools = {attributes.toolIds, attributes.toolIds + attributes.vertexCount};
        // Stays true once an attribute has come that the test didn't ask for.
        hasOthers |= attributes.deviations || attributes.operationIds || attributes.collisions || attributes.chunkIds;
    }
    void UpdateTrianglesBasic(
        std::uint32_t group, const VerifierUtil::qdvRenderTriangle* triangles, std::size_t count) override
    {
        // Counts the groups that were handed over, not the pictures. Tests use it to see how much
        // of the stock is sent again.
        ++updates;
        // Empties the group with its tools and lines too, so that nothing old is left in it. For
        // this reason, its triangles have to come before its lines and attributes.
        m_groups[group] = {};
        for (const auto& triangle : std::span(triangles, count))
            for (int i = 0; i < 3; ++i)
                m_groups[group].corners.push_back(
                    {triangle.positions[i], triangle.normals[i], triangle.colors[i].green});
    }

    // Joins the groups by their numbers and not in the order of their updates. This lets a
    // renderer that got a few groups at a time be compared with one that got everything at once.
    Corners GetCorners() const
    {
        Corners all;
        for (const auto& [number, group] : m_groups)
            all.insert(all.end(), group.corners.begin(), group.corners.end());
        return all;
    }
    std::set<std::int32_t> GetTools() const
    {
        std::set<std::int32_t> all;
        for (const auto& [number, group] : m_groups)
            all.insert(group.tools.begin(), group.tools.end());
        return all;
    }

    std::size_t GetLineCount() const
    {
        std::size_t count = 0;
        for (const auto& [number, group] : m_groups)
            count += group.lineCount;
        return count;
    }

    int updates = 0;
    bool hasOthers = false;

private:
    struct Group
    {
        Corners corners;
        std::set<std::int32_t> tools;
        std::size_t lineCount = 0;
    };
    // Sorted by the number of the group, on which GetCorners relies.
    std::map<std::uint32_t, Group> m_groups;
};

TEST_F(Drawing, GivesTheStockToHostsThatDrawThemselves)
{
    OwnRenderer renderer;
    m_host.engine->Render(&renderer);
    const int all = renderer.updates;
    m_host.engine->Render(&renderer);
    // Nothing has changed since the first picture, so nothing is handed over again.
    EXPECT_EQ(renderer.updates, all);
    // A box has six sides of two triangles each.
    EXPECT_GE(renderer.GetCorners().size(), 3 * 12u);
    EXPECT_EQ(renderer.GetCorners().back().green, 0);
    m_host.engine->SetMeshColor(0, 1, 0, 1);
    // The engine's own picture must not use up the change, so that the renderer still hears of it
    // afterwards.
    m_host.engine->Draw(); // takes the news first
    m_host.engine->Render(&renderer);
    // The new colour concerns the whole stock, so each group comes a second time.
    EXPECT_EQ(renderer.updates, 2 * all);
    EXPECT_EQ(renderer.GetCorners().back().green, 1);
}

TEST(StockPictures, ChangeOnlyWhereTheStockWasCut)
{
    using enum VerifierUtil::WorkpieceDrawModes;
    for (const auto& [model, mode] : {std::pair(VerifierUtil::QDV_FM_FIELD, WDM_TOOL),
             {VerifierUtil::QDV_FM_EXTFIELD, WDM_TOOL}, {VerifierUtil::QDV_FM_DEXELBLOCK, WDM_TOOL},
             {VerifierUtil::QDV_FM_FIELD, WDM_DEVIATION}, {VerifierUtil::QDV_FM_DEXELBLOCK, WDM_DEVIATION},
             {VerifierUtil::QDV_FM_FIELD, WDM_CHUNKS}, {VerifierUtil::QDV_FM_DEXELBLOCK, WDM_CHUNKS}})
    {
        SCOPED_TRACE(testing::Message() << "model " << model << ", mode " << mode);
        MillingHost host({0, 0, 0}, {300, 200, 20}, 1, model);
        // Is needed for the modes that show deviations, and does no harm to the others. The cuts
        // go from z = 12 to 8 and so pass its top at 10.
        host.engine->SetTarget(
            misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({0, 0, 0}, {300, 200, 10})), true);
        host.engine->SetDrawMode(mode);
        OwnRenderer renderer;
        host.engine->Render(&renderer);
        const int all = renderer.updates;
        // Spreads the cuts over the stock: x goes 0, 57, 114 and so on, and wraps around at 300, y
        // goes in steps of 31 up to 200. Each cut is only some 22 long.
        for (int i = 0; i < 8; ++i)
        {
            const auto x = static_cast<float>(i * 57 % 300);
            const auto y = static_cast<float>(i * 31 % 200);
            host.engine->SetTool(MillingHost::MakeEndMill(3 + 2 * i, 30), i);
            host.engine->Cut(host.At(x, y, 12), host.At(x + 20, y + 10, 8));
            host.engine->Render(&renderer);
        }
        // The first picture has already taken one round of updates, so the eight pictures after
        // the cuts together have less than four rounds, on average under half of the stock each.
        EXPECT_LT(renderer.updates, 5 * all);

        OwnRenderer other;
        host.engine->SetDrawMode(WDM_SOLID);
        // Goes to another mode and back without a picture in between.
        host.engine->SetDrawMode(mode); // so that all is made anew
        host.engine->Render(&other);
        EXPECT_EQ(renderer.GetCorners(), other.GetCorners());
        EXPECT_EQ(renderer.GetLineCount(), other.GetLineCount());

        // A much smaller stock has fewer parts. The renderer must be told to drop those beyond, so
        // no corner may be left past x = 30, with a little allowance.
        host.engine->SetStockCube({0, 0, 0}, {30, 20, 20}, {}, {});
        host.engine->Render(&other);
        for (const auto& corner : other.GetCorners())
            EXPECT_LT(corner.position.x, 32) << "from the last stock";
    }
}

/// Two half circles meet in a corner, which the last move doesn't come near.
TEST(StockPictures, StayAsTheyAreFarFromAMove)
{
    MillingHost host({0, 0, 0}, {30, 20, 10}, 0.125f);
    host.engine->SetTool(MillingHost::MakeEndMill(1.5, 30), 1);
    // Each goes from x + 3 to x - 3 around its centre, so it is half a circle with a radius of 3.
    for (const auto& [x, y, z] :
        {MillingHost::Point(27.6f, 13.477f, 3.962f), {4.7f, 17.5f, 6.467f}, {29.5f, 11.123f, 5}})
        host.engine->CircularCut(host.At(x + 3, y, z), host.At(x - 3, y, z), {x, y, z}, {0, 0, 1});
    // Several tests below follow this pattern. One renderer takes a picture before the last change
    // and one after it, so it gets only what the engine holds to have changed. After ForceRedraw,
    // a second renderer gets everything newly made. If they differ, the engine has missed a part.
    OwnRenderer renderer;
    host.engine->Render(&renderer);
    host.engine->Cut(host.At(3.438f, 1.6f, 8.6f), host.At(19.6f, 10, 2.533f));
    host.engine->Render(&renderer);
    OwnRenderer other;
    host.engine->ForceRedraw();
    host.engine->Render(&other);
    EXPECT_EQ(renderer.GetCorners(), other.GetCorners());
}

/// Beside finer parts, edges are blunter everywhere, so that grids fit together.
TEST(StockPictures, ShowTheSameFarFromAPartThatBecomesFiner)
{
    MillingHost host({0, 0, 0}, {120, 40, 10}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    const auto tilt = MATH::Quaternion<float>::FromDirection({0.3f, 0.2f, 0.93f});
    host.engine->SetTool(MillingHost::MakeEndMill(20, 100), 1);
    // Tilted and far from the part that is refined later, with edges that don't follow the grid.
    host.engine->Cut({{60, 10, 8}, tilt}, {{130, 31, 5}, tilt});
    host.engine->Cut(host.At(5, 8, 8), host.At(15, 12, 8));
    OwnRenderer renderer;
    host.engine->Render(&renderer);
    // Makes the nails finer in the corner up to x = 30 and y = 20, where the second cut lies. The
    // first one isn't touched, but its edges must look alike in both pictures.
    host.engine->Refine({{{0, 0, 0}, {30, 20, 10}, 2, 0}});
    host.engine->Render(&renderer);
    OwnRenderer other;
    host.engine->ForceRedraw();
    host.engine->Render(&other);
    EXPECT_EQ(renderer.GetCorners(), other.GetCorners());
}

/// They tell how the surface runs between nails.
TEST(StockPictures, FollowMovesThatReplaceOthers)
{
    misc::qdMemoryIOStream moves;
    const MillingHost other({0, 0, 0}, {30, 20, 10}, 0.5f);
    // This host has cut nothing, so the list that is written has no moves.
    other.engine->SerializeSimulatedMoveList(moves);
    const MillingHost host({0, 0, 0}, {30, 20, 10}, 0.5f);
    host.engine->SetTool(MillingHost::MakeEndMill(3, 30), 1);
    host.engine->Cut(host.At(5, 5, 5), host.At(25, 12, 5));
    OwnRenderer renderer;
    host.engine->Render(&renderer);
    // Goes back to the beginning, as writing has left the position at the end.
    moves.SetPosition(0);
    // Puts the list without moves in the place of the one that holds the cut. The picture has to
    // follow, although no tool has moved.
    host.engine->DeserializeSimulatedMoveList(moves);
    host.engine->Render(&renderer);
    OwnRenderer anew;
    host.engine->ForceRedraw();
    host.engine->Render(&anew);
    EXPECT_EQ(renderer.GetCorners(), anew.GetCorners());
}

/// That changes nothing, but the moves know the line in both directions then.
TEST(StockPictures, StayAsTheyAreWhereAToolGoesBackInAnEngravedLine)
{
    for (const auto model : {VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const MillingHost host({0, 0, 0}, {37, 12, 5}, 0.6f, model);
        // The ball is 0.4 wide while the nails are 0.6 apart, so the line can pass between nails,
        // and the moves have to tell its shape.
        host.engine->SetTool(MillingHost::MakeBallMill(0.4), 1);
        const auto start = host.At(20.2696476f, -2.14748645f, 4.5887108f);
        const auto end = host.At(23.4196472f, 5.81372404f, 4.5887108f);
        OwnRenderer renderer;
        host.engine->Cut(start, end);
        host.engine->Render(&renderer);
        host.engine->Cut(end, start);
        host.engine->Render(&renderer);
        OwnRenderer anew;
        host.engine->ForceRedraw();
        host.engine->Render(&anew);
        EXPECT_EQ(renderer.GetCorners(), anew.GetCorners()) << model;
    }
}

/// Tools leave nearly the same face, so borders between their colours are smoothed, also from piece to piece.
TEST(StockPictures, FollowBordersOfColorsIntoOtherPieces)
{
    for (const auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        const MillingHost host({0, 0, 0}, {50, 40, 12}, 0.4f, model);
        OwnRenderer renderer;
        for (int i = 0; i < 12; ++i)
        {
            const auto x = static_cast<float>(i * 17 % 50);
            const auto y = static_cast<float>(i * 23 % 40);
            host.engine->SetTool(MillingHost::MakeBallMill(8 + i), i % 4);
            // The tips of the tools run at z = 10, 10.01 or 10.02, so the balls of different size
            // leave floors that nearly coincide and cross each other at very small angles.
            host.engine->Cut(host.At(x, y, 10), host.At(50 - x, y + 5, 10 + 0.01f * static_cast<float>(i % 3)));
            host.engine->Render(&renderer);
        }
        OwnRenderer anew;
        host.engine->ForceRedraw();
        host.engine->Render(&anew);
        EXPECT_EQ(renderer.GetCorners(), anew.GetCorners());

        std::map<std::array<float, 6>, int> sides; // those of a closed surface run both ways
        const OwnRenderer::Corners corners = anew.GetCorners();
        for (std::size_t i = 0; i < corners.size(); ++i)
        {
            // The corner that follows in the same triangle: after the third, it is the first
            // again, so i = 5 leads back to 3.
            const MillingHost::Point& a = corners[i].position;
            const MillingHost::Point& b = corners[i % 3 == 2 ? i - 2 : i + 1].position;
            // Counts a side from a to b, and takes it off again for the opposite direction. Where
            // two triangles meet, one goes from a to b and the other from b to a, and both entries
            // end at zero. The floats are the key, so neighbours must share their corners exactly,
            // and a hole or a corner in the middle of a side leaves a remainder.
            ++sides[{a.x, a.y, a.z, b.x, b.y, b.z}];
            --sides[{b.x, b.y, b.z, a.x, a.y, a.z}];
        }
        EXPECT_TRUE(std::ranges::all_of(sides, [](const auto& side) { return side.second == 0; }));
    }
}

/// Each picture looks again only at what is near the mill, and yet equals one that is made anew.
TEST(StockPictures, AreTrueAfterManyShortMoves)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        const MillingHost host({0, 0, 0}, {40, 30, 15}, 0.5f, model);
        host.engine->SetTool(MillingHost::MakeBallMill(6), 1);
        constexpr int kInRow = 40;
        // Goes to and fro over the stock. In even rows x grows from 0 to 39, in odd rows it falls
        // from 40 to 1, so step 39 at x = 39 is followed by step 40 at x = 40 in the next row,
        // which is 0.8 further on. The height swings between 5 and 11 and so stays within the
        // stock.
        const auto getPlace = [&](int i)
        {
            const int row = i / kInRow;
            const auto x = static_cast<float>(row % 2 == 0 ? i % kInRow : kInRow - i % kInRow);
            const float y = 5 + 0.8f * static_cast<float>(row);
            return host.At(x, y, 8 + 3 * std::sin(x / 9) * std::cos(y / 7));
        };
        OwnRenderer renderer;
        for (int i = 0; i < 10 * kInRow; ++i)
        {
            host.engine->Cut(getPlace(i), getPlace(i + 1));
            // Takes a picture after every ten moves, so each of the 40 updates has to gather what
            // several moves have changed.
            if (i % 10 == 9)
                host.engine->Render(&renderer);
        }
        OwnRenderer anew;
        host.engine->ForceRedraw();
        host.engine->Render(&anew);
        EXPECT_EQ(renderer.GetCorners(), anew.GetCorners());
        EXPECT_EQ(renderer.GetLineCount(), anew.GetLineCount());
    }
}

/// Passes take away all that was left in the blocks at the corners of a bar.
TEST(StockPictures, FollowEachPassOfATurningTool)
{
    const MillingHost host({-1, -1, -1}, {1, 1, 1}, 0.1f, VerifierUtil::QDV_FM_DEXELBLOCK);
    // A bar of length 15 and radius 6 along the Z axis replaces the tiny box that the host was
    // made with.
    host.engine->SetStockCylinder(15, 6, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(MillingHost::kMetric), 1);
    const auto at = [](float x, float z) {
        return MillingHost::Frame{{x, 0, z}, MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180)};
    };
    OwnRenderer renderer;
    host.engine->Render(&renderer);
    // Five passes, at 5.5, 5, 4.5, 4 and 3.5. Halves are exact in floats, so the loop ends
    // reliably before 3.
    for (float radius = 5.5f; radius > 3; radius -= 0.5f)
    {
        host.engine->Cut(at(radius, 17), at(radius, 5));
        // Draws the tool out beyond the radius of 6 before it goes back for the next pass.
        host.engine->Cut(at(radius, 5), at(8, 5));
        host.engine->Render(&renderer);
    }
    OwnRenderer anew;
    host.engine->ForceRedraw();
    host.engine->Render(&anew);
    EXPECT_EQ(renderer.GetCorners(), anew.GetCorners());
}

/// A mill goes by just above the end of a bar. It may have cut walls beside it, but a turning tool did.
TEST(StockPictures, StayAsTheyAreBesideAMoveThatOnlyTouches)
{
    const MillingHost host({-1, -1, -1}, {1, 1, 1}, 0.12f, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetStockCylinder(12, 8, {0, 0, 0}, {0, 0, 1}, {}, {});
    const auto turn = MATH::Quaternion<float>::FromDirection({1, 0, 0}, 180);
    host.engine->SetTool(misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(MillingHost::kMetric), 1);
    // Turns the end of the bar down from 8 to 6.59, from its end at z = 12 to 9.
    host.engine->Cut({{6.59f, 0, 14}, turn}, {{6.59f, 0, 9}, turn});
    OwnRenderer renderer;
    host.engine->Render(&renderer);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 30), 2);
    // The tip runs at z = 12, exactly at the height of the end face. It therefore takes nothing
    // away, but comes near enough for the engine to look at the place again.
    host.engine->Cut(host.At(2, -7.5f, 12), host.At(4, -12, 12));
    host.engine->Render(&renderer);
    OwnRenderer anew;
    host.engine->ForceRedraw();
    host.engine->Render(&anew);
    EXPECT_TRUE(renderer.GetCorners() == anew.GetCorners());
}

/// Surfaces are made in another way as long as there are such tools.
TEST(StockPictures, FollowTheFirstToolThatRoundsEdges)
{
    constexpr auto kMetric = MillingHost::kMetric;
    const MillingHost host({0, 0, 0}, {40, 20, 10}, 0.25f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeBallMill(6), 1);
    host.engine->Cut(host.At(30, -10, 8), host.At(32, 30, 7));
    OwnRenderer renderer;
    host.engine->Render(&renderer);
    // Kept to compare with after the restore. By then, no such tool is among the cuts any more.
    const auto before = renderer.GetCorners();
    const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdRadMill>(2, cadcam::MakeCylinderHolder(40, 30, kMetric), 40, 6,
            cadcam::MakeCylinderArbor(6, 5, kMetric), 2, cadcam::qdRadMill::Shoulder(6, 40, kMetric), kMetric),
        2);
    // The way runs 1 outside of the stock, so the tool works along the edge at x = 0, far from the
    // groove at x = 30.
    host.engine->Cut(host.At(-1, -10, 8), host.At(-1, 30, 8));
    host.engine->Render(&renderer);
    OwnRenderer anew;
    host.engine->ForceRedraw();
    host.engine->Render(&anew);
    EXPECT_TRUE(renderer.GetCorners() == anew.GetCorners());
    // Takes the cut back, and with it the need for the other way to make surfaces. Places far from
    // the cut have to change back as well.
    host.engine->GetExperimentalMethods().Restore(point);
    host.engine->Render(&renderer);
    EXPECT_TRUE(renderer.GetCorners() == before) << "after going back to the time before that tool";
}

/// Mills a thread around the Z axis in short lines, 24 a turn, and draws after each. Returns whether the last picture
/// is the same as a new one. Only several lines together tell the helix that they follow, so each shows better what
/// those before have left.
bool FollowThread(const MillingHost& host, float radius, int first, int end)
{
    constexpr auto kMetric = MillingHost::kMetric;
    // A twelfth of half a turn, 15 degrees.
    constexpr float kStep = 3.14159265f / 12;
    // The outline of the tool as pairs of radius and height. A shank with a radius of 2 carries
    // one tooth that reaches out to 3 and is 0.8 high, which fits into the pitch of 1.
    const std::array<cadcam::qdTPoint2d<double>, 7> tooth{
        {{0, 0}, {2, 0}, {3, 0.35}, {3, 0.45}, {2, 0.8}, {2, 30}, {0, 30}}};
    host.engine->SetTool(
        misc::MakeAutoPointer<cadcam::qdGenericRevolvedTool>(cadcam::MakeCylinderHolder(0, 0, kMetric),
            cadcam::MakeCylinderArbor(0, 0, kMetric), cadcam::qdNonCuttingPartDefinition<double>(kMetric),
            cadcam::qdCuttingPartDefinition<double>(cadcam::MakeRevolvedSolidFromPoints(tooth, kMetric)), kMetric),
        0);
    // Rises by 1 in 24 steps, so by one pitch with each turn.
    const auto at = [&](int i)
    {
        const auto turn = kStep * static_cast<float>(i);
        return host.At(radius * std::cos(turn), radius * std::sin(turn), 2 + static_cast<float>(i) / 24);
    };
    OwnRenderer renderer;
    // Draws after each line, so that errors of one update can carry over to the next and show up
    // at the end.
    for (int i = first; i < end; ++i)
    {
        host.engine->Cut(at(i), at(i + 1));
        host.engine->Render(&renderer);
    }
    OwnRenderer anew;
    host.engine->ForceRedraw();
    host.engine->Render(&anew);
    return renderer.GetCorners() == anew.GetCorners();
}

TEST(StockPictures, FollowAThreadThatIsMilledInShortLines)
{
    const MillingHost host({-1, -1, -1}, {1, 1, 1}, 0.15f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(4, 12, {0, 0, 0}, {0, 0, 1}, {}, {});
    // The tooth reaches in to 14.4 - 3 = 11.4, so it goes 0.6 deep into the bar with its radius of
    // 12. The shank stays outside, at 12.4. The lines start at 360 degrees and z = 3, and end 150
    // degrees further on.
    EXPECT_TRUE(FollowThread(host, 14.4f, 24, 34));
}

TEST(StockPictures, FollowAThreadThatGoesOnInTheAir)
{
    const MillingHost host({-1, -1, -1}, {1, 1, 1}, 0.2f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetStockCylinder(6, 5, {0, 0, 0}, {0, 0, 1}, {}, {});
    host.engine->SetTool(MillingHost::MakeEndMill(8, 30), 1);
    // Takes away the part of the bar from x = 2 on, over its whole height.
    host.engine->Cut(host.At(6, -9, 0), host.At(6, 9, 0));
    // Starts at 225 degrees and ends at 390. From about 294 degrees, near step 20, the bar is
    // gone, so the last lines meet air. They still tell more about the helix that the earlier ones
    // have cut.
    EXPECT_TRUE(FollowThread(host, 7.6f, 15, 26));
}

/// There, light depends on nails far away. Between the last two pictures, nails change just beside a piece of the
/// first.
TEST(StockPictures, LightSteepSlopesAsIfTheyWereNew)
{
    const MillingHost host({0, 0, 0}, {25, 10, 30}, 0.5f);
    host.engine->SetTool(MillingHost::MakeBallMill(1), 1);
    OwnRenderer renderer;
    for (int row = 0; row < 50; ++row)
    {
        const float x = -1 + 0.4f * static_cast<float>(row);
        // Goes down by 20 while y advances by 3, and up again likewise, twice in each row. These
        // slopes are steeper than 80 degrees.
        for (const float y : {-2.0f, 4.0f}) // down and up again
        {
            host.engine->Cut(host.At(x, y, 25), host.At(x, y + 3, 5));
            host.engine->Cut(host.At(x, y + 3, 5), host.At(x, y + 6, 25));
        }
        host.engine->Render(&renderer);
    }
    OwnRenderer anew;
    host.engine->ForceRedraw();
    host.engine->Render(&anew);
    EXPECT_EQ(renderer.GetCorners(), anew.GetCorners());
}

/// The last one takes a corner that no nail meets.
TEST(StockPictures, FollowMovesThatPassBetweenNails)
{
    const MillingHost host({0, 0, 0}, {40, 30, 15}, 0.4f, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 30), 0);
    host.engine->Cut(host.At(28.72f, 9.66f, 11.7f), host.At(46.32f, 35.26f, 11.7f));
    host.engine->Cut(host.At(37.08f, 24.63f, 11.4f), host.At(31.884f, 19.326f, 11.4f));
    host.engine->SetTool(MillingHost::MakeBallMill(8), 1);
    const misc::qdstring point = host.engine->GetExperimentalMethods().CreateRestorePoint();
    OwnRenderer renderer;
    host.engine->Render(&renderer);
    // Compares an update with a picture made anew. The order matters: the renderer takes its
    // update first, because after ForceRedraw it would be given everything as well, and a part
    // that the update has missed would not be noticed.
    const auto expectAnew = [&]
    {
        OwnRenderer anew;
        host.engine->Render(&renderer);
        host.engine->ForceRedraw();
        host.engine->Render(&anew);
        EXPECT_EQ(renderer.GetCorners(), anew.GetCorners());
    };
    const auto before = renderer.GetCorners();
    host.engine->Cut(host.At(38.68f, 21.09f, 11.43f), host.At(36.76f, 24.786f, 11.745f));
    expectAnew();
    // Shows that the move has really changed something, without which the comparison would prove
    // nothing.
    EXPECT_NE(renderer.GetCorners(), before);
    host.engine->GetExperimentalMethods().Restore(point);
    expectAnew();
    // Going back must undo also what no nail has recorded.
    EXPECT_EQ(renderer.GetCorners(), before);
}

/// One engraves a line between them, the other lowers the thin wall that two wide cuts have left there.
TEST(StockPictures, FollowMovesThatMeetNoNailOfAHeightField)
{
    const MillingHost host({0, 0, 0}, {40, 30, 15}, 1);
    const auto cut = [&](float diameter, float y, float z)
    {
        host.engine->SetTool(MillingHost::MakeEndMill(diameter, 30), 0);
        host.engine->Cut(host.At(-10, y, z), host.At(50, y, z));
    };
    // The mills have a radius of 20, so one floor ends at y = 20.3 and the other begins at 20.7.
    // Between them, a wall of 0.4 is left standing at the full height of 15, while the nails are 1
    // apart.
    cut(40, 0.3f, 10);
    cut(40, 40.7f, 10);
    OwnRenderer renderer;
    host.engine->Render(&renderer);
    // The first cuts a line from y = 10.3 to 10.7, 2 below the floor. The second runs over the
    // wall, from 20.1 to 20.9, and lowers it from 15 to 10.5.
    for (const auto& [diameter, y, z] : {std::tuple(0.4f, 10.5f, 8.0f), {0.8f, 20.5f, 10.5f}})
    {
        const auto before = renderer.GetCorners();
        cut(diameter, y, z);
        host.engine->Render(&renderer);
        OwnRenderer anew;
        host.engine->ForceRedraw();
        host.engine->Render(&anew);
        EXPECT_EQ(renderer.GetCorners(), anew.GetCorners());
        // Both changes lie between nails, so an engine that looks only at these would leave the
        // picture as it was.
        EXPECT_NE(renderer.GetCorners(), before);
    }
}

/// What the tolerance forgives a checked flute is cut when it has left, also while the spindle turns the stock.
TEST(StockPictures, FollowCutsThatHaveWaitedForTheToolToLeave)
{
    for (const auto spindle : {VerifierUtil::TURNING_SPINDLE_OFF, VerifierUtil::TURNING_SPINDLE_ON})
    {
        SCOPED_TRACE(spindle);
        const MillingHost host({-1, -1, -1}, {1, 1, 1}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetStockCylinder(30, 10, {0, 0, 0}, {1, 0, 0}, {}, {});
        host.engine->SetTurningSpindleMode(spindle);
        // The first cut goes down to 9.2 on a bar with a radius of 10. That is 0.8 deep and thus
        // within this tolerance of 1.
        host.engine->SetCollisionTolerance(1);
        host.engine->SetTool(MillingHost::MakeEndMill(4, 20), 0);
        VerifierUtil::qdvToolBehavior behavior;
        // The flute cuts and is watched for collisions at the same time. This is the case in which
        // material waits until the tool has left.
        behavior.Flute = {.RemovesMaterial = true, .IsCollisionChecked = true};
        host.engine->SetToolBehavior(behavior, false);
        host.engine->Cut(host.At(15, 0, 12), host.At(15, 0, 9.2f));
        OwnRenderer renderer;
        host.engine->Render(&renderer);
        // Taken while the tool is still in the stock, so the picture may lack the cut.
        const auto before = renderer.GetCorners();
        host.engine->Cut(host.At(25, 0, 12), host.At(25, 0, 11)); // touches nothing
        host.engine->Render(&renderer);
        // The second move stays 1 above the bar and 10 away from the first. What changes is
        // therefore the place that the tool has left, not the one where it is now.
        EXPECT_TRUE(renderer.GetCorners() != before);
        OwnRenderer anew;
        host.engine->ForceRedraw();
        host.engine->Render(&anew);
        EXPECT_TRUE(renderer.GetCorners() == anew.GetCorners());
    }
}

/// Without history nobody knows which tools have made the cuts, however often a host begins and ends it.
TEST(StockPictures, ForgetWithTheHostWhatToolsHaveCut)
{
    const MillingHost host({0, 0, 0}, {40, 30, 15}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    OwnRenderer renderer;
    float y = 5;
    // Stops keeping the history, begins again, and stops once more. Each time, a new slot was cut
    // just before.
    for (const bool forgets : {true, false, true})
    {
        host.engine->SetTool(MillingHost::MakeEndMill(4, 30), 0);
        host.engine->Cut(host.At(-10, y, 10), host.At(50, y, 10));
        y += 8;
        // Shows the slot before the switch, so the next picture has to follow the switch alone.
        host.engine->Render(&renderer);
        host.engine->SetNoCutHistory(forgets);
        host.engine->Render(&renderer);
        OwnRenderer anew;
        host.engine->ForceRedraw();
        host.engine->Render(&anew);
        EXPECT_TRUE(renderer.GetCorners() == anew.GetCorners());
    }
}

/// A body was taken from the stock, so only moves tell what stands between the nails of the floor.
TEST(StockPictures, FollowMovesInTheAirOfAHeightFieldThatWasNotFlat)
{
    const MillingHost host({0, 0, 0}, {40, 30, 15}, 1);
    // Leaves a hole in the stock, from x = 30 to 35 and y = 5 to 10, so its top isn't flat any
    // more.
    host.engine->BooleanSubtract(
        misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({30, 5, 5}, {35, 10, 20})));
    const auto cut = [&](float diameter, float y, float z)
    {
        host.engine->SetTool(MillingHost::MakeEndMill(diameter, 30), 0);
        host.engine->Cut(host.At(-10, y, z), host.At(50, y, z));
    };
    // As the radius is 20, the floors end at y = 20.3 and begin at 20.7, one at z = 10 and the
    // other at 8. A wall 0.4 wide stays between them.
    cut(40, 0.3f, 10);
    cut(40, 40.7f, 8);
    OwnRenderer renderer;
    host.engine->Render(&renderer);
    const auto before = renderer.GetCorners();
    // Goes over the wall, from y = 20.1 to 20.9, and takes it down to the floor at 10. The
    // comparison with the picture from before makes sure that this is seen.
    cut(0.8f, 20.5f, 10);
    host.engine->Render(&renderer);
    OwnRenderer anew;
    host.engine->ForceRedraw();
    host.engine->Render(&anew);
    EXPECT_TRUE(renderer.GetCorners() == anew.GetCorners());
    EXPECT_TRUE(renderer.GetCorners() != before);
}

/// How much of the ground belongs to an operation, by the corners of its triangles.
struct GroundMeasure : VerifierUtil::qdvAbstractRenderer
{
    void DeleteGroup(std::uint32_t) override {}
    void UpdateLines(std::uint32_t, const VerifierUtil::qdvRenderLine*, std::size_t) override {}
    void UpdateTrianglesBasic(std::uint32_t, const VerifierUtil::qdvRenderTriangle*, std::size_t) override {}
    // Relies on the numbers of the operations without asking for null, so whoever uses it has to
    // request this attribute first.
    void UpdateTriangles(std::uint32_t, const VerifierUtil::qdvRenderTriangle* triangles, std::size_t count,
        const VerifierUtil::qdvRenderAttributeArrays& attributes) override
    {
        for (std::size_t i = 0; i < count; ++i)
        {
            const auto& [a, b, c] = triangles[i].positions;
            // Takes triangles whose three corners lie on the floor at z = 10. Half the length of
            // the cross product is the area, and each corner gets a third of it, hence the 6. A
            // triangle at a border counts for both operations in this way.
            if (std::abs(a.z - 10) + std::abs(b.z - 10) + std::abs(c.z - 10) < 0.01f)
                for (int k = 0; k < 3; ++k)
                    areas[attributes.operationIds[3 * i + k]] += Length(Cross(b - a, c - a)) / 6;
        }
    }

    std::map<std::int32_t, float> areas;
};

TEST(StockPictures, TellOperationsApartThatHaveTheSameColor)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        MillingHost host({0, 0, 0}, {100, 40, 20}, 1, model);
        host.engine->SetDrawMode(VerifierUtil::WDM_SOLID);
        // Asks for the attribute that GroundMeasure reads. The colours don't help here, because
        // this mode shows the whole stock in one.
        host.engine->SetRenderOptions(
            {.requestedAttributes = VerifierUtil::RenderOptions::RequestOperationIdAttributes});
        host.engine->SetTool(MillingHost::MakeEndMill(20, 30), 0);
        host.engine->SetOperation(2);
        // Clears a strip 20 wide across the stock, from x = 40 to 60.
        host.engine->Cut(host.At(50, -20, 10), host.At(50, 60, 10));
        host.engine->SetTool(MillingHost::MakeEndMill(60, 30), 0);
        host.engine->SetOperation(1);
        // With a radius of 30 it covers the whole width of the stock, but at the same height.
        // Nothing is left for it in the strip, which still belongs to operation 2.
        host.engine->Cut(host.At(-40, 20, 10), host.At(140, 20, 10));
        GroundMeasure ground;
        host.engine->Render(&ground);
        // The strip takes 20 of the 100 millimetres, so 80 * 40 = 3200 and 20 * 40 = 800 are
        // expected. The tolerance of 80 is as much as 2 millimetres along a border of 40.
        EXPECT_NEAR(ground.areas[1], 80 * 40, 80);
        EXPECT_NEAR(ground.areas[2], 20 * 40, 80);
    }
}

TEST_F(Drawing, GivesHostsEdgesAndWhatTheyAskForOfEveryCorner)
{
    m_host.engine->SetTool(MillingHost::MakeEndMill(10, 40), 7);
    m_host.engine->Cut({{-10, 20, 5}, {}}, {{80, 20, 5}, {}});
    OwnRenderer renderer;
    VerifierUtil::RenderOptions options;
    options.requestedAttributes = VerifierUtil::RenderOptions::RequestToolIdAttributes;
    m_host.engine->SetRenderOptions(options);
    m_host.engine->Render(&renderer);
    // Tool 7 has made the slot, and -1 stands for surfaces that no tool has cut.
    EXPECT_EQ(renderer.GetTools(), (std::set<std::int32_t>{-1, 7}));
    EXPECT_FALSE(renderer.hasOthers);
    EXPECT_GE(renderer.GetLineCount(), 20u); // of a box with a slot

    // Replaces the options as a whole, so the request for tools ends together with the edges. The
    // renderer must be told of both, although the stock is the same.
    options = {.ShowEdges = false, .ShowColorEdges = false};
    m_host.engine->SetRenderOptions(options);
    m_host.engine->Render(&renderer);
    EXPECT_EQ(renderer.GetLineCount(), 0u);
    EXPECT_TRUE(renderer.GetTools().empty());
}

TEST_F(Drawing, TellsWhatTheUserPointsAt)
{
    qdKinetraVerifier& engine = *m_host.engine;
    engine.SetTool(m_host.MakeEndMill(10, 20), 5);
    // The number of a move may have a fraction, which must come back unchanged.
    engine.SetMoveID(12.5f);
    engine.Cut(m_host.At(-10, 20, 10), m_host.At(70, 20, 10));
    Draw();

    MillingHost::Point point;
    MillingHost::Point normal;
    float moveId = 0;
    int toolId = 0;
    // Mouse positions count from the top, pixels of OpenGL from the bottom: y = 20 from below is
    // 43 here.
    const int y = OpenGLView::kSize - 1 - 20;
    ASSERT_TRUE(engine.SelectSurfaceInfo(30, y, {}, &point, &normal, &moveId, nullptr, nullptr, &toolId));
    EXPECT_NEAR(point.x, 30.5, 1);
    EXPECT_EQ(point.z, 10);
    EXPECT_EQ(normal, (MillingHost::Point{0, 0, 1}));
    EXPECT_EQ(moveId, 12.5f);
    EXPECT_EQ(toolId, 5);
    constexpr int kFar = std::numeric_limits<int>::max();
    // The first place is in the window but above the stock, the next two are just outside of it.
    // The others are so far away that sums with them could overflow.
    for (const auto& [x, outside] :
        {std::pair(30, 2), {30, -1}, {64, y}, {kFar, y}, {-kFar, y}, {30, kFar}, {30, -kFar}})
        EXPECT_FALSE(engine.SelectSurfaceInfo(x, outside, {}, &point, nullptr, nullptr, nullptr, nullptr, nullptr))
            << x << ", " << outside;

    bool isCut = true;
    // The place is 0.2 above the uncut top, within the allowed 0.5. The move -1 stands for none.
    EXPECT_TRUE(engine.SelectSurfaceInfo3d({30, 5, 20.2f}, &point, nullptr, &moveId, nullptr, nullptr, &toolId, &isCut,
        nullptr, nullptr, nullptr, nullptr, 0.5f));
    EXPECT_FALSE(isCut);
    EXPECT_EQ(moveId, -1);
    // Here the top is 2 away, more than is allowed.
    EXPECT_FALSE(engine.SelectSurfaceInfo3d({30, 5, 22}, &point, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr,
        nullptr, nullptr, nullptr, nullptr, 0.5f));
}

/// Also where all nails are upright, and none ends in a wall.
TEST(Picks, FindWalls)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        MillingHost host({0, 0, 0}, {60, 40, 20}, 0.5f, model);
        host.engine->SetTool(host.MakeEndMill(10, 20), 5);
        // A slot from y = 15 to 25, down to z = 10. The next tool drills a hole with a radius of 3
        // right through the stock at (30, 8).
        host.engine->Cut(host.At(-10, 20, 10), host.At(70, 20, 10));
        host.engine->SetTool(host.MakeEndMill(6, 40), 6);
        host.engine->Cut(host.At(30, 8, 30), host.At(30, 8, -1));
        // Returns the tool that has made the surface within 0.7 of a place, or nothing if there is
        // no surface that near.
        const auto pick = [&](const MillingHost::Point& place)
        {
            int toolId = 0;
            return host.engine->SelectSurfaceInfo3d(place, nullptr, nullptr, nullptr, nullptr, nullptr, &toolId,
                       nullptr, nullptr, nullptr, nullptr, nullptr, 0.7f)
                       ? std::optional(toolId)
                       : std::nullopt;
        };
        EXPECT_EQ(pick({40, 15, 15}), 5) << "beside the slot";
        EXPECT_EQ(pick({33, 8, 10}), 6) << "in the hole";
        EXPECT_EQ(pick({10, 0, 10}), -1) << "on an uncut side";
        // The middle of the slot is 5 away from its floor and from both walls.
        EXPECT_EQ(pick({40, 20, 15}), std::nullopt) << "in the air";
        // 5 away from the side at y = 0, and as far from the edge of the hole or further.
        EXPECT_EQ(pick({50, 5, 10}), std::nullopt) << "in the material";
    }
}

/// Draws the stock and clicks on each pixel that shows it.
void ExpectAnswersWhereverStockIsDrawn(qdKinetraVerifier& engine)
{
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT);
    engine.Draw();
    constexpr int kSize = OpenGLView::kSize;
    std::array<float, kSize * kSize> depths;
    glReadPixels(0, 0, kSize, kSize, GL_DEPTH_COMPONENT, GL_FLOAT, depths.data());
    int count = 0;
    for (int i = 0; i < kSize * kSize; ++i)
        if (depths[i] < 1)
        {
            ++count;
            const int x = i % kSize;
            // glReadPixels begins with the lowest row, while clicks count from the top, so row 0
            // becomes y = 63.
            const int y = kSize - 1 - i / kSize;
            EXPECT_TRUE(engine.SelectSurfaceInfo(x, y, {}, nullptr, nullptr, nullptr, nullptr, nullptr, nullptr))
                << x << ", " << y;
        }
    // Without enough pixels, the loop would have checked next to nothing.
    EXPECT_GT(count, 50);
}

TEST_F(Drawing, TellsItOfAStockThatIsSmallInThePicture)
{
    // Shows 300 millimetres on 64 pixels, so a pixel is almost 5 wide while the nails are 1 apart.
    // The surface behind the middle of a pixel can differ a lot from that beside it.
    const OpenGLView farView(300);
    glTranslatef(150, 150, 0);
    glRotatef(-60, 1, 0, 0);
    glRotatef(20, 0, 0, 1);
    m_host.engine->SetTool(MillingHost::MakeBallMill(30), 0);
    m_host.engine->Cut(m_host.At(-30, 20, 5), m_host.At(90, 20, 5));
    ExpectAnswersWhereverStockIsDrawn(*m_host.engine);
}

/// People click on edges and corners to measure them. Nails may end far from these.
TEST(Picks, FindCorners)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        // Shows only 4 millimetres, so a pixel is a sixteenth of a millimetre and much finer than
        // the nails.
        const OpenGLView view(4);
        glTranslatef(2, 2, 0);
        glRotatef(-50, 1, 0, 0);
        glRotatef(30, 0, 0, 1);
        // Brings the corner (10, 10, 15) to the middle of the picture. The two slots reach up to x
        // = 10 and y = 10, so three faces of the uncut block meet there.
        glTranslatef(-10, -10, -15);
        const MillingHost host({0, 0, 0}, {40, 40, 15}, 1, model);
        host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
        host.engine->Cut(host.At(5, -10, 5), host.At(5, 50, 5));
        host.engine->Cut(host.At(-10, 5, 5), host.At(50, 5, 5));
        ExpectAnswersWhereverStockIsDrawn(*host.engine);
    }
}

/// A rib thinner than the distance between nails, and the round body that a thin plate sweeps while it spins.
TEST(Picks, FindWhatTheStocksOwnNailsDontShow)
{
    const OpenGLView view(40);
    glTranslatef(10, 10, 0);
    glRotatef(-50, 1, 0, 0);
    const MillingHost host({0, 0, 0}, {20, 20, 15}, 1, VerifierUtil::QDV_FM_EXTFIELD);
    host.engine->SetTool(MillingHost::MakeEndMill(6, 20), 0);
    // One slot ends at x = 10.2 and the other begins at 10.6, so a rib 0.4 wide is left between
    // them.
    for (const float x : {7.2f, 13.6f})
        host.engine->Cut(host.At(x, -10, 5), host.At(x, 30, 5));
    host.engine->Refine({{{-10, -10, -10}, {30, 30, 30}, 6, 0}});
    ExpectAnswersWhereverStockIsDrawn(*host.engine);

    const MillingHost lathe({-1, -1, -1}, {1, 1, 1}, 0.5f, VerifierUtil::QDV_FM_DEXELBLOCK);
    lathe.engine->SetStockCylinder(20, 100, {0, 0, 0}, {1, 0, 0}, {}, {});
    lathe.engine->SetTool(MillingHost::MakeEndMill(200, 300), 0);
    // The mills have a radius of 100 and leave a plate from y = -0.4 to 0.4 in a bar of radius
    // 100.
    for (const float y : {-100.4f, 100.4f})
        lathe.engine->Cut(lathe.At(-200, y, -110), lathe.At(200, y, -110));
    // While the spindle turns, the picture shows the round body that the plate sweeps, and clicks
    // have to find this body and not the plate.
    lathe.engine->SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_ON);
    ExpectAnswersWhereverStockIsDrawn(*lathe.engine);
}

/// However little a place may be away from the surface, and wherever it lies between the nails.
TEST(Picks, FindPlacesOnTheSurface)
{
    constexpr float kRadius = 8;
    constexpr float kAllowed = 0.01f;
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        const MillingHost host({0, 0, 0}, {40, 30, 20}, 1, model);
        host.engine->SetTool(MillingHost::MakeBallMill(2 * kRadius), 0);
        host.engine->Cut(host.At(-10, 15, 10), host.At(50, 15, 10));
        for (float angle = -0.8f; angle < 0.8f; angle += 0.03f)
        {
            SCOPED_TRACE(testing::Message() << "model " << model << " at " << angle);
            const MillingHost::Point outwards{0, std::sin(angle), -std::cos(angle)};
            // The axis of the ball runs at y = 15 and z = 18. A step of 8 outwards from it leads
            // exactly to the groove. As x changes with the angle too, the places lie differently
            // between the nails.
            const MillingHost::Point place = MillingHost::Point{20 + 3 * angle, 15, 10 + kRadius} + outwards * kRadius;
            MillingHost::Point normal;
            const auto find = [&](const MillingHost::Point& where)
            {
                return host.engine->SelectSurfaceInfo3d(where, nullptr, &normal, nullptr, nullptr, nullptr, nullptr,
                    nullptr, nullptr, nullptr, nullptr, nullptr, kAllowed);
            };
            // A millimetre too deep or too high is a hundred times what is allowed.
            EXPECT_FALSE(find(place + outwards));
            EXPECT_FALSE(find(place - outwards));
            ASSERT_TRUE(find(place));
            // The normal looks into the air, so towards the axis and against outwards. A
            // difference of 0.2 is about 11 degrees.
            EXPECT_LT(Length(normal + outwards), 0.2f);
        }
    }
}

/// Seen at a slant, faces are drawn deeper than they are, to make room for lines on them.
TEST(Picks, FindSidesThatAreSeenFromAbove)
{
    const OpenGLView view(40);
    glTranslatef(20, 5, 0);
    glRotatef(-5, 1, 0, 0);
    const MillingHost host({-15, 0, 0}, {15, 20, 30}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMeshRenderMode(0);
    ExpectAnswersWhereverStockIsDrawn(*host.engine);
    int count = 0;
    for (int y = 0; y < OpenGLView::kSize; ++y)
    {
        MillingHost::Point normal;
        // Counts the rows in the middle column whose answer is the side at y = 0, by its normal.
        count += host.engine->SelectSurfaceInfo(32, y, {}, nullptr, &normal, nullptr, nullptr, nullptr, nullptr) &&
                 normal.y < -0.9f;
    }
    // Tilted by 5 degrees, the side of 30 looks 30 * 0.087 = 2.6 high. With 64 pixels for 40
    // millimetres, these are about 4 rows.
    EXPECT_NEAR(count, 30 * std::sin(5 * std::numbers::pi / 180) * OpenGLView::kSize / 40, 1);
}

/// The line of sight to the edge of a cut passes through the side that was taken away.
TEST(Picks, FindNothingThatASectionHides)
{
    const OpenGLView view(40);
    glTranslatef(20, 5, 0);
    glRotatef(-5, 1, 0, 0);
    const MillingHost host({-15, 0, 0}, {15, 20, 30}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetMeshRenderMode(0);
    // Keeps what lies below z = 10. The upper two thirds of the block are hidden and may not be
    // the answer to a click.
    host.engine->SetSectionPlane({0, 0, -1}, 10, true);
    glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
    host.engine->Draw();
    int count = 0;
    for (int y = 0; y < OpenGLView::kSize; ++y)
    {
        MillingHost::Point point;
        // Rows above or below the picture of the stock have no answer, which is fine. Where there
        // is one, it must not come from the hidden part.
        if (!host.engine->SelectSurfaceInfo(32, y, {}, &point, nullptr, nullptr, nullptr, nullptr, nullptr))
            continue;
        ++count;
        EXPECT_LT(point.z, 12) << y;
    }
    EXPECT_GT(count, 0);
}

/// No upright nail ends in the side, but many end in the steep groove that runs out there.
TEST(Picks, TellTheSideOfTheStockFromAGrooveBesideIt)
{
    for (const auto model :
        {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    {
        SCOPED_TRACE(model);
        const MillingHost host({0, 0, 0}, {40, 30, 20}, 1, model);
        host.engine->SetTool(MillingHost::MakeBallMill(16), 0);
        host.engine->SetMoveID(3);
        host.engine->Cut(host.At(-10, 15, 10), host.At(50, 15, 10));
        // The axis of the groove is at y = 15 and z = 18, and its radius is 8. The place at z = 13
        // is 9.0 away from the axis, so the groove is only 1 away and within the allowed 1.5. But
        // the place lies on the side itself, which is nearer still and has to win.
        for (const float z : {12.0f, 13.0f})
        {
            float moveId = 0;
            MillingHost::Point normal;
            ASSERT_TRUE(host.engine->SelectSurfaceInfo3d({0, 22.5f, z}, nullptr, &normal, &moveId, nullptr, nullptr,
                nullptr, nullptr, nullptr, nullptr, nullptr, nullptr, 1.5f));
            EXPECT_EQ(moveId, -1);
            EXPECT_LT(normal.x, -0.9f);
        }
    }
}

/// Also from afar: here a pixel is 5 millimetres wide, and the slot between the pieces 4.
TEST(Picks, TakeAwayOnlyThePieceThatWasClicked)
{
    for (const auto mode : {VerifierUtil::SelectionMode::RemoveChunk, VerifierUtil::SelectionMode::KeepChunk})
    {
        SCOPED_TRACE(static_cast<int>(mode));
        OpenGLView view(320);
        view.Clear();
        const MillingHost host({0, 0, 0}, {300, 100, 10}, 1, VerifierUtil::QDV_FM_FIELD);
        host.engine->SetTool(MillingHost::MakeEndMill(4, 20), 0);
        // Cuts right through, from x = 96 to 100, and leaves pieces of 96 and 200 millimetres.
        host.engine->Cut(host.At(98, -10, -1), host.At(98, 110, -1));
        host.engine->Draw();
        host.engine->SetSelectionMode(mode);
        MillingHost::Point place;
        float deviation = 0;
        float moveId = 0;
        // Pixel 20 has its middle at x = 102.5, which is only 2.5 beyond the slot. A pick that is
        // off by one pixel would hit the slot or the wrong piece.
        ASSERT_TRUE(host.engine->Select(20, 53, place, deviation, moveId, {})); // on the right piece
        const bool isLeftShown = mode == VerifierUtil::SelectionMode::RemoveChunk;
        // The left piece has 96 * 100 * 10 = 96,000 cubic millimetres and the right one 200,000.
        // Removing the clicked one leaves the first, keeping it leaves the second.
        EXPECT_NEAR(host.engine->GetCurrentStockVolume(), isLeftShown ? 96'000 : 200'000, 1000);
    }
}

/// Many viewers have a near plane so close to the eye that all depths are nearly the same.
TEST(Picks, FindTheStockAlsoWhereDepthsTellNothing)
{
    OpenGLView view(64);
    const MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
    host.engine->SetTool(MillingHost::MakeEndMill(10, 20), 0);
    host.engine->SetMoveID(3);
    host.engine->Cut(host.At(-10, 20, 15), host.At(30, 20, 15));
    glMatrixMode(GL_PROJECTION);
    glLoadIdentity();
    constexpr double kNear = 0.001;
    // The top is 480 away from the eye and the floor of the slot 485. With the near plane at
    // 0.001, both have a depth of about 0.999998, so the depth can't tell one from the other.
    glFrustum(-kNear / 10, kNear / 10, -kNear / 10, kNear / 10, kNear, 10000);
    glMatrixMode(GL_MODELVIEW);
    glTranslated(-30, -20, -500);
    // Returns whether something was found, its height, and the move that has made it.
    const auto pick = [&](int x, int y)
    {
        MillingHost::Point place;
        float moveId = 0;
        const bool isFound =
            host.engine->SelectSurfaceInfo(x, y, {}, &place, nullptr, &moveId, nullptr, nullptr, nullptr);
        return std::tuple(isFound, place.z, moveId);
    };
    view.Clear();
    host.engine->Draw();
    // The picture is as wide as a fifth of the distance, 96 at the top of the stock. So pixel 45
    // shows about x = 50, beyond the end of the slot at 35. Pixel 25 shows about x = 20, in the
    // slot, and pixel 5 looks past the stock.
    EXPECT_EQ(pick(45, 32), (std::tuple(true, 20.0f, -1.0f)));
    EXPECT_EQ(pick(25, 32), (std::tuple(true, 15.0f, 3.0f)));
    EXPECT_FALSE(std::get<0>(pick(5, 32)));
    host.engine->SetSectionPlane({0, 0, -1}, 10, true);
    view.Clear();
    host.engine->Draw();
    EXPECT_FALSE(std::get<0>(pick(25, 32))) << "only the middle of the section is there";
}

/// Hosts draw more after the stock, like a small view in a corner, and not all tidy up.
TEST(Picks, FindWhatWasDrawnWhateverTheHostHasSetUpSince)
{
    for (const bool isReversed : {false, true})
    {
        SCOPED_TRACE(isReversed ? "near things are deep" : "near things aren't deep");
        OpenGLView view(64);
        MillingHost host({0, 0, 0}, {128, 64, 20}, 1, VerifierUtil::QDV_FM_FIELD);
        const auto setUpDepths = [](bool areReversed)
        {
            glDepthFunc(areReversed ? GL_GREATER : GL_LESS);
            // Clears to the farthest depth, which is 1 usually and 0 when near things are deep.
            // The value has to go with the comparison, or nothing would be drawn.
            glClearDepth(!areReversed);
        };
        glMatrixMode(GL_PROJECTION);
        // Mirrors the depths in the projection, so that near things get the large ones.
        glScalef(1, 1, isReversed ? -1 : 1);
        glMatrixMode(GL_MODELVIEW);
        setUpDepths(isReversed);
        view.Clear();
        host.engine->Draw();

        // Makes the comparison, the range and the window different from those of the picture. The
        // engine therefore has to remember what was in effect when it drew.
        setUpDepths(!isReversed);
        glDepthRange(0, 0.1);
        glViewport(0, 0, 8, 8);
        MillingHost::Point place;
        EXPECT_TRUE(host.engine->SelectSurfaceInfo(30, 30, {}, &place, nullptr, nullptr, nullptr, nullptr, nullptr));
        EXPECT_NEAR(place.z, 20, 0.1f);
        host.engine->SetSelectionMode(VerifierUtil::SelectionMode::ZoomIn);
        host.engine->IncreaseZoom();
        const auto box = host.engine->GetMesh(nullptr, 0, false)->GetBoundingBox();
        // The stock is 128 long and the picture shows 64 of it. If the small window were used
        // instead, another part would be left.
        EXPECT_NEAR((box.GetMaximum() - box.GetMinimum()).x, 64, 3) << "the visible half";
    }
}

/// Hosts that also draw with other libraries let y go down, or depths go from 0 to 1.
TEST(Picks, AndPicturesDontDependOnTheHostsClipControl)
{
    using Image = std::array<Color, OpenGLView::kSize * OpenGLView::kSize>;
    // The picture of the first combination, with which the others are compared. In the first round
    // it is still empty, and value_or compares that picture with itself.
    std::optional<Image> expected;
    for (const auto& [origin, depths] : {std::pair(GL_LOWER_LEFT, GL_NEGATIVE_ONE_TO_ONE),
             {GL_LOWER_LEFT, GL_ZERO_TO_ONE}, {GL_UPPER_LEFT, GL_NEGATIVE_ONE_TO_ONE}, {GL_UPPER_LEFT, GL_ZERO_TO_ONE}})
    {
        SCOPED_TRACE(testing::Message() << "origin " << origin << ", depths " << depths);
        OpenGLView view(64);
        std::array<double, 16> projection{};
        glGetDoublev(GL_PROJECTION_MATRIX, projection.data());
        glClipControl(origin, depths);
        glMatrixMode(GL_PROJECTION);
        glLoadIdentity();
        // Together with the scale, this undoes what glClipControl has changed: depths from -1 to 1
        // become z / 2 + 0.5, and y is mirrored if the origin is at the top. As it stands before
        // the old projection, it is applied after it.
        glTranslated(0, 0, depths == GL_ZERO_TO_ONE ? 0.5 : 0);
        glScaled(1, origin == GL_UPPER_LEFT ? -1 : 1, depths == GL_ZERO_TO_ONE ? 0.5 : 1);
        glMultMatrixd(projection.data());
        glMatrixMode(GL_MODELVIEW);
        glRotated(-20, 1, 0, 0);

        MillingHost host({0, 0, 0}, {60, 40, 20}, 1, VerifierUtil::QDV_FM_DEXELBLOCK);
        host.engine->SetTool(host.MakeEndMill(10, 20), 0);
        host.engine->Cut(host.At(-10, 20, 10), host.At(30, 20, 10));
        const auto draw = [&]
        {
            view.Clear();
            host.engine->Draw();
            Image image;
            // A row has 64 * 3 = 192 bytes, a multiple of the default alignment of 4, so the
            // pixels follow each other without gaps.
            glReadPixels(0, 0, OpenGLView::kSize, OpenGLView::kSize, GL_RGB, GL_UNSIGNED_BYTE, image.data());
            return image;
        };
        const Image stock = draw();
        EXPECT_TRUE(stock == expected.value_or(stock));
        expected = stock;
        host.engine->SetSelectionMode(VerifierUtil::SelectionMode::MeasurementPoint);
        MillingHost::Point place;
        float deviation = 0;
        float moveId = 0;
        // Hits the uncut top: the slot ends at x = 35.
        EXPECT_TRUE(host.engine->Select(50, 40, place, deviation, moveId, {}));
        EXPECT_NEAR(place.x, 50, 0.5f);
        EXPECT_NEAR(place.z, 20, 0.1f);
        // The picked point is marked with a label, so the picture must differ from the one before.
        EXPECT_FALSE(draw() == stock) << "the picked point has no label";
    }
}

/// Picks come from the mouse, when the window's context needn't be current.
TEST_F(Drawing, TellsItFromAnyContext)
{
    m_host.engine->SetSectionPlane({0, 0, -1}, 10, true);
    // The section is drawn in a colour of its own, which must not replace the one that the host
    // has chosen.
    glColor3f(0.5f, 0.25f, 0);
    Draw();
    std::array<float, 4> color;
    glGetFloatv(GL_CURRENT_COLOR, color.data());
    EXPECT_EQ(color, (std::array{0.5f, 0.25f, 0.0f, 1.0f})) << "the host's colour is gone";
    // Switched off for the picks that follow, for which the stock is to be whole.
    m_host.engine->SetSectionPlane({0, 0, -1}, 10, false);
    Draw();

    const auto pick = [&]
    {
        MillingHost::Point point;
        return m_host.engine->SelectSurfaceInfo(30, 40, {}, &point, nullptr, nullptr, nullptr, nullptr, nullptr);
    };
    const auto display = eglGetCurrentDisplay();
    const auto surface = eglGetCurrentSurface(EGL_DRAW);
    const auto context = eglGetCurrentContext();
    // Now no context is current. The pick has to find the one of the last picture by itself, and
    // leave things as it found them.
    eglMakeCurrent(display, EGL_NO_SURFACE, EGL_NO_SURFACE, EGL_NO_CONTEXT);
    EXPECT_TRUE(pick());
    EXPECT_EQ(eglGetCurrentContext(), EGL_NO_CONTEXT);
    {
        // Lives only within these braces, so that its context is gone before the first one is made
        // current again.
        OpenGLView other(64);
        const auto otherContext = eglGetCurrentContext();
        EXPECT_TRUE(pick());
        EXPECT_EQ(eglGetCurrentContext(), otherContext);
    }
    // Puts the first context back, so that the error can be asked for and the fixture can clean up
    // in its own context.
    eglMakeCurrent(display, surface, surface, context);
    EXPECT_EQ(glGetError(), GLenum{GL_NO_ERROR});
}

TEST(ColorSchemes, ServeAllModesThatHaveNoneOfTheirOwn)
{
    const MillingHost host;
    // Compares the pointers: both modes share one scheme, and a change for one of them holds for
    // the other too.
    EXPECT_EQ(
        host.engine->GetColorScheme(VerifierUtil::WDM_SOLID), host.engine->GetColorScheme(VerifierUtil::WDM_TOOL));
}

TEST(ColorSchemes, KeepTheirStopsInOrder)
{
    const MillingHost host;
    qdKinetraVerifierColorScheme& scheme = *host.engine->GetColorScheme(VerifierUtil::WDM_DEVIATION);
    scheme.Clear();
    // Adds the stops out of order, with a red that follows from the value, so one can see later
    // whether colours have moved together with their values.
    for (const float value : {2, 1, 3})
        scheme.Add(value, value / 5, 0, 0);
    // Turns 1, 2 and 3 into -1, -2 and -3, so the order is reversed. The first stop must be -3
    // then, with the red of 0.6 that 3 had.
    scheme.ScaleValues(-1);
    float value = 0;
    float red = 0;
    float green = 0;
    float blue = 0;
    for (int i = 0; i < 3; ++i)
    {
        scheme.GetItemData(i, value, red, green, blue);
        EXPECT_EQ(value, i - 3);
        EXPECT_NEAR(red, -value / 5, 0.01f);
    }
    // Just before the first stop and just behind the last. Each of the three calls has to refuse
    // these without changing anything, as the count at the end shows.
    for (const int index : {-1, 3})
    {
        EXPECT_THROW(scheme.GetItemData(index, value, red, green, blue), std::out_of_range);
        EXPECT_THROW(scheme.SetItemData(index, 1, 1, 1, 1), std::out_of_range);
        EXPECT_THROW(scheme.Remove(index), std::out_of_range);
    }
    EXPECT_EQ(scheme.GetItemCount(), 3);
}

TEST(ColorSchemes, NeedNotCoverMovesThatStandStill)
{
    MillingHost host;
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    // Goes 20 sideways and 20 down, so it descends at 45 degrees.
    host.engine->Cut(host.At(30, 30, 40), host.At(50, 30, 20));
    // Has no direction and thus no angle. If it counted as 0, the maximum would be 0 and not -45.
    host.engine->Cut(host.At(50, 30, 20), host.At(50, 30, 20));
    float minimum = 0;
    float maximum = 0;
    host.engine->GetColorSchemeExtent(VerifierUtil::WDM_HEIGHT_CHANGE, minimum, maximum);
    EXPECT_NEAR(minimum, -45, 1e-4);
    EXPECT_EQ(maximum, minimum);
}

TEST(DrawingWithoutContext, DoesNothing)
{
    // No view was made, so there is no context to draw in. The call must return without an
    // exception.
    MillingHost().engine->Draw();
}
} // namespace
