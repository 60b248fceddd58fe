// leaves: which threads keep a leaf of material across their groove, in the exported mesh
// g++-12 -std=c++20 -O1 -w -I/work/NAME leaves.cpp OUT.lib/libqdVerifier.so.1 -Wl,-rpath,OUT.lib -lEGL -lGL -lGLU
#include "frame.inc"
#include "ways.inc"
#include <meshes/GetTriangles.h>
int main(int, char**)
{
    int bad = 0, all = 0;
    // 2 nail sizes, 3 bars, 3 pitches, 3 starts and 3 ends make 162 threads, each cut in a Host of
    // its own.
    for (const float nails : {0.2f, 0.1f})
        for (const auto& [bar, depth] : {std::pair(5.f, 0.9f), {8.f, 0.9f}, {10.f, 0.92f}})
            for (const float pitch : {1.f, 1.5f, 2.f})
                for (const float from : {33.f, 32.f, 31.3f})
                    for (const float to : {6.f, 8.4f, 10.f})
                    {
                        Host h; h.Bar(nails, bar, 30), h.Use(Vee(2, 0.1), 2), h.Thread(bar - depth, from, to, pitch), h.Go();
                        // Adds up area per whole degree and whole millimetre of height, so that a
                        // leaf made of many small triangles still counts as one thing.
                        std::map<std::pair<int, int>, float> found; // angle and height
                        const auto mesh = h.e->GetMesh(nullptr, 0, false);
                        for (const auto& t : cadcam::GetTriangles(*mesh))
                        {
                            const P a{t.corners[0].x, t.corners[0].y, t.corners[0].z}, b{t.corners[1].x, t.corners[1].y, t.corners[1].z}, c{t.corners[2].x, t.corners[2].y, t.corners[2].z}, m = (a + b + c) * (1 / 3.f), u = b - a, v = c - a;
                            // The cross product n is twice as long as the triangle is large, hence
                            // the half. r is the distance of the triangle's middle from the bar's
                            // axis.
                            const P n{u.y * v.z - u.z * v.y, u.z * v.x - u.x * v.z, u.x * v.y - u.y * v.x}; const float area = Length(n) / 2, r = std::hypot(m.x, m.y);
                            // Divided by r, the sum is the part of n that points around the bar.
                            // As n has length 2 * area, 1.7 * area asks for a cosine above 0.85,
                            // which means facing within about 32 degrees of that direction. A wall
                            // across the groove does so, while flanks face mainly outwards and
                            // along the bar. Slivers, the bar's core and both ends of the thread
                            // are left out.
                            if (area > 1e-5f && r > 1 && m.z > to + pitch && m.z < 29 && std::fabs(-m.y * n.x + m.x * n.y) / r > 1.7f * area) found[{int(std::lround(std::atan2(m.y, m.x) * 180 / kPi)), int(std::floor(m.z))}] += area;
                        }
                        float worst = 0; for (const auto& [where, area] : found) worst = std::max(worst, area);
                        // A thread is bad as soon as one cell holds more than 0.02, and just such
                        // cells are listed.
                        ++all; if (worst > 0.02f) { ++bad; std::printf("nails %.2f radius %.0f pitch %.1f from %.1f to %.1f:", nails, bar, pitch, from, to); for (const auto& [w, area] : found) if (area > 0.02f) std::printf(" %d deg z %d %.2f mm2;", w.first, w.second, area); std::puts(""); }
                    }
    std::printf("%d of %d threads\n", bad, all);
}
