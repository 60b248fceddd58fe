// axes FIRST COUNT [v]: finishing paths of leaning and swinging tools, cut in several ways and judged by outlines.
// axes dump FIRST COUNT: a line of nails' sums for each, to compare two versions.
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/moves/qdCircularSweepMove.h"
#include "qdVerifierUtil/src/moves/qdLinearMove.h"
#include "settings/qdDebugSettings.h"
#include "tests/qdVerifierCore/src/engine/programs/Nail.h"
#include "tests/qdVerifierCore/src/engine/programs/Program.h"
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <numbers>
#include <random>
using namespace Verifier;
using namespace Verifier::Programs;
using Point = cadcam::qdTPoint3d<float>;

// Random finishing paths are cut in a 16-unit cube and checked against a computed truth and
// against the same job run in other ways. Draw turns a seed into a Job, a chain of Steps in which
// each begins where the last one ended. Simulate runs a Job as a Way describes and gives back
// nails in the job's own units. Judge compares these with Truth, which knows nothing of the
// engine, and names the first fault. main goes through the seeds and, if asked, shortens a faulty
// job. Environment variables narrow or sharpen the checks.
struct Step
{
    Vector from, to, a, b; // axes of length 1
    // Simulate and Truth both leave out rapid steps, though they still count when pauses are
    // placed.
    bool isRapid = false;
    // Anything but zero makes the step an arc; then the axis stays at a, and center and height
    // count.
    double sweep = 0; // degrees about Z through the centre
    Vector center{};
    // Rise along Z over the whole sweep, spread evenly.
    double height = 0;
};
// What a seed decides. Steps hold absolute positions, so a step can be taken out without moving
// the others.
struct Job
{
    int kind;
    // The meaning of s depends on kind: corner radius of a bull mill, ball radius of a taper ball,
    // neck radius of a dovetail. The profile ends at height h, and shaft and holder go on top.
    double r, s, h;
    bool isMesh;
    bool hasShaft;
    // Counts only together with hasShaft; both are checked wherever it is used.
    int shaftCuts = 0;
    VerifierUtil::WorkpieceRepresentations model;
    double precision;
    double tolerance;
    std::vector<Step> steps;
};
// How to run a job. The defaults are the base run that the others are compared with, and each way
// changes something that should leave the shape alone.
struct Way
{
    const char* name = "base";
    int threads = 1;
    bool isBuffered = true;
    bool isSplit = false;
    // A pause needs material that is already cut, so ways with a pause go with isBuffered = false.
    int pause = 0; // 1 undo, 2 reload, 3 ask
    double scale = 1;
    // In the job's units, added before scaling.
    Vector shift{};
    bool isSafe = false; // volume tracking
    // A negative model or mesh keeps what the job has; for mesh, 0 and 1 force a smooth or a
    // meshed tool.
    int model = -1;
    int mesh = -1;
};

