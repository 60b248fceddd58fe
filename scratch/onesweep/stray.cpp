// How far the vertices of a mesh lie from what ball mills at any angle have swept, with UseSweepDistTriangulator and without.
#include "tests/api/MillingHost.h"
#include "settings/qdDebugSettings.h"
#include "meshes/qdTMesh.h"
#include <random>
#include <chrono>
#include <iostream>
#include <cstring>
using P = cadcam::qdTPoint3d<double>;
using F = cadcam::qdTPoint3d<float>;
// One cut as the engine gets it, kept so that vertices can be measured against it. The points are
// those of the tool's tip. The fields center and turn count only if arc is set.
struct Move { P from, to, axisFrom, axisTo; double r; bool arc = false; P center; double turn=0; };
// Position of the tip at t from 0 to 1. An arc turns the start about the z axis through center by
// turn * t, while z goes linearly from start to end.
P At(const Move& m, double t) {
    if (!m.arc) return m.from + (m.to - m.from) * t;
    const P s = m.from - m.center; const double a = m.turn * t;
    return m.center + P(s.x*std::cos(a) - s.y*std::sin(a), s.x*std::sin(a) + s.y*std::cos(a), 0) + P(0,0,(m.to.z-m.from.z)*t);
}
// Signed distance from p to the tool at t, negative inside. The centre of the ball lies r above
// the tip along the axis. Clamping h to 0..60 makes the tool a ball that continues as a cylinder
// above its centre.
double Dist(const Move& m, const P& p, double t) {
    const P a = Normalized(m.axisFrom * (1-t) + m.axisTo * t);
    const P c = At(m,t) + a * m.r; const double h = std::clamp(Dot(p - c, a), 0.0, 60.0);
    return Length(p - c - a*h) - m.r;
}
// Distance to the whole sweep: 65 samples find the rough place first, because the distance can
// have several minima along a move and the search below follows just one.
double Dist(const Move& m, const P& p) {
    double best = 1e9, bt = 0; const int n = 64;
    for (int i = 0; i <= n; ++i) if (double d = Dist(m,p,1.0*i/n); d < best) best = d, bt = 1.0*i/n;
    double lo = std::max(0.0, bt - 1.0/n), hi = std::min(1.0, bt + 1.0/n);
    // Each step drops a third of the interval, so after 40 steps about 1e-7 of it is left.
    for (int i = 0; i < 40; ++i) { double a = lo + (hi-lo)/3, b = hi - (hi-lo)/3; if (Dist(m,p,a) < Dist(m,p,b)) hi = b; else lo = a; }
    return std::min(best, Dist(m,p,(lo+hi)/2));
}
int main(int n, char** v) {
    const int first = n > 1 ? atoi(v[1]) : 1, count = n > 2 ? atoi(v[2]) : 20; const bool isTilted = n > 3 && *v[3] == 't';
    double total[2] = {}, off[2] = {}, far[2] = {}, worst[2] = {}, time[2] = {}; long tri[2] = {};
    for (int s = first; s < first + count; ++s) {
        // A new generator for each seed makes a scene's moves independent of the seed at which the
        // range starts.
        std::mt19937 random(s);
        const auto pick = [&](float a, float b) { return std::uniform_real_distribution<float>(a,b)(random); };
        MillingHost host({0,0,0},{40,40,20},1,VerifierUtil::QDV_FM_DEXELBLOCK);
        std::vector<Move> moves;
        const double diameter = s % 3 == 0 ? 4 : s % 3 == 1 ? 10 : 16;
        host.engine->SetTool(MillingHost::MakeBallMill(diameter), 0);
        for (int i = 0; i < 12; ++i) {
            Move m; m.r = diameter/2; m.from = {pick(-5,45),pick(-5,45),pick(6,18)}; m.to = {pick(-5,45),pick(-5,45),pick(6,18)};
            const auto lean = [&] { if (!isTilted) return P(0,0,1); const double a = pick(0,0.6f), b = pick(0,6.28f); return P(std::sin(a)*std::cos(b), std::sin(a)*std::sin(b), std::cos(a)); };
            m.axisFrom = m.axisTo = lean();
            // Half a turn ends opposite the start: from (10,10,8) about (15,14,8) leads to
            // (20,18,8). Arcs are left out for tilted tools, since the axis stays fixed here.
            if (!isTilted && i % 3 == 0) { m.arc = true; m.center = m.from + P(pick(3,12),pick(3,12),0); m.turn = 3.14159265358979323846; const P s = m.from - m.center; m.to = m.center - s; }
            const auto frame = [&](const P& p, const P& a) { MATH::Frame<float> f = MillingHost::At(p.x,p.y,p.z);
                // Rounding can lift a.z above 1, where acos gives no number. The turning axis is z
                // cross a, which vanishes for an upright tool and could not be normalized, hence
                // the x axis there.
                const double angle = std::acos(std::min(1.0,a.z)); const P axis = angle > 1e-9 ? Normalized(P(-a.y,a.x,0)) : P(1,0,0);
                f.rotation = MATH::Quaternion<float>(axis.x*std::sin(angle/2), axis.y*std::sin(angle/2), 0, std::cos(angle/2)); return f; };
            const auto a = frame(m.from,m.axisFrom), b = frame(m.to,m.axisTo);
            // The axes are read back from the float frames, so that Dist measures with the
            // directions the engine got.
            m.axisFrom = P(a.GetAxis()); m.axisTo = P(b.GetAxis());
            if (m.arc) host.engine->CircularCut(a, b, F(m.center), {0,0,1}); else host.engine->Cut(a,b);
            moves.push_back(m);
        }
        // Both rounds mesh the same stock, so their numbers differ by the setting and not by the
        // cuts.
        for (int w = 0; w < 2; ++w) {
            qdDebugSettings::SetValue(L"UseSweepDistTriangulator", w ? L"1" : L"0");
            const auto start = std::chrono::steady_clock::now();
            const auto mesh = host.engine->GetMesh(nullptr,0,false);
            time[w] += std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
            tri[w] += mesh->GetTrianglesCount();
            for (const auto& q : mesh->GetPoints()) {
                const P p(q);
                const double box = std::min({p.x,p.y,p.z,40-p.x,40-p.y,20-p.z});
                // Vertices within 0.5 of a plane of the stock's box may belong to its uncut faces,
                // which no sweep has made, so they do not count.
                if (std::abs(box) < 0.5) continue;
                // The stock has lost the union of the sweeps, so the nearest one counts. A vertex
                // deep inside one sweep gets a negative d and is caught by its size.
                double d = 1e9; for (const Move& m : moves) d = std::min(d, Dist(m,p));
                ++total[w]; off[w] += std::abs(d) > 0.02; far[w] += std::abs(d) > 0.1; worst[w] = std::max(worst[w], std::abs(d));
            }
        }
    }
    for (int w = 0; w < 2; ++w) std::cout << (w ? "wanted: " : "normal: ") << total[w] << " vertices, off by 0.02: " << 100*off[w]/total[w] << " %, by 0.1: " << 100*far[w]/total[w] << " %, worst " << worst[w] << ", " << tri[w] << " triangles, " << time[w] << " s\n";
}
