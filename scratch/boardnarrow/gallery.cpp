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
// Simulates a table of machining jobs and writes pictures of the finished stock as PNG files. main
// picks entries of kJobs by the words it is given, and each picked job gets a new Host, which owns
// an engine, sets up the stock and queues moves. The queue is run by Go, which Use calls before it
// changes the tool and main calls once more after the job. One Canvas holds the OpenGL context for
// the whole run and has to exist before the first picture.
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
constexpr float kPi = 3.14159265358979f;

// x, y and z are the point shown in the middle of the picture, and extent is the picture's height
// in the units of the stock. tilt and turn are in degrees: the stock is turned about Z first and
// then tilted about the screen's horizontal axis.
struct View { float x = 0, y = 0, z = 0, extent = 0, tilt = -50, turn = 30; };

// Draws off screen. The constructor makes its context current on the calling thread and Draw
// relies on that, so both have to run on the same thread.
class Canvas
{
public:
    static constexpr int W = 1000, H = 750;
    Canvas()
    {
        // The surfaceless platform of Mesa needs no window system, so pictures can be made on a
        // machine without a display.
        d = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8,
            EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_DEPTH_SIZE, 24, EGL_STENCIL_SIZE, 8, EGL_SAMPLE_BUFFERS, 1, EGL_SAMPLES, 4, EGL_NONE};
        const EGLint size[] = {EGL_WIDTH, W, EGL_HEIGHT, H, EGL_NONE};
        EGLConfig c;
        EGLint n = 0;
        eglInitialize(d, nullptr, nullptr);
        // eglCreateContext makes a context for the API bound at that time. The default is OpenGL
        // ES, which lacks the matrix calls that Draw uses.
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
        // extent is the full height, so h is half of it and w follows from the shape of 1000 by
        // 750. An extent of 150 gives h = 75, w = 100 and a depth of 300 * 2.5 = 750 to either
        // side; below an extent of 60 the depth stays at 300.
        const double h = v.extent / 2, w = h * W / H, depth = 300 * std::max(1.f, v.extent / 60);
        glMatrixMode(GL_PROJECTION), glLoadIdentity();
        glOrtho(-w, w, -h, h, -depth, depth);
        glMatrixMode(GL_MODELVIEW), glLoadIdentity();
        const float light[] = {-0.3f, 0.5f, 1, 0};
        // OpenGL transforms a light by the modelview matrix in force at this call. Set while that
        // is the identity, the light stays fixed to the viewer however the stock is turned. The
        // fourth value 0 makes it a direction, not a place.
        glLightfv(GL_LIGHT0, GL_POSITION, light);
        // The last of these calls acts on a point first: the view's point moves to the origin,
        // then the stock turns about Z, then it tilts. In another order the stock would swing
        // around some other point.
        glRotated(v.tilt, 1, 0, 0), glRotated(v.turn, 0, 0, 1), glTranslated(-v.x, -v.y, -v.z);
        for (const auto what : {GL_LIGHTING, GL_LIGHT0, GL_COLOR_MATERIAL, GL_NORMALIZE})
            glEnable(what);
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_TRUE);
        if (std::getenv("WIRE"))
            glPolygonMode(GL_FRONT_AND_BACK, GL_LINE);
        engine.Draw();
        glPolygonMode(GL_FRONT_AND_BACK, GL_FILL);
        std::vector<unsigned char> pixels(3 * W * H);
        // Rows are otherwise padded to a multiple of 4 bytes, while the buffer and the stride
        // given to the writer assume 3 * W. At W = 1000 a row has 3000 bytes and needs no padding,
        // but a width of 1001 would.
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, W, H, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
        // glReadPixels delivers the bottom row first and PNG stores the top row first.
        stbi_flip_vertically_on_write(1);
        stbi_write_png(file.c_str(), W, H, 3, pixels.data(), 3 * W);
    }

private:
    EGLDisplay d;
};

// Tools. `u` makes them inches.
auto Holder() { return cadcam::MakeCylinderHolder(40, 30, kMetric); }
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
    // With a flank of 45 degrees and a sharp tip the radius equals the height above the tip.
    // Cone(0, 45, 20) sunk to z 40.5 therefore has a radius of 7 at a face at 47.5, which leaves a
    // chamfer of 1.1 around a bore of 11.8. The jobs size their countersinks this way.
    return misc::MakeAutoPointer<cadcam::qdChamferMill>(tip, Holder(), 80., 60., Arbor(outside), 0., angle, outside, cadcam::qdCornerRadiusType::None, kMetric);
}
Tool Taper(double tip, double angle)
{
    return misc::MakeAutoPointer<cadcam::qdTaperMill>(tip, Holder(), 45., 40., Arbor(tip + 8), 0., angle, cadcam::qdCornerRadiusType::None, kMetric);
}
// The tip is the narrow end, and the profile widens by r on each side. To round an edge, the path
// keeps tip / 2 away from the wall and the tip goes r below the top: Rounder(6, 3) on a block 25
// high runs 3 outside the wall at z 22.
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
    // The modulo joins the last corner to the first, so the list must not repeat its first corner.
    for (std::size_t i = 0; i < corners.size(); ++i)
        outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
    const cadcam::qdExtrudedSolidDefinition<double> insert({outline}, 1e-6, {0, 0, -3}, 0, kMetric), nothing(kMetric);
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(insert), cadcam::qdHolderDefinition<double>(nothing), kMetric);
}
// The point lies at x = 0 and the insert widens towards larger x. 0.577 is the tangent of 30
// degrees, so the flanks enclose 60 degrees as in a metric thread: Vee(4, 0.2) is 0.4 wide at the
// point and 2 * (0.2 + 2.308) = 5.016 wide at x = 4.
Tool Vee(double depth, double flat = 0.1) { return Form({{0, -flat}, {depth, -flat - depth * 0.577}, {depth, flat + depth * 0.577}, {0, flat}}); }

using Outline = std::vector<P>; ///< z is not used
// The corners run counterclockwise, which makes Around follow them from outside.
Outline Rect(float x0, float y0, float x1, float y1) { return {{x0, y0, 0}, {x1, y0, 0}, {x1, y1, 0}, {x0, y1, 0}}; }
// The corners lie on the circle of radius r and run counterclockwise, the first at the angle from,
// in radians. The flats are nearer the middle, at r * cos(pi / n): a hexagon with r = 15 measures
// 12.99 to a flat.
Outline Polygon(float x, float y, float r, int n, float from = 0)
{
    Outline o;
    for (int i = 0; i < n; ++i)
        o.push_back({x + r * std::cos(from + 2 * kPi * i / n), y + r * std::sin(from + 2 * kPi * i / n), 0});
    return o;
}
// Turns a counterclockwise outline into a clockwise one, so that Around follows it from inside, as
// the socket of m12 and the pocket of u07 need.
Outline Reversed(Outline o) { return {o.rbegin(), o.rend()}; }

// Owns one engine and offers the moves that the jobs are written in. Cut, Path, Arc and what
// builds on them only queue a move, so whatever acts on the engine at once, such as a new tool, a
// thread or the spindle mode, has to come after a Go.
struct Host
{
    std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> e{CreateVerifier(), &FreeVerifier};
    View view;
    std::size_t moves = 0;