// Builds the outline as points of radius and height, closed on the axis at the top. All lengths
// grow with k, so a scaled tool keeps its shape.
Mill MakeMill(const Job& j, double k, bool isMesh)
{
    const double r = j.r * k, s = j.s * k, h = j.h * k;
    const Point2 top{0, h};
    Mill m;
    switch (j.kind)
    {
    // Three of the ten kinds are balls, so they come up more often than the others.
    case 0: case 1: case 2: m = Mill().Arc({0, r}, {r, r}, false).Line({r, h}).Line(top); break; // ball
    case 3: m = Mill().Line({r - s, 0}).Arc({r - s, s}, {r, s}, false).Line({r, h}).Line(top); break; // bull
    case 4: m = Mill().Line({r, 0}).Line({r, h}).Line(top); break;
    case 5: // taper ball
    {
        // The ball ends where its tangent leans by a, at radius s cos a and height s - s sin a, so
        // the cone goes on from there without a kink.
        const double a = 0.1, c = std::cos(a), q = std::sin(a);
        m = Mill().Arc({0, s}, {s * c, s - s * q}, false).Line({s * c + (h - s + s * q) * std::tan(a), h}).Line(top);
        break;
    }
    case 6: // lollipop
    {
        // The neck is 0.6 r wide and meets the ball where the circle has that width: for r = 1 at
        // height 1 + 0.8 = 1.8. Draw makes h at least 2 r + 1, so some neck is left above.
        const double n = r * 0.6, y = r + std::sqrt(r * r - n * n);
        m = Mill().Arc({0, r}, {n, y}, false).Line({n, h}).Line(top);
        break;
    }
    case 7: // barrel
    {
        // The flank has radius s at both ends and bulges between them. The arc's radius exceeds
        // half the height, which keeps the root real: for h = 10 and k = 1 it is 20, the root
        // 19.36, and the bulge 0.64.
        const double half = h / 2, arc = 15 * k + half;
        m = Mill().Line({s, 0}).Arc({s - std::sqrt(arc * arc - half * half), half}, {s, h}, false).Line(top);
        break;
    }
    // Widest at the bottom, so a level cut leaves material hanging over it.
    case 8: m = Mill().Line({r, 0}).Line({s, r}).Line({s, h}).Line(top); break; // dovetail
    default: m = Mill().Line({s, 0}).Line({r, h}).Line(top);
    }
    if (j.hasShaft)
        m.Top(kShaft, r * 0.8, 12 * k).Top(kHolder, r * 2, 9 * k);
    return isMesh ? m.AsMesh() : m;
}

