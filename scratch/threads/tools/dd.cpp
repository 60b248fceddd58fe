// dd OLD NEW LEAST [JOB...]: places that differ, centre of each, largest first
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <filesystem>
#include <cstdio>
#include <vector>
#include <string>
#include <algorithm>
#include <cmath>
// Only files in NEW are looked up in OLD, so a picture that exists just in OLD isn't reported.
int main(int n, char** a)
{
    struct S { std::string f; int x, y; double w; }; std::vector<S> all;
    for (auto& e : std::filesystem::directory_iterator(a[2]))
    {
        std::string f = e.path().filename(); if (f.size() < 4 || f.substr(f.size() - 4) != ".png") continue;
        // A job matches by the start of the file name: b0 takes b03.png but not b20.png.
        if (n > 4) { bool is = false; for (int i = 4; i < n; ++i) is |= f.rfind(a[i], 0) == 0; if (!is) continue; }
        int w, h, c, w2, h2; auto* p = stbi_load((std::string(a[1]) + "/" + f).c_str(), &w, &h, &c, 3); auto* q = stbi_load(e.path().c_str(), &w2, &h2, &c, 3);
        if (!p || !q || w != w2) continue;
        // A pixel's difference is that of its worst channel, and up to 24 of 255 counts as none:
        // 24 gives 0, 51 gives 0.2.
        std::vector<float> d(w * h); for (int i = 0; i < w * h; ++i) { int m = 0; for (int k = 0; k < 3; ++k) m = std::max(m, std::abs(p[3*i+k] - q[3*i+k])); d[i] = m > 24 ? m / 255.f : 0; }
        for (;;) { // largest 16x16 window by box sums
            // The table has a zero row and column in front, so a window sum takes four reads with
            // no special case at the edges. It is built again in each round because d has been
            // cleared in places.
            std::vector<double> s((w + 1) * (h + 1)); for (int y = 0; y < h; ++y) for (int x = 0; x < w; ++x) s[(y+1)*(w+1)+x+1] = d[y*w+x] + s[y*(w+1)+x+1] + s[(y+1)*(w+1)+x] - s[y*(w+1)+x];
            double b = 0; int bx = 0, by = 0; const int R = 16; for (int y = 0; y + R <= h; y += 2) for (int x = 0; x + R <= w; x += 2) { double v = s[(y+R)*(w+1)+x+R] - s[y*(w+1)+x+R] - s[(y+R)*(w+1)+x] + s[y*(w+1)+x]; if (v > b) b = v, bx = x, by = y; }
            // LEAST must be above 0: once d is all zero, b stays 0 and only a positive limit ends
            // the loop.
            if (b < atof(a[3])) break;
            // Clears 12 pixels beyond the window on each side, so that its rim isn't found as
            // another place: a window at 100 clears 88 to 127.
            all.push_back({f, bx + 8, by + 8, b}); for (int y = std::max(by - 12, 0); y < std::min(by + 28, h); ++y) for (int x = std::max(bx - 12, 0); x < std::min(bx + 28, w); ++x) d[y*w+x] = 0;
        }
        free(p), free(q);
    }
    std::ranges::sort(all, [](auto& a, auto& b) { return a.w > b.w; });
    for (auto& s : all) printf("%s %d,%d %.1f\n", s.f.c_str(), s.x, s.y, s.w);
}