    void Model(VerifierUtil::WorkpieceRepresentations model, float precision)
    {
        e->ForceDataModel(model);
        e->SetPrecision(precision);
        e->SetMeshColor(0.72f, 0.74f, 0.78f, 1);
        e->SetToolVisibility(false);
    }
    // Takes 0.85 of the box's diagonal as the height of the picture: 160 x 84 x 12 has a diagonal
    // of 181.1 and gets 153.9. tilt and turn fall back to the defaults of View, so another turn
    // has to be set after this.
    void Look(P a, P b) { view = {(a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2, 0.85f * std::hypot(b.x - a.x, b.y - a.y, b.z - a.z)}; }
    void Field(float precision, P b, P a = {}) { Model(VerifierUtil::QDV_FM_FIELD, precision), e->SetStockCube(a, b, {}, {}), Look(a, b); }
    void Block(float precision, P b, P a = {}) { Model(VerifierUtil::QDV_FM_DEXELBLOCK, precision), e->SetStockCube(a, b, {}, {}), Look(a, b); }
    void Bar(float precision, float radius, float length)
    {
        Model(VerifierUtil::QDV_FM_DEXELBLOCK, precision);
        e->SetStockCylinder(length, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
        Look({-radius, -radius, 0}, {radius, radius, length});
    }
    void Go()
    {
        std::vector<VerifierUtil::VerificationResult> results;
        e->SimulateBufferedCuts(results);
        moves += results.size();
    }
    // Go comes first because the queued moves belong to the old tool; without it they would be run
    // with the new one.
    void Use(Tool tool, int id) { Go(), e->SetTool(tool, id); }
    void Cut(P a, P b, Q q = {}) { e->BufferedCut({a, q}, {b, q}); }
    // Fewer than two points give no move, which Finish relies on for rows that miss the area.
    void Path(const std::vector<P>& p, Q q = {})
    {
        for (std::size_t i = 1; i < p.size(); ++i)
            Cut(p[i - 1], p[i], q);
    }
    void Arc(P a, P b, P center) { e->BufferedCircularCut({a, {}}, {b, {}}, center, {0, 0, 1}); } ///< counterclockwise
    // Two half circles, because an arc from a point to itself doesn't tell a full turn from none.
    // The tool's middle runs on r: to leave a disc of radius 62 with a mill of 20, r is 72, and to
    // open a bore to radius 12 with a mill of 12, r is 6.
    void Circle(float x, float y, float r, float z)
    {
        Arc({x + r, y, z}, {x - r, y, z}, {x, y, z});
        Arc({x - r, y, z}, {x + r, y, z}, {x, y, z});
    }
    void Helix(float x, float y, float r, float from, float to, float pitch)
    {
        e->BufferedCircularSweepCut({{x + r, y, from}, {}}, 360 * (from - to) / pitch, {x, y, from}, {0, 0, 1}, to - from, 0);
        Circle(x, y, r, to);
    }
    // Goes down to z and back up the same line. from has to lie above the stock; the default 30
    // suits plates lower than that, and jobs with higher stock pass their own.
    void Hole(float x, float y, float z, float from = 30) { Cut({x, y, from}, {x, y, z}), Cut({x, y, z}, {x, y, from}); }
    /// Goes around with the outline on the left: outside of a counterclockwise one, inside of a clockwise one. Round
    /// corners get real arcs.
    void Around(const Outline& o, float r, float z)
    {
        const std::size_t n = o.size();
        // way(i) is the unit direction of the edge that leaves corner i. The edge before it is
        // asked for as i + n - 1, since i - 1 would wrap around for the unsigned 0.
        const auto way = [&](std::size_t i) { return Normalized(P{o[(i + 1) % n].x - o[i % n].x, o[(i + 1) % n].y - o[i % n].y, 0}); };
        // At an inner or straight corner both points are the same, the one where the two offset
        // lines cross. na + nb points to it and r / (1 + Dot) sets the length. At a right angle
        // with r = 5, na = (0, -1) and nb = (-1, 0) give (-5, -5) from the corner. An outline that
        // folds straight back would make the divisor 0.
        std::vector<std::pair<P, P>> corners; // where the tool comes to a corner and where it leaves it
        for (std::size_t i = 0; i < n; ++i)
        {
            const P a = way(i + n - 1), b = way(i), c{o[i].x, o[i].y, z};
            // Both edge directions turned a quarter to the right, that is, towards the tool,
            // because the outline stays on the left.
            const P na{a.y, -a.x, 0}, nb{b.y, -b.x, 0};
            // A left turn is a corner that sticks out towards the tool. The tool rolls around it,
            // from r beside the incoming edge to r beside the outgoing one, and the second loop
            // joins these two points by an arc around the corner itself.
            if (a.x * b.y - a.y * b.x > 1e-4f)
                corners.push_back({c + na * r, c + nb * r});
            else
                corners.push_back({c + (na + nb) * (r / (1 + Dot(na, nb))), c + (na + nb) * (r / (1 + Dot(na, nb)))});
        }
        for (std::size_t i = 0; i < n; ++i)
        {
            // With r = 0, as when a cone runs on the edge itself, in and out coincide even at an
            // outer corner and there is no arc to cut.
            const auto& [in, out] = corners[i];
            if (Length(in - out) > 1e-4f)
                Arc(in, out, {o[i].x, o[i].y, z});
            Cut(out, corners[(i + 1) % n].first);
        }
    }
    /// A rectangle with rounded corners, followed counterclockwise by the tool's middle.
    void Round(float x0, float y0, float x1, float y1, float r, float z)
    {
        // Pocket passes the corner radius less the inset, which can turn negative in the inner
        // rings; those get square corners. A larger radius must not exceed half the shorter side,
        // or the straight moves would run backwards.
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
        // Each level is limited to the bottom, so the last step may be smaller: from 22 to 6 in
        // steps of 6 the levels are 16, 10 and 6. step has to be positive, or the loop would not
        // end.
        for (float z = std::max(top - step, bottom);; z = std::max(z - step, bottom))
        {
            // The rings grow from the middle outwards. With 80 as the shorter side and t = 8 the
            // insets are 39.99, 30.39, 20.79 and 11.19, and the ring after the loop cuts the wall
            // at inset 8. Rings 1.2 * t apart overlap by 0.8 * t; the 0.01 keeps the innermost one
            // from having no width.
            for (float inset = std::min(x1 - x0, y1 - y0) / 2 - 0.01f; inset > t; inset -= 1.2f * t)
                Round(x0 + inset, y0 + inset, x1 - inset, y1 - inset, r - inset, z);
            Round(x0 + t, y0 + t, x1 - t, y1 - t, r - t, z);
            if (z <= bottom)
                break;
        }
    }
    void Disc(float x, float y, float radius, float t, float z)
    {
        // Rings 1.2 * t apart from the middle out, then one at radius - t whose outer side is the
        // wall. For a radius of 30 and t = 6 they lie at 3.6, 10.8, 18 and 24.
        for (float r = 0.6f * t; r < radius - t; r += 1.2f * t)
            Circle(x, y, r, z);
        Circle(x, y, radius - t, z);
    }
    void Plane(float x0, float y0, float x1, float y1, float step, float z)
    {
        // The loop runs on for less than one step beyond y1, and such a row is drawn back to y1,
        // so the far edge gets its own row: from 0 to 10 in steps of 4 the rows are 0, 4, 8 and
        // 10.
        for (float y = y0; y < y1 + step; y += step)
            Cut({x0, std::min(y, y1), z}, {x1, std::min(y, y1), z});
    }
    using Place = std::function<F(float, float)>; ///< of the tool, for places of the letters
    void Write(const std::string& text, float x, float y, float height, float z, float angle = 0)
    {
        const float c = std::cos(angle), d = std::sin(angle);
        WriteOn(text, height, [=](float u, float v) { return F{{x + c * u - d * v, y + d * u + c * v, z}, Q{}}; });
    }
    void WriteOn(const std::string& text, float height, const Place& at, int pieces = 1)
    {
        // Each character is a list of strokes parted by commas, and each point of a stroke is two
        // digits, the column from 0 to 4 and the row from 0 to 6. A goes from 00 up to 26 and down
        // to 40, then has a bar from 12 to 32.
        static const std::map<char, const char*> kStrokes{{'A', "00 26 40,12 32"}, {'B', "00 06 36 45 44 33 03,33 42 41 30 00"},
            {'C', "41 30 10 01 05 16 36 45"}, {'D', "00 06 26 44 42 20 00"}, {'E', "40 00 06 46,03 33"}, {'F', "00 06 46,03 33"},
            {'G', "45 36 16 05 01 10 30 41 43 23"}, {'H', "00 06,40 46,03 43"}, {'I', "20 26"}, {'K', "00 06,46 03 40"}, {'L', "06 00 40"},
            {'M', "00 06 23 46 40"}, {'N', "00 06 40 46"}, {'O', "10 01 05 16 36 45 41 30 10"}, {'P', "00 06 36 45 44 33 03"},
            {'R', "00 06 36 45 44 33 03,23 40"}, {'S', "01 10 30 41 42 33 13 04 05 16 36 45"}, {'T', "06 46,26 20"}, {'U', "06 01 10 30 41 46"},
            {'V', "06 20 46"}, {'X', "00 46,06 40"}, {'Y', "06 23 46,23 20"}, {'Z', "06 46 00 40"}, {'0', "10 01 05 16 36 45 41 30 10"},
            {'1', "15 26 20"}, {'2', "05 16 36 45 44 00 40"}, {'4', "30 36 02 42"}, {'5', "46 06 04 34 43 41 30 10 01"}, {'7', "06 46 10"},
            {'8', "13 04 05 16 36 45 44 33 13 02 01 10 30 41 42 33"}, {' ', ""}};
        // Six rows make the height, and characters start 5.5 columns apart. At a height of 6, s is
        // 1, so a letter 4 wide is followed by a gap of 1.5.
        const float s = height / 6;
        for (std::size_t i = 0; i < text.size(); ++i)
        {
            // at throws std::out_of_range for a character without strokes, such as J, Q, W, 3, 6,
            // 9 or a small letter; main catches it and reports the job as failed.
            std::stringstream strokes(kStrokes.at(text[i]));
            for (std::string stroke; std::getline(strokes, stroke, ',');)
            {
                std::vector<P> path;
                std::stringstream points(stroke);
                for (std::string p; points >> p;)
                {
                    const float u = s * (p[0] - '0' + 5.5f * i), v = s * (p[1] - '0');
                    path.push_back({u, v, 0});
                }
                for (std::size_t k = 1; k < path.size(); ++k)
                    for (int m = 0; m < pieces; ++m)
                    {
                        // Each line of a stroke is cut into equal pieces whose ends go through the
                        // placement one by one. On a round bar this lets the tool follow the
                        // surface, where a single piece would run straight from end to end and
                        // sink deeper in between.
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
        // The highest level is one step below to.z, and from.z itself is not cut: from 25 down to
        // 5 in steps of 3 gives 22, 19, 16, 13, 10 and 7.
        for (float z = to.z - step; z > from.z; z -= step)
            for (float y = from.y; y <= to.y + 0.01f; y += 0.6f * d)
            {
                float start = NAN;
                // The tool may start and end up to d outside the area. The extra 0.5 gives one
                // more step, where isFree is false by the test on x, so a run still open at the
                // far side gets cut.
                for (float x = from.x - d; x <= to.x + d + 0.5f; x += 0.5f)
                {
                    // Highest point of the surface under the end of the tool, sampled in 16
                    // directions at its rim and at half its radius. The middle alone wouldn't do,
                    // since a flat mill touches a slope with its rim.
                    float highest = -1e9f;
                    for (int i = 0; i < 16; ++i)
                        for (const float r : {0.5f * d, 0.25f * d})
                            highest = std::max(highest, f(x + r * std::cos(i * kPi / 8), y + r * std::sin(i * kPi / 8)));
                    const bool isFree = highest + allowance <= z && x <= to.x + d;
                    if (isFree && std::isnan(start))
                        start = x;
                    if (!isFree && !std::isnan(start))
                        Cut({start, y, z}, {x - 0.5f, y, z}), start = NAN;
                }
            }
    }
    /// Passes of a ball mill, turned by an angle.
    void Finish(const Surface& f, P from, P to, float r, float stepover, float angle = 0, float allowance = 0)
    {
        // Half the diagonal reaches the corners of the area at whichever angle the rows run;
        // points outside the area are left out further down.
        const float c = std::cos(angle), s = std::sin(angle), half = std::hypot(to.x - from.x, to.y - from.y) / 2;
        const float mx = (from.x + to.x) / 2, my = (from.y + to.y) / 2;
        bool isBack = false;
        for (float v = -half; v <= half; v += stepover, isBack = !isBack)
        {
            std::vector<P> path;
            for (float u = -half; u <= half; u += 0.5f)
            {
                const float x = mx + c * u - s * v, y = my + s * u + c * v;
                if (x < from.x || x > to.x || y < from.y || y > to.y)
                    continue;
                const float h = 0.01f, dx = (f(x + h, y) - f(x - h, y)) / (2 * h), dy = (f(x, y + h) - f(x, y - h)) / (2 * h);
                const P n = Normalized(P{-dx, -dy, 1});
                // The ball's centre lies r + allowance from the contact point along the normal,
                // and the tool is placed by its tip, r below the centre. On level ground that
                // gives f(x, y) + allowance. On a slope of 45 degrees with r = 3 and no allowance
                // the tip moves 2.12 sideways and ends 0.88 below the contact point.
                path.push_back({x + (r + allowance) * n.x, y + (r + allowance) * n.y, f(x, y) + (r + allowance) * n.z - r});
            }
            if (isBack)
                std::reverse(path.begin(), path.end());
            Path(path);
        }
    }
    // Turning about Z: (radius, length) of the insert's corner
    void Turn(const std::vector<std::pair<float, float>>& p)
    {
        // A pair becomes x and z in the plane y = 0, and one orientation, with the tool laid along
        // X, serves the whole contour.
        const Q q = Q::FromDirection({1, 0, 0}, 180);
        for (std::size_t i = 1; i < p.size(); ++i)
            e->BufferedCut({{p[i - 1].first, 0, p[i - 1].second}, q}, {{p[i].first, 0, p[i].second}, q});
    }
    void Thread(float radius, float from, float to, float pitch)
    {
        // ThreadCut goes to the engine past the queue, so the earlier moves have to be run first.
        // Go doesn't count it either, hence the count by hand.
        Go();
        e->ThreadCut({{radius, 0, from}, {}}, {{radius, 0, to}, {}}, pitch, 0, true);
        ++moves;
    }
};

// name is matched against the words given to main and becomes the start of the file names, so it
// has to be unique. run may leave moves in the queue, as main calls Go after it.
struct Job { const char* name; const char* what; std::function<void(Host&)> run; };

void Ledge(Host& h, float w, float high);
/// NAILS=0.25 and BOARDS=1 draw the same jobs finer and on three boards, to tell flaws from tool paths.
void Finer(Host& h)
{
    // Only jobs that start with Plain or PlainBar pick up these two variables. Those that begin
    // with Block or Bar set their own precision and model.
    if (const char* const nails = std::getenv("NAILS")) h.e->SetPrecision(std::atof(nails));
    if (std::getenv("BOARDS")) h.e->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK);
}
/// The stock as a host gets it that sets neither its kind nor the distance of its nails.
void Plain(Host& h, P size) { Finer(h), h.e->SetMeshColor(0.72f, 0.74f, 0.78f, 1), h.e->SetToolVisibility(false), h.e->SetStockCube({}, size, {}, {}), h.Look({}, size); }
/// A bar about Z, alike.
void PlainBar(Host& h, float radius, float length)
{
    Finer(h), h.e->SetMeshColor(0.72f, 0.74f, 0.78f, 1), h.e->SetToolVisibility(false), h.e->SetStockCylinder(length, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
    h.Look({-radius, -radius, 0}, {radius, radius, length});
}
/// Sixteen jobs that a shop shows its customer on a Monday, drawn by ./monday; r01 to r04 show single flaws.
/// Rows of a flat mill wherever its middle may go.
template <typename Free>
void Clear(Host& h, const Free& isFree, P a, P b, float step, float z)
{
    for (float y = a.y; y <= b.y + 0.01f; y += step)
    {
        // from is where the current run began, or NAN between runs. A run ends at the last free
        // place, one step of 0.25 before the blocked one. x lives outside the inner loop because a
        // run may reach the end of the row and is then closed after the loop.
        float from = NAN, x = a.x;
        for (; x <= b.x + 0.01f; x += 0.25f)
        {
            const bool free = isFree(x, y);
            if (free && std::isnan(from)) from = x;
            if (!free && !std::isnan(from)) h.Cut({from, y, z}, {x - 0.25f, y, z}), from = NAN;
        }
        if (!std::isnan(from)) h.Cut({from, y, z}, {x - 0.25f, y, z});
    }
}
float Away(const Outline& o, float x, float y) ///< distance to an outline, 0 inside
{
    float best = 1e9f; bool inside = false;
    for (std::size_t i = 0; i < o.size(); ++i)
    {
        const P a = o[i], b = o[(i + 1) % o.size()], d{b.x - a.x, b.y - a.y, 0};
        // t is the place on the edge nearest to the point, from 0 at a to 1 at b. The divisor is
        // the squared length of the edge, so an outline must not hold the same corner twice in a
        // row.
        const float t = std::clamp(((x - a.x) * d.x + (y - a.y) * d.y) / (d.x * d.x + d.y * d.y), 0.f, 1.f);
        best = std::min(best, std::hypot(x - a.x - t * d.x, y - a.y - t * d.y));
        // Counts the edges that a ray towards +x crosses; an odd number means inside. Using > for
        // both ends makes the ray meet a corner between a rising and another rising edge once, and
        // level edges fail the test before b.y - a.y could divide by 0.
        if ((a.y > y) != (b.y > y) && x < a.x + (y - a.y) / (b.y - a.y) * d.x) inside = !inside;
    }
    return inside ? 0 : best;
}
// Each entry cuts its own stock, so entries may be moved or run alone. Within one the order
// matters: a tool works on what the earlier ones left. Paths give the tool's middle, so walls
// stand off them by the cutter's radius, and a bottom below 0 means right through, since these
// blocks and bars stand on z = 0.
const std::vector<Job> kJobs{
    {"e01", "phone's back cover: shell with round corners, fillets of 3, window for the camera, slots", [](Host& h) {
         Plain(h, {160, 84, 12});
         h.Use(End(10), 0);
         // The middle of the mill runs on the edge of the stock, so its radius of 5 leaves a part
         // of 150 x 74 with corners of 17 - 5 = 12.
         for (const float z : {6.f, 0.f}) h.Round(0, 0, 160, 84, 17, z);
         h.Use(Rounder(4, 3), 1), h.Round(3, 3, 157, 81, 14, 9);
         // The wall of the pocket stands at 7 and the outside at 5. The corner radii of 10 and 12
         // differ by the same 2, which keeps the wall equally thick around the corners. The mill's
         // own corner of 3 leaves the fillet at the floor.
         h.Use(Bull(10, 3), 2), h.Pocket(7, 7, 153, 77, 10, 5, 12, 3, 3);
         h.Use(End(4), 3);
         for (const float z : {1.5f, -1.f}) h.Round(16, 50, 34, 70, 4, z), h.Round(19, 53, 31, 67, 1, z);
         h.Use(End(2), 4);
         for (int i = 0; i < 6; ++i) h.Path({{140, 22 + 8.f * i, 3}, {140, 22 + 8.f * i, -1}, {146, 22 + 8.f * i, -1}});
     }},
    {"e02", "valve block: ports with spot faces, tapped bores, slots for seals, number", [](Host& h) {
         Plain(h, {120, 80, 50});
         h.Use(End(40), 0), h.Plane(-25, 15, 145, 65, 25, 49);
         for (const auto& [x, y] : {std::pair(25.f, 25.f), {60.f, 25.f}, {95.f, 25.f}, {42.f, 57.f}, {78.f, 57.f}})
         {
             h.Use(Drill(11.8), 1), h.Hole(x, y, 12, 60);
             h.Use(End(10), 2), h.Circle(x, y, 8, 47.5f), h.Circle(x, y, 3, 47.5f);
             h.Use(Cone(0, 45, 20), 3), h.Hole(x, y, 40.5f, 60);
         }
         h.Use(Drill(6.6), 4);
         for (const float x : {8.f, 112.f}) for (const float y : {8.f, 72.f}) h.Hole(x, y, -4, 60);
         h.Use(End(11), 5);
         for (const float x : {8.f, 112.f}) for (const float y : {8.f, 72.f}) h.Hole(x, y, 42, 60);
         h.Use(Cone(0.2, 45, 10), 6), h.Write("P T A B", 30, 5, 7, 48.4f);
         h.Use(Cone(2, 45, 16), 7), h.Around(Rect(0, 0, 120, 80), 0, 47);
     }},
    {"e03", "gear blank: hub, web with six holes, rim, chamfered bore with a key way", [](Host& h) {
         Plain(h, {130, 130, 30});
         // The first ring leaves a disc of radius 72 - 10 = 62. The second reaches 98, beyond the
         // corners of the square stock, which lie 91.9 from the middle.
         h.Use(End(20), 0); for (const float z : {15.f, -1.f}) h.Circle(65, 65, 72, z), h.Circle(65, 65, 88, z);
         h.Use(Bull(12, 2), 1); for (const float z : {26.f, 22.f, 18.f}) for (float r = 24; r <= 46; r += 5.5f) h.Circle(65, 65, r, z);
         h.Use(Drill(14), 2); for (int i = 0; i < 6; ++i) h.Hole(65 + 35 * std::cos(i * kPi / 3), 65 + 35 * std::sin(i * kPi / 3), -6, 50);
         h.Use(End(12), 3); for (const float z : {22.f, 14.f, 6.f, -1.f}) h.Circle(65, 65, 6, z);
         h.Use(Cone(0, 45, 30), 4), h.Hole(65, 65, 30 - 13.5f, 50);
         // The bore has a radius of 12. Moving a mill of 5 from the middle out to 12 brings its
         // front to 14.5, so the key way is 2.5 deep.
         h.Use(End(5), 5); for (const float z : {20.f, 10.f, -1.f}) h.Path({{65, 65, z}, {65, 77, z}});
         h.Use(Cone(0, 45, 12), 6), h.Circle(65, 65, 62, 28.5f);
     }},
    {"e04", "cam: spiral outline in short lines, groove for the roller, hub", [](Host& h) {
         Plain(h, {110, 110, 20});
         // Radius of the cam at the angle a: from 30 up to 42 over the first 0.4 of the turn,
         // level until 0.6, then back. The sine term makes the slope 0 at both ends of the rise
         // and of the fall, so the pieces join without a kink. At t = 0.2 it gives 30 + 12 * 0.5 =
         // 36.
         const auto lift = [](float a) { const float t = a / (2 * kPi); return t < 0.4f ? 30 + 12 * (t / 0.4f - std::sin(2 * kPi * t / 0.4f) / (2 * kPi)) : t < 0.6f ? 42.f : 42 - 12 * ((t - 0.6f) / 0.4f - std::sin(2 * kPi * (t - 0.6f) / 0.4f) / (2 * kPi)); };
         h.Use(End(16), 0);
         for (const float z : {10.f, -1.f}) for (const float out : {22.f, 8.f})
         {
             std::vector<P> path;
             for (int i = 0; i <= 240; ++i) { const float a = 2 * kPi * i / 240, r = lift(a) + out; path.push_back({55 + r * std::cos(a), 55 + r * std::sin(a), z}); }
             h.Path(path);
         }
         h.Use(End(8), 1);
         for (const float z : {17.f, 14.f})
         {
             std::vector<P> path;
             for (int i = 0; i <= 240; ++i) { const float a = 2 * kPi * i / 240, r = lift(a) - 8; path.push_back({55 + r * std::cos(a), 55 + r * std::sin(a), z}); }
             h.Path(path);
         }
         h.Use(Drill(16), 2), h.Hole(55, 55, -6, 50), h.Use(Cone(0, 45, 24), 3), h.Hole(55, 55, 11, 50);
     }},
    {"e05", "wrench: two jaws, handle with a recess and letters", [](Host& h) {
         Plain(h, {190, 50, 10});
         const Outline outline{{22, 4, 0}, {40, 14, 0}, {150, 17, 0}, {164, 8, 0}, {182, 14, 0}, {186, 25, 0}, {182, 36, 0}, {164, 42, 0}, {150, 33, 0}, {40, 36, 0}, {22, 46, 0}, {6, 38, 0}, {3, 25, 0}, {6, 12, 0}};
         h.Use(End(10), 0); for (const float z : {5.f, -1.f}) h.Around(outline, 5, z);
         h.Use(End(8), 1);
         for (const float z : {5.f, -1.f}) h.Path({{-6, 18, z}, {20, 22, z}, {18, 31, z}, {-8, 27, z}}), h.Path({{196, 21, z}, {174, 22, z}, {174, 28, z}, {196, 29, z}});
         h.Use(Ball(6), 2); for (const float y : {22.f, 25.f, 28.f}) h.Cut({52, y, 8}, {138, y, 8});
         h.Use(Cone(0, 45, 8), 3), h.Write("24X17", 68, 21.5f, 7, 7.2f);
         h.Use(Cone(1, 45, 12), 4), h.Around(outline, 0, 8.9f);
     }},
    {"e06", "nameplate: raised frame, letters 14 high and 6 high, four screws", [](Host& h) {
         Plain(h, {140, 60, 6});
         // The rings move inwards by 4.5, and their corner radius shrinks from 4 to 0. The last
         // one lies at y 26 and 34, where the mill of 6 leaves a strip of 2 in the middle, which
         // the single cut at y = 30 takes.
         h.Use(End(6), 0); for (float r = 0; r < 20; r += 4.5f) h.Round(8 + r, 8 + r, 132 - r, 52 - r, std::max(0.f, 4 - r), 4.5f); h.Cut({30, 30, 4.5f}, {110, 30, 4.5f});
         h.Use(Cone(0.2, 30, 8), 1), h.Write("KAPPELER", 20, 30, 14, 3.f);
         h.Use(Cone(0.2, 30, 8), 2), h.Write("ROOM 12", 48, 15, 7, 3.7f);
         h.Use(Drill(3.2), 3); for (const float x : {4.f, 136.f}) for (const float y : {4.f, 56.f}) h.Hole(x, y, -3, 20);
         h.Use(Rounder(3, 1.5), 4), h.Round(-1.5f, -1.5f, 141.5f, 61.5f, 5, 4.5f);
     }},
    {"e07", "turned pawn: foot, neck, collar, ball head", [](Host& h) {
         PlainBar(h, 16, 60);
         h.Use(Diamond(), 0);
         for (const float r : {13.f, 10.5f}) h.Turn({{r, 62}, {r, 16}, {17, 14}});
         h.Use(Diamond(0.8), 1);
         std::vector<std::pair<float, float>> p{{0, 61}};
         for (float a = 0; a <= 2.45f; a += 0.1f) p.push_back({0.1f + 8 * std::sin(a), 52 + 8 * std::cos(a)});
         p.insert(p.end(), {{9.5f, 45}, {9.5f, 43}, {5.5f, 41}});
         for (float t = 0; t <= 1.001f; t += 0.08f) p.push_back({5.5f + 7.5f * t * t * t, 40 - 30 * t});
         p.insert(p.end(), {{15, 8}, {15, 3}, {14, 0}});
         h.Turn(p);
         h.Use(Groove(2), 2), h.Turn({{17, 5}, {13.5f, 5}, {17, 5}});
     }},
    {"e08", "sprocket for a chain: 14 teeth, hub, bore, lightening holes", [](Host& h) {
         Plain(h, {120, 120, 12});
         h.Use(End(16), 0); for (const float z : {6.f, -1.f}) h.Circle(60, 60, 62, z), h.Circle(60, 60, 75, z);
         // Each gap is cut three times from one place at radius 47: straight out, and to points at
         // 58 that lie 0.06 radians to either side. That widens the gap by about 3.5 a side
         // towards the tips, while its round bottom stays at 47 - 4.25 = 42.75.
         h.Use(End(8.5), 1); for (int i = 0; i < 14; ++i) { const float a = 2 * kPi * i / 14, c = std::cos(a), s = std::sin(a); for (const float z : {6.f, -1.f}) h.Path({{60 + 62 * c, 60 + 62 * s, z}, {60 + 47 * c, 60 + 47 * s, z}}), h.Path({{60 + 47 * c, 60 + 47 * s, z}, {60 + 58 * std::cos(a + 0.06f), 60 + 58 * std::sin(a + 0.06f), z}}), h.Path({{60 + 47 * c, 60 + 47 * s, z}, {60 + 58 * std::cos(a - 0.06f), 60 + 58 * std::sin(a - 0.06f), z}}); }
         h.Use(End(12), 2); for (float r = 26; r < 42; r += 6) h.Circle(60, 60, r, 8); 
         h.Use(Drill(20), 3), h.Hole(60, 60, -7, 40);
         h.Use(Drill(9), 4); for (int i = 0; i < 7; ++i) h.Hole(60 + 30 * std::cos(i * 2 * kPi / 7), 60 + 30 * std::sin(i * 2 * kPi / 7), -4, 40);
         h.Use(Cone(0, 45, 30), 5), h.Hole(60, 60, 1, 40);
     }},
    {"e09", "soap dish: oval bowl with a ball mill of 8, drain slots, rounded rim", [](Host& h) {
         Plain(h, {130, 90, 25});
         // q is 0 in the middle, giving a height of 25 - 16 = 9, and 1 on the oval's rim, giving
         // 25. Squaring q once more makes the floor flatter than that of an ellipsoid.
         const auto bowl = [](float x, float y) { const float u = (x - 65) / 52, v = (y - 45) / 32, q = u * u + v * v; return q >= 1 ? 25.f : 25 - 16 * std::sqrt(1 - q * q); };
         h.Use(End(10), 0);
         // q solves the bowl for the level z: at 21 it is 0.984, so the outermost oval there
         // reaches about 52 * 0.984 - 6 = 45.2 along x. The 6 is the mill's radius of 5 and 1 left
         // for the ball mill. k scales that oval down towards the middle.
         for (float z = 21; z > 10; z -= 4) { const float q = std::sqrt(std::sqrt(1 - (25 - z) * (25 - z) / 256)); for (float k = 0.15f; k <= 1; k += 0.17f) { std::vector<P> p; for (int i = 0; i <= 90; ++i) p.push_back({65 + (52 * q - 6) * k * std::cos(2 * kPi * i / 90), 45 + (32 * q - 6) * k * std::sin(2 * kPi * i / 90), z}); h.Path(p); } }
         h.Use(Ball(8), 1);
         // t is an angle that places the passes. With q = sqrt(sin t) the bowl's height becomes 25
         // - 16 * cos t, from the floor at t near 0 to the rim. It stops short of pi / 2, where
         // the wall would be vertical and the slopes useless.
         for (float t = 0.02f; t < 1.54f; t += 0.03f)
         {
             std::vector<P> p;
             for (int i = 0; i <= 120; ++i)
             {
                 const float a = 2 * kPi * i / 120, q = std::sqrt(std::sin(t)), x = 65 + 52 * q * std::cos(a), y = 45 + 32 * q * std::sin(a), e = 0.01f;
                 const P n = Normalized(P{-(bowl(x + e, y) - bowl(x - e, y)) / (2 * e), -(bowl(x, y + e) - bowl(x, y - e)) / (2 * e), 1});
                 p.push_back({x + 4 * n.x, y + 4 * n.y, bowl(x, y) + 4 * n.z - 4});
             }
             h.Path(p);
         }
         h.Use(End(4), 2); for (int i = -2; i <= 2; ++i) h.Path({{65 + 12.f * i, 35, 12}, {65 + 12.f * i, 35, -1}, {65 + 12.f * i, 55, -1}, {65 + 12.f * i, 55, 12}});
         h.Use(Rounder(4, 4), 3), h.Round(-2, -2, 132, 92, 14, 21);
         h.Use(End(12), 4); for (const float z : {12.f, -1.f}) h.Round(-6, -6, 136, 96, 18, z);
     }},
    {"e10", "door handle's rose: domed ring, slots for screws, inner step; drafted edge", [](Host& h) {
         Plain(h, {70, 70, 14});
         h.Use(End(12), 0); for (const float z : {7.f, -1.f}) h.Circle(35, 35, 38, z), h.Circle(35, 35, 47, z);
         h.Use(Ball(6), 1);
         for (float r = 14; r <= 33; r += 0.5f) { const float z = 14 - (r - 13) * (r - 13) / 60; h.Circle(35, 35, r, z); }
         h.Use(Taper(6, 5), 2), h.Circle(35, 35, 35, 2);
         h.Use(End(8), 3); for (const float z : {8.f, 2.f, -1.f}) h.Circle(35, 35, 6, z); h.Circle(35, 35, 8.5f, 9);
         h.Use(Drill(4), 4), h.Hole(15, 35, -3, 40), h.Hole(55, 35, -3, 40);
         h.Use(Cone(0, 45, 10), 5), h.Hole(15, 35, 5, 40), h.Hole(55, 35, 5, 40);
     }},
    {"q01", "step clamp: slot for the bolt with a spot face, nose with a chamfer, oblique end", [](Host& h) {
         Plain(h, {120, 40, 25});
         h.Use(End(16), 0);
         for (const float z : {20.f, 16.f, 12.f})
             h.Plane(92, -10, 130, 50, 10, z);
         h.Use(End(12), 1);
         for (float z = 21; z >= -1; z -= 5.5f)
             h.Path({{45, 20, z}, {75, 20, z}});
         h.Use(End(20), 2), h.Path({{45, 20, 20}, {75, 20, 20}});
         h.Use(End(16), 3);
         for (const float z : {17.f, 8.f, -1.f})
             h.Path({{-10, 28, z}, {20, 50, z}}), h.Path({{-10, 12, z}, {20, -10, z}});
         h.Use(Cone(2, 45, 16), 4), h.Around(Rect(0, 0, 84, 40), 0, 23);
     }},
    {"q02", "soft jaw: step, V for bars, two counterbored holes, relief in the corner", [](Host& h) {
         Plain(h, {150, 50, 40});
         h.Use(End(20), 0);
         for (const float z : {36.f, 33.f, 30.f})
             h.Cut({-12, 2, z}, {162, 2, z}), h.Cut({-12, -6, z}, {162, -6, z});
         // The first tool left a wall at y = 12 and a floor at 30. A mill of 3 at y = 11 reaches
         // from 9.5 to 12.5 and down to 29, so the corner is relieved by 0.5 into the wall and 1
         // into the floor.
         h.Use(End(3), 1), h.Cut({-5, 11, 29}, {155, 11, 29});
         h.Use(Cone(0, 45, 30), 2), h.Cut({75, -20, 27}, {75, 70, 27});
         h.Use(Drill(11), 3), h.Hole(25, 32, -5, 60), h.Hole(125, 32, -5, 60);
         h.Use(End(18), 4), h.Hole(25, 32, 28, 60), h.Hole(125, 32, 28, 60);
         h.Use(Cone(0, 45, 24), 5), h.Hole(25, 32, 30, 60), h.Hole(125, 32, 30, 60);
     }},
    {"q03", "motor plate: register, bolt circle, curved slots, round corners, a number", [](Host& h) {
         Plain(h, {160, 140, 15});
         h.Use(End(12), 0);
         for (const float z : {10.f, 5.f, -1.f})
             h.Disc(80, 70, 30, 6, z);
         h.Disc(80, 70, 36, 6, 11);
         h.Use(Drill(9), 1);
         for (int i = 0; i < 4; ++i)
             h.Hole(80 + 47 * std::cos(i * kPi / 2), 70 + 47 * std::sin(i * kPi / 2), -4);
         h.Use(End(8), 2);
         for (int i = 0; i < 4; ++i)
             for (const float z : {8.f, -1.f})
             {
                 const float a = kPi / 4 + i * kPi / 2;
                 h.Arc({80 + 47 * std::cos(a - 0.3f), 70 + 47 * std::sin(a - 0.3f), z}, {80 + 47 * std::cos(a + 0.3f), 70 + 47 * std::sin(a + 0.3f), z}, {80, 70, z});
             }
         h.Use(End(16), 3);
         for (const float z : {7.f, -1.f})
             h.Round(-3, -3, 163, 143, 23, z);
         h.Use(Cone(0, 45, 10), 4), h.Write("R 45", 12, 12, 10, 14);
     }},
    {"q04", "lid of a gearbox: pocket with posts, groove for a cord, threaded holes", [](Host& h) {
         Plain(h, {180, 120, 22});
         h.Use(End(16), 0), h.Pocket(20, 20, 160, 100, 12, 8, 22, 6, 6);
         h.Use(End(4), 1), h.Round(14, 14, 166, 106, 12, 19);
         h.Use(Drill(6.8), 2);
         for (const float x : {7.f, 62.f, 118.f, 173.f})
             h.Hole(x, 7, 4), h.Hole(x, 113, 4);
         h.Use(Cone(0, 45, 12), 3);
         for (const float x : {7.f, 62.f, 118.f, 173.f})
             h.Hole(x, 7, 18), h.Hole(x, 113, 18);
         h.Use(Drill(25, 180), 4), h.Hole(90, 60, -3);
         h.Use(Cone(2, 45, 16), 5), h.Circle(90, 60, 12.5f - 1 + 1.5f - 1, 4.5f);
     }},
    {"q05", "half of a bottle's mould: ball mill of 10 along the axis, stepover 0.8", [](Host& h) {
         // Half a cosine wave joins the neck of 10 to the body of 24 between x = 25 and 60; at
         // 42.5 the radius is 17. Its slope is 0 at both ends, so the joins have no edge. x05
         // holds a copy that has to change with it.
         const auto radius = [](float x) { return x < 25 ? 10.f : x > 60 ? 24.f : 17 - 7 * std::cos((x - 25) * kPi / 35); };
         const auto f = [=](float x, float y) { const float r = radius(x), d = std::abs(y - 40); return d >= r || x < 8 || x > 130 ? 40.f : 40 - std::sqrt(r * r - d * d); };
         Plain(h, {150, 80, 45});
         h.Use(End(50), 0), h.Cut({-30, 20, 40}, {180, 20, 40}), h.Cut({-30, 60, 40}, {180, 60, 40});
         h.Use(Ball(10), 1);
         // Passes run along the axis and step around it by an angle. In the body the ball's centre
         // stays 24 - 5 = 19 from the axis, so 0.8 / 19 gives passes 0.8 apart there and closer
         // ones in the neck.
         for (float a = 0.02f; a < kPi; a += 0.8f / 19)
         {
             std::vector<P> path;
             for (float x = 13; x <= 125; x += 1)
             {
                 const float r = radius(x) - 5;
                 path.push_back({x, 40 - r * std::cos(a), 40 - r * std::sin(a) - 5});
             }
             h.Path(path);
         }
     }},
    {"q06", "wheel with five spokes: hub, rim, pockets with round corners, key seat", [](Host& h) {
         Plain(h, {160, 160, 24});
         h.Use(End(16), 0);
         for (const float z : {12.f, -1.f})
             h.Circle(80, 80, 83, z), h.Circle(80, 80, 95, z), h.Circle(80, 80, 107, z);
         h.Use(End(12), 1);
         for (const float z : {18.f, 12.f})
             for (float r = 26; r <= 56; r += 7.5f)
                 h.Circle(80, 80, r, z);
         h.Use(End(8), 2);
         for (int i = 0; i < 5; ++i)
             for (const float z : {6.f, -1.f})
             {
                 const float a = 2 * kPi * i / 5, b = a + 2 * kPi / 5;
                 const auto at = [=](float r, float t) { return P{80 + r * std::cos(t), 80 + r * std::sin(t), z}; };
                 for (const float inner : {28.f, 34.f, 40.f, 46.f, 52.f, 54.f})
                 {
                     // Angle that spans 9 along the arc at this radius, so the tool's middle keeps
                     // about 9 from the middle of the spoke. With the mill's radius of 4 that
                     // leaves spokes about 10 wide; a fixed angle would make them widen outwards.
                     const float gap = 9 / inner;
                     h.Arc(at(inner, a + gap), at(inner, b - gap), {80, 80, z});
                 }
                 h.Path({at(28, a + 9 / 28.f), at(54, a + 9 / 54.f)}), h.Path({at(28, b - 9 / 28.f), at(54, b - 9 / 54.f)});
             }
         h.Use(Drill(20), 3), h.Hole(80, 80, -8), h.Use(End(6), 4), h.Path({{80, 80, -1}, {80, 89.8f, -1}});
         h.Use(Cone(2, 45, 16), 5), h.Circle(80, 80, 75 + 1 - 2, 24.f), h.Circle(80, 80, 75 - 0.f, 22.f);
     }},

    // Beside them: what the flaws of q05 do to other jobs. x05 is q05 on three boards.
    {"x01", "pocket with a bull mill R2", [](Host& h) { Plain(h, {120, 90, 25}); h.Use(Bull(12, 2), 0), h.Pocket(15, 15, 105, 75, 10, 6, 25, 10, 5); }},
    {"x02", "pocket with a bull mill R3, boss left", [](Host& h) { Plain(h, {120, 90, 25}); h.Use(Bull(16, 3), 0); for (float z : {20.f, 15.f}) { for (float r = 8; r < 26; r += 7) h.Around(Polygon(60, 45, 14, 90), r, z); h.Round(18, 18, 102, 72, 4, z), h.Round(25, 25, 95, 65, 3, z); } }},
    {"x03", "pocket with 3 degrees of draft", [](Host& h) { Plain(h, {120, 90, 25}); h.Use(End(16), 0), h.Pocket(20, 20, 100, 70, 10, 8, 25, 10, 5); h.Use(Taper(10, 3), 1), h.Round(20, 20, 100, 70, 6, 10); }},
    {"x04", "edges rounded with R3", [](Host& h) { Plain(h, {120, 90, 25}); h.Use(End(16), 0), h.Around(Rect(10, 10, 110, 80), 8, 12), h.Around(Rect(0, 0, 120, 90), 0, 12); h.Use(Rounder(6, 3), 1), h.Around(Rect(10, 10, 110, 80), 3, 22); }},
    {"x05", "bottle on three boards", [](Host& h) {
         h.Block(1, {150, 80, 45});
         const auto radius = [](float x) { return x < 25 ? 10.f : x > 60 ? 24.f : 17 - 7 * std::cos((x - 25) * kPi / 35); };
         h.Use(End(50), 0), h.Cut({-30, 20, 40}, {180, 20, 40}), h.Cut({-30, 60, 40}, {180, 60, 40}); h.Use(Ball(10), 1);
         for (float a = 0.02f; a < kPi; a += 0.8f / 19) { std::vector<P> path; for (float x = 13; x <= 125; x += 1) { const float r = radius(x) - 5; path.push_back({x, 40 - r * std::cos(a), 40 - r * std::sin(a) - 5}); } h.Path(path); }
     }},
    // Beside them: what the flaw of e10 needs
    {"u01", "straight walls at 15 degrees, flat mill, then a taper of 5 degrees whose tip touches them", [](Host& h) { Plain(h, {100, 80, 14}); const Outline o{{25, 15, 0}, {85, 31, 0}, {75, 68, 0}, {15, 52, 0}}; h.Use(End(12), 0), h.Around(o, 6, 3), h.Around(o, 14, 3); h.Use(Taper(6, 5), 1), h.Around(o, 3, 5); }},
    {"u02", "round boss, flat mill, then a taper of 5 degrees that takes 0.3 at its tip", [](Host& h) { Plain(h, {80, 80, 14}); h.Use(End(12), 0), h.Circle(40, 40, 31, 3), h.Circle(40, 40, 39, 3), h.Circle(40, 40, 47, 3); h.Use(Taper(6, 5), 1), h.Circle(40, 40, 27.7f, 5); }},
    {"u03", "round boss, flat mill, then a taper of 5 degrees to the same depth", [](Host& h) { Plain(h, {80, 80, 14}); h.Use(End(12), 0), h.Circle(40, 40, 31, 3), h.Circle(40, 40, 39, 3), h.Circle(40, 40, 47, 3); h.Use(Taper(6, 5), 1), h.Circle(40, 40, 28, 3); }},
    {"u04", "pocket, flat mill, then a taper of 3 degrees whose tip touches its walls", [](Host& h) { Plain(h, {120, 90, 25}); h.Use(End(16), 0), h.Pocket(20, 20, 100, 70, 10, 8, 25, 10, 5); h.Use(Taper(10, 3), 1), h.Round(25, 25, 95, 65, 5, 10); }},
    {"u05", "coupling: round stock, slot across, bore", [](Host& h) { PlainBar(h, 30, 25); h.Use(End(10), 0), h.Cut({-45, 0, 17}, {45, 0, 17}), h.Cut({0, -45, 21}, {0, 45, 21}); h.Use(Drill(16), 1), h.Hole(0, 0, -6, 40); }},
    {"u06", "block at 15 degrees, roughed with 0.3 left, walls finished 0.5 above the floor", [](Host& h) { Plain(h, {100, 80, 14}); const Outline o{{25, 15, 0}, {85, 31, 0}, {75, 68, 0}, {15, 52, 0}}; h.Use(End(12), 0), h.Around(o, 6.3f, 3), h.Around(o, 14, 3); h.Use(End(10), 1), h.Around(o, 5, 3.5f); }},
    {"u07", "pocket at 15 degrees with 0.3 left, walls finished 0.5 above the floor", [](Host& h) { Plain(h, {100, 80, 14}); const Outline o{{25, 15, 0}, {85, 31, 0}, {75, 68, 0}, {15, 52, 0}}; h.Use(End(12), 0); for (const float r : {6.3f, 13.f, 17.f}) h.Around(Reversed(o), r, 3); h.Use(End(10), 1), h.Around(Reversed(o), 5, 3.5f); }},
    {"u08", "block at 15 degrees, chamfer of 0.6", [](Host& h) { Plain(h, {100, 80, 14}); const Outline o{{25, 15, 0}, {85, 31, 0}, {75, 68, 0}, {15, 52, 0}}; h.Use(End(12), 0), h.Around(o, 6, 3), h.Around(o, 14, 3); h.Use(Cone(0, 45, 10), 1), h.Around(o, 2, 14 - 2.6f); }},
    {"m01", "fixture plate: pocket with a round and a six-sided island, counterbored corners, chamfers", [](Host& h) {
         Plain(h, {140, 100, 25});
         h.Use(End(50), 0), h.Cut({-30, 20, 24.5f}, {170, 20, 24.5f}), h.Cut({170, 55, 24.5f}, {-30, 55, 24.5f}), h.Cut({-30, 85, 24.5f}, {170, 85, 24.5f});
         const Outline hexagon = Polygon(95, 50, 15, 6);
         h.Use(End(10), 1);
         for (const float z : {20.f, 15.f, 12.f})
         {
             // Roughs the floor around the islands and leaves 0.2: the round one has a radius of
             // 12 and the mill one of 5, so the limit is 17.2, and the others use 25.2 and 5.2.
             // The three paths after it run at 25, 17 and 5 and take the walls to size.
             Clear(h, [&](float x, float y) { return std::hypot(x - 45, y - 50) > 17.2f && Away(hexagon, x, y) > 5.2f; }, {25.2f, 25.2f, 0}, {114.8f, 74.8f, 0}, 6, z);
             h.Round(25, 25, 115, 75, 3, z), h.Circle(45, 50, 17, z), h.Around(hexagon, 5, z);
         }
         h.Use(Drill(6.8), 2); for (const float x : {10.f, 130.f}) for (const float y : {10.f, 90.f}) h.Hole(x, y, -4, 50);
         h.Hole(45, 50, 4, 50), h.Hole(95, 50, 4, 50);
         h.Use(End(11), 3); for (const float x : {10.f, 130.f}) for (const float y : {10.f, 90.f}) h.Hole(x, y, 17, 50);
         h.Use(Cone(0, 45, 16), 4), h.Hole(45, 50, 20.3f, 50), h.Hole(95, 50, 20.3f, 50);
         h.Use(Cone(2, 45, 12), 5), h.Around(Rect(0, 0, 140, 100), 1, 23.5f), h.Circle(45, 50, 13, 23.5f);
     }},
    {"m02", "mould plate for caps: four drafted cavities with a fillet, cross runner, gates, guide bores", [](Host& h) {
         Plain(h, {150, 150, 35});
         for (const float x : {45.f, 105.f}) for (const float y : {45.f, 105.f})
         {
             h.Use(Bull(12, 2), 0); for (const float z : {29.f, 23.f, 17.f}) h.Disc(x, y, 16, 6, z);
             // The bull mill left its corner of 2 between z 17 and 19. The taper stays at 19,
             // above that fillet; its tip reaches 13 + 4 = 17 from the middle, and at 3 degrees
             // the wall opens by another 0.84 up to the top at 35.
             h.Use(Taper(8, 3), 1), h.Circle(x, y, 13, 19);
         }
         h.Use(Ball(6), 2), h.Cut({45, 75, 32}, {105, 75, 32}), h.Cut({45, 75, 32}, {45, 65, 32}), h.Cut({45, 75, 32}, {45, 85, 32}), h.Cut({105, 75, 32}, {105, 65, 32}), h.Cut({105, 75, 32}, {105, 85, 32});
         h.Use(Ball(2), 3); for (const float x : {45.f, 105.f}) h.Cut({x, 55, 34}, {x, 95, 34});
         h.Use(Drill(6), 4), h.Hole(75, 75, -5, 60), h.Use(Taper(5, 3), 5), h.Hole(75, 75, 20, 60);
         h.Use(Drill(16), 6); for (const float x : {15.f, 135.f}) for (const float y : {15.f, 135.f}) h.Hole(x, y, -8, 60);
         h.Use(End(20), 7); for (const float x : {15.f, 135.f}) for (const float y : {15.f, 135.f}) h.Hole(x, y, 29, 60);
         h.Use(Cone(1, 45, 12), 8), h.Around(Rect(0, 0, 150, 150), 0.5f, 34);
     }},
    {"m03", "spindle: shoulders with fillets, two ring grooves, thread M24 x 3 with its relief, chamfers", [](Host& h) {
         h.e->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK), PlainBar(h, 20, 120); // threads need three boards
         // The chained conditions pair each roughing radius with its length: 17.5 goes to 20, 15.5
         // to 50 and 12.5 to 85. The contour on the next line lies 0.5 deeper and 1 further along.
         h.Use(Diamond(), 0); for (const float r : {17.5f, 15.5f, 12.5f}) h.Turn({{r, 124}, {r, r > 17 ? 20.f : r > 15 ? 50.f : 85.f}, {22, r > 17 ? 20.f : r > 15 ? 50.f : 85.f}});
         h.Use(Diamond(1.2), 1), h.Turn({{9, 123}, {12, 118}, {12, 84}, {15, 84}, {15, 49}, {17, 49}, {17, 19}, {19, 19}, {22, 16}});
         h.Use(Groove(2), 2); for (const float z : {42.f, 28.f}) h.Turn({{22, z}, {15.2f, z}, {22, z}});
         h.Use(Groove(4), 3), h.Turn({{22, 85}, {9.8f, 85}, {22, 85}});
         h.Use(Vee(4, 0.2), 4), h.Thread(10.1f, 124, 88, 3);
     }},
    {"m04", "brass plaque: name, line, date, frame of a V groove, four pins", [](Host& h) {
         Plain(h, {180, 90, 5});
         h.Use(Cone(0.2, 45, 8), 0), h.Write("NORDHAFEN", 18, 50, 18, 3.8f), h.Cut({30, 42, 4}, {150, 42, 4});
         h.Use(Cone(0.2, 30, 6), 1), h.Write("BUILT 1872", 55, 20, 12, 4.2f);
         h.Use(Cone(0.2, 45, 8), 2), h.Round(6, 6, 174, 84, 8, 4), h.Round(9, 9, 171, 81, 5, 4.4f);
         h.Use(Drill(3), 3); for (const float x : {14.f, 166.f}) for (const float y : {14.f, 76.f}) h.Hole(x, y, -2, 20);
     }},
    {"m05", "bracket: foot with slots, upright wall, three ribs that slope down from it", [](Host& h) {
         Plain(h, {110, 70, 50});
         h.Use(End(12), 0);
         for (const float z : {45.f, 38.f, 31.f, 24.f, 17.f, 10.f})
         {
             // The bays are roughed 0.1 short of the paths below. Those run at 16, 45, 65 and 94,
             // and the mill's radius of 6 leaves ribs at 0 to 10, 51 to 59 and 100 to 110, with
             // the wall behind them from y = 56.
             Clear(h, [](float x, float) { return (x > 16.1f && x < 44.9f) || (x > 65.1f && x < 93.9f); }, {-5, -8, 0}, {115, 50, 0}, 8, z);
             h.Path({{16, -8, z}, {16, 50, z}, {45, 50, z}, {45, -8, z}}), h.Path({{65, -8, z}, {65, 50, z}, {94, 50, z}, {94, -8, z}});
         }
         h.Use(End(12), 1); for (const float d : {24.f, 12.f, 0.f}) for (const float x : {5.f, 55.f, 105.f}) h.Cut({x, -10, 10 + d}, {x, 50, 42 + d});
         h.Use(End(9), 2); for (const float x : {26.f, 84.f}) h.Path({{x, 15, 4}, {x, 28, 4}}), h.Path({{x, 15, -1}, {x, 28, -1}});
         h.Use(Cone(2, 45, 12), 3), h.Cut({-5, 71, 48}, {115, 71, 48});
     }},
    {"m06", "pump cover: spiral channel that deepens, groove for a ring, bolt circle with spot faces", [](Host& h) {
         Plain(h, {140, 140, 22});
         h.Use(End(16), 0); for (const float z : {11.f, -1.f}) h.Circle(70, 70, 76, z), h.Circle(70, 70, 88, z), h.Circle(70, 70, 96, z);
         h.Use(Ball(12), 1);
         // The channel covers 324 degrees while its middle moves from 22 to 34 and its depth grows
         // from 4 to 13. k = 0.5 cuts half of that depth first and k = 1 the rest.
         for (const float k : {0.5f, 1.f}) { std::vector<P> p; for (int i = 0; i <= 180; ++i) { const float a = 2 * kPi * i / 200, r = 22 + 12.f * i / 180; p.push_back({70 + r * std::cos(a), 70 + r * std::sin(a), 22 - k * (4 + 9.f * i / 180)}); } h.Path(p); }
         h.Use(End(20), 2), h.Hole(70, 70, 16, 40), h.Use(Drill(10), 3), h.Hole(70, 70, -5, 40);
         h.Use(End(3), 4), h.Circle(70, 70, 48, 19.5f);
         h.Use(Drill(6.6), 5); for (int i = 0; i < 8; ++i) h.Hole(70 + 58 * std::cos(i * kPi / 4 + 0.2f), 70 + 58 * std::sin(i * kPi / 4 + 0.2f), -4, 40);
         h.Use(End(13), 6); for (int i = 0; i < 8; ++i) h.Hole(70 + 58 * std::cos(i * kPi / 4 + 0.2f), 70 + 58 * std::sin(i * kPi / 4 + 0.2f), 20, 40);
         h.Use(Cone(0, 45, 12), 7), h.Circle(70, 70, 70, 20.5f);
     }},
    {"m07", "ground V block: V of 90 degrees with relief, small V across, grooves for the clamp, chamfers", [](Host& h) {
         Plain(h, {90, 70, 45});
         h.Use(End(50), 0), h.Cut({-30, 18, 44.6f}, {120, 18, 44.6f}), h.Cut({-30, 52, 44.6f}, {120, 52, 44.6f});
         h.Use(Cone(0, 45, 44), 1), h.Cut({-30, 35, 24}, {120, 35, 24}); h.Use(Cone(0, 45, 44), 1), h.Cut({45, -40, 38}, {45, 110, 38});
         h.Use(End(3), 2), h.Cut({-10, 35, 21}, {100, 35, 21});
         h.Use(End(8), 3); for (const float y : {-1.f, 71.f}) for (const float z : {30.f, 22.f}) h.Cut({-8, y, z}, {98, y, z});
         h.Use(Cone(2, 45, 12), 4), h.Around(Rect(0, 0, 90, 70), 1, 43.6f);
     }},
    {"m08", "comb, ground: slots of a wheel 3 wide, one of 5 with a step, a wheel dressed to a point", [](Host& h) {
         Plain(h, {100, 60, 25});
         const Q q = Q::FromDirection({0, 1, 0});
         // The disc's axis lies along Y, so its middle has to run one radius above the slot's
         // floor: z + 30 for a wheel of 60. Slots 3 wide every 6 leave ribs of 3.
         h.Use(Disc(60, 3, 20), 0); for (int i = 0; i < 5; ++i) for (const float z : {20.f, 15.f}) h.Cut({-35, 4 + 6.f * i, z + 30}, {135, 4 + 6.f * i, z + 30}, q);
         // From y = 37 the wheel of 5 spans 37 to 42, and from 38.5 the wheel of 2 spans 38.5 to
         // 40.5, so the deeper slot sits in the middle of the wider one.
         h.Use(Disc(60, 5, 20), 1), h.Cut({-35, 37, 48}, {135, 37, 48}, q), h.Use(Disc(60, 2, 20), 2), h.Cut({-35, 38.5f, 44}, {135, 38.5f, 44}, q);
         h.Use(Cone(0, 45, 20), 3), h.Cut({-15, 50, 20}, {115, 50, 20});
     }},
    {"m09", "pulley: two belt grooves, hub, bore with a key way, chamfers", [](Host& h) {
         h.e->ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK), PlainBar(h, 36, 45);
         h.Use(Diamond(), 0), h.Turn({{33, 48}, {35, 44}, {35, -2}});
         h.Use(Form({{0, -3}, {12, -7}, {12, 7}, {0, 3}}), 1); for (const float z : {11.f, 27.f}) h.Turn({{40, z}, {25, z}, {40, z}});
         h.Use(End(12), 2); for (const float z : {42.f, 40.f}) h.Circle(0, 0, 20, z), h.Circle(0, 0, 22, z);
         h.Use(Drill(19), 3), h.Hole(0, 0, -8, 60), h.Use(End(6), 4); for (const float z : {20.f, -1.f}) h.Path({{0, 0, z}, {9.8f, 0, z}});
         h.Use(Cone(0, 45, 30), 5), h.Hole(0, 0, 45 - 10.5f, 60);
     }},
    {"m10", "heat sink: ribs 2 thick, a strip cut across, tapped holes, recess for the chip", [](Host& h) {
         Plain(h, {100, 80, 30});
         // A mill of 4 every 6 leaves ribs of 2. The first slot spans -1 to 3, so the first rib
         // stands from 3 to 5.
         h.Use(End(4), 0); for (int i = 0; i <= 16; ++i) for (const float z : {22.f, 14.f, 6.f}) h.Cut({1 + 6.f * i, -4, z}, {1 + 6.f * i, 84, z});
         h.Use(End(12), 1); for (const float z : {22.f, 14.f, 6.f}) h.Cut({-8, 22, z}, {108, 22, z});
         h.Use(End(10), 2); for (const float z : {20.f, 10.f}) h.Pocket(35, 45, 67, 72, 5, 5, z + 10, z, 10);
         h.Use(Drill(3.3), 3); for (const float x : {10.f, 37.f, 64.f, 91.f}) h.Hole(x, 22, -2, 40);
     }},
    {"m11", "branding iron: raised letters 30 high, left by a mill of 4, edges drafted", [](Host& h) {
         Plain(h, {130, 50, 20});
         const std::vector<Outline> letters{
             {{8, 10, 0}, {14, 10, 0}, {14, 22, 0}, {22, 22, 0}, {22, 10, 0}, {28, 10, 0}, {28, 40, 0}, {22, 40, 0}, {22, 28, 0}, {14, 28, 0}, {14, 40, 0}, {8, 40, 0}},
             {{36, 10, 0}, {56, 10, 0}, {56, 16, 0}, {42, 16, 0}, {42, 22, 0}, {52, 22, 0}, {52, 28, 0}, {42, 28, 0}, {42, 34, 0}, {56, 34, 0}, {56, 40, 0}, {36, 40, 0}},
             {{64, 10, 0}, {82, 10, 0}, {82, 16, 0}, {70, 16, 0}, {70, 40, 0}, {64, 40, 0}},
             {{96, 10, 0}, {102, 10, 0}, {102, 34, 0}, {110, 34, 0}, {110, 40, 0}, {88, 40, 0}, {88, 34, 0}, {96, 34, 0}}};
         h.Use(End(4), 0);
         for (const float z : {17.f, 14.f})
         {
             Clear(h, [&](float x, float y) { return std::all_of(letters.begin(), letters.end(), [&](const Outline& o) { return Away(o, x, y) > 2.1f; }); }, {-1, -1, 0}, {131, 51, 0}, 2.5f, z);
             for (const Outline& o : letters) h.Around(o, 2, z);
         }
         // At 0.9 from a letter the cone, 0.25 in radius at its tip, first meets the wall at about
         // z 17.8 and takes 0.8 at the top, so the draft covers the upper 2.2 of the letter.
         h.Use(Cone(0.5, 20, 6), 1); for (const Outline& o : letters) h.Around(o, 0.9f, 16);
     }},
    {"m12", "star knob: eight lobes, rounded edge, hexagon socket, dimple", [](Host& h) {
         Plain(h, {80, 80, 20});
         // Outline with eight waves, r = 32 + 3 * cos(8a), moved outwards by d. s is the
         // derivative of r by the angle, and r and -s, divided by l, are the radial and tangential
         // parts of the unit normal, so d is measured square to the curve. At a = 0, s is 0 and
         // the point lies 35 + d from the middle.
         const auto edge = [](float d) { std::vector<P> p; for (int i = 0; i <= 240; ++i) { const float a = 2 * kPi * i / 240, r = 32 + 3 * std::cos(8 * a), s = -24 * std::sin(8 * a); const float l = std::hypot(r, s); p.push_back({40 + r * std::cos(a) + d * (r * std::cos(a) + s * std::sin(a)) / l, 40 + r * std::sin(a) + d * (r * std::sin(a) - s * std::cos(a)) / l, 0}); } return p; };
         const auto at = [](std::vector<P> p, float z) { for (P& q : p) q.z = z; return p; };
         h.Use(End(8), 0); for (const float z : {10.f, -1.f}) for (const float d : {24.f, 17.f, 10.f, 4.f}) h.Path(at(edge(d), z));
         h.Use(Rounder(4, 3), 1), h.Path(at(edge(2), 17));
         h.Use(End(4), 2); for (const float z : {16.f, 12.f}) h.Disc(40, 40, 9, 2, z), h.Around(Reversed(Polygon(40, 40, 11, 6)), 2, z);
         h.Use(Ball(20), 3), h.Hole(40, 40, 9, 40);
     }},
    {"m13", "gauge dial: scale of 50 lines, numbers around it, name, hole for the needle", [](Host& h) {
         Plain(h, {100, 100, 4});
         h.Use(End(8), 0); const float z = -1; h.Circle(50, 50, 52, z), h.Circle(50, 50, 58, z), h.Circle(50, 50, 64, z), h.Circle(50, 50, 70, z);
         h.Use(Cone(0.2, 30, 4), 1);
         // Fifty steps over 270 degrees, from 225 down to -45, so the scale runs clockwise. Each
         // tenth line starts at 36 and is cut down to 3.1; the other fifths start at 39 and the
         // rest at 41, cut to 3.5.
         for (int i = 0; i <= 50; ++i) { const float a = kPi * 1.25f - 1.5f * kPi * i / 50, c = std::cos(a), s = std::sin(a), r = i % 10 == 0 ? 36 : i % 5 == 0 ? 39 : 41; h.Cut({50 + r * c, 50 + r * s, i % 10 ? 3.5f : 3.1f}, {50 + 45 * c, 50 + 45 * s, i % 10 ? 3.5f : 3.1f}); }
         h.Use(Cone(0.2, 30, 4), 2);
         // 30 is left out, since the stroke table has no 3 and would throw. The offsets put the
         // text's middle near the circle of 29: at a height of 6 two digits are 9.5 wide and one
         // is 4, so 5 or 2 is subtracted, and 3 for the height.
         for (int i = 0; i <= 5; ++i) { const float a = kPi * 1.25f - 1.5f * kPi * i / 5; const std::string t = i ? std::to_string(i) + "0" : "0"; if (t != "30") h.Write(t, 50 + 29 * std::cos(a) - (i ? 5 : 2), 50 + 29 * std::sin(a) - 3, 6, 3.4f); }
         h.Write("BAR", 42, 28, 7, 3.4f), h.Use(Drill(5), 3), h.Hole(50, 50, -3, 20), h.Use(Drill(3), 4), h.Hole(50, 18, -3, 20);
     }},
    {"m14", "flange: raised face, stepped bore, groove for a ring, twelve bolts, chamfers", [](Host& h) {
         PlainBar(h, 70, 30);
         h.Use(End(20), 0); for (const float z : {24.f, 18.f}) h.Circle(0, 0, 55, z), h.Circle(0, 0, 67, z);
         h.Use(End(16), 1); for (const float z : {20.f, 10.f, -1.f}) h.Disc(0, 0, 25, 8, z); h.Disc(0, 0, 32, 8, 22);
         h.Use(End(4), 2), h.Circle(0, 0, 38, 27);
         h.Use(Drill(9), 3); for (int i = 0; i < 12; ++i) h.Hole(58 * std::cos(i * kPi / 6), 58 * std::sin(i * kPi / 6), -4, 50);
         h.Use(Cone(0, 45, 16), 4); for (int i = 0; i < 12; ++i) h.Hole(58 * std::cos(i * kPi / 6), 58 * std::sin(i * kPi / 6), 12.5f, 50);
         h.Use(Cone(2, 45, 12), 5), h.Circle(0, 0, 46, 28), h.Circle(0, 0, 30, 28), h.Circle(0, 0, 71, 16);
     }},
    {"m15", "face cam: ring whose end rises and falls twice, hub with a bore, two stops", [](Host& h) {
         PlainBar(h, 40, 35);
         h.Use(End(12), 0);
         // The height follows cos(2a), so one turn has two peaks of 26 and two valleys of 14; the
         // first pass runs 8 above that. Rings at 30 and 38 with a mill of 12 cover radii from 24
         // to 44, past the bar's 40.
         for (const float up : {8.f, 0.f}) for (const float r : {30.f, 38.f}) { std::vector<P> p; for (int i = 0; i <= 180; ++i) { const float a = 2 * kPi * i / 180; p.push_back({r * std::cos(a), r * std::sin(a), std::min(34.f, 20 + 6 * std::cos(2 * a) + up)}); } h.Path(p); }
         h.Use(End(10), 1), h.Circle(0, 0, 19.5f, 10), h.Use(Drill(14), 2), h.Hole(0, 0, -6, 50);
         h.Use(End(6), 3), h.Path({{20, 0, 22}, {48, 0, 22}}), h.Path({{-20, 0, 22}, {-48, 0, 22}});
         h.Use(Cone(0, 45, 24), 4), h.Hole(0, 0, 27, 50), h.Use(Cone(1, 45, 8), 5), h.Circle(0, 0, 15, 33.5f);
     }},
    {"m16", "cylinder head: two bowls from a ball mill, valve seats, water slots, bolts, ground face", [](Host& h) {
         Plain(h, {170, 100, 40});
         h.Use(End(63), 0), h.Cut({-40, 25, 39.5f}, {210, 25, 39.5f}), h.Cut({210, 75, 39.5f}, {-40, 75, 39.5f});
         for (const float x : {50.f, 120.f})
         {
             h.Use(End(12), 1), h.Disc(x, 50, 24, 6, 33);
             h.Use(Ball(10), 2); for (float t = 0.05f; t < 1.2f; t += 0.04f) { const float r = 34 * std::sin(t * 0.8f); if (r > 1 && r < 26) h.Circle(x, 50, r * 29 / 34, 39.5f + 21 - 34 * std::cos(t * 0.8f) * 1.f + (34 - 29) - 5 - 0.f); }
             for (const float y : {39.f, 61.f}) { h.Use(End(12), 3), h.Hole(x, y, 12, 60), h.Hole(x, y, 12, 60); h.Use(Cone(4, 45, 20), 4), h.Hole(x, y, 24, 60); }
         }
         // Arc goes counterclockwise, so the ends are swapped for the slots at y = 88: those at 12
         // run from left to right around a centre above them, the others from right to left around
         // a centre below.
         h.Use(End(5), 5); for (const float x : {50.f, 120.f}) for (const float y : {12.f, 88.f}) for (const float z : {34.f, 28.f}) h.Arc({x + (y < 50 ? -12.f : 12.f), y, z}, {x + (y < 50 ? 12.f : -12.f), y, z}, {x, y + (y < 50 ? 30.f : -30.f), z});
         h.Use(Drill(9), 6); for (const float x : {12.f, 85.f, 158.f}) for (const float y : {12.f, 50.f, 88.f}) h.Hole(x, y, -4, 60);
         h.Use(Cone(0, 45, 14), 7); for (const float x : {12.f, 85.f, 158.f}) for (const float y : {12.f, 50.f, 88.f}) h.Hole(x, y, 34, 60);
     }},
    {"r01", "round stock with a hole", [](Host& h) { PlainBar(h, 70, 30); h.Use(End(10), 0), h.Hole(0, 0, 10, 60); }},
    {"r02", "round edges whose chamfers leave a ledge of 0.5", [](Host& h) { PlainBar(h, 50, 30); h.Use(End(10), 0), h.Circle(0, 0, 50, 24), h.Use(Cone(1, 45, 10), 1), h.Circle(0, 0, 45, 29), h.Circle(0, 0, 50, 23); }},
    {"r03", "slots 5 wide with one of 2 in their middle, end mills", [](Host& h) { Plain(h, {60, 60, 20}); for (const auto& [d, z] : {std::pair(5., 14.f), {2., 10.f}}) { h.Use(End(d), int(z)); for (const float y : {10.f, 20.3f, 30.5f}) h.Cut({-5, y, z}, {65, y, z}); h.Cut({-5, 42, z}, {65, 45, z}); } }},
    {"r04", "the same by discs whose axis lies along Y", [](Host& h) { Plain(h, {60, 60, 20}); const Q q = Q::FromDirection({0, 1, 0}); for (const auto& [d, z] : {std::pair(5., 14.f), {2., 10.f}}) { h.Use(Disc(60, d, 20), int(z)); for (const float y : {10.f, 20.3f, 30.5f, 43.f}) h.Cut({-35, y - float(d) / 2, z + 30}, {95, y - float(d) / 2, z + 30}, q); } }},
    {"s01", "ledge 0.3 x 0.5 at the foot", [](Host& h) { Ledge(h, 0.3f, 0.5f); }},
    {"s02", "ledge 0.6 x 0.6", [](Host& h) { Ledge(h, 0.6f, 0.6f); }},
    {"s03", "ledge 0.9 x 0.5", [](Host& h) { Ledge(h, 0.9f, 0.5f); }},
    {"s04", "ledge 0.5 x 0.9", [](Host& h) { Ledge(h, 0.5f, 0.9f); }},
    {"s05", "ledge 0.3 x 1.5", [](Host& h) { Ledge(h, 0.3f, 1.5f); }},
    {"s06", "ledge 0.3 x 4", [](Host& h) { Ledge(h, 0.3f, 4); }},
    {"s07", "ledge 1.2 x 0.5", [](Host& h) { Ledge(h, 1.2f, 0.5f); }},
    {"s11", "rebate 0.3 x 0.5 at the top", [](Host& h) { Ledge(h, 0.3f, 10.5f); }},
    {"s12", "rebate 0.6 x 0.6", [](Host& h) { Ledge(h, 0.6f, 10.4f); }},
    {"s13", "rebate 0.9 x 0.5", [](Host& h) { Ledge(h, 0.9f, 10.5f); }},
    {"s14", "rebate 0.5 x 0.9", [](Host& h) { Ledge(h, 0.5f, 10.1f); }},
    {"s20", "chamfers along slanting walls that leave a ledge of 0.5", [](Host& h) { Plain(h, {60, 160, 14}); float y = 10; for (const float s : {0.03f, 0.268f, 0.9f}) { h.Use(End(10), 0), h.Cut({-10, y - 10 * s - 5 * std::hypot(1.f, s), -1}, {70, y + 70 * s - 5 * std::hypot(1.f, s), -1}); h.Use(Cone(1, 45, 12), 1), h.Cut({-10, y - 10 * s, 12.9f}, {70, y + 70 * s, 12.9f}); y += 30; } }},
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
         h.Use(Groove(3), 2), h.Turn({{14, 16}, {7, 16}, {7, 20}, {14, 20}});
     }},
    {"b03", "thread M20 x 2.5 with a run-out groove and chamfers", [](Host& h) {
         h.Bar(0.2f, 12, 45);
         h.Use(Diamond(0.2), 0), h.Turn({{8, 47}, {10.2f, 43.5f}, {10.2f, 12}, {14, 12}});
         h.Use(Groove(3), 1), h.Turn({{14, 12.2f}, {8, 12.2f}, {14, 12.2f}});
         h.Use(Vee(4, 0.15), 2), h.Thread(8.5f, 50, 14, 2.5f);
     }},
    {"b04", "bush with a bored seat and a thread inside", [](Host& h) {
         h.Bar(0.2f, 16, 30);
         h.Use(Drill(16), 0), h.Hole(0, 0, -8, 40);
         // For inside work the corners lie at negative x: the cutting edge is at 0 and the insert
         // reaches back towards the axis. The first cut opens the drilled radius of 8 to 9, the
         // second makes the seat of 12 down to z 20.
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
                     // From the contact point the ball's centre lies 4 along the surface normal,
                     // and the tip 4 back along the tool's axis. With an upright axis that is the
                     // same sum as in Finish.
                     path.push_back({contact + n * 4 - axis * 4, Q::FromDirection(axis)});
                 }
                 for (std::size_t i = 1; i < path.size(); ++i)
                     h.e->BufferedCut(path[i - 1], path[i]);
             }
     }},
    {"b06", "cross bores that meet inside a block", [](Host& h) {
         h.Block(0.25f, {50, 50, 40});
         // The direction given leads from the tip to the shank: a drill that comes in from +X gets
         // {1, 0, 0}.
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
         // Nine turns over a height of 13.5 give a pitch of 1.5. The middle runs on a circle of 2
         // and the disc has a radius of 3, so the thread reaches 5, against 4.25 for the drilled
         // hole. It starts at 4 and ends at 17.5, above the block's 16.
         for (const float x : {12.f, 32.f})
             h.e->BufferedCircularSweepCut({{x + 2, 12, 4}, {}}, 360 * 9, {x, 12, 4}, {0, 0, 1}, 13.5f, 0);
     }},
    {"b08", "piston: grooves, bore for the pin, pockets for valves", [](Host& h) {
         h.Bar(0.25f, 25, 45);
         h.Use(Diamond(), 0), h.Turn({{24.9f, 48}, {24.9f, -3}});
         h.Use(Groove(1.5), 1);
         for (const float z : {40.f, 36.f, 31.f})
             h.Turn({{27, z}, {22, z}, {27, z}});
         // The queued cuts are turning and have to be run before the spindle mode changes, or they
         // would be simulated as if the bar stood still.
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Drill(14), 2), h.Cut({35, 0, 17}, {-35, 0, 17}, Q::FromDirection({1, 0, 0}));
         h.Use(End(16), 3);
         for (const float x : {-11.f, 11.f})
             h.Cut({x, 8, 50}, {x, 8, 42.5f}, Q::FromDirection(Normalized(P{0, 0.2f, 1})));
         h.Use(End(12), 4), h.Cut({0, 40, 8}, {0, 19, 8}, Q::FromDirection({0, 1, 0})), h.Cut({0, -40, 8}, {0, -19, 8}, Q::FromDirection({0, -1, 0}));
     }},
    {"b09", "hexagon on a turned bar, with the chamfer of a nut", [](Host& h) {
         h.Bar(0.2f, 15, 30);
         h.Use(Form({{0, 0}, {8, -4.6}, {8, 5}, {0, 5}}), 1), h.Cut({18, 0, 30}, {12, 0, 30});
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(End(16), 0);
         for (int i = 0; i < 6; ++i)
         {
             // n points out of a flat, t lies along it and up is the bar's axis. The mill lies
             // radially with its end 12 from the axis, so the hexagon is 24 across its flats. At a
             // height of 23 its radius of 8 covers 15 to 31, past the bar's end at 30.
             const P n{std::cos(i * kPi / 3), std::sin(i * kPi / 3), 0}, t{-n.y, n.x, 0}, up{0, 0, 1};
             h.Cut(n * 12 + t * 25 + up * 23, n * 12 - t * 25 + up * 23, Q::FromDirection(n));
         }
         h.Use(Drill(12), 2), h.Hole(0, 0, -6, 40);
     }},
    {"b10", "T slots and a dovetail", [](Host& h) {
         h.Block(0.25f, {60, 50, 25});
         h.Use(End(8), 0), h.Cut({15, -6, 10}, {15, 56, 10}), h.Cut({45, -6, 10}, {45, 56, 10});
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
                     const float r = 6 + 1.5f * k, a = i * kPi / 4 + 0.05f * k, z = deep - 0.01f * r * r + 2;
                     const P axis = Normalized(P{0.3f * std::cos(a), 0.3f * std::sin(a), 1});
                     const F f{{r * std::cos(a), r * std::sin(a), z}, Q::FromDirection(axis)};
                     // last holds no point of the path yet when k is 0, so the first cut is made
                     // at the second point. Other jobs with a moving axis use the same pattern.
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
         h.Use(End(5), 1), h.Path({{20, 0, 38}, {5, 0, 38}, {5, 0, 54}}, Q::FromDirection({1, 0, 0}));
         h.Use(End(16), 2), h.Cut({-6.5f, 20, 52}, {-6.5f, -20, 52}, Q::FromDirection({-1, 0, 0}));
         h.Use(Drill(4), 3), h.Cut({0, 20, 15}, {0, -14, 15}, Q::FromDirection({0, 1, 0}));
     }},
    {"b13", "ball end turned on a bar", [](Host& h) {
         h.Bar(0.2f, 12, 40);
         h.Use(Diamond(0.4), 0);
         std::vector<std::pair<float, float>> p;
         // Sixty steps of 0.0436, about 2.5 degrees each, go 150 degrees around the ball. There
         // the radius is 10.4 * 0.5 = 5.2, which the neck below keeps.
         for (int i = 0; i <= 60; ++i)
             p.push_back({10.4f * std::sin(i * 0.0436f), 28 + 10.4f * std::cos(i * 0.0436f)});
         p.push_back({5.2f, 12}), p.push_back({15, 12});
         h.Turn({{11, 43}, {11, 8}, {15, 8}}), h.Use(Diamond(0.4), 1), h.Turn(p);
     }},
    {"b14", "pocket and holes in a slanted face (3 + 2 axes)", [](Host& h) {
         h.Block(0.25f, {60, 50, 40});
         // u, v and n are right-handed axes with their origin o in the slanted face: n is its
         // normal, 30 degrees from Z, u runs down the slope and v along Y. Through at, the moves
         // below are written as for a level face, with negative z going into the material.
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
         // The end mills left a rib from 16 to 24. The ball of 8 at y = 13 reaches 17 and so cuts
         // 1 into the rib's side, while the neck of 4 reaches 15 and stays clear.
         h.Use(Lollipop(8, 4), 1), h.Cut({-8, 13, 11}, {68, 13, 11}), h.Cut({-8, 27, 11}, {68, 27, 11});
     }},
    {"b16", "helical groove on a bar with the fourth axis", [](Host& h) {
         h.Bar(0.2f, 14, 55);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(End(5), 1);
         F last{};
         for (int i = 0; i <= 240; ++i)
         {
             // Each step turns 4.5 degrees and rises 0.16. 240 steps make three turns and 38.4 in
             // height, so the groove's pitch is 12.8; its floor at 11 is 3 below the bar's
             // surface.
             const float a = i * kPi / 40;
             const P n{std::cos(a), std::sin(a), 0};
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
         // The call below works on the stock as cut so far, so the wire's moves have to be run
         // first. The point 20, 20, 10 lies inside the outline and marks the punch as the part to
         // keep.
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
                 // n gives both the place on the dome and the tool's axis: the flat end touches a
                 // sphere of 22 around 25, 25, 0 and stands square to it. a runs from 1.2 near the
                 // foot up to the top, and each ring has 72 steps of 5 degrees.
                 const P n{std::sin(a) * std::cos(b), std::sin(a) * std::sin(b), std::cos(a)};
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
    {"n01", "shaft: fillets of 1.5 and 0.8, a taper, a relief groove", [](Host& h) {
         h.Bar(0.2f, 14, 60);
         h.Use(Diamond(0.8), 0), h.Turn({{12.5f, 63}, {12.5f, 12}, {16, 12}}), h.Turn({{9, 63}, {9, 30}, {10, 29}, {16, 29}});
         h.Use(Diamond(0.8), 1), h.Turn({{5, 63}, {7, 46}, {7, 45}, {16, 45}});
         h.Use(Groove(2), 2), h.Turn({{16, 32}, {8, 32}, {16, 32}});
     }},
    {"n02", "the same, coarse nails", [](Host& h) {
         // The cuts are those of n01 and the precision alone differs, 0.5 against 0.2; a change to
         // one belongs in both, or they can't be compared.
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
         // The head is at the bar's lower end, so the socket is cut from below, with the shank
         // pointing down and the tip at z 4.
         const Q down = Q::FromDirection({0, 0, -1});
         for (float r = 0.5f; r < 3; r += 0.7f)
         {
             const Outline o = Polygon(0, 0, std::min(r, 2.4f), 6);
             for (int i = 0; i < 6; ++i)
                 h.Cut({o[i].x, o[i].y, 4}, {o[(i + 1) % 6].x, o[(i + 1) % 6].y, 4}, down);
         }
     }},
    {"n04", "nut with a thread M12 and chamfers on both sides", [](Host& h) {
         h.Block(0.15f, {12, 12, 10}, {-12, -12, 0});
         h.Use(Drill(10.2), 0), h.Hole(0, 0, -6, 15);
         h.Use(Cone(0, 45, 16), 1), h.Hole(0, 0, 10 - 6.3f, 15), h.Cut({0, 0, -5}, {0, 0, 6.3f}, Q::FromDirection({0, 0, -1}));
         // Eight turns over 14 give a pitch of 1.75, that of a coarse M12. The middle runs on 2.4
         // and the disc adds 3.5, so the thread reaches 5.9. It goes from -2 to 12 and so passes
         // the whole height of 10.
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
             h.Cut(n * 15.5f - up * 6, n * 15.5f + up * 18, Q::FromDirection(n));
         }
         h.Use(Drill(12), 2), h.Hole(0, 0, -6, 20);
         h.Use(End(3), 3), h.Cut({6, 0, 20}, {6, 0, -2});
     }},
    {"n07", "spline shaft: eight grooves that run out", [](Host& h) {
         h.Bar(0.2f, 12, 50);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Disc(30, 4, 10), 1);
         for (int i = 0; i < 8; ++i)
         {
             const P n{std::cos(i * kPi / 4), std::sin(i * kPi / 4), 0}, t{-n.y, n.x, 0}, up{0, 0, 1};
             // The disc's axis lies along t. Its middle runs at 25 and its rim reaches 25 - 15 =
             // 10, 2 below the surface. It is 4 wide, and - t * 2 centres it on n. The cut ends at
             // z 25 within the bar, so the groove runs out in the disc's own curve.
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
             // u is a length on the surface; divided by the bar's radius of 15 it becomes an
             // angle, so the letters keep their width. v goes along the bar. The tip at 14.2
             // engraves 0.8 deep.
             const float a = u / 15 - 2.6f;
             const P n{std::cos(a), std::sin(a), 0};
             return F{n * 14.2f + P{0, 0, 16 + v}, Q::FromDirection(n)}; }, 4);
     }},
    {"n10", "letters 6 high with a ball mill of 1 on a side, 5 and 3 high on top", [](Host& h) {
         h.Block(0.2f, {60, 20, 30});
         h.Use(Ball(1), 1);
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
                 // The flutes start half a turn apart and wind by 3 * pi, one and a half turns,
                 // while z falls from 50 to 14. The ball's tip stays 1 from the axis, which leaves
                 // a core between them.
                 const float a = side * kPi + i * kPi / 40;
                 const P n{std::cos(a), std::sin(a), 0};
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
         // The area reaches 3, one ball radius, past the block on each side, so the edges are
         // finished too. 0.52 radians are 30 degrees.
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
         // The rings are centred on x = 8, not on the bar's axis, and go inwards. The last one, 12
         // with a mill of radius 6, leaves a pin of radius 6; the first reaches 31, past the far
         // side of the bar, 28 from there.
         for (const float z : {40.f, 32.f, 24.f})
             for (const float r : {25.f, 18.f, 12.f})
                 h.Circle(8, 0, r, z);
         h.Use(Drill(5), 1), h.Hole(8, 0, 15, 60);
     }},
    {"n17", "ball socket and its seat, turned; oil groove inside", [](Host& h) {
         h.Bar(0.25f, 18, 25);
         h.Go(), h.e->SetStockSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF);
         h.Use(Ball(24), 0), h.Hole(0, 0, 11, 50);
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
                     // Sixteen starts, 22.5 degrees apart, twist by 1.6 radians over a length of
                     // 16. The second side twists the other way, and the crossing grooves leave
                     // the points of the knurl.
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
         // The flanks widen by 1.6 over a depth of 6, about 15 degrees a side, and the point runs
         // 2.6 below the surface of 12.
         h.Use(Form({{0, -0.8}, {6, -2.4}, {6, 2.4}, {0, 0.8}}), 2), h.Thread(9.4f, 56, 13, 5);
     }},
};

