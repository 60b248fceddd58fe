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
// The tool makers below pass this tag for jobs in inches too, where only the numbers get smaller,
// such as a diameter of 0.5.
constexpr auto kMetric = measures::qdMeasurable::Units::Metric;
constexpr float kPi = 3.14159265358979f;

// The point in the middle of the picture, the height of the picture in units of the part, and two
// angles in degrees. The part is first turned about Z, then tilted about the picture's horizontal
// axis.
struct View { float x = 0, y = 0, z = 0, extent = 0, tilt = -50, turn = 30; };

// Owns an OpenGL context without a window. The constructor makes it current and Draw relies on
// that, so it has to exist before the first picture and on the same thread. In main it outlives
// each Host.
class Canvas
{
public:
    static constexpr int W = 1000, H = 750;
    Canvas()
    {
        // Mesa's surfaceless platform needs no display server, so the pictures can be made on a
        // machine without a screen.
        d = eglGetPlatformDisplay(EGL_PLATFORM_SURFACELESS_MESA, EGL_DEFAULT_DISPLAY, nullptr);
        // Pairs of attribute and least value, closed by EGL_NONE. Four samples per pixel smooth
        // the edges, and glReadPixels gets the resolved colours.
        const EGLint wanted[] = {EGL_SURFACE_TYPE, EGL_PBUFFER_BIT, EGL_RENDERABLE_TYPE, EGL_OPENGL_BIT, EGL_RED_SIZE, 8,
            EGL_GREEN_SIZE, 8, EGL_BLUE_SIZE, 8, EGL_DEPTH_SIZE, 24, EGL_STENCIL_SIZE, 8, EGL_SAMPLE_BUFFERS, 1, EGL_SAMPLES, 4, EGL_NONE};
        const EGLint size[] = {EGL_WIDTH, W, EGL_HEIGHT, H, EGL_NONE};
        EGLConfig c;
        EGLint n = 0;
        eglInitialize(d, nullptr, nullptr);
        // Has to come before eglCreateContext: EGL starts out bound to OpenGL ES, whose contexts
        // lack the matrix and light calls used in Draw.
        eglBindAPI(EGL_OPENGL_API);
        eglChooseConfig(d, wanted, &c, 1, &n);
        const auto context = eglCreateContext(d, c, EGL_NO_CONTEXT, nullptr);
        const auto surface = eglCreatePbufferSurface(d, c, size);
        eglMakeCurrent(d, surface, surface, context);
    }
    ~Canvas() { eglTerminate(d); }
    // Sets the matrices and the light anew for each picture, lets the engine draw into the current
    // context, then reads the pixels back and writes a PNG. The engine's buffered moves should
    // have been run before.
    void Draw(qdKinetraVerifier& engine, const View& v, const std::string& file)
    {
        glClearColor(1, 1, 1, 1);
        glClear(GL_COLOR_BUFFER_BIT | GL_DEPTH_BUFFER_BIT | GL_STENCIL_BUFFER_BIT);
        glEnable(GL_DEPTH_TEST);
        // The width follows from W / H, so that shapes aren't stretched. The depth range grows
        // with the part, lest big ones be clipped: an extent of 215 gives 300 * 215 / 60 = 1075 to
        // each side, while small parts keep 300.
        const double h = v.extent / 2, w = h * W / H, depth = 300 * std::max(1.f, v.extent / 60);
        glMatrixMode(GL_PROJECTION), glLoadIdentity();
        glOrtho(-w, w, -h, h, -depth, depth);
        glMatrixMode(GL_MODELVIEW), glLoadIdentity();
        const float light[] = {-0.3f, 0.5f, 1, 0};
        // OpenGL transforms the position by the matrix of this moment. Set while that is still the
        // identity, the light stays fixed to the viewer; set after the rotations, it would turn
        // with the part. The last 0 makes it a direction instead of a point.
        glLightfv(GL_LIGHT0, GL_POSITION, light);
        // The calls act on a point in reverse: it is first moved so that the view's centre lies at
        // 0, then turned about Z, then tilted. In another order the part would swing out of the
        // picture.
        glRotated(v.tilt, 1, 0, 0), glRotated(v.turn, 0, 0, 1), glTranslated(-v.x, -v.y, -v.z);
        for (const auto what : {GL_LIGHTING, GL_LIGHT0, GL_COLOR_MATERIAL, GL_NORMALIZE})
            glEnable(what);
        // Also lights faces seen from behind, with their normals reversed, instead of leaving them
        // dark.
        glLightModeli(GL_LIGHT_MODEL_TWO_SIDE, GL_TRUE);
        engine.Draw();
        std::vector<unsigned char> pixels(3 * W * H);
        // Rows are read without padding, as the stride of 3 * W given to the PNG writer expects,
        // whatever the width.
        glPixelStorei(GL_PACK_ALIGNMENT, 1);
        glReadPixels(0, 0, W, H, GL_RGB, GL_UNSIGNED_BYTE, pixels.data());
        // OpenGL delivers the bottom row first, a PNG starts with the top one.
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
// The angle is the full one between the cutting edges, 118 degrees being that of a common twist
// drill. Cone and Taper take the angle of one side.
Tool Drill(double d, double angle = 118)
{
    return misc::MakeAutoPointer<cadcam::qdDrill>(d, Holder(), 80., 60., Arbor(d), angle, cadcam::qdDrill::Shoulder(d, 80, kMetric), kMetric);
}
/// A cone from the tip's diameter to the outer one; `angle` is that of a flank against the axis.
Tool Cone(double tip, double angle, double outside)
{
    return misc::MakeAutoPointer<cadcam::qdChamferMill>(tip, Holder(), 80., 60., Arbor(outside), 0., angle, outside, cadcam::qdCornerRadiusType::None, kMetric);
}
Tool Taper(double tip, double angle)
{
    return misc::MakeAutoPointer<cadcam::qdTaperMill>(tip, Holder(), 45., 40., Arbor(tip + 8), 0., angle, cadcam::qdCornerRadiusType::None, kMetric);
}
// The quarter round of radius r starts at the tip's edge, so the outer diameter is tip + 2 * r:
// Rounder(4, 3) is 10 wide. A path at the distance tip / 2 from a wall puts the start of the round
// on that wall.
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
    // The modulo joins the last corner to the first, so the outline is closed and callers must not
    // repeat the first corner.
    for (std::size_t i = 0; i < corners.size(); ++i)
        outline.AddGeometry(misc::MakeAutoPointer<cadcam::qd2dLine<double>>(corners[i], corners[(i + 1) % corners.size()]));
    const cadcam::qdExtrudedSolidDefinition<double> insert({outline}, 1e-6, {0, 0, -3}, 0, kMetric), nothing(kMetric);
    return misc::MakeAutoPointer<cadcam::qdGenericExtrudedTool>(cadcam::qdCuttingPartDefinition<double>(insert), cadcam::qdHolderDefinition<double>(nothing), kMetric);
}
// 0.577 is the tangent of 30 degrees, so the flanks enclose 60. With a depth of 2 and the default
// flat, the tip is 0.2 wide and the far end 2 * (0.1 + 1.154) = 2.508.
Tool Vee(double depth, double flat = 0.1) { return Form({{0, -flat}, {depth, -flat - depth * 0.577}, {depth, flat + depth * 0.577}, {0, flat}}); }

using Outline = std::vector<P>; ///< z is not used
// The corners run counterclockwise, without repeating the first. Around depends on that direction
// to tell outside from inside.
Outline Rect(float x0, float y0, float x1, float y1) { return {{x0, y0, 0}, {x1, y0, 0}, {x1, y1, 0}, {x0, y1, 0}}; }
Outline Polygon(float x, float y, float r, int n, float from = 0)
{
    Outline o;
    for (int i = 0; i < n; ++i)
        o.push_back({x + r * std::cos(from + 2 * kPi * i / n), y + r * std::sin(from + 2 * kPi * i / n), 0});
    return o;
}
// Makes a counterclockwise outline clockwise, which sends Around along its inside.
Outline Reversed(Outline o) { return {o.rbegin(), o.rend()}; }

// One engine with its stock, its tool and the view of its pictures. The usual order is stock, Use,
// moves. Moves only collect in the engine's buffer until Go, which Use calls itself; after the
// last ones the caller has to do it.
struct Host
{
    // The engine comes from a factory and has to go back through FreeVerifier, hence the deleter
    // of its own.
    std::unique_ptr<qdKinetraVerifier, decltype(&FreeVerifier)> e{CreateVerifier(), &FreeVerifier};
    View view;
    // Counts the results that Go receives, plus one for each thread.
    std::size_t moves = 0;