// All draws come from one generator in a fixed order. A toss added, dropped or skipped changes
// everything after it, and with it the job a seed number stands for.
Job Draw(unsigned seed)
{
    // Multiplying by an odd number wraps around without collisions, so different seeds start the
    // generator differently.
    std::mt19937 random(seed * 2654435761u + 17);
    const auto toss = [&](int n) { return static_cast<int>(random() % n); };
    const auto real = [&](double a, double b) { return a + (b - a) * (random() / 4294967296.0); };
    const int rounding = toss(4); // whole, tenths, thousandths, none
    // Even "none" rounds, to a millionth.
    const auto round = [&](double x) {
        const double q = rounding == 0 ? 1 : rounding == 1 ? 10 : rounding == 2 ? 1000 : 1e6;
        return std::round(x * q) / q;
    };
    // Leaves three values of four alone and moves the others by at most 1e-7, 1e-5 or 1e-3, for
    // points that almost coincide.
    const auto nearly = [&](double x) { return toss(4) ? x : x + real(-1, 1) * std::array{1e-7, 1e-5, 1e-3}[toss(3)]; };
    Job j;
    j.kind = toss(10);
    const bool isFine = getenv("BALL"); // finishing paths of ball mills alone
    // The kind is tossed first and replaced afterwards, so the radius drawn next is the same with
    // and without BALL.
    if (isFine) j.kind = 0;
    j.r = std::max(0.5, round(real(0.6, 3.5)));
    j.s = j.r / 2;
    j.h = 2 * j.r + std::max(1.0, round(real(1, 14)));
    j.isMesh = toss(6) == 0 && !isFine;
    j.hasShaft = toss(3) == 0;
    j.shaftCuts = toss(4) == 0;
    j.model = std::array{VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK}[toss(3)];
    const bool isField = j.model == VerifierUtil::QDV_FM_FIELD;
    j.precision = std::array{1.0, 0.5, 0.5, 0.25}[toss(4)];
    j.tolerance = std::array{0.05, 0.01, 0.002}[toss(3)];
    Vector tip{round(real(0, 16)), round(real(0, 16)), round(real(4, 15))};
    // Gives an axis of length 1, leaning by up to most in X and in Y against 1 in Z.
    const auto drawAxis = [&](double most) {
        Vector v{round(real(-most, most)), round(real(-most, most)), 1};
        // Whole numbers of -1, 0 and 1 give axes that lie exactly upright, at 45 degrees or along
        // a diagonal of the cube.
        if (rounding == 0 && toss(2)) v = {double(toss(3) - 1), double(toss(3) - 1), 1};
        // Level and downward axes are kept from the field model, where an axis has to point up.
        if (!isField && toss(8) == 0) v.z = toss(2) ? 0 : -0.3;
        // With x and y both 0 a level axis would be the zero vector, which has no direction.
        if (v == Vector{}) v.z = 1;
        return cadcam::Normalized(v);
    };
    Vector axis = toss(4) == 0 ? Vector{0, 0, 1} : drawAxis(1);
    // A third of the headings are multiples of 45 degrees, parallel to the nails or diagonal to
    // them.
    const double angle = toss(3) == 0 ? toss(8) * std::numbers::pi / 4 : real(0, 6.28);
    Vector heading{std::cos(angle), std::sin(angle), real(-0.3, 0.3) * toss(2)};
    // From 2 to 13 steps in two of three jobs, otherwise up to 41.
    const int count = 2 + toss(toss(3) ? 12 : 40);
    // Drawn as an exponent, so short strides are as common as long ones: from 0.05 to 2.7. The
    // swing below is drawn alike, from 0.0025 to 0.5.
    const double stride = std::exp(real(-3, 1.0));
    const double swing = toss(isFine ? 8 : 3) == 0 ? 0 : std::exp(real(-6, -0.7));
    const bool noisy = toss(2);
    Vector turn{real(-1, 1), real(-1, 1), real(-0.5, 0.5)};
    for (int i = 0; i < count; ++i)
    {
        // Starts as a step that stands still; the cases below move its end.
        Step s{tip, tip, axis, axis};
        switch (toss(12))
        {
        case 0: break; // stands, maybe turns
        // Coarser rounding below can swallow this millionth and turn the step into a stand.
        case 1: s.to += heading * 1e-6; break;
        // One step in 72 runs far out of the stock and the next one starts out there. The other
        // tosses of this case fall through and reverse the heading, which then stays reversed.
        case 2: if (toss(6) == 0) { s.to += heading * 1e5; break; } [[fallthrough]];
        case 3: heading = heading * -1.0; [[fallthrough]];
        default: s.to += heading * (stride * real(0.5, 1.5));
        }
        for (int k = 0; k < 3; ++k) s.to[k] = nearly(round(s.to[k]));
        // A quarter turn in XY, (1, 0) to (0, -1). The end of this step is set already, so it
        // takes effect with the next one, as does the plunge along the axis below.
        if (toss(10) == 0) { heading = {heading.y, -heading.x, heading.z}; }
        if (toss(16) == 0) heading = axis * (toss(2) ? 1 : -1);
        if (swing && toss(5))
        {
            // The cross product is perpendicular to the axis, so adding a little of it tilts the
            // axis, and normalizing restores its length.
            s.b = cadcam::Normalized(axis + Cross(turn, axis) * swing);
            // For the field model an axis that would come too close to level stays as it was.
            if (isField && s.b.z < 0.15) s.b = axis;
            if (toss(12) == 0) turn = turn * -1.0;
        }
        // Starts from axis and not from s.b, so the noise replaces a swing drawn above instead of
        // adding to it.
        if (noisy && toss(3)) // as six digits leave it
            s.b = cadcam::Normalized(axis + Vector{real(-1, 1), real(-1, 1), real(-1, 1)} * std::array{2e-7, 1e-6, 1e-5, 1e-4}[toss(4)]);
        // Without PIVOT the toss is not made, and the seeds keep their usual jobs.
        if (getenv("PIVOT") && toss(3)) // about the ball's centre, as programs do it at corners
        {
            s.b = cadcam::Normalized(axis + Cross(turn, axis) * (swing + 0.05));
            if (isField && s.b.z < 0.15) s.b = axis;
            // The centre tip + axis * r has to stay put. With r = 2 and an axis going from (0, 0,
            // 1) to (0.6, 0, 0.8), the tip moves by (-1.2, 0, 0.4), and adding 2 b gives (0, 0, 2)
            // again.
            s.to = tip + (axis - s.b) * j.r;
            // Rounds about half of the coordinates, so the centre drifts by up to 0.0005 in each
            // of them.
            for (int k = 0; k < 3; ++k) s.to[k] = toss(2) ? s.to[k] : std::round(s.to[k] * 1000) / 1000;
        }
        else if (toss(10) == 0) // an arc, the axis stays
        {
            // The arc discards the end and the turn drawn above.
            s.b = axis;
            const double radius = std::max(0.5, round(real(0.5, 6)));
            const double where = toss(2) ? toss(4) * std::numbers::pi / 2 : real(0, 6.28);
            s.center = tip + Vector{std::cos(where), std::sin(where), 0} * radius;
            // Either 45 to 540 degrees in steps of 45, so more than a full circle too, or any
            // angle from 0.01 to 400. It is never 0, which would mean a straight step.
            s.sweep = (toss(2) ? 1 : -1) * (toss(2) ? 45.0 * (1 + toss(12)) : real(0.01, 400));
            s.height = toss(2) ? 0 : real(-2, 2);
            const double t = s.sweep * std::numbers::pi / 180;
            const Vector arm = tip - s.center;
            // The centre lies at the tip's height, so height alone sets the Z of the end. PoseAt
            // has to use the same formula, or the next step would not join.
            s.to = s.center + Vector{arm.x * std::cos(t) - arm.y * std::sin(t), arm.x * std::sin(t) + arm.y * std::cos(t), s.height};
        }
        // Goes before s and returns to tip, so s still starts where it should. The way back cuts
        // in half of the cases.
        if (toss(15) == 0) // away and back
        {
            Step up{tip, tip + axis * 25.0, axis, axis, true};
            Step down{up.to, tip, axis, axis, toss(2) == 0};
            j.steps.push_back(up);
            j.steps.push_back(down);
        }
        j.steps.push_back(s);
        tip = s.to;
        axis = s.b;
    }
    return j;
}

