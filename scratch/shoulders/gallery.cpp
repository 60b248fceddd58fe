// Some 50 jobs as a machinist runs them, drawn from two sides. See README.md.
#include <EGL/egl.h>
#include <EGL/eglext.h>
#include <GL/gl.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#define STB_IMAGE_WRITE_STATIC
#include <api/qdVerifier.h>
#include <qdverifiermath/Quaternion.h>
#include <stb/stb_image_write.h>
#include <tools/drills/qdDrill.h>
#include <tools/mills/qdBullMill.h>
#include <tools/mills/qdChamferMill.h>
#include <tools/mills/qdEndMill.h>
#include <tools/mills/qdLolMill.h>
#include <tools/mills/qdRadMill.h>
#include <tools/mills/qdSlotMill.h>
#include <tools/mills/qdSpherMill.h>
#include <tools/mills/qdTaperMill.h>
#include <tools/parts/qdExtrudedSolidDefinition.h>
#include <tools/qdWireTool.h>
#include <tools/revolved/qdRevolvedPartBuilders.h>
#include <tools/turning/inserts/qdDiamondTurningTool.h>
#include <tools/turning/inserts/qdGrooveTurningTool.h>
#include <tools/turning/qdGenericExtrudedTool.h>

#include <algorithm>
#include <chrono>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <functional>
#include <map>
#include <memory>
#include <sstream>
#include <string>
#include <vector>

using P = cadcam::qdTPoint3d<float>;
using F = MATH::Frame<float>;
using Q = MATH::Quaternion<float>;
using Tool = qdKinetraVerifier::ToolPointer;
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
constexpr float kPi = 3.14159265358979f;

// Where a picture looks: the middle, the height of the visible part in the units of the stock, and
// two angles in degrees. `turn` goes about the part's Z axis, `tilt` then about the horizontal
// axis of the screen; a tilt of 0 looks straight down.
struct View { float x = 0, y = 0, z = 0, extent = 0, tilt = -50, turn = 30; };

// An invisible OpenGL window. The constructor makes its context current and leaves it so, and Draw
// relies on that; main therefore makes one canvas and uses it for all jobs.
class Canvas
{
public:
    static constexpr int W = 1000, H = 750;
    Canvas()
    {
        // Mesa's surfaceless platform needs no display server, so the pictures can be made on a
        // machine without a screen.
        d = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        // Four samples per pixel smooth the edges. The list is made of pairs and must end with
        // EGL_NONE.
        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8,
            EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_DEPTH_SIZE, 24, EGL_STENCIL_SIZE, 8, EGL_SAMPLE_BUFFERS, 1, EGL_SAMPLES, 4, EGL_NONE};
        const EGLint size[] = {EGL_WIDTH, W, EGL_HEIGHT, H, EGL_NONE};
        EGLConfig c;
        EGLint n = 0;
        eglInitialize(d, nullptr, nullptr);
        eglBindAPI(EGL_OPENGL_API);
        eglChooseConfig(d, wanted, &c, 1, &n);
        const auto context = eglCreateContext(d, c, EGL_NO_CONTEXT, nullptr);
        const auto surface = eglCreatePbufferSurface(d, c, size);
        eglMakeCurrent(d, surface, surface, context);
    }
    ~Canvas() { eglTerminate(d); }
    void Draw(qdKinetraVerifier& engine, const View& v, const std::string& file)
    {
        glClearColor(1, 1, 1, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glEnable(GL_DEPTH_TEST);
        // Half sizes: an extent of 60 gives a height of 2 * 30 and, at 1000 by 750 pixels, a width
        // of 2 * 40. The depth is 300 to either side and grows with views wider than 60, so that
        // large parts aren't clipped.
        const double h = v.extent / 2, w = h * W / H, depth = 300 * std::max(1.f, v.extent / 60);
        glMatrixMode(GL_PROJECTION), glLoadIdentity();
        glOrtho(-w, w, -h, h, -depth, depth);
        glMatrixMode(GL_MODELVIEW), glLoadIdentity();
        const float light[] = {-0.3f, 0.5f, 1, 0};
        // OpenGL transforms a light by the matrix in force when its position is set. Done before
        // the rotations, this keeps the light with the viewer, whichever way the part is turned.
        // The last 0 makes it a direction instead of a place.
        glLightfv(GL_LIGHT0, GL_POSITION, light);
        // The calls act on the part in reverse order: its middle moves to the origin, then it
        // turns about Z, then it tilts.
        glRotated(v.tilt, 1, 0, 0), glRotated(v.turn, 0, 0, 1), glTranslated(-v.x, -v.y, -v.z);
        for (const auto what : {GL_LIGHTING, GL_LIGHT0, GL_COLOR_MATERIAL, GL_NORMALIZE})
            glEnable(what);
        // Without this the back faces, seen where a mesh is open, would be lit by the normals of
        // their front.
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_TRUE);
        // Any value of the variable WIRE, even an empty one, draws the edges of the triangles
        // instead of their faces.
        if (std::getenv("WIRE"))
            glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
        engine.Draw();
        // Back to faces, as the context and its state live on for the next picture.
        glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
        std::vector<unsigned char> pixels(3 * W * H);
        // Rows are packed without gaps, as the PNG writer is told 3 * W bytes a row. At a width of
        // 1000 the default of 4 would fit too, since 3000 is a multiple of it; other widths need
        // this line.
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, W, H, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
        // OpenGL gives the lowest row first, PNG wants the highest.
        stbi_flip_vertically_on_write(1);
        stbi_write_png(file.c_str(), W, H, 3, pixels.data(), 3 * W);
    }

private:
    EGLDisplay d;
};

// Tools. `u` makes them inches.
auto Holder() { return cadcam::MakeCylinderHolder(40, 30, kMetric); }
// The makers below give a tool the arbor that goes with its widest or its neck diameter, so a job
// only names the sizes that shape the cut.
auto Arbor(double d) { return cadcam::MakeCylinderArbor(d, 5, kMetric); }
Tool End(double d) { return misc::MakeAutoPointer<cadcam::qdEndMill>(d, Holder(), 80., 60., Arbor(d), kMetric); }
Tool Ball(double d) { return misc::MakeAutoPointer<cadcam::qdSpherMill>(d, Holder(), 80., 60., Arbor(d), kMetric); }
Tool Bull(double d, double r)
{
    return misc::MakeAutoPointer<cadcam::qdBullMill>(d, Holder(), 80., 60., Arbor(d), r, cadcam::qdBullMill::Shoulder(d, 80, kMetric), kMetric);
}
Tool Drill(double d, double angle = 118)
{
    return misc::MakeAutoPointer<cadcam::qdDrill>(d, Holder(), 80., 60., Arbor(d), angle, cadcam::qdDrill::Shoulder(d, 80, kMetric), kMetric);
}
/// A cone from the tip's diameter to the outer one; `angle` is that of a flank against the axis.
Tool Cone(double tip, double angle, double outside)
{
    return misc::MakeAutoPointer<cadcam::qdChamferMill>(tip, Holder(), 80., 60., Arbor(outside), 0., angle, outside, cadcam::qdCornerRadiusType::None, kMetric);
}
// The arbor is 8 wider than the tip, because the tool widens upwards.
Tool Taper(double tip, double angle)
{
    return misc::MakeAutoPointer<cadcam::qdTaperMill>(tip, Holder(), 45., 40., Arbor(tip + 8), 0., angle, cadcam::qdCornerRadiusType::None, kMetric);
}
// `tip` is the diameter below the rounding. The rounding adds its radius on both sides, so
// Rounder(4, 3) is 10 wide at the outside.
Tool Rounder(double tip, double r)
{
    return misc::MakeAutoPointer<cadcam::qdRadMill>(tip, Holder(), 40., 2 * r, Arbor(tip + 2 * r), r, cadcam::qdRadMill::Shoulder(tip + 2 * r, 40, kMetric), kMetric);
}
Tool Lollipop(double d, double neck) { return misc::MakeAutoPointer<cadcam::qdLolMill>(d, Holder(), 80., 60., Arbor(neck), neck, kMetric); }
Tool Disc(double d, double width, double neck)
{
    return misc::MakeAutoPointer<cadcam::qdSlotMill>(d, Holder(), width, Arbor(neck), 0., cadcam::qdCornerRadiusType::None, 40., cadcam::qdSlotMill::Shoulder(neck, 40, kMetric), kMetric);
}
using Insert = cadcam::qdTurningSolidDefinition<double>;
// The diameter of the inscribed circle and the angle of the diamond are fixed; jobs choose only
// the nose radius, which shows as a fillet at inner corners.
Tool Diamond(double r = 0.4)
{
    return misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Diamond)}, 2.0, r, 6.35, 55.0);
}
Tool Groove(double width)
{
    return misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(cadcam::qdHolderDefinition<double>{Insert(kMetric, Insert::InsertType::Groove)}, 2.0,
        cadcam::qdGrooveTurningTool::Type::A, 0.1, cadcam::qdGrooveTurningTool::Parameters{12, width, 9, width + 2, 0});
}
/// An insert whose outline stands in the plane of x, away from the axis, and z, along it.
Tool Form(const std::vector<cadcam::qdTPoint2d<double>>& corners)
{
    cadcam::qd2dContour<double> outline;
    for (std::size_t i = 0; i < corners.size(); ++i)
        outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
    // The insert gets the outline; the holder is built from a solid without one, so that only the
    // insert's own shape takes part.
    const cadcam::qdExtrudedSolidDefinition<double> insert({outline}, 1e-6, {0, 0, -3}, 0, kMetric), nothing(kMetric);
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(insert), cadcam::qdHolderDefinition<double>(nothing), kMetric);
}
// A V with flanks of 30 degrees to either side, as 0.577 is the tangent of 30. `flat` is half the
// width of the tip: Vee(4, 0.15) is 0.3 wide at the tip and about 4.9 at its root.
Tool Vee(double depth, double flat = 0.1) { return Form({{0, -flat}, {depth, -flat - depth * 0.577}, {depth, flat + depth * 0.577}, {0, flat}}); }

using Outline = std::vector<P>; ///< z is not used
// Counterclockwise, and Around counts on it: it then mills outside the rectangle.
Outline Rect(float x0, float y0, float x1, float y1) { return {{x0, y0, 0}, {x1, y0, 0}, {x1, y1, 0}, {x0, y1, 0}}; }
// Corners on a circle of radius r, counterclockwise, the first at the angle `from` in radians.
// With many corners it stands in for a circle.
Outline Polygon(float x, float y, float r, int n, float from = 0)
{
    Outline o;
    for (int i = 0; i < n; ++i)
        o.push_back({x + r * std::cos(from + 2 * kPi * i / n), y + r * std::sin(from + 2 * kPi * i / n), 0});
    return o;
}
// Turns a counterclockwise outline into a clockwise one, which makes Around go inside.
Outline Reversed(Outline o) { return {o.rbegin(), o.rend()}; }

// One engine with its stock, and the vocabulary in which the jobs are written. A job first makes a
// stock with Field, Block or Bar, then takes tools with Use and adds cuts. Cuts are only
// collected; Go has them simulated. Whatever acts on the engine at once, such as a new tool, a
// thread or a stopped spindle, must come after a Go, or the collected cuts would run under the new
// conditions.
struct Host
{
    // The engine comes from a factory and must go back to FreeVerifier, hence the deleter.
    std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> e{CreateVerifier(), &FreeVerifier};
    View view;
    // Grows by the number of results in Go and by one for a thread; main prints it.
    std::size_t moves = 0;