int main(int count, char** words)
{
    // Without arguments the jobs are just listed, before a Canvas or an engine is made, so that
    // needs no graphics.
    if (count < 2)
    {
        for (const auto& job : kJobs)
            std::printf("%s  %s\n", job.name, job.what);
        return 0;
    }
    // The last word is the folder, and those before it choose jobs. The folder has to exist, as
    // nothing here creates it.
    const std::string folder = words[count - 1];
    Canvas canvas;
    int failures = 0;
    for (const auto& job : kJobs)
    {
        std::vector<std::string> views; // x,y,z,extent,tilt,turn
        bool isWanted = count == 2;
        // A word matches when the job's name starts with the part before @, so e takes e01 to e10.
        // Without an @, find gives npos and substr returns the whole word. What follows an @ is
        // kept as a view, and one job may collect several.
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
            Host host;
            const auto start = Clock::now();
            // The Go after run cuts what the last tool left in the queue; without it the last
            // steps of a job would be absent from the pictures.
            job.run(host), host.Go(), host.e->OnSimulationEnded();
            const auto cut = Clock::now();
            // The time spent here also counts towards the pictures in the line printed below, as
            // both are measured from cut.
            if (const char* f = std::getenv("REFINE")) { host.e->Refine({{{-1e30f, -1e30f, -1e30f}, {1e30f, 1e30f, 1e30f}, std::atoi(f), 0}}); std::printf("refined in %.0f ms ", std::chrono::duration<double, std::milli>(Clock::now() - cut).count()); }
            const std::string name = folder + "/" + job.name;
            if (views.empty())
                for (const auto& [side, turn] : {std::pair("-a", 30.f), {"-b", 200.f}})
                {
                    host.view.turn = turn;
                    canvas.Draw(*host.e, host.view, name + side + ".png");
                }
            for (const auto& text : views)
            {
                View v = host.view;
                // sscanf stops at the first value it can't read and leaves the rest as the job set
                // them. @30,12 moves the centre in x and y and keeps z, the extent and both
                // angles.
                std::sscanf(text.c_str(), "%f,%f,%f,%f,%f,%f", &v.x, &v.y, &v.z, &v.extent, &v.tilt, &v.turn);
                canvas.Draw(*host.e, v, name + "@" + text + ".png");
            }
            const auto ms = [](auto from, auto to) { return std::chrono::duration<double, std::milli>(to - from).count(); };
            std::printf("%s %6zu moves %6.0f ms, pictures %5.0f ms, %7llu triangles: %s\n", job.name, host.moves, ms(start, cut), ms(cut, Clock::now()),
                static_cast<unsigned long long>(host.e->GetTrianglesDrawn()), job.what);
        }
        catch (const misc::qdException& error) // which isn't a std::exception
        {
            ++failures, std::printf("%s failed: %s\n", job.name, error.GetFullMessage().ToUtf8().c_str());
        }
        catch (const std::exception& error)
        {
            ++failures, std::printf("%s failed: %s\n", job.name, error.what());
        }
        // Flushed per job, so the lines of finished jobs are there even if a later one brings the
        // program down.
        std::fflush(stdout);
    }
    return failures;
}
// Leaves a ledge on purpose. The roughing path keeps w too far from the outline, and the finishing
// mill takes the wall to size only down to 3 + high, so Ledge(h, 0.3, 0.5) leaves a ledge 0.3 wide
// and 0.5 tall on the floor at 3. With high = 10.5 the mill stops at 13.5, 0.5 below the top of
// 14, and what appears is a rebate at the upper edge.
void Ledge(Host& h, float w, float high) { Plain(h, {100, 80, 14}); const Outline o{{25, 15, 0}, {85, 31, 0}, {75, 68, 0}, {15, 52, 0}}; h.Use(End(12), 0), h.Around(o, 6 + w, 3), h.Around(o, 14, 3); h.Use(End(10), 1), h.Around(o, 5, 3 + high); }