// Turns evenly from a to b in their common plane. atan2 of cross and dot stays exact for tiny
// angles, where an arc cosine would not. With no angle both sines vanish and nothing could be
// normalized, so a is returned.
Vector AxisAt(const Step& s, double t)
{
    const double angle = std::atan2(Length(Cross(s.a, s.b)), Dot(s.a, s.b));
    if (angle < 1e-9) return s.a;
    return cadcam::Normalized(s.a * std::sin((1 - t) * angle) + s.b * std::sin(t * angle));
}
// Tip and axis at part t of a step, 0 at its start and 1 at its end. Truth and the split way share
// it, so both follow the same path.
Move::Pose PoseAt(const Step& s, double t)
{
    if (s.sweep == 0) return {s.from + (s.to - s.from) * t, AxisAt(s, t)};
    const double w = s.sweep * t * std::numbers::pi / 180;
    const Vector arm = s.from - s.center;
    return {s.center + Vector{arm.x * std::cos(w) - arm.y * std::sin(w), arm.x * std::sin(w) + arm.y * std::cos(w), s.height * t}, s.a};
}

// Decides from the smooth outline, even for mesh tools, whether the tool passes a point. It keeps
// a reference to the job, which must outlive it, and lengths and turns have an entry for each
// step, rapid ones too.
struct Truth
{
    const Job& job;
    Mill mill;
    Parts parts;
    std::vector<double> lengths, turns;
    explicit Truth(const Job& j) : job(j), mill(MakeMill(j, 1, false)), parts(kFlute | (j.shaftCuts && j.hasShaft ? kShaft : 0))
    {
        for (const Step& s : j.steps)
        {
            // For a helix, arc plus rise is a little more than the real length. Near needs an
            // upper bound, so that is fine.
            lengths.push_back(s.sweep ? std::abs(s.sweep) * std::numbers::pi / 180 * Length(s.from - s.center) + std::abs(s.height) : Length(s.to - s.from));
            turns.push_back(std::atan2(Length(Cross(s.a, s.b)), Dot(s.a, s.b)));
        }
    }
    // Tells whether the tool, grown by d or shrunk by a negative d, touches p between t - half and
    // t + half. It looks at the middle, and halves the range unless the tool is too far away to
    // arrive in time.
    bool Near(std::size_t i, const Vector& p, double d, double t, double half) const
    {
        const Move::Pose pose = PoseAt(job.steps[i], t);
        const Point2 at = pose.Locate(p);
        const double reserve = mill.GetDistance(at, parts) - d;
        if (reserve < 0) return true;
        // The most p can move against the tool within half: the way of the tip plus the turn times
        // the distance from the tip. For a straight step of 8 it is 4 at first; a tool 5 away is
        // ruled out at once, one 3 away needs both halves.
        const double reach = half * (lengths[i] + turns[i] * (Length(at) + half * lengths[i]));
        // The floor of 0.002 ends the recursion, so a touch shallower than that can go unnoticed.
        if (reach <= std::max(reserve, 0.002)) return false;
        return Near(i, p, d, t - half / 2, half / 2) || Near(i, p, d, t + half / 2, half / 2);
    }
    /// 1 there, 0 gone, -1 near a surface
    int Find(const Vector& p, double tol, bool isField) const
    {
        // A point is gone if the tool shrunk by tol still covers it, and there if the tool grown
        // by tol never reaches it. Anything between is too close to a surface to judge.
        bool surely = false, maybe = false;
        for (std::size_t i = 0; i < job.steps.size() && !surely; ++i)
        {
            if (job.steps[i].isRapid) continue;
            if (!isField)
            {
                // The grown tool goes first: if it stays away, the shrunk one needs no look.
                if (!Near(i, p, tol, 0.5, 0.5)) continue;
                maybe = true;
                surely = Near(i, p, -tol, 0.5, 0.5);
                continue;
            }
            // In the field model a tool that passes below a point also takes what is above, so the
            // column is searched downwards. The reach of 0.3 exceeds the step of 0.25, so a tool
            // between two samples gives at least a maybe.
            Vector q = p;
            for (q.z = p.z; q.z > 0 && !surely; q.z -= 0.25)
                if (Near(i, q, 0.3, 0.5, 0.5)) { maybe = true; surely = Near(i, q, -tol, 0.5, 0.5); }
        }
        return surely ? 0 : maybe ? -1 : 1;
    }
};