    void Model(VerifierUtil::WorkpieceRepresentations model, float precision)
    {
        e->ForceDataModel(model);
        e->SetPrecision(precision);
        e->SetMeshColor(0.72f, 0.74f, 0.78f, 1);
        e->SetToolVisibility(false);
    }
    // Aims at the middle of the box. The picture's height is 0.85 of the box's diagonal: 80 x 60 x
    // 20 has a diagonal of 102 and gets 86.7. Tilt and turn go back to their defaults.
    void Look(P a, P b) { view = {(a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2, 0.85f * std::hypot(b.x - a.x, b.y - a.y, b.z - a.z)}; }
    // A stock for the height field. The far corner comes first, so that the near one can be left
    // out and be the origin.
    void Field(float precision, P b, P a = {}) { Model(VerifierUtil::QDV_FM_FIELD, precision), e->SetStockCube(a, b, {}, {}), Look(a, b); }
    // The variable NAILS overrides the spacing of all stocks made by Block and Bar, so the same
    // jobs can be run finer or coarser. Field doesn't ask for it.
    static float Nails(float precision) { const char* const n = std::getenv("NAILS"); return n ? std::atof(n) : precision; }
    void Block(float precision, P b, P a = {}) { Model(VerifierUtil::QDV_FM_DEXELBLOCK, Nails(precision)), e->SetStockCube(a, b, {}, {}), Look(a, b); }
    // A cylinder about the Z axis from z = 0 up to its length, which is the axis that Turn and
    // Thread work around.
    void Bar(float precision, float radius, float length)
    {
        Model(VerifierUtil::QDV_FM_DEXELBLOCK, Nails(precision));
        e->SetStockCylinder(length, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
        Look({-radius, -radius, 0}, {radius, radius, length});
    }
    // Simulates what has been collected since the last call. Calling it with nothing collected is
    // usual: the first Use of a job does so.
    void Go()
    {
        std::vector<VerifierUtil::VerificationResult> results;
        e->SimulateBufferedCuts(results);
        moves += results.size();
    }
    // The order matters: cuts collected so far belong to the old tool and must be simulated before
    // it is replaced.
    void Use(Tool tool, int id) { Go(), e->SetTool(tool, id); }
    void Cut(P a, P b, Q q = {}) { e->BufferedCut({a, q}, {b, q}); }
    // Joins the points with straight cuts, all with one tool direction. A path of fewer than two
    // points cuts nothing, which Finish makes use of for passes that miss its rectangle.
    void Path(const std::vector<P>& p, Q q = {})
    {
        for (std::size_t i = 1; i < p.size(); ++i)
            Cut(p[i - 1], p[i], q);
    }
    void Arc(P a, P b, P center) { e->BufferedCircularCut({a, {}}, {b, {}}, center, {0, 0, 1}); } ///< counterclockwise
    // Two half circles, because an arc whose start and end are the same wouldn't tell a full turn
    // from none.
    void Circle(float x, float y, float r, float z)
    {
        Arc({x + r, y, z}, {x - r, y, z}, {x, y, z});
        Arc({x - r, y, z}, {x + r, y, z}, {x, y, z});
    }
    // Goes down by `pitch` per turn, counterclockwise. From 25 to 5 with a pitch of 3 that is 2400
    // degrees, or 6 2/3 turns. The flat circle at the end removes the slope that the last turn
    // leaves on the floor.
    void Helix(float x, float y, float r, float from, float to, float pitch)
    {
        e->BufferedCircularSweepCut({{x + r, y, from}, {}}, 360 * (from - to) / pitch, {x, y, from}, {0, 0, 1}, to - from, 0);
        Circle(x, y, r, to);
    }
    // Down and up again along Z. `from` must lie above the stock; jobs in which 30 doesn't clear
    // it, or is needlessly high, give their own.
    void Hole(float x, float y, float z, float from = 30) { Cut({x, y, from}, {x, y, z}), Cut({x, y, z}, {x, y, from}); }
    /// Goes around with the outline on the left: outside of a counterclockwise one, inside of a clockwise one. Round
    /// corners get real arcs.
    void Around(const Outline& o, float r, float z)
    {
        const std::size_t n = o.size();
        // The direction of the side that begins at corner i. Indices wrap, so i may run past the
        // end.
        const auto way = [&](std::size_t i) { return Normalized(P{o[(i + 1) % n].x - o[i % n].x, o[(i + 1) % n].y - o[i % n].y, 0}); };
        std::vector<std::pair<P, P>> corners; // where the tool comes to a corner and where it leaves it
        for (std::size_t i = 0; i < n; ++i)
        {
            // The side before corner i is asked for as i + n - 1, as i - 1 would underflow for the
            // first corner.
            const P a = way(i + n - 1), b = way(i), c{o[i].x, o[i].y, z};
            // The normals point to the right of the way, the side on which the tool runs.
            const P na{a.y, -a.x, 0}, nb{b.y, -b.x, 0};
            // A turn to the left opens a gap between the two shifted sides, which the tool closes
            // by an arc around the corner itself. The small limit treats nearly straight joints as
            // the other case.
            if (a.x * b.y - a.y * b.x > 1e-4f)
                corners.push_back({c + na * r, c + nb * r});
            else
                corners.push_back({c + (na + nb) * (r / (1 + Dot(na, nb))), c + (na + nb) * (r / (1 + Dot(na, nb)))});
        }
        for (std::size_t i = 0; i < n; ++i)
        {
            const auto& [in, out] = corners[i];
            // Corners without an arc have the same place twice and are skipped here.
            if (Length(in - out) > 1e-4f)
                Arc(in, out, {o[i].x, o[i].y, z});
            Cut(out, corners[(i + 1) % n].first);
        }
    }
    /// A rectangle with rounded corners, followed counterclockwise by the tool's middle.
    void Round(float x0, float y0, float x1, float y1, float r, float z)
    {
        // A radius of zero or less means sharp corners. Pocket counts on that: its inner rounds
        // ask for negative radii.
        if (r <= 0.001f)
            return Path({{x0, y0, z}, {x1, y0, z}, {x1, y1, z}, {x0, y1, z}, {x0, y0, z}});
        Cut({x0 + r, y0, z}, {x1 - r, y0, z}), Arc({x1 - r, y0, z}, {x1, y0 + r, z}, {x1 - r, y0 + r, z});
        Cut({x1, y0 + r, z}, {x1, y1 - r, z}), Arc({x1, y1 - r, z}, {x1 - r, y1, z}, {x1 - r, y1 - r, z});
        Cut({x1 - r, y1, z}, {x0 + r, y1, z}), Arc({x0 + r, y1, z}, {x0, y1 - r, z}, {x0 + r, y1 - r, z});
        Cut({x0, y1 - r, z}, {x0, y0 + r, z}), Arc({x0, y0 + r, z}, {x0 + r, y0, z}, {x0 + r, y0 + r, z});
    }
    /// Clears a pocket whose corners have the radius `r`, with a tool of radius `t`, in steps of depth.
    void Pocket(float x0, float y0, float x1, float y1, float r, float t, float top, float bottom, float step)
    {
        // The loop has no condition of its own: it ends after the round at the bottom, which max
        // makes it hit exactly. From 20 to 8 in steps of 4 it cuts at 16, 12 and 8. The step must
        // be positive.
        for (float z = std::max(top - step, bottom);; z = std::max(z - step, bottom))
        {
            // Works from the middle outwards, with 60 % of the tool's diameter between rounds. A
            // pocket of 59.6 x 39.6 with a tool of radius 6 has insets of 19.79 and 12.59; 5.39
            // would be beyond the wall and is left out. The 0.01 keeps the first round from
            // collapsing to a line.
            for (float inset = std::min(x1 - x0, y1 - y0) / 2 - 0.01f; inset > t; inset -= 1.2f * t)
                Round(x0 + inset, y0 + inset, x1 - inset, y1 - inset, r - inset, z);
            // The wall itself: the tool's middle stays t away from it, and its corners are rounder
            // by t than the path's.
            Round(x0 + t, y0 + t, x1 - t, y1 - t, r - t, z);
            if (z <= bottom)
                break;
        }
    }
    // Clears a round pocket from the middle to the wall. The first circle has only 0.6 of the
    // tool's radius, so no core remains. With radius 10 and t = 5 the circles have radii 3 and 5.
    void Disc(float x, float y, float radius, float t, float z)
    {
        for (float r = 0.6f * t; r < radius - t; r += 1.2f * t)
            Circle(x, y, r, z);
        Circle(x, y, radius - t, z);
    }
    void Plane(float x0, float y0, float x1, float y1, float step, float z)
    {
        // Runs one step beyond y1 and clamps, so the last pass lies on y1 even if the steps don't
        // fit. From 8 to 50 in steps of 14 the passes are at 8, 22, 36 and 50. All passes go
        // towards x1.
        for (float y = y0; y < y1 + step; y += step)
            Cut({x0, std::min(y, y1), z}, {x1, std::min(y, y1), z});
    }
    using Place = std::function<F(float, float)>; ///< of the tool, for places of the letters
    // Flat text with an upright tool. The angle is in radians and turns the line about its lower
    // left corner (x, y); z is the depth of the tip.
    void Write(const std::string& text, float x, float y, float height, float z, float angle = 0)
    {
        const float c = std::cos(angle), d = std::sin(angle);
        WriteOn(text, height, [=](float u, float v) { return F{{x + c * u - d * v, y + d * u + c * v, z}, Q{}}; });
    }
    // Engraves text as strokes on any surface: letters are laid out flat, and `at` turns a flat
    // place into a place and direction of the tool. Cuts between two such places are straight, so
    // on a round part `pieces` must be larger than 1, or long strokes would cut across the curve.
    void WriteOn(const std::string& text, float height, const Place& at, int pieces = 1)
    {
        // Strokes on a grid 4 wide and 6 high: two digits are column and row, a comma lifts the
        // tool. The A goes from (0, 0) over (2, 6) to (4, 0), then gets its bar from (1, 2) to (3,
        // 2). J, Q, W, 3, 6, 9 and small letters are missing.
        static const std::map<char, const char*> kStrokes{{'A', "00 26 40,12 32"}, {'B', "00 06 36 45 44 33 03,33 42 41 30 00"},
            {'C', "41 30 10 01 05 16 36 45"}, {'D', "00 06 26 44 42 20 00"}, {'E', "40 00 06 46,03 33"}, {'F', "00 06 46,03 33"},
            {'G', "45 36 16 05 01 10 30 41 43 23"}, {'H', "00 06,40 46,03 43"}, {'I', "20 26"}, {'K', "00 06,46 03 40"}, {'L', "06 00 40"},
            {'M', "00 06 23 46 40"}, {'N', "00 06 40 46"}, {'O', "10 01 05 16 36 45 41 30 10"}, {'P', "00 06 36 45 44 33 03"},
            {'R', "00 06 36 45 44 33 03,23 40"}, {'S', "01 10 30 41 42 33 13 04 05 16 36 45"}, {'T', "06 46,26 20"}, {'U', "06 01 10 30 41 46"},
            {'V', "06 20 46"}, {'X', "00 46,06 40"}, {'Y', "06 23 46,23 20"}, {'Z', "06 46 00 40"}, {'0', "10 01 05 16 36 45 41 30 10"},
            {'1', "15 26 20"}, {'2', "05 16 36 45 44 00 40"}, {'4', "30 36 02 42"}, {'5', "46 06 04 34 43 41 30 10 01"}, {'7', "06 46 10"},
            {'8', "13 04 05 16 36 45 44 33 13 02 01 10 30 41 42 33"}, {' ', ""}};
        const float s = height / 6;
        for (std::size_t i = 0; i < text.size(); ++i)
        {
            // A character that isn't in the table throws here, and main reports the job as failed.
            std::stringstream strokes(kStrokes.at(text[i]));
            for (std::string stroke; std::getline(strokes, stroke, ',');)
            {
                std::vector<P> path;
                std::stringstream points(stroke);
                for (std::string p; points >> p;)
                {
                    // Letters stand 5.5 columns apart. At a height of 12 a column is 2 wide, so a
                    // letter takes 8 and the next one begins at 11.
                    const float u = s * (p[0] - '0' + 5.5f * i), v = s * (p[1] - '0');
                    path.push_back({u, v, 0});
                }
                for (std::size_t k = 1; k < path.size(); ++k)
                    for (int m = 0; m < pieces; ++m)
                    {
                        const P a = path[k - 1] + (path[k] - path[k - 1]) * (float(m) / pieces), b = path[k - 1] + (path[k] - path[k - 1]) * (float(m + 1) / pieces);
                        e->BufferedCut(at(a.x, a.y), at(b.x, b.y));
                    }
            }
        }
    }
    // Free forms: z = f(x, y)
    using Surface = std::function<float(float, float)>;
    /// Terraces of a flat mill that leave `allowance`.
    void Terraces(const Surface& f, P from, P to, float d, float step, float allowance)
    {
        // Levels go down from one step below the top and stay above from.z: from 20 to 6 in steps
        // of 2 they are 18 to 8.
        for (float z = to.z - step; z > from.z; z -= step)
            for (float y = from.y; y <= to.y + 0.01f; y += 0.6f * d)
            {
                // The start of the current free stretch, or NAN while there is none.
                float start = NAN;
                for (float x = from.x - d; x <= to.x + d + 0.5f; x += 0.5f)
                {
                    float highest = -1e9f;
                    // Looks at the surface under the tool's rim and under half its radius, in 16
                    // directions. What rises between these points isn't seen, so the surface must
                    // be smooth compared with the tool.
                    for (int i = 0; i < 16; ++i)
                        for (const float r : {0.5f * d, 0.25f * d})
                            highest = std::max(highest, f(x + r * std::cos(i * kPi / 8), y + r * std::sin(i * kPi / 8)));
                    // The loop goes one sample beyond to.x + d, where this is false in any case.
                    // That closes a stretch which is still open at the end of the row.
                    const bool isFree = highest + allowance <= z && x <= to.x + d;
                    if (isFree && std::isnan(start))
                        start = x;
                    // The stretch ends at the last free sample, one step back.
                    if (!isFree && !std::isnan(start))
                        Cut({start, y, z}, {x - 0.5f, y, z}), start = NAN;
                }
            }
    }
    /// Passes of a ball mill, turned by an angle.
    void Finish(const Surface& f, P from, P to, float r, float stepover, float angle = 0, float allowance = 0)
    {
        // The passes cover a circle around the rectangle, half its diagonal in radius, so that it
        // is filled at any angle. The angle is in radians.
        const float c = std::cos(angle), s = std::sin(angle), half = std::hypot(to.x - from.x, to.y - from.y) / 2;
        const float mx = (from.x + to.x) / 2, my = (from.y + to.y) / 2;
        bool isBack = false;
        for (float v = -half; v <= half; v += stepover, isBack = !isBack)
        {
            std::vector<P> path;
            for (float u = -half; u <= half; u += 0.5f)
            {
                const float x = mx + c * u - s * v, y = my + s * u + c * v;
                // Points outside the rectangle are dropped. That joins the rest correctly because
                // a line crosses a rectangle in a single stretch.
                if (x < from.x || x > to.x || y < from.y || y > to.y)
                    continue;
                // The slope comes from differences over 0.02, so `f` is also asked for slightly
                // outside the rectangle.
                const float h = 0.01f, dx = (f(x + h, y) - f(x - h, y)) / (2 * h), dy = (f(x, y + h) - f(x, y - h)) / (2 * h);
                const P n = Normalized(P{-dx, -dy, 1});
                // The ball's middle lies its radius, plus the allowance, along the normal from the
                // surface; the path is that of the tip, one radius lower. On a flat place this is
                // f + allowance. On a slope of 45 degrees with a radius of 3 the tip moves 2.12
                // sideways and lies 0.88 below the point it touches.
                path.push_back({x + (r + allowance) * n.x, y + (r + allowance) * n.y, f(x, y) + (r + allowance) * n.z - r});
            }
            // Every other pass runs backwards, for a zigzag. The step from one pass to the next
            // isn't cut.
            if (isBack)
                std::reverse(path.begin(), path.end());
            Path(path);
        }
    }
    // Turning about Z: (radius, length) of the insert's corner
    void Turn(const std::vector<std::pair<float, float>>& p)
    {
        const Q q = Q::FromDirection({1, 0, 0}, 180);
        for (std::size_t i = 1; i < p.size(); ++i)
            e->BufferedCut({{p[i - 1].first, 0, p[i - 1].second}, q}, {{p[i].first, 0, p[i].second}, q});
    }
    void Thread(float radius, float from, float to, float pitch)
    {
        // ThreadCut doesn't go through the buffer. Earlier cuts have to be simulated first, or the
        // thread would be cut before them; and since Go never sees it, the move is counted by
        // hand.
        Go();
        e->ThreadCut({{radius, 0, from}, {}}, {{radius, 0, to}, {}}, pitch, 0, true);
        ++moves;
    }
};

// `name` selects the job on the command line and names its pictures, so it should be unique;
// `what` is only printed.
struct Job { const char* name; const char* what; std::function<void(Host&)> run; };

// Names that begin with f use the height field, the others the three boards. Main selects by the
// beginning of a name, so a common first letter also makes a group that can be run alone.
const std::vector<Job> kJobs{
    {"f01", "pocket, roughed with 0.2 left, walls finished by another tool", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         // The rough pocket is 0.2 smaller on each side. The second tool, of radius 5, runs at 15
         // and so leaves the wall at 10, with corners of 3 + 5 = 8.
         h.Use(End(12), 0), h.Pocket(10.2f, 10.2f, 69.8f, 49.8f, 8.2f, 6, 20, 8, 4);
         h.Use(End(10), 1), h.Round(15, 15, 65, 45, 3, 8);
     }},
    {"f02", "pocket with 5 degrees of draft and a flat floor", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         h.Use(End(10), 0), h.Pocket(15, 15, 65, 45, 6, 5, 20, 8, 4);
         // The tip has a radius of 3 and touches the wall's foot at 12. Over the 12 mm up to the
         // top the 5 degrees widen the pocket by about 1 more.
         h.Use(Taper(6, 5), 1), h.Round(16, 16, 64, 44, 4, 8), h.Round(15, 15, 65, 45, 5, 8);
     }},
    {"f03", "pocket with a round and a square island", [](Host& h) {
         h.Field(0.25f, {90, 60, 20});
         h.Use(End(8), 0);
         for (const float z : {15.f, 10.f})
         {
             // Three rounds about the islands; the first, at 4, is the tool's own radius and thus
             // cuts their walls. Both outlines are counterclockwise, so the tool stays outside.
             for (float r = 4; r < 16; r += 4)
                 h.Around(Polygon(28, 30, 8, 48), r, z), h.Around(Rect(55, 22, 71, 38), r, z);
             h.Round(9, 9, 81, 51, 2, z), h.Round(12, 12, 78, 48, 2, z), h.Path({{45, 9, z}, {45, 51, z}}), h.Path({{41, 9, z}, {41, 51, z}});
         }
         // Both islands lose 0.2: the circle of 10.8 less the tool's 3 leaves a radius of 7.8, and
         // the rectangle is drawn 0.2 smaller on every side.
         h.Use(End(6), 1), h.Circle(28, 30, 10.8f, 10), h.Around(Rect(55.2f, 22.2f, 70.8f, 37.8f), 3, 10);
     }},
    {"f04", "letters 12 high, engraved with a cone of 90 degrees", [](Host& h) {
         h.Field(0.2f, {100, 40, 8});
         // The tip goes 0.8 deep, where flanks of 45 degrees make the stroke 0.2 + 2 * 0.8 = 1.8
         // wide at the surface.
         h.Use(Cone(0.2, 45, 6), 1), h.Write("MILL 258", 8, 22, 12, 7.2f);
     }},
    {"f05", "letters 3 high, ball mill of 0.5, nails 0.15", [](Host& h) {
         h.Field(0.15f, {50, 25, 5});
         // The second line leans by 0.12 radians, about 7 degrees, so its strokes don't run along
         // the grid.
         h.Use(Ball(0.5), 3), h.Write("MADE IN 2025", 4, 15, 3, 4.8f), h.Write("NR 00417", 4, 7, 3, 4.8f, 0.12f);
     }},
    {"f06", "V grooves at several angles, 60 and 90 degrees", [](Host& h) {
         h.Field(0.3f, {80, 60, 12});
         h.Use(Cone(0, 45, 12), 0);
         // Six grooves through (40, 30), 0.3 radians apart. They are 2 deep and, with flanks of 45
         // degrees, 4 wide.
         for (int i = 0; i < 6; ++i)
             h.Cut({40 - 50 * std::cos(0.3f * i), 30 - 50 * std::sin(0.3f * i), 10}, {40 + 50 * std::cos(0.3f * i), 30 + 50 * std::sin(0.3f * i), 10});
         h.Use(Cone(0, 30, 10), 2), h.Circle(40, 30, 22, 9);
     }},
    {"f07", "slots as narrow as 1 mm and less, nails 0.4", [](Host& h) {
         h.Field(0.4f, {70, 50, 10});
         h.Use(End(1), 1);
         // 6.3 is 15.75 times the spacing of the nails, so the slots lie at different places
         // between them. The second group has 7.1, or 17.75 spacings, and runs askew as well.
         for (int i = 0; i < 5; ++i)
             h.Cut({8 + 6.3f * i, 6, 6}, {8 + 6.3f * i, 44, 6});
         h.Use(End(0.8), 3);
         for (int i = 0; i < 5; ++i)
             h.Cut({42, 6 + 7.1f * i, 7}, {66, 9 + 7.1f * i, 7});
     }},
    {"f08", "drilled plate: spotted, drilled, countersunk", [](Host& h) {
         h.Field(0.2f, {80, 50, 12});
         int i = 0;
         for (const double d : {3.0, 4.2, 6.0, 8.5})
         {
             h.Use(Drill(d), 0);
             // The last hole of a row goes through the plate, the other three stop at 4 above its
             // bottom.
             for (int k = 0; k < 4; ++k)
                 h.Hole(12 + 18.0f * k, 8 + 11.5f * i, k == 3 ? -4 : 4);
             h.Use(Cone(0, 45, 16), 1);
             // With flanks of 45 degrees the depth equals the radius at the surface: d / 2 + 0.8,
             // thus a chamfer of 0.8 around the hole. The hole that goes through gets none.
             for (int k = 0; k < 3; ++k)
                 h.Hole(12 + 18.0f * k, 8 + 11.5f * i, 12 - float(d) / 2 - 0.8f);
             ++i;
         }
     }},
    {"f09", "bores with steps, milled on helices and finished on circles", [](Host& h) {
         h.Field(0.25f, {90, 50, 25});
         h.Use(End(10), 0);
         // The tool's radius of 5 and the path's r - 5.2 leave 0.2 for finishing, and the wider
         // step at 18 is treated alike.
         for (const auto& [x, r] : {std::pair(25.f, 15.f), {63.f, 11.f}})
             h.Helix(x, 25, r - 5.2f, 25, 5, 3), h.Disc(x, 25, r + 3.8f, 5, 18);
         h.Use(End(8), 1);
         // The finishing tool has a radius of 4: the bore gets r, and the step r + 4.
         for (const auto& [x, r] : {std::pair(25.f, 15.f), {63.f, 11.f}})
             h.Circle(x, 25, r - 4, 5), h.Circle(x, 25, r + 4 - 4, 18);
     }},
    {"f10", "ramps: straight ones, and a helix down into a ring", [](Host& h) {
         h.Field(0.25f, {90, 60, 20});
         h.Use(End(8), 0);
         h.Path({{8, 10, 20}, {8, 50, 8}}), h.Path({{20, 10, 20}, {20, 50, 14}});
         // 900 degrees are two and a half turns, on which the tool falls by 14, from 20 to 6.
         h.Use(End(6), 2), h.e->BufferedCircularSweepCut({{78, 30, 20}, {}}, 900, {58, 30, 20}, {0, 0, 1}, -14, -8);
     }},
    {"f11", "waves, ball mill of 6, stepover 0.4", [](Host& h) {
         // Lies between 8 and 16. The lowest terrace is at 8, so the levels reach down as far as
         // the surface does.
         const auto f = [](float x, float y) { return 12 + 4 * std::sin(x / 8) * std::cos(y / 9); };
         h.Field(0.25f, {80, 60, 20});
         h.Use(End(10), 0), h.Terraces(f, {0, 0, 6}, {80, 60, 20}, 10, 2, 0.2f);
         h.Use(Ball(6), 1), h.Finish(f, {0, 0, 0}, {80, 60, 20}, 3, 0.4f);
     }},
    {"f12", "saddle, roughed in terraces, finished at 45 degrees, stepover 1", [](Host& h) {
         const auto f = [](float x, float y) { return 10 + (x - 40) * (x - 40) / 160 - (y - 30) * (y - 30) / 130; };
         h.Field(0.25f, {80, 60, 22});
         h.Use(End(8), 0), h.Terraces(f, {0, 0, 2}, {80, 60, 22}, 8, 2, 0.3f);
         // Finishes only a part inside the stock, leaving the terraces visible around it. Passes
         // at 45 degrees cross both directions of the grid.
         h.Use(Ball(8), 2), h.Finish(f, {10, 8, 0}, {70, 52, 22}, 4, 1, kPi / 4);
     }},
    {"f13", "pocket with a bull-nose mill: 2 mm fillets at the floor", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         h.Use(Bull(10, 2), 0), h.Pocket(10, 10, 70, 50, 9, 5, 20, 9, 4);
         // A smaller pocket in the floor of the first: it begins at 9, where that one ends.
         h.Use(Bull(6, 1), 1), h.Pocket(24, 20, 56, 40, 5, 3, 9, 5, 2);
     }},
    {"f14", "corner-rounding mill along a block and its boss", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         // The second round runs 2 inside the stock's edge. With a radius of 6 the tool then
         // reaches 8 inwards, just to the boss, and clears the rim that the first round left.
         h.Use(End(12), 0), h.Around(Rect(8, 8, 72, 52), 6, 10), h.Around(Rect(0, 0, 80, 60), -2, 10);
         // The tip's radius is 2, so its side follows the boss's wall; from z = 17 the rounding of
         // 3 ends exactly at the top, 20.
         h.Use(Rounder(4, 3), 1), h.Around(Rect(8, 8, 72, 52), 2, 17);
     }},
    {"f15", "chamfers around an outline, a pocket and bores", [](Host& h) {
         h.Field(0.25f, {90, 60, 15});
         h.Use(End(10), 0), h.Around(Rect(5, 5, 85, 55), 5, 6), h.Pocket(40, 15, 78, 45, 6, 5, 15, 9, 3), h.Disc(22, 30, 10, 5, 5);
         // At the tip the radius is 1, and 2 higher, at the top face, it is 3. The tool runs 2
         // from the walls, which gives chamfers of 1.
         h.Use(Cone(2, 45, 10), 1), h.Around(Rect(5, 5, 85, 55), 2, 13), h.Round(42, 17, 76, 43, 4, 13), h.Circle(22, 30, 8, 13);
     }},
    {"f16", "gear with 20 teeth, finished all around", [](Host& h) {
         h.Field(0.2f, {80, 80, 12});
         Outline o;
         for (int i = 0; i < 20; ++i)
             for (const auto& [r, a] : {std::pair(26.f, -0.095f), {30.f, -0.075f}, {34.f, -0.035f}, {34.f, 0.035f}, {30.f, 0.075f}, {26.f, 0.095f}})
                 o.push_back({40 + r * std::cos(a + i * kPi / 10), 40 + r * std::sin(a + i * kPi / 10), 0});
         h.Use(End(10), 0);
         for (const float z : {8.f, 4.f})
             for (float r = 39.3f; r < 60; r += 6)
                 h.Circle(40, 40, r, z);
         h.Use(End(4.5), 0);
         for (const float z : {8.f, 4.f})
             for (float a = kPi / 20; a < 2 * kPi; a += kPi / 10)
                 h.Cut({40 + 38 * std::cos(a), 40 + 38 * std::sin(a), z}, {40 + 31 * std::cos(a), 40 + 31 * std::sin(a), z});
         h.Use(End(2), 1);
         // 1.2 with a tool of radius 1 leaves 0.2, which the next tool takes off at the full
         // depth.
         for (const float z : {8.f, 4.f})
             h.Around(o, 1.2f, z);
         h.Use(End(2), 2), h.Around(o, 1, 4);
         h.Use(End(10), 3), h.Disc(40, 40, 8, 5, 1);
     }},
    {"f17", "mould: roughed on levels, walls on levels, floor with passes", [](Host& h) {
         // A hollow over an ellipse with half axes 38 and 24, 18 deep in the middle. The test of r
         // is needed: beyond 1 the base of the power would be negative and the result not a
         // number.
         const auto f = [](float x, float y) { const float r = std::hypot((x - 45) / 38, (y - 30) / 24); return r < 1 ? 25 - 18 * std::pow(1 - r * r, 0.6f) : 25; };
         h.Field(0.25f, {90, 60, 25});
         h.Use(End(8), 0), h.Terraces(f, {0, 0, 6}, {90, 60, 25}, 8, 2, 0.3f);
         h.Use(Ball(6), 1), h.Finish([&](float x, float y) { return std::min(f(x, y), 25.f); }, {8, 7, 0}, {82, 53, 25}, 3, 0.4f);
     }},
    {"f18", "steep cone and bowl, ball mill on levels 0.5 apart", [](Host& h) {
         h.Field(0.25f, {90, 50, 20});
         h.Use(Ball(6), 2);
         // The ball's radius of 3 is taken off the bowl's, which shrinks by 0.35 per mm of depth.
         // At z = 3 the path still has a radius of 10, and the rings of the next loop fill the
         // floor inside it.
         for (float z = 19.5f; z >= 3; z -= 0.5f)
             h.Circle(25, 25, 19 - (20 - z) * 0.35f - 3, z);
         for (float r = 0.5f; r < 10; r += 0.5f)
             h.Circle(25, 25, r, 3);
         for (float z = 19.5f; z >= 6; z -= 0.5f)
             for (const float more : {0.f, 4.f})
                 h.Circle(67, 25, 3 + (20 - z) * 0.4f + 4 + more, z);
     }},
    {"f19", "boss with arcs: roughed with 0.2 left, finished in two depths", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         h.Use(End(16), 0);
         for (const float z : {15.f, 10.f, 5.f})
             for (const float more : {20.f, 10.f, 0.f})
                 h.Round(12 - more, 12 - more, 68 + more, 48 + more, 18 + more, z);
         h.Use(End(10), 1), h.Round(15.2f, 15.2f, 64.8f, 44.8f, 14.8f, 12), h.Round(15.2f, 15.2f, 64.8f, 44.8f, 14.8f, 5);
     }},
    {"f20", "inches: plate 4 x 3, pocket, holes, slot", [](Host& h) {
         // The numbers are those of inches, while the tools are still made as metric ones; stock,
         // spacing and tools only have to agree with one another.
         h.Field(0.01f, {4, 3, 0.75f});
         h.Use(End(0.5), 0), h.Pocket(0.5f, 0.5f, 2.5f, 2.5f, 0.3f, 0.25f, 0.75f, 0.35f, 0.2f);
         h.Use(Drill(0.25), 1);
         // The hole starts from 1, as the usual 30 would be far away for a stock 0.75 high.
         for (const float y : {0.5f, 1.5f, 2.5f})
             h.Hole(3.5f, y, -0.1f, 1);
         h.Use(End(0.125), 2), h.Path({{3, 0.4f, 0.6f}, {3, 2.6f, 0.6f}});
         h.Use(Cone(0, 45, 0.5), 3), h.Round(0.5f, 0.5f, 2.5f, 2.5f, 0.3f, 0.7f);
     }},
    {"f21", "nails of 1 mm for a part of 50", [](Host& h) {
         h.Field(1, {50, 40, 15});
         h.Use(End(8), 0), h.Pocket(6, 6, 32, 34, 5, 4, 15, 7, 4);
         h.Use(Drill(4), 1);
         for (const float y : {8.f, 20.f, 32.f})
             h.Hole(41, y, -3);
         h.Use(Cone(0, 45, 8), 2), h.Cut({36, -5, 14}, {36, 45, 14}), h.Circle(19, 20, 5, 6);
     }},
    {"f22", "ribs 0.6 and 1 thick between pockets", [](Host& h) {
         h.Field(0.3f, {80, 50, 15});
         h.Use(End(6), 0);
         float x = 5;
         for (const float rib : {0.6f, 1.f, 0.6f, 2.f, 0.f})
             h.Pocket(x, 6, x + 13, 44, 3.5f, 3, 15, 5, 5), x += 13 + rib;
     }},
    {"f23", "trochoidal slot and a spiral pocket with a last round", [](Host& h) {
         h.Field(0.25f, {90, 50, 12});
         h.Use(End(6), 0);
         // Circles of radius 2 that advance by 0.8 open a slot 10 wide with a tool of 6.
         for (float x = 8; x <= 36; x += 0.8f)
             h.Circle(x, 14, 2, 6);
         std::vector<P> spiral;
         for (float a = 0; a < 14 * kPi; a += 0.1f)
             spiral.push_back({64 + a / 14 / kPi * 14 * std::cos(a), 25 + a / 14 / kPi * 14 * std::sin(a), 6});
         h.Path(spiral);
         h.Use(End(6), 1), h.Circle(64, 25, 14.2f, 6), h.Path({{8, 9, 6}, {36, 9, 6}});
     }},
    {"f24", "hexagon, octagon and triangle pockets at odd angles", [](Host& h) {
         h.Field(0.25f, {90, 40, 12});
         h.Use(End(3), 0);
         for (const auto& [x, n, from] : {std::tuple(18.f, 6, 0.17f), {45.f, 8, 0.3f}, {72.f, 3, 0.5f}})
             for (const float z : {9.f, 6.f})
                 for (float r = 12; r > 0.5f; r -= 2)
                     h.Around(Reversed(Polygon(x, 20, r, n, from)), n == 3 && r < 4 ? 0 : 1.5f, z);
         h.Use(End(2), 1);
         for (const auto& [x, n, from] : {std::tuple(18.f, 6, 0.17f), {45.f, 8, 0.3f}, {72.f, 3, 0.5f}})
             h.Around(Reversed(Polygon(x, 20, 12.2f, n, from)), 1, 6);
     }},
    {"f25", "half of a bottle mould: passes across, and a neck", [](Host& h) {
         const auto f = [](float x, float y) {
             // The radius is 18 up to x = 60 and falls by 0.9 per mm to the neck's 7.2 at x = 72.
             // Outside the round d is negative, and the next line avoids its root.
             const float r = x < 60 ? 18 : x < 72 ? 18 - (x - 60) * 0.9f : 7.2f, d = r * r - (y - 25) * (y - 25);
             return x < 5 || d < 0 ? 22 : 22 - std::sqrt(d);
         };
         h.Field(0.25f, {90, 50, 22});
         h.Use(End(6), 0), h.Terraces(f, {0, 0, 3}, {90, 50, 22}, 6, 2, 0.3f);
         h.Use(Ball(6), 1);
         for (float x = 8; x <= 92; x += 0.4f)
         {
             const float r = (x < 60 ? 18 : x < 72 ? 18 - (x - 60) * 0.9f : 7.2f) - 3;
             std::vector<P> arc;
             for (int i = 0; i <= 60; ++i)
                 arc.push_back({x, 25 - r * std::cos(i * kPi / 60), 22 - r * std::sin(i * kPi / 60) - 3});
             h.Path(arc);
         }
     }},
    {"f26", "dome in rings, 0.3 apart, and a chamfer at its foot", [](Host& h) {
         h.Field(0.25f, {60, 60, 20});
         h.Use(End(10), 0);
         for (float z = 18; z >= 6; z -= 3)
             for (float r = std::sqrt(std::max(0.f, 24 * 24 - (z + 4) * (z + 4))) + 5.3f; r < 45; r += 6)
                 h.Circle(30, 30, r, z);
         h.Use(Ball(8), 2);
         for (float a = 0.01f; a < 1.15f; a += 0.0125f)
             h.Circle(30, 30, 28 * std::sin(a), 28 * std::cos(a) - 4 - 4);
     }},
    {"f27", "case: pocket, fillets, holes for screws, chamfer, letters", [](Host& h) {
         h.Field(0.2f, {90, 55, 12});
         h.Use(End(8), 0), h.Pocket(5.2f, 5.2f, 84.8f, 49.8f, 7.8f, 4, 12, 4.2f, 4);
         // The step of 8 is the whole depth, so this is a single level.
         h.Use(Bull(6, 1.5), 1), h.Pocket(5, 5, 85, 50, 8, 3, 12, 4, 8);
         h.Use(Drill(2.5), 3);
         for (const auto& [x, y] : {std::pair(12.f, 12.f), {78.f, 12.f}, {12.f, 43.f}, {78.f, 43.f}})
             h.Hole(x, y, 1);
         // The tip's radius of 0.5 follows the wall and grows to 1.5 at the top, which gives a
         // chamfer of 1.
         h.Use(Cone(1, 45, 6), 2), h.Round(5.5f, 5.5f, 84.5f, 49.5f, 7.5f, 11);
         // Engraved into the pocket's floor at 4, thus 0.4 deep.
         h.Use(Cone(0.1, 30, 3), 4), h.Write("TOP 24", 28, 24, 8, 3.6f);
     }},
    {"f28", "cam and key seat: outline of arcs, thin finishing cut of 0.1", [](Host& h) {
         h.Field(0.25f, {80, 60, 15});
         Outline o;
         for (int i = 0; i < 90; ++i)
         {
             // The radius goes from 23.5 at angle 0 to 13.5 opposite.
             const float a = 2 * kPi * i / 90, r = 17 + 5 * std::cos(a) + 1.5f * std::cos(2 * a);
             o.push_back({38 + r * std::cos(a), 30 + r * std::sin(a), 0});
         }
         h.Use(End(12), 0);
         for (const float z : {10.f, 4.f})
             for (const float more : {30.f, 24.f, 16.f, 8.f, 0.1f})
                 h.Around(o, 6 + more, z);
         h.Use(End(8), 1), h.Around(o, 4, 4), h.Disc(36, 30, 7, 4, 2);
         h.Use(End(4), 3), h.Cut({36, 30, 2}, {45, 30, 2});
     }},
    {"f29", "the same steps in depth everywhere: stairs and a face mill's marks", [](Host& h) {
         h.Field(0.25f, {80, 50, 20});
         h.Use(End(20), 0), h.Plane(-10, 8, 90, 50, 14, 18);
         h.Use(End(10), 1);
         for (int i = 0; i < 6; ++i)
             h.Plane(-6, 5.f * i - 5, 86, 5.f * i, 5, 17 - 2.f * (5 - i));
         h.Use(End(3), 2), h.Cut({20, -3, 5}, {50, 53, 5});
     }},
    {"f30", "bracket turned by 20 degrees: all walls askew, holes on a circle", [](Host& h) {
         h.Field(0.25f, {90, 70, 15});
         // A rotation by 20 degrees about (45, 35): 0.9397 and 0.342 are its cosine and sine.
         const auto at = [](float x, float y) { return P{45 + 0.9397f * x - 0.342f * y, 35 + 0.342f * x + 0.9397f * y, 0}; };
         const Outline o{at(-34, -16), at(34, -16), at(34, 0), at(14, 4), at(14, 18), at(-34, 18)};
         h.Use(End(10), 0);
         for (const float z : {10.f, 5.f})
             for (const float more : {45.f, 37.f, 29.f, 21.f, 14.f, 7.f, 0.2f})
                 h.Around(o, 5 + more, z);
         h.Use(End(8), 1), h.Around(o, 4, 5);
         h.Use(Drill(3.3), 3);
         for (int i = 0; i < 6; ++i)
         {
             const P p = at(-15 + 11 * std::cos(i * kPi / 3), 1 + 11 * std::sin(i * kPi / 3));
             h.Hole(p.x, p.y, -2);
         }
         h.Use(End(6), 2);
         const P p = at(-15, 1);
         h.Disc(p.x, p.y, 7, 3, 8);
     }},

    {"b01", "shaft with shoulders, a cone and a radius", [](Host& h) {
         h.Bar(0.25f, 15, 70);
         h.Use(Diamond(), 0);
         for (const float r : {13.f, 11.f, 9.f})
             h.Turn({{r + 0.4f, 73}, {r + 0.4f, r > 12 ? 20.f : r > 10 ? 34.f : 50.f}, {17, r > 12 ? 20.f : r > 10 ? 34.f : 50.f}});
         h.Use(Diamond(), 1), h.Turn({{6, 73}, {8.4f, 69}, {8.4f, 49}, {10.4f, 46}, {10.4f, 33}, {12.4f, 31}, {12.4f, 19}, {17, 19}});
     }},
    {"b02", "grooves for rings and a relief", [](Host& h) {
         h.Bar(0.2f, 12, 50);
         h.Use(Diamond(), 0), h.Turn({{11.4f, 53}, {11.4f, 10}, {14, 10}});
         h.Use(Groove(1.5), 1);
         for (const float z : {42.f, 36.f, 30.f})
             h.Turn({{14, z}, {8.5f, z}, {14, z}});
         // Plunges, then moves along the axis, so the groove is 4 wider than the insert.
         h.Use(Groove(3), 2), h.Turn({{14, 16}, {7, 16}, {7, 20}, {14, 20}});
     }},
    {"b03", "thread M20 x 2.5 with a run-out groove and chamfers", [](Host& h) {
         h.Bar(0.2f, 12, 45);
         h.Use(Diamond(0.2), 0), h.Turn({{8, 47}, {10.2f, 43.5f}, {10.2f, 12}, {14, 12}});
         h.Use(Groove(3), 1), h.Turn({{14, 12.2f}, {8, 12.2f}, {14, 12.2f}});
         // The thread starts above the bar's end and stops in the groove, where the tool has room.
         h.Use(Vee(4, 0.15), 2), h.Thread(8.5f, 50, 14, 2.5f);
     }},
    {"b04", "bush with a bored seat and a thread inside", [](Host& h) {
         h.Bar(0.2f, 16, 30);
         h.Use(Drill(16), 0), h.Hole(0, 0, -8, 40);
         // This outline lies on the negative side of x: its edge faces away from the axis, as
         // boring needs. The drilled radius of 8 becomes 9 throughout, and 12 down to z = 20.
         h.Use(Form({{0, 0}, {0, 3}, {-4, 3}, {-4, 0}}), 1), h.Cut({9, 0, 35}, {9, 0, -5}), h.Cut({12, 0, 35}, {12, 0, 20});
         h.Use(Form({{0, -0.15}, {0, 0.15}, {-3, 1.9}, {-3, -1.9}}), 2), h.Thread(10.2f, 25, -4, 2);
     }},
    {"b05", "blade: flanks with a tilted ball mill, five axes", [](Host& h) {
         h.Block(0.25f, {60, 24, 50});
         h.Use(Ball(8), 0);
         for (const int side : {1, -1})
             for (float z = 48; z >= 6; z -= 0.8f)
             {
                 std::vector<F> path;
                 for (float x = -6; x <= 66; x += 2)
                 {
                     const float twist = 0.25f * (z - 25) / 25, y = 12 + twist * (x - 30) + 3 * std::cos((x - 30) / 18) - 2, half = 1.2f + 2.5f * std::exp(-(x - 22) * (x - 22) / 500);
                     const P n = Normalized(P{-twist * side, float(side), 0.25f});
                     const P axis = Normalized(P{0, side * 0.45f, 1});
                     const P contact{x, y + side * half, z};
                     // From the touched point one radius along the normal to the ball's middle,
                     // then one radius back along the tool's axis to the tip. With a tilted tool
                     // the tip isn't straight below the middle.
                     path.push_back({contact + n * 4 - axis * 4, Q::FromDirection(axis)});
                 }
                 for (std::size_t i = 1; i < path.size(); ++i)
                     h.e->BufferedCut(path[i - 1], path[i]);
             }
     }},
    {"b06", "cross bores that meet inside a block", [](Host& h) {
         h.Block(0.25f, {50, 50, 40});
         // The direction points from the tip to the holder, so a tool that enters from x = 60
         // towards smaller x has (1, 0, 0). Other jobs follow the same rule.
         const Q x = Q::FromDirection({1, 0, 0}), y = Q::FromDirection({0, 1, 0});
         h.Use(Drill(16), 0), h.Hole(25, 25, -6, 50);
         h.Use(Drill(12), 1), h.Cut({60, 25, 20}, {-6, 25, 20}, x);
         h.Use(Drill(8), 2), h.Cut({25, 60, 20}, {25, 10, 20}, y), h.Cut({10, 60, 8}, {10, -5, 8}, y);
     }},
    {"b07", "tapped holes: drilled, countersunk, thread milled", [](Host& h) {
         h.Block(0.15f, {44, 24, 16});
         h.Use(Drill(8.5), 0), h.Hole(12, 12, -4), h.Hole(32, 12, 2);
         h.Use(Cone(0, 45, 16), 1), h.Hole(12, 12, 16 - 5.3f), h.Hole(32, 12, 16 - 5.3f);
         const std::vector<cadcam::qdTPoint2d<double>> disc{{0, 0}, {2.2, 0}, {3, 0.7}, {3, 0.8}, {2.2, 1.5}, {0, 1.5}};
         h.Use(Disc(6, 0.4, 4), 2);
         for (const float x : {12.f, 32.f})
             h.e->BufferedCircularSweepCut({{x + 2, 12, 4}, {}}, 360 * 9, {x, 12, 4}, {0, 0, 1}, 13.5f, 0);
     }},
    {"b08", "piston: grooves, bore for the pin, pockets for valves", [](Host& h) {
         h.Bar(0.25f, 25, 45);
         h.Use(Diamond(), 0), h.Turn({{24.9f, 48}, {24.9f, -3}});
         h.Use(Groove(1.5), 1);
         for (const float z : {40.f, 36.f, 31.f})
             h.Turn({{27, z}, {22, z}, {27, z}});
         // The turning cuts must be simulated while the stock still turns, hence Go before the
         // switch. From here on mills and drills work on a bar at rest.
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Drill(14), 2), h.Cut({35, 0, 17}, {-35, 0, 17}, Q::FromDirection({1, 0, 0}));
         h.Use(End(16), 3);
         for (const float x : {-11.f, 11.f})
             h.Cut({x, 8, 50}, {x, 8, 42.5f}, Q::FromDirection(Normalized(P{0, 0.2f, 1})));
         h.Use(End(12), 4), h.Cut({0, 40, 8}, {0, 19, 8}, Q::FromDirection({0, 1, 0})), h.Cut({0, -40, 8}, {0, -19, 8}, Q::FromDirection({0, -1, 0}));
     }},
    {"b09", "hexagon on a turned bar, with the chamfer of a nut", [](Host& h) {
         h.Bar(0.2f, 15, 30);
         // The long edge rises by 4.6 over 8, about 30 degrees, and chamfers the bar's end with
         // one plunge.
         h.Use(Form({{0, 0}, {8, -4.6}, {8, 5}, {0, 5}}), 1), h.Cut({18, 0, 30}, {12, 0, 30});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(End(16), 0);
         for (int i = 0; i < 6; ++i)
         {
             // `n` points out of a flat and `t` runs along it. With the end face 12 from the axis,
             // six flats give a hexagon of 24 across.
             const P n{std::cos(i * kPi / 3), std::sin(i * kPi / 3), 0}, t{-n.y, n.x, 0}, up{0, 0, 1};
             h.Cut(n * 12 + t * 25 + up * 23, n * 12 - t * 25 + up * 23, Q::FromDirection(n));
         }
         h.Use(Drill(12), 2), h.Hole(0, 0, -6, 40);
     }},
    {"b10", "T slots and a dovetail", [](Host& h) {
         h.Block(0.25f, {60, 50, 25});
         h.Use(End(8), 0), h.Cut({15, -6, 10}, {15, 56, 10}), h.Cut({45, -6, 10}, {45, 56, 10});
         // The disc is 15 wide and 6 high and its neck of 7 fits into the slot of 8. The second
         // one stops inside the block, so its round end remains in the material.
         h.Use(Disc(15, 6, 7), 1), h.Cut({15, -10, 10}, {15, 60, 10}), h.Cut({45, -10, 10}, {45, 25, 10});
     }},
    {"b11", "impeller channels with a tilted ball mill", [](Host& h) {
         h.Bar(0.25f, 25, 25);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Ball(6), 0);
         for (int i = 0; i < 8; ++i)
             for (const float deep : {20.f, 15.f, 11.f})
             {
                 F last{};
                 for (int k = 0; k <= 16; ++k)
                 {
                     // A channel runs from radius 6 to 30, beyond the bar's 25, and bends by 0.8
                     // radians on its way.
                     const float r = 6 + 1.5f * k, a = i * kPi / 4 + 0.05f * k, z = deep - 0.01f * r * r + 2;
                     const P axis = Normalized(P{0.3f * std::cos(a), 0.3f * std::sin(a), 1});
                     const F f{{r * std::cos(a), r * std::sin(a), z}, Q::FromDirection(axis)};
                     // The first place has no predecessor: `last` is still empty and mustn't be
                     // cut from. The same pattern serves the other paths with a changing
                     // direction.
                     if (k > 0)
                         h.e->BufferedCut(last, f);
                     last = f;
                 }
             }
     }},
    {"b12", "shaft with a key seat, a flat and a cross hole", [](Host& h) {
         h.Bar(0.2f, 10, 60);
         h.Use(Diamond(), 0), h.Turn({{8.4f, 63}, {8.4f, 30}, {12, 30}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         // Goes in at x = 5 and then along the bar, both with the tool standing at right angles to
         // the axis.
         h.Use(End(5), 1), h.Path({{20, 0, 38}, {5, 0, 38}, {5, 0, 54}}, Q::FromDirection({1, 0, 0}));
         h.Use(End(16), 2), h.Cut({-6.5f, 20, 52}, {-6.5f, -20, 52}, Q::FromDirection({-1, 0, 0}));
         h.Use(Drill(4), 3), h.Cut({0, 20, 15}, {0, -14, 15}, Q::FromDirection({0, 1, 0}));
     }},
    {"b13", "ball end turned on a bar", [](Host& h) {
         h.Bar(0.2f, 12, 40);
         h.Use(Diamond(0.4), 0);
         std::vector<std::pair<float, float>> p;
         for (int i = 0; i <= 60; ++i)
             p.push_back({10.4f * std::sin(i * 0.0436f), 28 + 10.4f * std::cos(i * 0.0436f)});
         p.push_back({5.2f, 12}), p.push_back({15, 12});
         h.Turn({{11, 43}, {11, 8}, {15, 8}}), h.Use(Diamond(0.4), 1), h.Turn(p);
     }},
    {"b14", "pocket and holes in a slanted face (3 + 2 axes)", [](Host& h) {
         h.Block(0.25f, {60, 50, 40});
         // `u`, `v` and `n` are at right angles to one another, with `n` out of the slanted face
         // and `o` on it. `at` lets the rest be written as if the face were horizontal, z = 0
         // being its surface.
         const P n = Normalized(P{0.5f, 0, 0.866f}), u = Normalized(P{0.866f, 0, -0.5f}), v{0, 1, 0}, o{45, 25, 30};
         const Q q = Q::FromDirection(n);
         const auto at = [&](float x, float y, float z) { return o + u * x + v * y + n * z; };
         h.Use(End(16), 0);
         for (float y = -28; y <= 28; y += 8)
             h.Cut(at(-45, y, 0), at(45, y, 0), q);
         h.Use(End(6), 1);
         for (const float z : {-3.f, -6.f})
             for (const float r : {3.f, 6.f, 8.f})
                 h.Path({at(-r, -r, z), at(r, -r, z), at(r, r, z), at(-r, r, z), at(-r, -r, z)}, q);
         h.Use(Drill(4), 2);
         for (const float y : {-18.f, 18.f})
             h.Cut(at(0, y, 20), at(0, y, -12), q);
     }},
    {"b15", "undercut beside a rib with a lollipop mill", [](Host& h) {
         h.Block(0.25f, {60, 40, 25});
         h.Use(End(12), 0), h.Cut({-8, 10, 10}, {68, 10, 10}), h.Cut({-8, 30, 10}, {68, 30, 10});
         // The channels leave a rib from y = 16 to 24. The ball of radius 4 at y = 13 reaches 17,
         // 1 into the rib, while the neck of radius 2 stays clear of it.
         h.Use(Lollipop(8, 4), 1), h.Cut({-8, 13, 11}, {68, 13, 11}), h.Cut({-8, 27, 11}, {68, 27, 11});
     }},
    {"b16", "helical groove on a bar with the fourth axis", [](Host& h) {
         h.Bar(0.2f, 14, 55);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(End(5), 1);
         F last{};
         for (int i = 0; i <= 240; ++i)
         {
             const float a = i * kPi / 40;
             const P n{std::cos(a), std::sin(a), 0};
             // 240 steps of pi / 40 are three turns, over which the groove rises by 38.4. It is 3
             // deep, as the tip is 11 from the axis.
             const F f{n * 11 + P{0, 0, 8 + i * 0.16f}, Q::FromDirection(n)};
             if (i > 0)
                 h.e->BufferedCut(last, f);
             last = f;
         }
     }},
    {"b17", "punch cut with a wire, with 2 degrees of draft on one side", [](Host& h) {
         h.Block(0.2f, {50, 40, 20});
         h.Use(misc::MakeAutoPointer<cadcam::qdWireTool>(0.6, 100., kMetric, true), 1);
         h.Path({{-5, 8, 0}, {42, 8, 0}, {42, 20, 0}, {30, 32, 0}, {8, 32, 0}, {8, 8.1f, 0}});
         // The cut must have happened before loose pieces can be told apart. The point given next
         // lies inside the punch, so that is the piece to keep.
         h.Go();
         h.e->DeleteChunksNotTouching({{20, 20, 10}}, 1);
     }},
    {"b18", "flange: bolt holes, turned boss, oil hole at an angle", [](Host& h) {
         h.Bar(0.25f, 30, 25);
         h.Use(Diamond(), 0), h.Turn({{20.4f, 28}, {20.4f, 16}, {33, 16}}), h.Turn({{15.4f, 28}, {15.4f, 10.4f}, {33, 10.4f}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Drill(6), 1);
         for (int i = 0; i < 6; ++i)
             h.Hole(23 * std::cos(i * kPi / 3), 23 * std::sin(i * kPi / 3), -3, 30);
         h.Use(Drill(18), 2), h.Hole(0, 0, -8, 35);
         const P n = Normalized(P{1, 0.3f, 0.8f});
         h.Use(Drill(3), 3), h.Cut(P{0, 0, 10} + n * 40, P{0, 0, 10}, Q::FromDirection(n));
     }},
    {"b19", "dome finished square to its surface, five axes", [](Host& h) {
         h.Block(0.25f, {50, 50, 25});
         h.Use(Bull(10, 1), 0);
         for (float a = 1.2f; a > 0; a -= 0.04f)
         {
             F last{};
             for (int i = 0; i <= 72; ++i)
             {
                 const float b = i * kPi / 36;
                 const P n{std::sin(a) * std::cos(b), std::sin(a) * std::sin(b), std::cos(a)};
                 // The tool's axis is the dome's normal, so its end face lies flat against a
                 // sphere of radius 22. The 72 steps of 5 degrees close a ring.
                 const F f{P{25, 25, 0} + n * 22, Q::FromDirection(n)};
                 if (i > 0)
                     h.e->BufferedCut(last, f);
                 last = f;
             }
         }
     }},
    {"b20", "housing: pockets from three sides, bearing seat, letters", [](Host& h) {
         h.Block(0.25f, {70, 50, 40});
         h.Use(End(10), 0), h.Pocket(8, 8, 62, 42, 7, 5, 40, 12, 7);
         const Q x = Q::FromDirection({1, 0, 0}), y = Q::FromDirection({0, -1, 0});
         h.Use(Drill(20, 170), 1), h.Cut({80, 25, 24}, {40, 25, 24}, x);
         h.Use(End(8), 2), h.Path({{20, -10, 20}, {20, 3, 20}, {50, 3, 20}, {50, 3, 26}, {20, 3, 26}, {20, 3, 20}}, y);
         h.Use(Cone(0.2, 45, 4), 3), h.Write("C 45", 2, 1.5f, 4, 39.5f);
     }},
    {"m08", "plunges of a groove tool side by side, nails 0.25", [](Host& h) {
         // The first of nine jobs that cut three grooves with the default groove tool. Three
         // distances of the plunges meet three spacings of the nails; within a group only the grid
         // changes.
         h.Bar(0.25f, 15, 20);
         h.Use(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(kMetric), 0);
         for (const float z : {6.f, 10.f, 14.f}) h.Turn({{16, z}, {12, z}, {16, z}});
     }},
    {"m09", "plunges of a groove tool side by side, nails 0.40", [](Host& h) {
         h.Bar(0.40f, 15, 20);
         h.Use(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(kMetric), 0);
         for (const float z : {6.f, 10.f, 14.f}) h.Turn({{16, z}, {12, z}, {16, z}});
     }},
    {"m10", "plunges of a groove tool side by side, nails 0.55", [](Host& h) {
         h.Bar(0.55f, 15, 20);
         h.Use(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(kMetric), 0);
         for (const float z : {6.f, 10.f, 14.f}) h.Turn({{16, z}, {12, z}, {16, z}});
     }},
    {"m11", "plunges of a groove tool with some overlap, nails 0.25", [](Host& h) {
         h.Bar(0.25f, 15, 20);
         h.Use(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(kMetric), 0);
         // The plunges are 3.8 apart, 0.2 closer than the 4 of the jobs before.
         for (const float z : {6.f, 9.8f, 13.6f}) h.Turn({{16, z}, {12, z}, {16, z}});
     }},
    {"m12", "plunges of a groove tool with some overlap, nails 0.40", [](Host& h) {
         h.Bar(0.40f, 15, 20);
         h.Use(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(kMetric), 0);
         for (const float z : {6.f, 9.8f, 13.6f}) h.Turn({{16, z}, {12, z}, {16, z}});
     }},
    {"m13", "plunges of a groove tool with some overlap, nails 0.55", [](Host& h) {
         h.Bar(0.55f, 15, 20);
         h.Use(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(kMetric), 0);
         for (const float z : {6.f, 9.8f, 13.6f}) h.Turn({{16, z}, {12, z}, {16, z}});
     }},
    {"m14", "plunges of a groove tool that overlap by their corner, nails 0.25", [](Host& h) {
         h.Bar(0.25f, 15, 20);
         h.Use(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(kMetric), 0);
         // Closer still, at 3.5.
         for (const float z : {6.f, 9.5f, 13.f}) h.Turn({{16, z}, {12, z}, {16, z}});
     }},
    {"m15", "plunges of a groove tool that overlap by their corner, nails 0.40", [](Host& h) {
         h.Bar(0.40f, 15, 20);
         h.Use(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(kMetric), 0);
         for (const float z : {6.f, 9.5f, 13.f}) h.Turn({{16, z}, {12, z}, {16, z}});
     }},
    {"m16", "plunges of a groove tool that overlap by their corner, nails 0.55", [](Host& h) {
         h.Bar(0.55f, 15, 20);
         h.Use(misc::MakeAutoPointer<cadcam::qdGrooveTurningTool>(kMetric), 0);
         for (const float z : {6.f, 9.5f, 13.f}) h.Turn({{16, z}, {12, z}, {16, z}});
     }},
    {"m17", "boss on a floor at a grid plane, fillet of 0.60 nails", [](Host& h) {
         // This job and the next five differ only in the mill's corner radius; divided by the
         // spacing of 0.5 it gives the number in the description. The floor at 8 is 16 spacings,
         // exactly on a plane of the grid. The inner circle leaves a boss of radius 7.5.
         h.Block(0.5f, {50, 50, 15}), h.Use(Bull(10, 0.300), 0), h.Circle(25, 25, 12.5f, 8), h.Circle(25, 25, 20, 8), h.Circle(25, 25, 28, 8);
     }},
    {"m18", "boss on a floor at a grid plane, fillet of 1.00 nails", [](Host& h) {
         h.Block(0.5f, {50, 50, 15}), h.Use(Bull(10, 0.500), 0), h.Circle(25, 25, 12.5f, 8), h.Circle(25, 25, 20, 8), h.Circle(25, 25, 28, 8);
     }},
    {"m19", "boss on a floor at a grid plane, fillet of 1.25 nails", [](Host& h) {
         h.Block(0.5f, {50, 50, 15}), h.Use(Bull(10, 0.625), 0), h.Circle(25, 25, 12.5f, 8), h.Circle(25, 25, 20, 8), h.Circle(25, 25, 28, 8);
     }},
    {"m20", "boss on a floor at a grid plane, fillet of 1.60 nails", [](Host& h) {
         h.Block(0.5f, {50, 50, 15}), h.Use(Bull(10, 0.800), 0), h.Circle(25, 25, 12.5f, 8), h.Circle(25, 25, 20, 8), h.Circle(25, 25, 28, 8);
     }},
    {"m21", "boss on a floor at a grid plane, fillet of 2.00 nails", [](Host& h) {
         h.Block(0.5f, {50, 50, 15}), h.Use(Bull(10, 1.000), 0), h.Circle(25, 25, 12.5f, 8), h.Circle(25, 25, 20, 8), h.Circle(25, 25, 28, 8);
     }},
    {"m22", "boss on a floor at a grid plane, fillet of 2.50 nails", [](Host& h) {
         h.Block(0.5f, {50, 50, 15}), h.Use(Bull(10, 1.250), 0), h.Circle(25, 25, 12.5f, 8), h.Circle(25, 25, 20, 8), h.Circle(25, 25, 28, 8);
     }},
    {"m23", "ramp of an end mill", [](Host& h) { h.Block(0.4f, {100, 30, 20}), h.Use(End(12), 0), h.Cut({10, 15, 20}, {90, 15, 8}); }},
    {"s01", "shaft, cones of 15 to 90 degrees behind an insert of 0.4", [](Host& h) {
         h.Bar(0.25f, 16, 70), h.Use(Diamond(), 0);
         std::vector<std::pair<float, float>> p{{5, 73}};
         float r = 5, z = 66;
         for (const float a : {15.f, 25.f, 35.f, 45.f, 60.f, 75.f, 90.f})
         {
             const float l = 1.5f, t = a * kPi / 180;
             // A cone is 1.5 long at angle a, followed by 6 of straight shaft. At 15 degrees the
             // radius grows by 0.39 and z falls by 1.45.
             p.push_back({r, z}), r += l * std::sin(t), z -= l * std::cos(t), p.push_back({r, z}), z -= 6;
         }
         // Takes back the last 6, as no straight part follows the final cone; its face simply runs
         // on outwards.
         p.push_back({18, z + 6});
         h.Turn(p);
     }},
    {"m00", "shaft with fillets of 1.78 nails", [](Host& h) {
         // Jobs m00 to m07 repeat one part and change only the spacing. The insert's radius of 0.8
         // divided by it gives the number in the description, here 0.8 / 0.45 = 1.78.
         h.Bar(0.45f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         // The mill's side reaches from y = 14 to 9, cutting flats into the shaft of 12.5; on one
         // side the second half of the path drifts away from it.
         h.Use(Bull(10, 0.8), 3), h.Cut({-20, -14, 6}, {20, -14, 6}), h.Cut({-20, 14, 6}, {0, 14, 6}), h.Cut({0, 14, 6}, {20, 17, 6});
     }},
    {"m01", "shaft with fillets of 1.60 nails", [](Host& h) {
         h.Bar(0.5f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Bull(10, 0.8), 3), h.Cut({-20, -14, 6}, {20, -14, 6}), h.Cut({-20, 14, 6}, {0, 14, 6}), h.Cut({0, 14, 6}, {20, 17, 6});
     }},
    {"m02", "shaft with fillets of 1.45 nails", [](Host& h) {
         h.Bar(0.55f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Bull(10, 0.8), 3), h.Cut({-20, -14, 6}, {20, -14, 6}), h.Cut({-20, 14, 6}, {0, 14, 6}), h.Cut({0, 14, 6}, {20, 17, 6});
     }},
    {"m03", "shaft with fillets of 1.33 nails", [](Host& h) {
         h.Bar(0.6f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Bull(10, 0.8), 3), h.Cut({-20, -14, 6}, {20, -14, 6}), h.Cut({-20, 14, 6}, {0, 14, 6}), h.Cut({0, 14, 6}, {20, 17, 6});
     }},
    {"m04", "shaft with fillets of 1.14 nails", [](Host& h) {
         h.Bar(0.7f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Bull(10, 0.8), 3), h.Cut({-20, -14, 6}, {20, -14, 6}), h.Cut({-20, 14, 6}, {0, 14, 6}), h.Cut({0, 14, 6}, {20, 17, 6});
     }},
    {"m05", "shaft with fillets of 1.00 nails", [](Host& h) {
         h.Bar(0.8f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Bull(10, 0.8), 3), h.Cut({-20, -14, 6}, {20, -14, 6}), h.Cut({-20, 14, 6}, {0, 14, 6}), h.Cut({0, 14, 6}, {20, 17, 6});
     }},
    {"m06", "shaft with fillets of 1.50 nails", [](Host& h) {
         h.Bar(0.533f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Bull(10, 0.8), 3), h.Cut({-20, -14, 6}, {20, -14, 6}), h.Cut({-20, 14, 6}, {0, 14, 6}), h.Cut({0, 14, 6}, {20, 17, 6});
     }},
    {"m07", "shaft with fillets of 0.80 nails", [](Host& h) {
         h.Bar(1.0f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Bull(10, 0.8), 3), h.Cut({-20, -14, 6}, {20, -14, 6}), h.Cut({-20, 14, 6}, {0, 14, 6}), h.Cut({0, 14, 6}, {20, 17, 6});
     }},
    {"n01", "shaft: fillets of 1.5 and 0.8, a taper, a relief groove", [](Host& h) {
         h.Bar(0.2f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Use(Groove(2), 2), h.Turn({{16, 32}, {8, 32}, {16, 32}});
     }},
    {"n02", "the same, coarse nails", [](Host& h) {
         // Repeats n01 with nails of 0.5 instead of 0.2.
         h.Bar(0.5f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Use(Groove(2), 2), h.Turn({{16, 32}, {8, 32}, {16, 32}});
     }},
    {"n03", "bolt M8 x 1.25 with a head and a socket", [](Host& h) {
         h.Bar(0.12f, 7, 28);
         h.Use(Diamond(0.2), 0), h.Turn({{2.8f, 30}, {3.9f, 27}, {3.9f, 8}, {9, 8}});
         h.Use(Vee(2, 0.08), 1), h.Thread(3.2f, 30, 11, 1.25f);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(End(2), 2);
         // The tool points up from below, to reach the end of the bar at z = 0, where the head is.
         const Q down = Q::FromDirection({0, 0, -1});
         for (float r = 0.5f; r < 3; r += 0.7f)
         {
             // Hexagons with corners at 0.5, 1.2, 1.9 and, held back by min, 2.4 from the axis.
             const Outline o = Polygon(0, 0, std::min(r, 2.4f), 6);
             for (int i = 0; i < 6; ++i)
                 h.Cut({o[i].x, o[i].y, 4}, {o[(i + 1) % 6].x, o[(i + 1) % 6].y, 4}, down);
         }
     }},
    {"n04", "nut with a thread M12 and chamfers on both sides", [](Host& h) {
         h.Block(0.15f, {12, 12, 10}, {-12, -12, 0});
         h.Use(Drill(10.2), 0), h.Hole(0, 0, -6, 15);
         // From above the cone stops 6.3 below the top, from below 6.3 above the bottom, so both
         // chamfers are equally wide.
         h.Use(Cone(0, 45, 16), 1), h.Hole(0, 0, 10 - 6.3f, 15), h.Cut({0, 0, -5}, {0, 0, 6.3f}, Q::FromDirection({0, 0, -1}));
         // Eight turns over 14 give a pitch of 1.75. Start and end lie 2 outside the nut, so the
         // thread is complete at both faces.
         h.Use(Disc(7, 0.5, 5), 3), h.e->BufferedCircularSweepCut({{2.4f, 0, -2}, {}}, 360 * 8, {0, 0, -2}, {0, 0, 1}, 14, 0);
         h.Use(End(12), 2), h.Around(Polygon(0, 0, 10.5f, 6), 6, -1);
     }},
    {"n05", "mill-turn: square end, cross hole, key way, bolt circle", [](Host& h) {
         h.Bar(0.25f, 16, 70);
         h.Use(Diamond(), 0), h.Turn({{10, 73}, {10, 25}, {18, 25}});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(End(12), 1);
         for (int i = 0; i < 4; ++i)
         {
             const P n{std::cos(i * kPi / 2), std::sin(i * kPi / 2), 0}, t{-n.y, n.x, 0}, up{0, 0, 1};
             h.Cut(n * 7.5f + t * 18 + up * 65, n * 7.5f - t * 18 + up * 65, Q::FromDirection(n));
         }
         h.Use(End(4), 2), h.Cut({15, 0, 32}, {7, 0, 32}, Q::FromDirection({1, 0, 0})), h.Cut({7, 0, 32}, {7, 0, 50}, Q::FromDirection({1, 0, 0}));
         h.Use(Drill(5), 3), h.Cut({0, 20, 54}, {0, -20, 54}, Q::FromDirection({0, 1, 0}));
         // The shaft's radius is 10 here, so the cone is 3.1 wide at the surface, 0.6 more than
         // the hole.
         h.Use(Cone(0, 45, 8), 4), h.Cut({0, 20, 54}, {0, 6.9f, 54}, Q::FromDirection({0, 1, 0}));
         h.Use(Drill(3), 5);
         for (int i = 0; i < 6; ++i)
             h.Cut({13 * std::cos(i * kPi / 3), 13 * std::sin(i * kPi / 3), 80}, {13 * std::cos(i * kPi / 3), 13 * std::sin(i * kPi / 3), 15});
     }},
    {"n06", "gear: 18 gaps with a tapered ball end, a bore with a key way", [](Host& h) {
         h.Bar(0.2f, 20, 12);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Cone(1.5, 20, 8), 1);
         for (int i = 0; i < 18; ++i)
         {
             const P n{std::cos(i * kPi / 9), std::sin(i * kPi / 9), 0}, up{0, 0, 1};
             // A tool at right angles to the axis moves along it, so the gap takes on the cone's
             // profile: 18 gaps, 20 degrees apart.
             h.Cut(n * 15.5f - up * 6, n * 15.5f + up * 18, Q::FromDirection(n));
         }
         h.Use(Drill(12), 2), h.Hole(0, 0, -6, 20);
         // The mill's side reaches 7.5, which is 1.5 beyond the wall of the bore.
         h.Use(End(3), 3), h.Cut({6, 0, 20}, {6, 0, -2});
     }},
    {"n07", "spline shaft: eight grooves that run out", [](Host& h) {
         h.Bar(0.2f, 12, 50);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Disc(30, 4, 10), 1);
         for (int i = 0; i < 8; ++i)
         {
             const P n{std::cos(i * kPi / 4), std::sin(i * kPi / 4), 0}, t{-n.y, n.x, 0}, up{0, 0, 1};
             // The disc of radius 15 with its middle at 25 reaches to 10, thus 2 deep. Half its
             // width is taken off along its axis, which puts the groove in the middle. It stops at
             // z = 25, and the round rim makes the groove run out.
             h.Cut(n * 25 - t * 2 + up * 70, n * 25 - t * 2 + up * 25, Q::FromDirection(t));
         }
     }},
    {"n08", "dovetail with tilted tools, and its clearance slot", [](Host& h) {
         h.Block(0.25f, {60, 40, 20});
         h.Use(End(10), 0), h.Cut({-8, 16, 10}, {68, 16, 10}), h.Cut({-8, 24, 10}, {68, 24, 10});
         h.Use(End(6), 1);
         for (const int side : {-1, 1})
             h.Cut({-8, 20 + side * 9.f, 10.5f}, {68, 20 + side * 9.f, 10.5f}, Q::FromDirection(Normalized(P{0, -0.5f * side, 0.866f})));
         h.Use(End(1.5), 2), h.Cut({-8, 20, 8}, {68, 20, 8});
     }},
    {"n09", "letters 8 high around a bar, engraved with a cone", [](Host& h) {
         h.Bar(0.2f, 15, 40);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Cone(0.2, 45, 5), 1);
         h.WriteOn("TURN 25", 8, [](float u, float v) {
             // Length along the text divided by the bar's radius is the angle; -2.6 only says
             // where it begins. The tip at 14.2 is 0.8 deep. Strokes are cut in four pieces, so
             // that they follow the curve.
             const float a = u / 15 - 2.6f;
             const P n{std::cos(a), std::sin(a), 0};
             return F{n * 14.2f + P{0, 0, 16 + v}, Q::FromDirection(n)}; }, 4);
     }},
    {"n10", "letters 6 high with a ball mill of 1 on a side, 5 and 3 high on top", [](Host& h) {
         h.Block(0.2f, {60, 20, 30});
         h.Use(Ball(1), 1);
         // Text runs along x and its height along z, on the face y = 0 and 0.6 deep.
         h.WriteOn("SIDE 42", 6, [](float u, float v) { return F{{8 + u, 0.6f, 12 + v}, Q::FromDirection({0, -1, 0})}; });
         h.Use(Cone(0.2, 30, 4), 2), h.Write("PART 1054", 5, 11, 5, 29.2f), h.Write("MADE IN ULM", 5, 4, 3, 29.5f);
     }},
    {"n11", "twist drill: two flutes and a ground point", [](Host& h) {
         h.Bar(0.15f, 5, 45);
         h.Use(Form({{0, 0}, {8, -4.6}, {8, 5}, {0, 5}}), 0), h.Cut({7, 0, 45}, {0.1f, 0, 45});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Ball(5), 1);
         for (int side = 0; side < 2; ++side)
         {
             F last{};
             for (int i = 0; i <= 120; ++i)
             {
                 const float a = side * kPi + i * kPi / 40;
                 const P n{std::cos(a), std::sin(a), 0};
                 // A flute makes one and a half turns while it falls by 36. The second starts half
                 // a turn further on, so the two lie opposite.
                 const F f{n * 1 + P{0, 0, 50 - i * 0.3f}, Q::FromDirection(n)};
                 if (i > 0)
                     h.e->BufferedCut(last, f);
                 last = f;
             }
         }
     }},
    {"n12", "counterbores and countersinks from two sides", [](Host& h) {
         h.Block(0.25f, {60, 40, 30});
         const Q y = Q::FromDirection({0, -1, 0});
         h.Use(Drill(6.6), 0), h.Hole(15, 20, -4, 40), h.Hole(45, 20, -4, 40), h.Cut({30, -10, 15}, {30, 45, 15}, y);
         h.Use(End(11), 1), h.Hole(15, 20, 23, 40), h.Hole(45, 20, 23, 40), h.Cut({30, -10, 15}, {30, 7, 15}, y);
         h.Use(Cone(0, 45, 16), 2), h.Hole(15, 20, 30 - 6.3f, 40), h.Hole(45, 20, 30 - 6.3f, 40), h.Cut({30, -10, 15}, {30, 6.3f, 15}, y);
         h.Use(Rounder(4, 2), 3), h.Path({{-10, -2, 28}, {62, -2, 28}, {62, 42, 28}});
     }},
    {"n13", "free form, ball mill of 6, passes 0.6 apart at 30 degrees", [](Host& h) {
         h.Block(0.3f, {60, 50, 25});
         const auto f = [](float x, float y) { return 14 + 4 * std::sin(x / 9) * std::cos(y / 8) + 3 * std::exp(-((x - 40) * (x - 40) + (y - 25) * (y - 25)) / 60); };
         h.Use(End(10), 0), h.Terraces(f, {0, 0, 5}, {60, 50, 25}, 10, 3, 0.4f);
         // The rectangle is 3 larger than the block on all sides, the radius of the ball, so the
         // edges are finished too. 0.52 radians are the 30 degrees.
         h.Use(Ball(6), 1), h.Finish(f, {-3, -3, 0}, {63, 53, 0}, 3, 0.6f, 0.52f);
     }},
    {"n14", "blade with a round foot, five axes, coarse nails", [](Host& h) {
         h.Block(0.5f, {70, 40, 45});
         h.Use(Bull(10, 2), 0);
         for (const int side : {1, -1})
             for (float z = 40; z >= 8; z -= 4)
             {
                 F last{};
                 for (int i = 0; i <= 40; ++i)
                 {
                     // Both sides follow the same wave. The distance from it shrinks from 7.6 at z
                     // = 8 to 6 at z = 40, so the blade gets thinner towards the top.
                     const float x = -10 + 2.25f * i, y = 20 + 4 * std::sin(x / 20) + side * (8 - 0.05f * z);
                     const F f{{x, y + (side > 0 ? 0.f : 0.f), z}, Q::FromDirection(Normalized(P{0, side * 0.12f, 1}))};
                     if (i > 0)
                         h.e->BufferedCut(last, f);
                     last = f;
                 }
             }
         h.Use(End(16), 1), h.Cut({-10, 38, 8}, {80, 38, 8}), h.Cut({-10, 2, 8}, {80, 2, 8});
     }},
    {"n15", "pocket with a bull mill on a side face, nails 0.25", [](Host& h) {
         h.Block(0.25f, {60, 30, 50});
         h.Use(Bull(8, 1), 1);
         const Q q = Q::FromDirection({0, -1, 0});
         for (const float y : {5.f, 10.f})
             for (const float r : {3.f, 8.f, 12.f})
                 h.Path({{30 - r - 6, y, 25 - r}, {30 + r + 6, y, 25 - r}, {30 + r + 6, y, 25 + r}, {30 - r - 6, y, 25 + r}, {30 - r - 6, y, 25 - r}}, q);
         h.Use(Bull(8, 0.5), 2), h.Cut({30, -8, 46}, {30, 4, 46}, q), h.Cut({-10, 4, 46}, {70, 4, 46}, q);
     }},
    {"n16", "crank pin beside its shaft, round foot", [](Host& h) {
         h.Bar(0.25f, 20, 50);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Bull(12, 1.5), 0);
         for (const float z : {40.f, 32.f, 24.f})
             for (const float r : {25.f, 18.f, 12.f})
                 h.Circle(8, 0, r, z);
         h.Use(Drill(5), 1), h.Hole(8, 0, 15, 60);
     }},
    {"n17", "ball socket and its seat, turned; oil groove inside", [](Host& h) {
         h.Bar(0.25f, 18, 25);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         // The ball of radius 12 with its tip at 11 has its middle at 23, 2 below the end of the
         // bar.
         h.Use(Ball(24), 0), h.Hole(0, 0, 11, 50);
         // The ball's middle is at z = 18, where the socket has a radius of 10.9. It reaches 12.5,
         // so the groove is 1.6 deep.
         h.Use(Lollipop(4, 2), 1), h.Hole(0, 0, 16, 50), h.Cut({0, 0, 16}, {10.5f, 0, 16}), h.Circle(0, 0, 10.5f, 16);
     }},
    {"n18", "knurl: crossing V grooves on a grip", [](Host& h) {
         h.Bar(0.15f, 8, 30);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Cone(0, 45, 4), 1);
         for (const int side : {1, -1})
             for (int k = 0; k < 16; ++k)
             {
                 F last{};
                 for (int i = 0; i <= 20; ++i)
                 {
                     // 16 grooves for each direction; `side` makes the second set wind the other
                     // way, so that they cross.
                     const float a = k * kPi / 8 + side * i * 0.08f;
                     const P n{std::cos(a), std::sin(a), 0};
                     const F f{n * 7.3f + P{0, 0, 6 + i * 0.8f}, Q::FromDirection(n)};
                     if (i > 0)
                         h.e->BufferedCut(last, f);
                     last = f;
                 }
             }
     }},
    {"n19", "trapezoidal thread of pitch 5 with a shoulder", [](Host& h) {
         h.Bar(0.2f, 14, 50);
         h.Use(Diamond(0.4), 0), h.Turn({{10, 53}, {12, 49}, {12, 10}, {16, 10}});
         h.Use(Groove(4), 1), h.Turn({{16, 10.2f}, {9, 10.2f}, {16, 10.2f}});
         // The flanks widen by 1.6 over 6, about 15 degrees. The thread is 2.6 deep, from 12 to
         // 9.4.
         h.Use(Form({{0, -0.8}, {6, -2.4}, {6, 2.4}, {0, 0.8}}), 2), h.Thread(9.4f, 56, 13, 5);
     }},
};