    // Comes before the stock in Field, Block and Bar, and jobs that set a mesh or a cylinder
    // themselves keep that order too.
    void Model(VerifierUtil::WorkpieceRepresentations model, float precision)
    {
        e->ForceDataModel(model);
        e->SetPrecision(precision);
        e->SetMeshColor(0.72f, 0.74f, 0.78f, 1);
        e->SetToolVisibility(false);
    }
    // Aims at the middle of the box from a to b and leaves tilt and turn at their defaults. The
    // extent is 0.85 of the diagonal: a part of 80 x 60 x 20 has a diagonal of 102 and gets a
    // picture 86.7 high.
    void Look(P a, P b) { view = {(a.x + b.x) / 2, (a.y + b.y) / 2, (a.z + b.z) / 2, 0.85f * std::hypot(b.x - a.x, b.y - a.y, b.z - a.z)}; }
    // The far corner comes before the near one, so that a stock at the origin needs only its size.
    void Field(float precision, P b, P a = {}) { Model(VerifierUtil::QDV_FM_FIELD, precision), e->SetStockCube(a, b, {}, {}), Look(a, b); }
    void Block(float precision, P b, P a = {}) { Model(VerifierUtil::QDV_FM_DEXELBLOCK, precision), e->SetStockCube(a, b, {}, {}), Look(a, b); }
    // Takes the radius before the length, while the engine wants them the other way round. The bar
    // stands on the origin and rises along Z, the axis that Turn and Thread assume.
    void Bar(float precision, float radius, float length)
    {
        Model(VerifierUtil::QDV_FM_DEXELBLOCK, precision);
        e->SetStockCylinder(length, radius, {0, 0, 0}, {0, 0, 1}, {}, {});
        Look({-radius, -radius, 0}, {radius, radius, length});
    }
    // Runs what is buffered. With an empty buffer it is harmless to call again, so Use and main do
    // so without asking.
    void Go()
    {
        std::vector<VerifierUtil::VerificationResult> results;
        e->SimulateBufferedCuts(results);
        moves += results.size();
    }
    // The waiting moves are run first, while the tool they were meant for is still set. The id
    // tells tools apart, as in the colours of g19.
    void Use(Tool tool, int id) { Go(), e->SetTool(tool, id); }
    void Cut(P a, P b, Q q = {}) { e->BufferedCut({a, q}, {b, q}); }
    // Joins neighbouring points, n of them with n - 1 moves. No point or a single one gives no
    // move, which Finish relies on for rows that miss its area.
    void Path(const std::vector<P>& p, Q q = {})
    {
        for (std::size_t i = 1; i < p.size(); ++i)
            Cut(p[i - 1], p[i], q);
    }
    void Arc(P a, P b, P center) { e->BufferedCircularCut({a, {}}, {b, {}}, center, {0, 0, 1}); } ///< counterclockwise
    // Made of two halves, since a single arc whose start is also its end could mean a full turn or
    // none.
    void Circle(float x, float y, float r, float z)
    {
        Arc({x + r, y, z}, {x - r, y, z}, {x, y, z});
        Arc({x - r, y, z}, {x + r, y, z}, {x, y, z});
    }
    void Helix(float x, float y, float r, float from, float to, float pitch)
    {
        // The angle follows from the depth: from 25 to 5 with a pitch of 4 there are five turns,
        // 1800 degrees. The height passed on is negative, as the tool goes down. The closing
        // circle levels the ramp that the last turn leaves on the floor.
        e->BufferedCircularSweepCut({{x + r, y, from}, {}}, 360 * (from - to) / pitch, {x, y, from}, {0, 0, 1}, to - from, 0);
        Circle(x, y, r, to);
    }
    // Goes down and back up on the same line. `from` must lie above the stock: the default suits
    // parts up to 25 high, while g14, with a stock of 40, passes 60.
    void Hole(float x, float y, float z, float from = 30) { Cut({x, y, from}, {x, y, z}), Cut({x, y, z}, {x, y, from}); }
    /// Goes around with the outline on the left: outside of a counterclockwise one, inside of a clockwise one. Round
    /// corners get real arcs.
    void Around(const Outline& o, float r, float z)
    {
        // `r` is the distance of the tool's middle from the outline. More than the tool's radius
        // leaves stock or clears farther out, 0 follows the outline itself, and a negative value
        // puts the middle on the other side.
        const std::size_t n = o.size();
        // Unit direction of the side that starts at corner i. Neighbouring corners have to differ,
        // since a side without length has no direction.
        const auto way = [&](std::size_t i) { return Normalized(P{o[(i + 1) % n].x - o[i % n].x, o[(i + 1) % n].y - o[i % n].y, 0}); };
        std::vector<std::pair<P, P>> corners; // where the tool comes to a corner and where it leaves it
        for (std::size_t i = 0; i < n; ++i)
        {
            // The side before corner i is asked for as i + n - 1, because i - 1 would wrap around
            // for the unsigned 0.
            const P a = way(i + n - 1), b = way(i), c{o[i].x, o[i].y, z};
            // The normals point to the right of the direction of travel. On the lower side of a
            // Rect, going along +x, that is -y, away from the rectangle.
            const P na{a.y, -a.x, 0}, nb{b.y, -b.x, 0};
            // A left turn means that the tool passes around the outside of a corner: it arrives
            // square to one side, leaves square to the other and needs an arc between them.
            if (a.x * b.y - a.y * b.x > 1e-4f)
                corners.push_back({c + na * r, c + nb * r});
            else
                corners.push_back({c + (na + nb) * (r / (1 + Dot(na, nb))), c + (na + nb) * (r / (1 + Dot(na, nb)))});
        }
        for (std::size_t i = 0; i < n; ++i)
        {
            const auto& [in, out] = corners[i];
            // Where both points coincide, at inner corners or with r = 0, there is no arc to
            // drive.
            if (Length(in - out) > 1e-4f)
                Arc(in, out, {o[i].x, o[i].y, z});
            // The last side leads back to the start of the first corner, which closes the round.
            Cut(out, corners[(i + 1) % n].first);
        }
    }
    /// A rectangle with rounded corners, followed counterclockwise by the tool's middle.
    void Round(float x0, float y0, float x1, float y1, float r, float z)
    {
        // Without a usable radius the path has sharp corners. Negative values end up here as well,
        // since Pocket passes r - inset and that drops below 0 for its inner rings.
        if (r <= 0.001f)
            return Path({{x0, y0, z}, {x1, y0, z}, {x1, y1, z}, {x0, y1, z}, {x0, y0, z}});
        // Each arc ends where the next straight line starts. `r` belongs to the path and not to
        // the wall: in f01 a path radius of 3 and a tool radius of 5 leave corners of 8 in the
        // pocket. It must not exceed half of the shorter side.
        Cut({x0 + r, y0, z}, {x1 - r, y0, z}), Arc({x1 - r, y0, z}, {x1, y0 + r, z}, {x1 - r, y0 + r, z});
        Cut({x1, y0 + r, z}, {x1, y1 - r, z}), Arc({x1, y1 - r, z}, {x1 - r, y1, z}, {x1 - r, y1 - r, z});
        Cut({x1 - r, y1, z}, {x0 + r, y1, z}), Arc({x0 + r, y1, z}, {x0, y1 - r, z}, {x0 + r, y1 - r, z});
        Cut({x0, y1 - r, z}, {x0, y0 + r, z}), Arc({x0, y0 + r, z}, {x0 + r, y0, z}, {x0 + r, y0 + r, z});
    }
    /// Clears a pocket whose corners have the radius `r`, with a tool of radius `t`, in steps of depth.
    void Pocket(float x0, float y0, float x1, float y1, float r, float t, float top, float bottom, float step)
    {
        // Goes down by `step` and clamps the last level to the bottom: from 12 to 4.2 in steps of
        // 4 the levels are 8 and 4.2. A step larger than the depth gives a single level.
        for (float z = std::max(top - step, bottom);; z = std::max(z - step, bottom))
        {
            // Rings from the middle outwards, 0.6 of the tool's diameter apart so that they
            // overlap. In f01 the insets are 19.79 and 12.59; the next, 5.39, is below the tool's
            // radius of 6. The 0.01 keeps the innermost ring from collapsing into a line.
            for (float inset = std::min(x1 - x0, y1 - y0) / 2 - 0.01f; inset > t; inset -= 1.2f * t)
                Round(x0 + inset, y0 + inset, x1 - inset, y1 - inset, r - inset, z);
            // The ring along the wall comes last. If r is smaller than the tool's radius, the path
            // turns sharply and the corners get the tool's radius.
            Round(x0 + t, y0 + t, x1 - t, y1 - t, r - t, z);
            if (z <= bottom)
                break;
        }
    }
    void Disc(float x, float y, float radius, float t, float z)
    {
        // The first ring, at 0.6 of the tool's radius, still covers the centre. For a radius of
        // 18.8 and a tool of 5, the rings are 3 and 9, followed by the one at the wall, 13.8.
        for (float r = 0.6f * t; r < radius - t; r += 1.2f * t)
            Circle(x, y, r, z);
        Circle(x, y, radius - t, z);
    }
    void Plane(float x0, float y0, float x1, float y1, float step, float z)
    {
        // Running up to y1 + step and clamping puts the last pass exactly on y1: from 0 to 10 in
        // steps of 4 the passes lie at 0, 4, 8 and 10. They all run from x0 to x1.
        for (float y = y0; y < y1 + step; y += step)
            Cut({x0, std::min(y, y1), z}, {x1, std::min(y, y1), z});
    }
    // Engraves with single lines. (x, y) is the lower left corner of the first letter, and the
    // angle, in radians, turns the whole text about that point.
    void Write(const std::string& text, float x, float y, float height, float z, float angle = 0)
    {
        // Each pair of digits is a point, column 0 to 4 and row 0 to 6, and a comma lifts the
        // tool. A character that isn't listed makes `at` throw, and main then reports the job as
        // failed.
        static const std::map<char, const char*> kStrokes{{'A', "00 26 40,12 32"}, {'B', "00 06 36 45 44 33 03,33 42 41 30 00"},
            {'C', "41 30 10 01 05 16 36 45"}, {'D', "00 06 26 44 42 20 00"}, {'E', "40 00 06 46,03 33"}, {'F', "00 06 46,03 33"},
            {'G', "45 36 16 05 01 10 30 41 43 23"}, {'H', "00 06,40 46,03 43"}, {'I', "20 26"}, {'K', "00 06,46 03 40"}, {'L', "06 00 40"},
            {'M', "00 06 23 46 40"}, {'N', "00 06 40 46"}, {'O', "10 01 05 16 36 45 41 30 10"}, {'P', "00 06 36 45 44 33 03"},
            {'R', "00 06 36 45 44 33 03,23 40"}, {'S', "01 10 30 41 42 33 13 04 05 16 36 45"}, {'T', "06 46,26 20"}, {'U', "06 01 10 30 41 46"},
            {'V', "06 20 46"}, {'X', "00 46,06 40"}, {'Y', "06 23 46,23 20"}, {'Z', "06 46 00 40"}, {'0', "10 01 05 16 36 45 41 30 10"},
            {'1', "15 26 20"}, {'2', "05 16 36 45 44 00 40"}, {'4', "30 36 02 42"}, {'5', "46 06 04 34 43 41 30 10 01"}, {'7', "06 46 10"},
            {'8', "13 04 05 16 36 45 44 33 13 02 01 10 30 41 42 33"}, {' ', ""}};
        // Six rows make up the height, so s is the size of a cell.
        const float s = height / 6, c = std::cos(angle), d = std::sin(angle);
        for (std::size_t i = 0; i < text.size(); ++i)
        {
            std::stringstream strokes(kStrokes.at(text[i]));
            for (std::string stroke; std::getline(strokes, stroke, ',');)
            {
                std::vector<P> path;
                std::stringstream points(stroke);
                for (std::string p; points >> p;)
                {
                    // Letters are 4 cells wide and follow each other every 5.5. With a height of
                    // 12 a cell is 2 and the step 11: "MILL 258", started at x = 8, ends at 8 + 7
                    // * 11 + 8 = 93.
                    const float u = s * (p[0] - '0' + 5.5f * i), v = s * (p[1] - '0');
                    path.push_back({x + c * u - d * v, y + d * u + c * v, z});
                }
                Path(path);
            }
        }
    }
    // Free forms: z = f(x, y)
    using Surface = std::function<float(float, float)>;
    /// Terraces of a flat mill that leave `allowance`.
    void Terraces(const Surface& f, P from, P to, float d, float step, float allowance)
    {
        // Levels from the top downwards, without from.z itself: from 20 to 6 in steps of 2 they
        // run from 18 to 8.
        for (float z = to.z - step; z > from.z; z -= step)
            for (float y = from.y; y <= to.y + 0.01f; y += 0.6f * d)
            {
                // NAN stands for "no move begun in this row". Otherwise it is the x of the first
                // free sample.
                float start = NAN;
                // Runs half a unit past the last place where a sample can be free, so that a move
                // still open at the end of the row gets closed there.
                for (float x = from.x - d; x <= to.x + d + 0.5f; x += 0.5f)
                {
                    // The mill is flat, so the highest point of the surface beneath it decides.
                    // Sixteen directions on two circles stand in for its whole disc; peaks between
                    // these samples go unnoticed.
                    float highest = -1e9f;
                    for (int i = 0; i < 16; ++i)
                        for (const float r : {0.5f * d, 0.25f * d})
                            highest = std::max(highest, f(x + r * std::cos(i * kPi / 8), y + r * std::sin(i * kPi / 8)));
                    const bool isFree = highest + allowance <= z && x <= to.x + d;
                    if (isFree && std::isnan(start))
                        start = x;
                    // The move ends at the previous sample, the last one that was free.
                    if (!isFree && !std::isnan(start))
                        Cut({start, y, z}, {x - 0.5f, y, z}), start = NAN;
                }
            }
    }
    /// Passes of a ball mill, turned by an angle.
    void Finish(const Surface& f, P from, P to, float r, float stepover, float angle = 0, float allowance = 0)
    {
        // Half the diagonal of the area, so that turned rows cover it at any angle: for 60 x 44
        // they reach 37.2 from the middle to each side.
        const float c = std::cos(angle), s = std::sin(angle), half = std::hypot(to.x - from.x, to.y - from.y) / 2;
        const float mx = (from.x + to.x) / 2, my = (from.y + to.y) / 2;
        bool isBack = false;
        // Every second row runs backwards, which makes a zigzag. Each row becomes a path of its
        // own, without a move to the next one.
        for (float v = -half; v <= half; v += stepover, isBack = !isBack)
        {
            std::vector<P> path;
            for (float u = -half; u <= half; u += 0.5f)
            {
                const float x = mx + c * u - s * v, y = my + s * u + c * v;
                // A straight row crosses the rectangle only once, so the points that remain are
                // neighbours and no move jumps over a gap.
                if (x < from.x || x > to.x || y < from.y || y > to.y)
                    continue;
                // Slopes by central differences, so f is also evaluated 0.01 outside the area and
                // has to be defined there.
                const float h = 0.01f, dx = (f(x + h, y) - f(x - h, y)) / (2 * h), dy = (f(x, y + h) - f(x, y - h)) / (2 * h);
                const P n = Normalized(P{-dx, -dy, 1});
                // The ball's centre lies on the surface's normal, r + allowance away, and the path
                // describes the tip, r below the centre. On a level floor that is f itself. On a
                // slope of 45 degrees with r = 3 the tip moves 2.12 sideways and to f + 2.12 - 3.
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
        // The same orientation is used for all moves. The radius becomes x and the length z while
        // y stays 0, so the corner moves in a plane through the axis of the stock.
        const Q q = Q::FromDirection({1, 0, 0}, 180);
        for (std::size_t i = 1; i < p.size(); ++i)
            e->BufferedCut({{p[i - 1].first, 0, p[i - 1].second}, q}, {{p[i].first, 0, p[i].second}, q});
    }
    void Thread(float radius, float from, float to, float pitch)
    {
        // ThreadCut goes to the engine directly instead of into the buffer, so what is buffered
        // must run first to keep the order. It also bypasses Go's count, hence the increment.
        Go();
        e->ThreadCut({{radius, 0, from}, {}}, {{radius, 0, to}, {}}, pitch, 0, true);
        ++moves;
    }
};

// `run` gets a fresh Host, sets up the stock and adds the moves. It may leave the last ones
// buffered, because its callers follow it with Go.
struct Job { const char* name; const char* what; std::function<void(Host&)> run; };

float Relief(float x, float y)
{
    // Polar coordinates about the middle of the medal, (30, 30).
    const float r = std::hypot(x - 30, y - 30), a = std::atan2(y - 30, x - 30);
    // A ridge 3 high along a curve with five lobes, whose radius swings between 6 and 14.
    const float star = 3 * std::exp(-std::pow(r - 10 - 4 * std::cos(5 * a), 2.f) / 12);
    // A narrower ridge, 2 high, at the radius 23. The two hardly overlap, so the relief stays
    // between 4 and about 7, within a stock of 10.
    const float ring = 2 * std::exp(-std::pow((r - 23) / 1.5f, 2.f));
    return 4 + star + ring;
}
/// A cone with a rounded corner at its tip.
Tool Cone3(double tip, double angle, double corner)
{
    return misc::MakeAutoPointer<cadcam::qdTaperMill>(tip, Holder(), 45., 40., Arbor(tip + 8), corner, angle, cadcam::qdCornerRadiusType::Corner, kMetric);
}
// The angle is in radians. The box turns about its own origin first and is shifted afterwards; in
// g12 the lambda `at` repeats both steps, so the two must change together.
misc::qdAutoPointer<cadcam::qdTMesh<float>> Box(P low, P high, float angle, P shift)
{
    std::vector<P> points;
    const float c = std::cos(angle), s = std::sin(angle);
    for (int i = 0; i < 8; ++i)
    {
        // The bits of i choose the side: 1 for x, 2 for y and 4 for z. Corner 5 therefore has high
        // x, low y and high z, which is how the triangles below number them.
        const P p{i & 1 ? high.x : low.x, i & 2 ? high.y : low.y, i & 4 ? high.z : low.z};
        points.push_back({shift.x + c * p.x - s * p.y, shift.y + s * p.x + c * p.y, shift.z + p.z});
    }
    cadcam::qdTMesh<float>::Triangles triangles;
    // Two triangles for each face, with corners counterclockwise as seen from outside, so that the
    // normals computed from them point outwards. This holds as long as `low` is below `high` in
    // each direction.
    for (const auto& corners : std::vector<std::array<std::uint32_t, 3>>{{0, 2, 3}, {0, 3, 1}, {4, 5, 7}, {4, 7, 6}, {0, 1, 5}, {0, 5, 4}, {2, 6, 7}, {2, 7, 3}, {0, 4, 6}, {0, 6, 2}, {1, 3, 7}, {1, 7, 5}})
        triangles.push_back({.vertexIndices = corners});
    auto mesh = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(points, triangles, kMetric);
    mesh->UpdateAllTriangleNormals();
    return mesh;
}
// Cuts the wanted shape in an engine of its own, which is freed on return, and hands out only the
// mesh. Go is needed because `run` leaves the moves of its last tool buffered.
auto Target(const std::function<void(Host&)>& run)
{
    Host host;
    run(host), host.Go();
    return host.e->GetMesh(nullptr, 0, false);
}
// main runs and prints the jobs in this order and selects them by the beginning of their names.
const std::vector<Job> kJobs{
    {"f01", "pocket, roughed with 0.2 left, walls finished by another tool", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         h.Use(End(12), 0), h.Pocket(10.2f, 10.2f, 69.8f, 49.8f, 8.2f, 6, 20, 8, 4);
         // The middle runs at 15 with a tool radius of 5, so the wall ends up at 10. The roughing
         // before it stopped at 10.2.
         h.Use(End(10), 1), h.Round(15, 15, 65, 45, 3, 8);
     }},
    {"f02", "pocket with 5 degrees of draft and a flat floor", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         h.Use(End(10), 0), h.Pocket(15, 15, 65, 45, 6, 5, 20, 8, 4);
         // The tip of radius 3 puts the foot of the wall at 12. At the top, 12 higher, the flank
         // lies 12 * tan(5) = 1.05 farther out.
         h.Use(Taper(6, 5), 1), h.Round(16, 16, 64, 44, 4, 8), h.Round(15, 15, 65, 45, 5, 8);
     }},
    {"f03", "pocket with a round and a square island", [](Host& h) {
         h.Field(0.25f, {90, 60, 20});
         h.Use(End(8), 0);
         for (const float z : {15.f, 10.f})
         {
             // With r = 4, the tool's radius, the mill touches the island; 8 and 12 clear the
             // ground around it.
             for (float r = 4; r < 16; r += 4)
                 h.Around(Polygon(28, 30, 8, 48), r, z), h.Around(Rect(55, 22, 71, 38), r, z);
             h.Round(9, 9, 81, 51, 2, z), h.Round(12, 12, 78, 48, 2, z), h.Path({{45, 9, z}, {45, 51, z}}), h.Path({{41, 9, z}, {41, 51, z}});
         }
         // The offsets are 0.2 less than a path along the old walls would need, so the islands
         // shrink by 0.2 on each side: 8 + 3 - 0.2 = 10.8.
         h.Use(End(6), 1), h.Circle(28, 30, 10.8f, 10), h.Around(Rect(55.2f, 22.2f, 70.8f, 37.8f), 3, 10);
     }},
    {"f04", "letters 12 high, engraved with a cone of 90 degrees", [](Host& h) {
         h.Field(0.2f, {100, 40, 8});
         // The cone goes 0.8 deep, so its lines are 0.2 + 2 * 0.8 = 1.8 wide at the top.
         h.Use(Cone(0.2, 45, 6), 1), h.Write("MILL 258", 8, 22, 12, 7.2f);
     }},
    {"f05", "letters 3 high, ball mill of 0.5, nails 0.15", [](Host& h) {
         h.Field(0.15f, {50, 25, 5});
         h.Use(Ball(0.5), 3), h.Write("MADE IN 2025", 4, 15, 3, 4.8f), h.Write("NR 00417", 4, 7, 3, 4.8f, 0.12f);
     }},
    {"f06", "V grooves at several angles, 60 and 90 degrees", [](Host& h) {
         h.Field(0.3f, {80, 60, 12});
         h.Use(Cone(0, 45, 12), 0);
         for (int i = 0; i < 6; ++i)
             h.Cut({40 - 50 * std::cos(0.3f * i), 30 - 50 * std::sin(0.3f * i), 10}, {40 + 50 * std::cos(0.3f * i), 30 + 50 * std::sin(0.3f * i), 10});
         h.Use(Cone(0, 30, 10), 2), h.Circle(40, 30, 22, 9);
     }},
    {"f07", "slots as narrow as 1 mm and less, nails 0.4", [](Host& h) {
         h.Field(0.4f, {70, 50, 10});
         h.Use(End(1), 1);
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
             // The fourth hole of each row goes through the plate, the others stop at 4.
             for (int k = 0; k < 4; ++k)
                 h.Hole(12 + 18.0f * k, 8 + 11.5f * i, k == 3 ? -4 : 4);
             h.Use(Cone(0, 45, 16), 1);
             for (int k = 0; k < 3; ++k)
                 h.Hole(12 + 18.0f * k, 8 + 11.5f * i, 12 - float(d) / 2 - 0.8f);
             ++i;
         }
     }},
    {"f09", "bores with steps, milled on helices and finished on circles", [](Host& h) {
         h.Field(0.25f, {90, 50, 25});
         h.Use(End(10), 0);
         // Both the helix and the disc leave 0.2 at the wall: r - 5.2 plus the tool's 5 is r -
         // 0.2. The circles of the next tool, with a radius of 4, take the rest.
         for (const auto& [x, r] : {std::pair(25.f, 15.f), {63.f, 11.f}})
             h.Helix(x, 25, r - 5.2f, 25, 5, 3), h.Disc(x, 25, r + 3.8f, 5, 18);
         h.Use(End(8), 1);
         for (const auto& [x, r] : {std::pair(25.f, 15.f), {63.f, 11.f}})
             h.Circle(x, 25, r - 4, 5), h.Circle(x, 25, r + 4 - 4, 18);
     }},
    {"f10", "ramps: straight ones, and a helix down into a ring", [](Host& h) {
         h.Field(0.25f, {90, 60, 20});
         h.Use(End(8), 0);
         h.Path({{8, 10, 20}, {8, 50, 8}}), h.Path({{20, 10, 20}, {20, 50, 14}});
         h.Use(End(6), 2), h.e->BufferedCircularSweepCut({{78, 30, 20}, {}}, 900, {58, 30, 20}, {0, 0, 1}, -14, -8);
     }},
    {"f11", "waves, ball mill of 6, stepover 0.4", [](Host& h) {
         const auto f = [](float x, float y) { return 12 + 4 * std::sin(x / 8) * std::cos(y / 9); };
         h.Field(0.25f, {80, 60, 20});
         h.Use(End(10), 0), h.Terraces(f, {0, 0, 6}, {80, 60, 20}, 10, 2, 0.2f);
         h.Use(Ball(6), 1), h.Finish(f, {0, 0, 0}, {80, 60, 20}, 3, 0.4f);
     }},
    {"f12", "saddle, roughed in terraces, finished at 45 degrees, stepover 1", [](Host& h) {
         const auto f = [](float x, float y) { return 10 + (x - 40) * (x - 40) / 160 - (y - 30) * (y - 30) / 130; };
         h.Field(0.25f, {80, 60, 22});
         h.Use(End(8), 0), h.Terraces(f, {0, 0, 2}, {80, 60, 22}, 8, 2, 0.3f);
         h.Use(Ball(8), 2), h.Finish(f, {10, 8, 0}, {70, 52, 22}, 4, 1, kPi / 4);
     }},
    {"f13", "pocket with a bull-nose mill: 2 mm fillets at the floor", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         h.Use(Bull(10, 2), 0), h.Pocket(10, 10, 70, 50, 9, 5, 20, 9, 4);
         h.Use(Bull(6, 1), 1), h.Pocket(24, 20, 56, 40, 5, 3, 9, 5, 2);
     }},
    {"f14", "corner-rounding mill along a block and its boss", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         h.Use(End(12), 0), h.Around(Rect(8, 8, 72, 52), 6, 10), h.Around(Rect(0, 0, 80, 60), -2, 10);
         // The tip's radius of 2 runs along the wall. Starting at 17, the round of 3 ends at the
         // top of the block, 20.
         h.Use(Rounder(4, 3), 1), h.Around(Rect(8, 8, 72, 52), 2, 17);
     }},
    {"f15", "chamfers around an outline, a pocket and bores", [](Host& h) {
         h.Field(0.25f, {90, 60, 15});
         h.Use(End(10), 0), h.Around(Rect(5, 5, 85, 55), 5, 6), h.Pocket(40, 15, 78, 45, 6, 5, 15, 9, 3), h.Disc(22, 30, 10, 5, 5);
         // All these paths keep the middle 2 away from a wall. The tip's radius is 1 at z = 13, so
         // the cone meets the wall at 14 and reaches 1 beyond it at 15: a chamfer of 1 everywhere.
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
         for (const float z : {8.f, 4.f})
             h.Around(o, 1.2f, z);
         h.Use(End(2), 2), h.Around(o, 1, 4);
         h.Use(End(10), 3), h.Disc(40, 40, 8, 5, 1);
     }},
    {"f17", "mould: roughed on levels, walls on levels, floor with passes", [](Host& h) {
         // An elliptic bowl, 18 deep in the middle. The test of r also keeps `pow` from a negative
         // base, which would yield NAN.
         const auto f = [](float x, float y) { const float r = std::hypot((x - 45) / 38, (y - 30) / 24); return r < 1 ? 25 - 18 * std::pow(1 - r * r, 0.6f) : 25; };
         h.Field(0.25f, {90, 60, 25});
         h.Use(End(8), 0), h.Terraces(f, {0, 0, 6}, {90, 60, 25}, 8, 2, 0.3f);
         h.Use(Ball(6), 1), h.Finish([&](float x, float y) { return std::min(f(x, y), 25.f); }, {8, 7, 0}, {82, 53, 25}, 3, 0.4f);
     }},
    {"f18", "steep cone and bowl, ball mill on levels 0.5 apart", [](Host& h) {
         h.Field(0.25f, {90, 50, 20});
         h.Use(Ball(6), 2);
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
         h.Field(0.01f, {4, 3, 0.75f});
         h.Use(End(0.5), 0), h.Pocket(0.5f, 0.5f, 2.5f, 2.5f, 0.3f, 0.25f, 0.75f, 0.35f, 0.2f);
         h.Use(Drill(0.25), 1);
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
         // Each pocket is 13 wide and the next starts after the rib: at 5, 18.6, 32.6, 46.2 and
         // 61.2. The last rib of 0 only serves to get a fifth pocket.
         for (const float rib : {0.6f, 1.f, 0.6f, 2.f, 0.f})
             h.Pocket(x, 6, x + 13, 44, 3.5f, 3, 15, 5, 5), x += 13 + rib;
     }},
    {"f23", "trochoidal slot and a spiral pocket with a last round", [](Host& h) {
         h.Field(0.25f, {90, 50, 12});
         h.Use(End(6), 0);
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
             // The radius of the bottle: 18, then a shoulder narrowing to 18 - 12 * 0.9 = 7.2,
             // where the neck takes over without a step. A negative d means that the point is
             // beside the bottle, where the mould keeps its height.
             const float r = x < 60 ? 18 : x < 72 ? 18 - (x - 60) * 0.9f : 7.2f, d = r * r - (y - 25) * (y - 25);
             return x < 5 || d < 0 ? 22 : 22 - std::sqrt(d);
         };
         h.Field(0.25f, {90, 50, 22});
         h.Use(End(6), 0), h.Terraces(f, {0, 0, 3}, {90, 50, 22}, 6, 2, 0.3f);
         h.Use(Ball(6), 1);
         for (float x = 8; x <= 92; x += 0.4f)
         {
             // The centre of the ball runs on a radius smaller by its own 3. Its tip is 3 lower
             // again, so the deepest point is 22 - 15 - 3 = 4, the same as 22 - 18.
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
         h.Use(Bull(6, 1.5), 1), h.Pocket(5, 5, 85, 50, 8, 3, 12, 4, 8);
         h.Use(Drill(2.5), 3);
         for (const auto& [x, y] : {std::pair(12.f, 12.f), {78.f, 12.f}, {12.f, 43.f}, {78.f, 43.f}})
             h.Hole(x, y, 1);
         h.Use(Cone(1, 45, 6), 2), h.Round(5.5f, 5.5f, 84.5f, 49.5f, 7.5f, 11);
         h.Use(Cone(0.1, 30, 3), 4), h.Write("TOP 24", 28, 24, 8, 3.6f);
     }},
    {"f28", "cam and key seat: outline of arcs, thin finishing cut of 0.1", [](Host& h) {
         h.Field(0.25f, {80, 60, 15});
         Outline o;
         for (int i = 0; i < 90; ++i)
         {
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
         // Turns by 20 degrees about (45, 35). Its z is not used, as Around and Hole get their
         // own.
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

    {"g01", "mould cavity: 3 degrees of draft, fillets of 3 at the floor, round rim", [](Host& h) {
         h.Field(0.25f, {90, 70, 25});
         h.Use(End(12), 0), h.Pocket(16, 16, 74, 54, 9, 6, 25, 9, 4);
         h.Use(Cone3(6, 3, 2), 1), h.Round(16, 16, 74, 54, 6, 8), h.Round(22, 22, 68, 48, 2, 8), h.Round(27, 27, 63, 43, 1, 8), h.Round(32, 32, 58, 38, 1, 8), h.Cut({30, 35, 8}, {60, 35, 8});
         // The wall's foot is at 16 - 3 = 13. At the top, 17 higher, 3 degrees have moved it by
         // 0.89 to about 12.1, so the tip's radius of 2 needs a path at 14.1.
         h.Use(Rounder(4, 2), 2), h.Round(14.1f, 14.1f, 75.9f, 55.9f, 8, 23);
     }},
    {"g02", "medal: relief finished with a ball mill of 3, stepover 0.2", [](Host& h) {
         h.Field(0.2f, {60, 60, 10});
         h.Use(End(6), 0), h.Terraces(Relief, {0, 0, 1}, {60, 60, 10}, 6, 1, 0.2f);
         h.Use(Ball(3), 1), h.Finish(Relief, {3, 3, 0}, {57, 57, 10}, 1.5f, 0.2f);
     }},
    {"g03", "the same with a ball mill of 6 and a stepover of 1.2", [](Host& h) {
         h.Field(0.2f, {60, 60, 10});
         h.Use(Ball(6), 1), h.Finish(Relief, {3, 3, 0}, {57, 57, 10}, 3, 1.2f);
     }},
    {"g04", "the same across at 30 degrees, stepover 0.6, nails 0.4", [](Host& h) {
         h.Field(0.4f, {60, 60, 10});
         h.Use(Ball(4), 1), h.Finish(Relief, {3, 3, 0}, {57, 57, 10}, 2, 0.6f, kPi / 6);
     }},
    {"g05", "pocket with three islands, corners mended by smaller tools", [](Host& h) {
         h.Field(0.25f, {100, 70, 18});
         h.Use(End(16), 0);
         for (const float z : {13.f, 8.f})
         {
             for (float r = 8.3f; r < 18; r += 5)
                 h.Around(Polygon(30, 35, 9, 6, 0.2f), r, z), h.Around(Rect(58, 30, 78, 42), r, z);
             h.Round(14.3f, 14.3f, 85.7f, 55.7f, 1, z);
         }
         h.Use(End(6), 1);
         for (const float z : {13.f, 8.f})
             h.Round(9, 9, 91, 61, 1, z), h.Round(12, 12, 88, 58, 1, z), h.Around(Polygon(30, 35, 9, 6, 0.2f), 3, z), h.Around(Rect(58, 30, 78, 42), 3, z);
         h.Use(End(3), 2);
         for (const float z : {13.f, 8.f})
             for (const float x : {8.f, 92.f})
                 for (const float y : {8.f, 62.f})
                     h.Path({{x < 50 ? 14.f : 86.f, y < 35 ? 7.5f : 62.5f, z}, {x < 50 ? 7.5f : 92.5f, y < 35 ? 7.5f : 62.5f, z}, {x < 50 ? 7.5f : 92.5f, y < 35 ? 14.f : 56.f, z}});
     }},
    {"g06", "V letters of changing depth, and single lines 0.3 wide, nails 0.25", [](Host& h) {
         h.Field(0.25f, {90, 50, 8});
         h.Use(Cone(0, 30, 8), 0);
         for (int i = 0; i < 5; ++i)
         {
             const float x = 10 + 15.f * i;
             // Two strokes that cross in the middle, 2.5 deep there and at the surface at their
             // ends. Their width thus swells from 0 to 2 * 2.5 * tan(30) = 2.89.
             h.Path({{x, 26, 8}, {x + 4, 32, 5.5f}, {x + 8, 38, 8}}), h.Path({{x + 8, 26, 8}, {x + 4, 32, 5.5f}, {x, 38, 8}});
         }
         h.Use(Ball(0.3), 1), h.Write("SERIAL 8054", 8, 16, 5, 7.8f), h.Use(Cone(0.1, 30, 4), 2), h.Write("BATCH 12 70", 8, 6, 5, 7.6f, 0.05f);
     }},
    {"g07", "helical bores with ramps, zigzag ramp into a slot", [](Host& h) {
         h.Field(0.25f, {90, 50, 25});
         h.Use(End(8), 0), h.Helix(20, 25, 7, 25, 5, 4);
         h.Use(End(10), 1), h.e->BufferedCircularSweepCut({{53, 25, 25}, {}}, 360 * 4, {45, 25, 25}, {0, 0, 1}, -14, 0);
         // Each pass sinks by 4. The last one stays at 13 and levels the ramp left by the one
         // before.
         h.Use(End(6), 2), h.Path({{75, 8, 25}, {75, 42, 21}, {75, 8, 17}, {75, 42, 13}, {75, 8, 13}});
     }},
    {"g08", "heat sink: fins 0.8 thick at 25 degrees, cutter 3", [](Host& h) {
         h.Field(0.25f, {70, 50, 20});
         h.Use(End(3), 0);
         const float c = std::cos(0.436f), s = std::sin(0.436f);
         for (int i = -12; i <= 12; ++i)
         {
             // The rows are 3.8 apart across their direction, which with a cutter of 3 leaves fins
             // of 0.8.
             const float x = 35 - s * 3.8f * i, y = 25 + c * 3.8f * i;
             for (const float z : {14.f, 8.f})
                 h.Cut({x - 60 * c, y - 60 * s, z}, {x + 60 * c, y + 60 * s, z});
         }
     }},
    {"g09", "plate turned by 15 degrees, outline of arcs, chamfers everywhere", [](Host& h) {
         h.Field(0.2f, {90, 70, 12});
         const auto at = [](float x, float y) { return P{45 + 0.9659f * x - 0.2588f * y, 35 + 0.2588f * x + 0.9659f * y, 0}; };
         const Outline o{at(-32, -20), at(32, -20), at(32, 12), at(12, 20), at(-32, 20)};
         h.Use(End(10), 0);
         for (const float more : {45.f, 37.f, 29.f, 21.f, 14.f, 7.f, 0.f})
             h.Around(o, 5 + more, 4);
         h.Use(Drill(8), 1), h.Hole(at(-20, -8).x, at(-20, -8).y, -3), h.Hole(at(20, -8).x, at(20, -8).y, -3);
         h.Use(End(6), 2), h.Disc(at(0, 2).x, at(0, 2).y, 9, 3, 6);
         // The cone's middle stays 1.5 inside each bore's radius, 9 - 1.5 and 4 - 1.5, and 1.5
         // outside the outline, so the chamfers all get the same size.
         h.Use(Cone(1, 45, 10), 3), h.Around(o, 1.5f, 10), h.Circle(at(0, 2).x, at(0, 2).y, 7.5f, 10);
         for (const float x : {-20.f, 20.f})
             h.Circle(at(x, -8).x, at(x, -8).y, 2.5f, 10);
     }},
    {"g10", "T slots, dovetail and lollipop: seen from above", [](Host& h) {
         h.Field(0.25f, {80, 60, 25});
         h.Use(End(8), 0), h.Cut({15, -6, 10}, {15, 66, 10}), h.Cut({45, -6, 12}, {45, 40, 12});
         // The slots of 8 are milled first, so that the neck of 7 finds room while the disc of 15
         // widens them below.
         h.Use(Disc(15, 6, 7), 1), h.Cut({15, -10, 10}, {15, 70, 10}), h.Cut({45, -10, 12}, {45, 40, 12});
         h.Use(Lollipop(8, 5), 2), h.Cut({68, -8, 14}, {68, 68, 14});
     }},
    {"g11", "inches, 40 away from the origin: pocket, letters, V groove, bores", [](Host& h) {
         const float x = 40, y = -25, z = 12;
         h.Field(0.01f, {x + 4, y + 3, z + 1}, {x, y, z});
         h.Use(End(0.5), 0), h.Pocket(x + 0.4f, y + 0.4f, x + 2, y + 2, 0.35f, 0.25f, z + 1, z + 0.5f, 0.25f);
         h.Use(Bull(0.375, 0.0625), 1), h.Pocket(x + 2.3f, y + 0.4f, x + 3.6f, y + 1.4f, 0.25f, 0.1875f, z + 1, z + 0.6f, 0.2f);
         h.Use(Drill(0.201), 2);
         for (const float u : {2.4f, 2.9f, 3.4f})
             h.Hole(x + u, y + 1.9f, z - 0.1f, z + 2);
         h.Use(Cone(0, 45, 0.5), 3), h.Write("A4", x + 0.5f, y + 2.3f, 0.4f, z + 0.95f);
         for (const float u : {2.4f, 2.9f, 3.4f})
             h.Hole(x + u, y + 1.9f, z + 0.86f, z + 2);
     }},
    {"g12", "box set as a mesh, turned by 30 degrees", [](Host& h) {
         h.Model(VerifierUtil::QDV_FM_FIELD, 0.25f);
         h.e->SetMesh(Box({0, 0, 0}, {60, 40, 18}, 0.5236f, {25, 5, 0}), 0.01f, {}, {});
         h.Look({0, 0, 0}, {80, 70, 18});
         const auto at = [](float x, float y, float z) { return P{25 + 0.866f * x - 0.5f * y, 5 + 0.5f * x + 0.866f * y, z}; };
         h.Use(End(8), 0);
         for (float r = 2; r <= 8; r += 4)
             for (const float z : {13.f, 9.f})
                 h.Path({at(20 - r, 20 - r, z), at(40 + r, 20 - r, z), at(40 + r, 20 + r, z), at(20 - r, 20 + r, z), at(20 - r, 20 - r, z)});
         h.Use(Ball(6), 1), h.Cut(at(-5, 1.2f, 14), at(65, 1.2f, 14));
     }},
    {"g13", "round stock: pocket, pattern of holes, flat", [](Host& h) {
         h.Model(VerifierUtil::QDV_FM_FIELD, 0.25f);
         h.e->SetStockCylinder(15, 30, {30, 30, 0}, {0, 0, 1}, {}, {});
         h.Look({0, 0, 0}, {60, 60, 15});
         h.Use(End(10), 0), h.Disc(30, 30, 14, 5, 8), h.Cut({-8, 2, 5}, {68, 2, 5});
         h.Use(Drill(5), 1);
         for (int i = 0; i < 8; ++i)
             h.Hole(30 + 21 * std::cos(i * kPi / 4 + 0.2f), 30 + 21 * std::sin(i * kPi / 4 + 0.2f), -3);
     }},
    {"g14", "coarse preview: nails of 2 for a part of 200", [](Host& h) {
         h.Field(2, {200, 150, 40});
         h.Use(End(20), 0), h.Pocket(20, 20, 120, 130, 14, 10, 40, 20, 10), h.Use(Bull(16, 4), 1), h.Pocket(135, 20, 185, 80, 12, 8, 40, 22, 10);
         // The hole starts at 60, because the default of 30 would lie inside this stock. With an
         // offset of 0 the cone's tip follows the pocket's edge, 3 deep, which makes a chamfer of
         // 3.
         h.Use(Drill(12), 2), h.Hole(160, 110, -5, 60), h.Use(Cone(0, 45, 24), 3), h.Hole(160, 110, 40 - 9, 60), h.Around(Reversed(Rect(20, 20, 120, 130)), 0, 37);
     }},
    {"g15", "watch bridge: nails 0.05, part 20, bores, steps, bevels", [](Host& h) {
         h.Field(0.05f, {20, 14, 2});
         h.Use(End(2), 0), h.Round(1, 1, 19, 13, 4, 1), h.Disc(7, 7, 3, 1, 1.2f), h.Disc(13.5f, 7, 2, 1, 0.8f);
         h.Use(Drill(0.6), 1);
         for (const auto& [x, y] : {std::pair(4.f, 4.f), {16.f, 4.f}, {10.f, 11.f}, {7.f, 7.f}})
             h.Hole(x, y, -0.5f, 4);
         h.Use(Cone(0, 45, 1), 2), h.Circle(7, 7, 3, 1.85f), h.Circle(13.5f, 7, 2, 1.85f), h.Round(2, 2, 18, 12, 3, 1.85f);
     }},
    {"g16", "flank milling: a leaning end mill along a twisted wall", [](Host& h) {
         h.Field(0.25f, {80, 50, 25});
         h.Use(End(10), 0);
         for (const float z : {17.f, 9.f})
             for (float y = 38; y <= 58; y += 7)
                 h.Cut({-8, y, z}, {88, y, z});
         h.Use(End(10), 1);
         F last{};
         for (int i = 0; i <= 48; ++i)
         {
             const float x = -8 + 2.f * i, lean = 0.1f + 0.25f * i / 48;
             const P axis = Normalized(P{0, std::sin(lean), std::cos(lean)});
             const F f{{x, 30 + 2 * std::sin(x / 12), 9}, Q::FromDirection(axis)};
             // The engine is called directly because the lean differs at both ends, while Cut has
             // one orientation for the two. The first pose is only stored, as there is nothing yet
             // to come from.
             if (i > 0)
                 h.e->BufferedCut(last, f);
             last = f;
         }
     }},
    {"g17", "dome finished with a leaning ball mill, stepover 0.5", [](Host& h) {
         const auto f = [](float x, float y) { return 20 - 0.008f * ((x - 35) * (x - 35) + 1.5f * (y - 30) * (y - 30)); };
         h.Field(0.25f, {70, 60, 22});
         h.Use(Ball(8), 1);
         const Q q = Q::FromDirection(Normalized(P{0.3f, 0.2f, 1}));
         const P axis = Normalized(P{0.3f, 0.2f, 1});
         for (float y = 2; y <= 58; y += 0.5f)
         {
             std::vector<P> path;
             for (float x = 2; x <= 68; x += 1)
             {
                 const P n = Normalized(P{0.016f * (x - 35), 0.024f * (y - 30), 1});
                 // From the surface along its normal to the ball's centre, then back along the
                 // tool's axis to the tip. Finish can go straight down instead because its tool
                 // stands upright.
                 path.push_back(P{x, y, f(x, y)} + n * 4 - axis * 4);
             }
             h.Path(path, q);
         }
     }},
    {"g18", "colours by deviation: pocket too deep at one end, 0.1 left at a wall", [](Host& h) {
         h.Field(0.25f, {80, 60, 20});
         h.e->SetTarget(Target([](Host& t) { t.Field(0.25f, {80, 60, 20}), t.Use(End(10), 0), t.Pocket(15, 15, 65, 45, 6, 5, 20, 8, 6); }), false);
         // Differs from the target in two places: the wall at 64.9 keeps 0.1, and the slot at 7.9
         // is 0.1 too deep.
         h.Use(End(10), 0), h.Pocket(15, 15, 64.9f, 45, 6, 5, 20, 8, 6), h.Cut({25, 30, 7.9f}, {55, 30, 7.9f});
         // The cuts have to run before the deviation is calculated, or it would be that of the
         // uncut stock.
         h.Go(), h.e->CalculateGougeExcess(), h.e->GetColorScheme(VerifierUtil::WDM_DEVIATION)->ScaleValues(0.05f), h.e->SetDrawMode(VerifierUtil::WDM_DEVIATION);
     }},
    {"g19", "colours by tool: six tools on one floor", [](Host& h) {
         h.Field(0.25f, {90, 60, 15});
         h.e->SetDrawMode(VerifierUtil::WDM_TOOL);
         h.Use(End(16), 0), h.Disc(45, 30, 24, 8, 8);
         for (int i = 1; i < 6; ++i)
             h.Use(End(12 - 1.5 * i), i), h.Cut({45, 30, 8}, {45 + 30 * std::cos(1.2f * i), 30 + 20 * std::sin(1.2f * i), 8});
     }},
    {"g20", "hexagon mesh: 30 pockets with walls of 0.5", [](Host& h) {
         h.Field(0.2f, {70, 60, 8});
         h.Use(End(2), 0);
         for (int i = 0; i < 6; ++i)
             for (int k = 0; k < 5; ++k)
                 for (const float r : {3.2f, 1.8f})
                     h.Around(Reversed(Polygon(10 + 9.6f * i + 4.8f * (k % 2), 10 + 8.3f * k, r + 2, 6, kPi / 6)), 1, 3);
     }},
    {"g21", "core with steep free-form walls on levels 0.3 apart, corner tool R1", [](Host& h) {
         h.Field(0.25f, {80, 60, 25});
         h.Use(End(16), 0);
         for (const float z : {19.f, 13.f, 7.f})
             for (const float more : {24.f, 14.f, 4.f})
                 h.Round(16 - more, 14 - more, 64 + more, 46 + more, 6 + more, z);
         h.Use(Bull(8, 1), 1);
         for (float z = 24.7f; z >= 5; z -= 0.3f)
         {
             // The distance falls with the square of the height, from 7.3 at the foot to 2.64 at
             // the top, so the walls curve inwards. The corner radius changes along with it.
             const float d = 4 + 3.2f - 0.012f * (z - 5) * (z - 5) + 0.1f;
             h.Round(20 - d, 18 - d, 60 + d, 42 + d, 2 + d, z);
         }
     }},
    {"g22", "face milled with 40 mm, slots crossing, steps of 0.05", [](Host& h) {
         h.Field(0.3f, {100, 80, 20});
         // Neighbouring passes overlap and the lowest one wins, which leaves steps of 0.05 at y =
         // 28 and 0.07 at y = 68.
         h.Use(End(40), 0), h.Cut({-25, 18, 19}, {125, 18, 19}), h.Cut({125, 48, 18.95f}, {-25, 48, 18.95f}), h.Cut({-25, 70, 19.02f}, {125, 70, 19.02f});
         h.Use(End(10), 1), h.Cut({-6, 20, 12}, {106, 60, 12}), h.Cut({30, -6, 14}, {60, 86, 10});
     }},
    {"g23", "spline slots in small arcs, ball mill 4, with a ramp at both ends", [](Host& h) {
         h.Field(0.25f, {90, 60, 12});
         h.Use(Ball(4), 0);
         for (int k = 0; k < 3; ++k)
         {
             std::vector<P> path;
             for (int i = 0; i <= 120; ++i)
             {
                 const float x = 10 + 70 * i / 120.f;
                 // The nearer end decides the height: 0.5 deeper for each unit along x, until 8 is
                 // reached after 8 units.
                 path.push_back({x, 14 + 15 * k + 6 * std::sin(x / 7 + k), std::max(8.f, 12 - 0.5f * std::min(x - 10, 80 - x))});
             }
             h.Path(path);
         }
     }},
    {"g25", "fillet of three nail distances around a boss and in a ring", [](Host& h) {
         h.Field(0.5f, {50, 50, 10});
         h.Use(Bull(8, 1.5), 0), h.Circle(25, 25, 8, 4), h.Circle(25, 25, 17, 6);
     }},
    {"g24", "counterbores that overlap, spot faces on a slope", [](Host& h) {
         h.Field(0.25f, {80, 50, 25});
         h.Use(Ball(12), 0);
         for (float y = -4; y <= 54; y += 0.8f)
             h.Cut({-8, y, 6 + 4}, {88, y, 18 + 4 - 3});
         h.Use(End(10), 1);
         // The first two are 8 apart and overlap with a mill of 10; the last two, 14 apart, do
         // not.
         for (const float x : {15.f, 23.f, 50.f, 64.f})
             h.Hole(x, 18, x / 6 + 4), h.Hole(x, 36, x / 6 + 2);
         h.Use(Drill(5), 2);
         for (const float x : {15.f, 23.f, 50.f, 64.f})
             h.Hole(x, 18, -3), h.Hole(x, 36, -3);
     }},
};

int main(int count, char** words)
{
    // Without arguments it only lists the jobs. Otherwise the last word is the folder and the
    // words before it select jobs.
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
            // A new engine for each job, inside the try block, so that a job that fails leaves
            // nothing behind for the next one.
            Host host;
            const auto start = Clock::now();
            // The job's last moves are still buffered and have to run before the simulation is
            // declared ended and drawn.
            job.run(host), host.Go(), host.e->OnSimulationEnded();
            const auto cut = Clock::now();
            const std::string name = folder + "/" + job.name;
            // The two standard pictures are made only if no word asked for a view of its own.
            if (views.empty())
                for (const auto& [side, turn] : {std::pair("-a", 30.f), {"-b", 200.f}})
                {
                    host.view.turn = turn;
                    canvas.Draw(*host.e, host.view, name + side + ".png");
                }
            for (const auto& text : views)
            {
                View v = host.view;
                // Reading stops at the first value that is missing, and the rest keep what Look
                // has set. "10,20" only moves the centre in x and y.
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
        // Shows each job as soon as it is done, and keeps the lines so far if a later job brings
        // down the process.
        std::fflush(stdout);
    }
    // 0 as the exit code means that no wanted job threw.
    return failures;
}