struct Result { std::vector<Nail> nails; std::string reports; double volume; };

// Runs a job in a fresh engine. Points are shifted and scaled on the way in, and nails and volume
// are converted back, so results of different ways can be compared directly.
Result Simulate(const Job& j, const Way& w)
{
    const double k = w.scale;
    const auto model = w.model < 0 ? j.model : static_cast<VerifierUtil::WorkpieceRepresentations>(w.model);
    qdDebugSettings::SetValue(L"ParallelSolidThreadCount", std::to_wstring(w.threads));
    qdvRecordedEngine engine;
    engine.ForceDataModel(model);
    // Precision and tolerance scale with the lengths, or a job in inches would be cut far more
    // coarsely.
    engine.SetPrecision(float(j.precision * k));
    engine.SetCuttingTolerance(float(j.tolerance * k));
    const auto tell = [&](const Vector& p) { return Point((p + w.shift) * k); };
    engine.SetStockCube(tell({0, 0, 0}), tell({16, 16, 16}), tell({0, 0, 0}), tell({16, 16, 16}));
    if (w.isSafe) engine.EnableVolumeTracking(true);
    const Mill mill = MakeMill(j, k, w.mesh < 0 ? j.isMesh : w.mesh);
    engine.SetTool(mill.Make(), 0);
    const bool cutsShaft = j.shaftCuts && j.hasShaft;
    engine.SetToolBehavior(MakeBehavior(kFlute | (cutsShaft ? kShaft : 0), 0, false), false);
    Result result;
    std::vector<VerifierUtil::VerificationResult> results;
    // Shift and scale apply to the tip alone; the axis is a direction.
    const auto frame = [&](const Vector& p, const Vector& a) -> Frame { return {tell(p), MATH::Quaternion<float>::FromDirection(Point(a))}; };
    int number = 0;
    for (const Step& s : j.steps)
    {
        ++number;
        if (s.isRapid) continue; // only leaves and comes back
        std::vector<std::unique_ptr<VerifierUtil::qdMove>> moves;
        // Comes before isSplit, so arcs are never split.
        if (s.sweep)
            moves.push_back(std::make_unique<VerifierUtil::qdCircularSweepMove>(frame(s.from, s.a), float(s.sweep), tell(s.center), Point(0, 0, 1), float(s.height * k), 0.f));
        else if (w.isSplit)
        {
            // Two halves that meet in the pose halfway should cut what the whole step cuts.
            const auto m = PoseAt(s, 0.5);
            moves.push_back(std::make_unique<VerifierUtil::qdLinearMove>(frame(s.from, s.a), frame(m.tip, m.axis)));
            moves.push_back(std::make_unique<VerifierUtil::qdLinearMove>(frame(m.tip, m.axis), frame(s.to, s.b)));
        }
        else
            moves.push_back(std::make_unique<VerifierUtil::qdLinearMove>(frame(s.from, s.a), frame(s.to, s.b)));
        // Called twice by the undo way, so the moves stay in their vector.
        const auto make = [&] { for (auto& m : moves) if (w.isBuffered) engine.BufferMove(*m); else engine.SimulateMove(*m); };
        if (w.pause == 1 && number % 3 == 0)
        {
            // Makes the moves and a cut right across the stock, then takes both back. The moves
            // are made once more below, so nothing of the detour may be left.
            const auto point = engine.CreateRestorePoint();
            make();
            engine.SimulateMove(VerifierUtil::qdLinearMove(frame({0, 8, 8}, s.a), frame({16, 8, 6}, s.a)));
            engine.Restore(point);
        }
        make();
        if (w.pause == 2 && number % 5 == 0)
        {
            misc::qdMemoryIOStream stream;
            engine.SaveSimulation(stream, nullptr);
            // Writing leaves the position at the end; loading has to start at the front.
            stream.SetPosition(0);
            engine.LoadSimulation(stream, nullptr);
        }
        if (w.pause == 3)
        {
            // Overwritten after the loop. What matters here is that asking in between must not
            // change the result.
            if (!getenv("NOVOLUME")) result.volume = engine.GetCurrentStockVolume();
            if (number % 4 == 0 && getenv("CHUNKS")) { std::vector<int> ids; engine.GetChunks(ids); }
        }
    }
    // Buffered moves are cut here, so it has to come before the end of the simulation and the
    // reading of nails.
    if (w.isBuffered) engine.SimulateBufferedCuts(results);
    engine.OnSimulationEnded();
    result.volume = engine.GetCurrentStockVolume() / (k * k * k);
    // The engine knows the shifted and scaled stock, so the offset is given in its units; the
    // lengths are divided by k afterwards.
    result.nails = ReadNails(engine, w.shift * k);
    for (Nail& n : result.nails) { n.foot = n.foot * (1 / k); for (double& p : n.points) p /= k; }
    return result;
}