// Without words it lists the jobs. The last word is the folder for the pictures; words before it
// select jobs by the beginning of their names, and without such words all jobs run. A word can
// also carry a view: f0@40,30,10,20 draws the jobs that begin with f0 with the given middle and
// extent.
int main(int count, char** words)
{
    if (count < 2)
    {
        for (const auto& job : kJobs)
            std::printf("%s  %s\n", job.name, job.what);
        return 0;
    }
    const std::string folder = words[count - 1];
    Canvas canvas;
    int failures = 0;
    for (const auto& job : kJobs)
    {
        std::vector<std::string> views; // x,y,z,extent,tilt,turn
        bool isWanted = count == 2;
        for (int i = 1; i < count - 1; ++i)
            if (const std::string word = words[i]; std::string(job.name).starts_with(word.substr(0, word.find('@'))))
            {
                isWanted = true;
                if (word.find('@') != word.npos)
                    views.push_back(word.substr(word.find('@') + 1));
            }
        if (!isWanted)
            continue;
        try
        {
            using Clock = std::chrono::steady_clock;
            // A new engine for each job, so that neither stock, tool nor color is handed on.
            Host host;
            const auto start = Clock::now();
            // The last tool's cuts are still waiting in the buffer, as nothing in a job has to
            // simulate them.
            job.run(host), host.Go(), host.e->OnSimulationEnded();
            const auto cut = Clock::now();
            const std::string name = folder + "/" + job.name;
            // Two pictures from nearly opposite sides, unless views were asked for; those replace
            // both.
            if (views.empty())
                for (const auto& [side, turn] : {std::pair("-a", 30.f), {"-b", 200.f}})
                {
                    host.view.turn = turn;
                    canvas.Draw(*host.e, host.view, name + side + ".png");
                }
            for (const auto& text : views)
            {
                View v = host.view;
                // Starts from the job's own view and overwrites as many numbers as the text has,
                // so tilt and turn can be left out.
                std::sscanf(text.c_str(), "%f,%f,%f,%f,%f,%f", &v.x, &v.y, &v.z, &v.extent, &v.tilt, &v.turn);
                canvas.Draw(*host.e, v, name + "@" + text + ".png");
            }
            const auto ms = [](auto from, auto to) { return std::chrono::duration<double, std::milli>(to - from).count(); };
            std::printf("%s %6zu moves %6.0f ms, pictures %5.0f ms, %7llu triangles: %s\n", job.name, host.moves, ms(start, cut), ms(cut, Clock::now()),
                static_cast<unsigned long long>(host.e->GetTrianglesDrawn()), job.what);
        }
        catch (const misc::qdException& error) // which isn't a std::exception
        {
            // One failed job is counted and the rest still run.
            ++failures, std::printf("%s failed: %s\n", job.name, error.GetFullMessage().ToUtf8().c_str());
        }
        catch (const std::exception& error)
        {
            ++failures, std::printf("%s failed: %s\n", job.name, error.what());
        }
        // Shows each line at once, also when the output goes to a file or pipe, which would
        // otherwise hold it back.
        std::fflush(stdout);
    }
    // Zero only if no job failed, so a script can use the exit code.
    return failures;
}
