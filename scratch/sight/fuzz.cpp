// fuzz SECONDS: random nets of lines, depths, eyes (also inside the part) and tiny or odd viewports for VisibleLines, kept over many pictures. Build: g++-12 -std=c++20 -O1 -g -fsanitize=address,undefined -D_GLIBCXX_ASSERTIONS -I/work/sight fuzz.cpp /work/sight/qdVerifierCore/src/rendering/VisibleLines.cpp
#include "qdVerifierCore/src/rendering/VisibleLines.h"
#include <chrono>
#include <cmath>
#include <cstdio>
#include <random>
using namespace Verifier;
int main(int n, char** a)
{
    // The optional second argument seeds all draws, so a failing case comes back with the same
    // build and seed; the clock only decides how many cases run.
    std::mt19937 r(n > 2 ? atoi(a[2]) : 1);
    const auto u = [&](double lo, double hi) { return std::uniform_real_distribution<double>(lo, hi)(r); };
    // All arguments are evaluated before one is picked, so a u() among them uses up random numbers
    // even when it isn't chosen.
    const auto pick = [&](auto... v) { const double all[] = {double(v)...}; return all[r() % sizeof...(v)]; };
    VisibleLines lines; const auto start = std::chrono::steady_clock::now(); long cases = 0, stretches = 0; double worst = 0;
    for (; std::chrono::steady_clock::now() - start < std::chrono::seconds(atoi(a[1])); ++cases)
    {
        const int w = pick(3, 4, 5, 17, 64, 200), h = pick(3, 4, 9, 64, 150);
        const bool persp = r() % 2; const double S = pick(1e-3, 1, 1, 1, 1e4);
        Sight s{{}, 0, 0, {}, w, h};
        const double ex = u(-1, 11) * S, ey = u(-1, 11) * S, ez = u(-5, 20) * S, f = u(0.3, 4) * w;
        if (persp)
        {   // looks down the z axis from (ex, ey, ez): x' = f (x - ex) + w / 2 d, d = ez - z
            const double N = pick(0.01, 1) * S, F = 100 * S, A = F / (F - N), B = -F * N / (F - N);
            // Written as the images of x, y, z and 1. Depth becomes A + B / d, which is 0 at d = N
            // and 1 at d = F.
            s.toPixels = cadcam::qdMatrix<double, 4, 4>({f, 0, 0, 0, 0, f, 0, 0, -w / 2., -h / 2., -A, -1, -f * ex + w / 2. * ez, -f * ey + h / 2. * ez, A * ez + B, ez});
            s.eye = {float(ex), float(ey), float(ez)}, s.nearness = 1, s.pixel = 1.4 / f;
        }
        else
        {
            const double k = u(0.2, 40) / S;
            // Depth is 0.5 - 0.01 z / S, so the z drawn below, from -5 S to 20 S, gives 0.55 to
            // 0.3.
            s.toPixels = cadcam::qdMatrix<double, 4, 4>({k, 0, 0, 0, 0, k, 0, 0, 0, 0, -0.01 / S, 0, -k * ex, -k * ey, 0.5, 1});
            s.eye = {0, 0, 1}, s.nearness = r() % 2 ? 0 : 1e-9f, s.pixel = 1.4 / k;
        }
        const int kind = r() % 4;
        for (int i = 0; i < w * h; ++i)
        {
            // Kinds 2 and 3 both give a board of 7 by 5 pixel cells, 0.5 in turn with a ramp from
            // 0.45 to 0.462, so depth jumps at the cells' borders.
            float d = kind == 0 ? 1 : kind == 1 ? u(0, 1) : (i % w / 7 + i / w / 5) % 2 ? 0.5f : 0.45f + 1e-3f * (i % 13);
            s.depths.push_back(r() % 9 == 0 ? -d : d);
        }
        StockPicture p; const int pieces = r() % 4;
        std::vector<PictureEdges::Point> places;
        // Strokes draw their ends from these 30 places, so they share corners and may have no
        // length. The choice ez / S puts a place at the eye's height, where d is about 0 in
        // perspective.
        for (int i = 0; i < 30; ++i) places.push_back({float(u(0, 10) * S), float(u(0, 10) * S), float(pick(0, u(-2, 2), ez / S, u(-2, 20)) * S)});
        for (int i = 0; i < pieces; ++i)
        {
            StockPicture::Edges e; const int m = r() % 40;
            for (int k = 0; k < m; ++k)
            {
                const auto normal = [&] { return PictureEdges::Point{float(u(-1.2, 1.2)), float(u(-1.2, 1.2)), float(u(-1.2, 1.2))}; };
                e.push_back({{{places[r() % 30], places[r() % 30]}}, 1, 1, r() % 5 == 0, {normal(), normal()}});
            }
            p.pieces.emplace_back().edges = std::make_shared<const StockPicture::Edges>(e);
        }
        const auto t = std::chrono::steady_clock::now();
        for (const auto& [stroke, begin, end, isSure, strength] : lines.Find(p, s, r() % 2))
        {
            ++stretches;
            // A NaN fails these comparisons too, so it ends the run like a stretch that is empty
            // or reaches outside 0 to 1.
            if (!(begin >= 0 && end <= 1 && begin < end && strength >= 0 && strength <= 1) || !stroke) { std::printf("case %ld: %g %g %g\n", cases, begin, end, strength); return 1; }
        }
        worst = std::max(worst, std::chrono::duration<double>(std::chrono::steady_clock::now() - t).count());
    }
    std::printf("%ld pictures, %ld stretches, the slowest %.1f ms\n", cases, stretches, worst * 1e3);
}