/// Where two differ by more than a length, the middle of that and who has material there.
struct Difference { std::size_t nail; double middle, length; bool firstHas; };
// Cuts each nail at the points of both results. Between two neighbouring cuts neither changes, so
// the middle speaks for the whole piece. With points {2, 10} and {2, 9.5} the piece from 9.5 to 10
// is tested at 9.75, where just one has material.
std::vector<Difference> Compare(const Result& a, const Result& b, double least)
{
    std::vector<Difference> all;
    // Nails can't be paired if their counts differ, so one huge difference stands for everything.
    if (a.nails.size() != b.nails.size()) return {{0, 0, 1e9, false}};
    for (std::size_t i = 0; i < a.nails.size(); ++i)
    {
        std::vector<double> cuts = a.nails[i].points;
        cuts.insert(cuts.end(), b.nails[i].points.begin(), b.nails[i].points.end());
        std::ranges::sort(cuts);
        for (std::size_t k = 0; k + 1 < cuts.size(); ++k)
        {
            const double length = cuts[k + 1] - cuts[k], m = (cuts[k] + cuts[k + 1]) / 2;
            if (length > least && a.nails[i].HasMaterial(m) != b.nails[i].HasMaterial(m))
                all.push_back({i, m, length, a.nails[i].HasMaterial(m)});
        }
    }
    return all;
}

