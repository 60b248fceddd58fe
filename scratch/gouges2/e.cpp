// Gouges against an outline: each must be where a tool was inside a target, name the first such move, and be as deep.
#include "Host.h"
#include <random>
#include <map>
// A target box, with a as its lower corner and b as its upper one; Inside relies on that order.
struct B { Point a, b; };
// One cut as the engine got it, with the tool radius and id, kept so that Swept can judge the
// reports without the engine.
struct Way { Point from, to; decltype(Host::Frame::rotation) turn; float r; int id; };
static double Inside(const B& t, const Point& p, bool pulled) // depth inside, negative outside
{
    // The depth is the distance to the nearest face. A pulled target has no bottom face here: in a
    // box from 0 to 10, the point 5, 5, 1 is 5 deep when pulled and 1 deep otherwise.
    double d = std::min({p.x - t.a.x, t.b.x - p.x, p.y - t.a.y, t.b.y - p.y, t.b.z - p.z});
    return pulled ? d : std::min<double>(d, p.z - t.a.z);
}
// how deep a place lies in what a move sweeps, roughly; negative outside
static double Swept(const Way& w, const Point& place)
{
    // The conjugate of a unit quaternion is its inverse, so this turns everything into the tool's
    // frame, where the axis is z.
    auto inv = w.turn; inv = {w.turn.w, -w.turn.x, -w.turn.y, -w.turn.z};
    double best = -1e9;
    Point p = inv.Rotate(place), a = inv.Rotate(w.from), b = inv.Rotate(w.to);
    const int n = 200;
    for (int i = 0; i <= n; ++i)
    {
        double t = double(i) / n, x = a.x + t * (b.x - a.x), y = a.y + t * (b.y - a.y), z = a.z + t * (b.z - a.z);
        // The tool is a cylinder with its tip at z and 70 long, the same length that Main gives
        // MakeEndMill; the two have to change together. The best of 201 positions along the move
        // counts.
        best = std::max(best, std::min({w.r - std::hypot(p.x - x, p.y - y), p.z - z, z + 70 - p.z}));
    }
    return best;
}
int Main(int c, char** v)
{
    int first = atoi(v[1]), count = atoi(v[2]); bool verbose = c > 3;
    int bad = 0;
    for (int s = first; s < first + count; ++s)
    {
        std::mt19937 r(s);
        auto pick = [&](std::initializer_list<float> l) { return l.begin()[r() % l.size()]; };
        auto m = kModels[r() % 3];
        const bool field = m == VerifierUtil::QDV_FM_FIELD;
        const bool pulled = r() % 2;
        const float nail = pick({1, 1, 0.5f});
        Host h({0, 0, 0}, {40, 40, 20}, nail, m);
        h.engine->SetMaxGougeExcessReportSize(100000);
        std::vector<VerifierUtil::TargetData> targets; std::vector<B> boxes;
        for (int i = 0; i < 2; ++i)
        {
            // The first box ends at x = 9 + 10 = 19 at most and the second starts at 20 or beyond,
            // so the two targets never overlap.
            float x = i * 20 + r() % 10, y = r() % 20, z = field || r() % 2 ? 0 : r() % 15;
            B b{{x, y, z}, {x + pick({1, 2, 5, 10}), y + pick({5, 10, 20}), std::min(20.f, z + pick({1, 3, 5, 20}))}};
            boxes.push_back(b); targets.push_back({Box(b.a, b.b), -0.1f, 0.1f});
        }
        h.engine->SetTargets(targets, pulled, true);
        std::vector<Way> ways;
        std::string log;
        char line[300];
        for (int i = 0; i < 5; ++i)
        {
            // The tool id is the move index plus one. The truth map below uses k + 1 as its key
            // and depends on this.
            int id = i + 1; float d = pick({3, 4, 6, 10, 16, 30});
            h.engine->SetTool(h.MakeEndMill(d, 70), id);
            h.engine->SetMoveID(i);
            auto a = h.At(r() % 40, r() % 40, pick({25, 10, 5})), b = h.At(r() % 40, r() % 40, pick({-1, -2, 0, 3, 10}));
            if (!field && r() % 2) a.rotation = b.rotation = r() % 2 ? decltype(a.rotation){0.9486833f, 0, 0.3162278f, 0} : decltype(a.rotation){0.7071068f, 0.7071068f, 0, 0};
            if (r() % 3 == 0) a.position = {b.position.x, b.position.y, 25};
            h.engine->Cut(a, b);
            ways.push_back({a.position, b.position, a.rotation, d / 2, id});
            snprintf(line, 300, "   move %d d %g from %g %g %g to %g %g %g axis %g %g %g\n", i, d, a.position.x, a.position.y, a.position.z, b.position.x, b.position.y, b.position.z, a.GetAxis().x, a.GetAxis().y, a.GetAxis().z); log += line;
        }
        std::string faults;
        std::map<std::pair<int, int>, double> told, truth; std::map<std::pair<int, int>, Point> where;
        const Reports g = h.engine->GetGougeList();
        for (auto& q : g)
        {
            Point p{q.x, q.y, q.z};
            // Deviations are negative inside a target, so the minimum is the deepest. A key seen
            // for the first time starts at 0, which stands for no gouge.
            auto& t = told[{q.toolId, q.target}]; t = std::min<double>(t, q.deviation);
            double depth = Inside(boxes[q.target], p, pulled && field);
            // A report 3 deep has deviation -3, so the sum with the depth from the outline is near
            // 0 when they agree.
            if (std::abs(depth + q.deviation) > 0.02) { snprintf(line, 300, "   wrong depth %g, is %g at %g %g %g move %d target %d\n", q.deviation, depth, p.x, p.y, p.z, (int)q.move, q.target); faults += line; }
            const int k = q.moveId;
            if (k < 0 || k >= 5) { snprintf(line, 300, "   no move %d\n", k); faults += line; continue; }
            const double eps = 0.02 + 0.05 * nail;
            // The reported move has to reach the point, within eps, and no earlier move may have
            // held it deeper than eps, since the first one there made the gouge.
            bool ok = Swept(ways[k], p) > -eps;
            for (int j = 0; j < k; ++j) ok &= Swept(ways[j], p) < eps + (field ? 0 : 0);
            if (!ok) { snprintf(line, 300, "   wrong move %d at %g %g %g deviation %g target %d:", k, p.x, p.y, p.z, q.deviation, q.target); faults += line; for (auto& w : ways) { snprintf(line, 300, " %.2f", Swept(w, p)); faults += line; } faults += "\n"; }
        }
        for (int t = 0; t < 2; ++t)
        {
            const B& b = boxes[t];
            const double step = 0.5;
            // Samples each target to find gouges that the engine may have left out. Points less
            // than 0.1 plus a nail distance deep are passed over, as a grid of nails can't be held
            // to them.
            for (float x = b.a.x + 0.25; x < b.b.x; x += step) for (float y = b.a.y + 0.25; y < b.b.y; y += step) for (float z = b.a.z + 0.25; z < b.b.z; z += step)
            {
                Point p{x, y, z};
                const double depth = Inside(b, p, pulled && field);
                if (depth < 0.1 + nail) continue;
                // The loop stops at the first move that holds the point, even if it holds it too
                // shallowly to be counted, so later moves are never blamed for it.
                for (int k = 0; k < 5; ++k)
                    if (double in = Swept(ways[k], p); in > 0) { auto& d = truth[{k + 1, t}]; if (-depth < d && in > nail) { d = -depth; where[{k + 1, t}] = p; } break; }
            }
        }
        // Asking told for a missing key gives 0, so a gouge with no report fails too. With a nail
        // distance of 1, a truth of -5 is a fault if told is -3 but passes if it is -4.
        for (auto& [key, d] : truth)
            if (d < told[key] - 1.5 * nail) { auto p = where[key]; snprintf(line, 300, "   tool %d target %d goes %g deep at %g %g %g, told %g\n", key.first, key.second, d, p.x, p.y, p.z, told[key]); faults += line; }
        if (!faults.empty())
        {
            ++bad;
            std::printf("%d %s pulled %d nail %g\n%s", s, Name(m), pulled, nail, faults.c_str());
            if (verbose) { for (auto& b : boxes) std::printf("   target %g %g %g to %g %g %g\n", b.a.x, b.a.y, b.a.z, b.b.x, b.b.y, b.b.z); std::printf("%s", log.c_str()); Print("", *h.engine); }
        }
    }
    std::printf("%d bad\n", bad);
    return 0;
}
int main(int c, char** v) try { return Main(c, v); } catch (const misc::qdException& e) { std::printf("threw %s\n", e.GetMessage().ToUtf8().c_str()); return 1; }
