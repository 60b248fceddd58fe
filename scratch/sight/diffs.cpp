// diffs OLD NEW [LEAST=60] [COUNT=3]: centres of groups of pixels that differ, as a list for folds/near.sh (FILE X,Y COUNT), most first
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>
int main(int n, char** w)
{
    struct G { std::string f; int x, y, c; }; std::vector<G> all; const int least = n > 3 ? atoi(w[3]) : 60, few = n > 4 ? atoi(w[4]) : 3;
    for (auto& e : std::filesystem::directory_iterator(w[2]))
    {
        const std::string f = e.path().filename(); int x, y, u, v, c;
        auto* a = stbi_load((std::string(w[1]) + "/" + f).c_str(), &x, &y, &c, 3); auto* b = stbi_load((std::string(w[2]) + "/" + f).c_str(), &u, &v, &c, 3);
        if (!a || !b || x != u) continue;
        // One channel is enough to mark a pixel, and the difference must exceed LEAST: at 60, 200
        // against 139 marks it, 200 against 140 doesn't.
        std::vector<char> d(x * y); for (int i = 0; i < x * y; ++i) for (int k = 0; k < 3; ++k) d[i] |= std::abs(a[3 * i + k] - b[3 * i + k]) > least;
        for (int i = 0; i < x * y; ++i) if (d[i])
        {
            std::vector<int> s{i}; d[i] = 0; double sx = 0, sy = 0; int m = 0;
            // Marked pixels up to 5 columns and 5 rows apart join one group, so a gap of 4 equal
            // pixels doesn't split it. A mark is cleared when its pixel is pushed, not when
            // popped, or one pixel would be counted several times.
            while (!s.empty()) { int p = s.back(); s.pop_back(); ++m, sx += p % x, sy += p / x; for (int dy = -5; dy <= 5; ++dy) for (int dx = -5; dx <= 5; ++dx) { int X = p % x + dx, Y = p / x + dy; if (X >= 0 && Y >= 0 && X < x && Y < y && d[Y * x + X]) d[Y * x + X] = 0, s.push_back(Y * x + X); } }
            // The mean of a ring can lie on a pixel that doesn't differ.
            if (m >= few) all.push_back({f, int(sx / m), int(sy / m), m});
        }
        free(a), free(b);
    }
    std::stable_sort(all.begin(), all.end(), [](auto& a, auto& b) { return a.c > b.c; });
    for (auto& g : all) printf("%s %d,%d %d\n", g.f.c_str(), g.x, g.y, g.c);
}