void Print(const Job& j)
{
    std::printf("  kind %d r %g s %g h %g mesh %d shaft %d cuts %d model %d precision %g tolerance %g\n", j.kind, j.r, j.s, j.h, j.isMesh, j.hasShaft, j.shaftCuts, j.model, j.precision, j.tolerance);
    for (const Step& s : j.steps)
        std::printf("  %s(%.8g %.8g %.8g)->(%.8g %.8g %.8g) axis (%.6g %.6g %.6g)->(%.6g %.6g %.6g) sweep %g about (%g %g) h %g\n", s.isRapid ? "rapid " : "", s.from.x, s.from.y, s.from.z, s.to.x, s.to.y, s.to.z, s.a.x, s.a.y, s.a.z, s.b.x, s.b.y, s.b.z, s.sweep, s.center.x, s.center.y, s.height);
}

// Returns an empty text if all is well, else the first fault. The text starts with the name of the
// check and a colon, which main cuts out and passes back as only, to repeat that check alone.
std::string Judge(const Job& j, const std::string& only = "")
{
    char text[400];
    const bool isField = j.model == VerifierUtil::QDV_FM_FIELD;
    const Truth truth(j);
    const Result base = Simulate(j, {});
    // A mesh tool has flat facets where Truth has a smooth outline, so it gets more room.
    const double facets = j.isMesh ? 0.02 + 0.05 * j.precision : 0;
    // With precision 0.5, tolerance 0.01 and a smooth tool this is 0.04, and 0.0245 with TIGHT.
    const double tol = (getenv("TIGHT") ? 0.012 + 0.005 * j.precision : 0.02 + 0.02 * j.precision) + facets + j.tolerance;
    const auto want = [&](const char* name) { return only.empty() || only == name; };
    if (want("truth") && !getenv("ONLY"))
        for (const Nail& n : base.nails)
        {
            Vector p = n.foot;
            double last = 0;
            std::vector<double> ends = n.points;
            // The stock ends at 16, so the piece behind the last point is tested as well.
            ends.push_back(16);
            for (const double e : ends)
            {
                const double length = e - last, m = (e + last) / 2;
                last = e;
                // In a shorter piece no point would be tol away from both ends.
                if (length < 2 * tol) continue;
                // The middle and a point 1.5 tol inside each end: for a piece from 4 to 10 and tol
                // 0.04 these are 7, 9.94 and 4.06.
                for (double at : {m, e - 1.5 * tol, e - length + 1.5 * tol})
                {
                    if (p.x < tol || p.y < tol || p.x > 16 - tol || p.y > 16 - tol) { if (n.direction == 2) continue; }
                    p[n.direction] = at;
                    bool isBorder = false;
                    // Truth knows the tool but not the stock, so points close to its faces are
                    // left out.
                    for (int k = 0; k < 3; ++k) isBorder |= p[k] < tol || p[k] > 16 - tol;
                    if (isBorder) continue;
                    const int there = truth.Find(p, tol, isField);
                    if (there >= 0 && there != n.HasMaterial(at))
                    {
                        std::snprintf(text, sizeof text, "truth: %s at %g %g %g along %c", there ? "nothing, but should be material" : "material that was cut", p.x, p.y, p.z, "XYZ"[n.direction]);
                        return text;
                    }
                }
            }
        }
    std::vector<Way> ways;
    ways.push_back({.name = "threads", .threads = 4});
    ways.push_back({.name = "single", .isBuffered = false});
    ways.push_back({.name = "tracked", .isSafe = true});
    ways.push_back({.name = "split", .isSplit = true});
    if (!isField) ways.push_back({.name = "undo", .isBuffered = false, .pause = 1});
    ways.push_back({.name = "reload", .isBuffered = false, .pause = 2});
    ways.push_back({.name = "asked", .isBuffered = false, .pause = 3, .isSafe = !getenv("NOTRACK")});
    if (!j.isMesh) ways.push_back({.name = "inches", .scale = 1 / 25.4});
    ways.push_back({.name = "far", .shift = {1000, -1000, 500}});
    // Both values of !isMesh are at least 0, so the job's own choice is overridden.
    if (!isField) ways.push_back({.name = "meshed", .mesh = !j.isMesh});
    for (const Way& w : ways)
    {
        // ONLY picks a way by name; it also drops the check against truth and narrows the margin
        // below.
        if (!want(w.name) || (getenv("ONLY") && std::string(getenv("ONLY")) != w.name)) continue;
        const Result other = Simulate(j, w);
        // Floats far from zero or in other units round differently, and facets differ from arcs,
        // so these ways are compared more loosely.
        const bool isFar = w.scale != 1 || w.shift != Vector{} || w.mesh >= 0;
        for (const Difference& d : Compare(base, other, isFar ? 0.1 : 0.02 * j.precision + 1e-3))
        {
            const Nail& n = base.nails[d.nail];
            Vector p = n.foot;
            p[n.direction] = d.middle;
            // Truth settles who is wrong, and differences it can't settle are passed over. In the
            // plain case the margin is at most a quarter of the difference, so the middle, half of
            // it from either end, can still be judged.
            const int there = truth.Find(p, getenv("ONLY") ? j.tolerance * 1.1 + 0.003 : j.isMesh ? tol : w.mesh >= 0 ? tol + 0.05 * j.precision : isFar ? tol / 2 : std::min(0.005 + 0.01 * j.precision, d.length / 4), isField);
            if (there < 0) continue;
            // If base agrees with truth, the other way is at fault.
            std::snprintf(text, sizeof text, "%s: %s is wrong by %g at %g %g %g along %c: %s", w.name, there == d.firstHas ? "it" : "base", d.length, p.x, p.y, p.z, "XYZ"[n.direction], there ? "misses material" : "keeps material");
            return text;
        }
    }
    return {};
}

int main(int argc, char** argv)
{
    const bool dumps = !std::strcmp(argv[1], "dump");
    // Skips the word dump, so FIRST and COUNT stand at the same places in both modes.
    argv += dumps;
    const unsigned first = std::strtoul(argv[1], nullptr, 10), count = std::strtoul(argv[2], nullptr, 10);
    int faults = 0;
    for (unsigned n = first; n < first + count; ++n)
    {
        Job j = Draw(n);
        if (dumps)
        {
            const Result r = Simulate(j, {});
            double sum = 0, square = 0; int c = 0;
            // Squares show changes that cancel out in the sum: 3 and 5 add up to 8 like 4 and 4,
            // but give 34 instead of 32.
            for (const Nail& nail : r.nails) for (double p : nail.points) sum += p, square += p * p, ++c;
            std::printf("%u %d %.4f %.3f %.3f\n", n, c, sum, square, r.volume);
            continue;
        }
        std::string fault;
        try { fault = Judge(j); } catch (const std::exception& e) { fault = std::string("exception: ") + e.what(); }
        if (fault.empty()) continue;
        ++faults;
        std::printf("%u kind %d%s model %d p %g: %s\n", n, j.kind, j.isMesh ? "m" : "", j.model, j.precision, fault.c_str());
        if (argc > 3 || dumps)
        {
            const std::string name = fault.substr(0, fault.find(':'));
            // Tries to drop each step once, from the last to the first, and keeps the shorter job
            // if the same check still fails. Going backwards keeps the remaining indices valid.
            for (std::size_t i = j.steps.size(); i-- > 0;)
            {
                Job k = j;
                k.steps.erase(k.steps.begin() + i);
                if (!Judge(k, name).empty()) j = k;
            }
            std::printf("  %s\n", Judge(j, name).c_str());
            Print(j);
        }
        // Keeps what was found if a later seed brings the program down.
        std::fflush(stdout);
    }
    if (!dumps) std::printf("done %u +%u: %d faulty\n", first, count, faults);
}
