// dots TRUE PICTURE LIMIT: places where the picture has dots that the true one (drawn larger) hasn't, on smooth ground
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
#include <algorithm>
#include <cstring>
#include <map>
int main(int n, char** a)
{
    // The second load overwrites w and h, which then index both pictures, so the two must have
    // equal dimensions.
    int w, h, c; auto* t = stbi_load(a[1], &w, &h, &c, 3); auto* p = stbi_load(a[2], &w, &h, &c, 3);
    const int limit = atoi(a[3]);
    std::map<std::pair<int, int>, std::pair<int, std::pair<int, int>>> cells;
    for (int y = 2; y < h - 2; ++y) for (int x = 2; x < w - 2; ++x)
    {
        // Range is the widest spread of a channel among the 3 by 3 true pixels, and error the
        // largest channel difference at the centre.
        int range = 0, error = 0;
        for (int k = 0; k < 3; ++k)
        {
            int lo = 255, hi = 0;
            for (int v = -1; v <= 1; ++v) for (int u = -1; u <= 1; ++u) { int q = t[3 * ((y + v) * w + x + u) + k]; lo = std::min(lo, q), hi = std::max(hi, q); }
            range = std::max(range, hi - lo); error = std::max(error, std::abs(int(t[3 * (y * w + x) + k]) - p[3 * (y * w + x) + k]));
        }
        // Errors add up per 40 by 40 cell, which remembers its last hit.
        if (range < 16 && error > limit) { auto& e = cells[{x / 40, y / 40}]; e.first += error; e.second = {x, y}; }
    }
    const char* name = strrchr(a[2], '/') + 1;
    // With limit 10, three pixels off by 11 give 33 and are reported.
    for (auto& [cell, e] : cells) if (e.first > 3 * limit) printf("%d %s %d,%d\n", e.first, name, e.second.first, e.second.second);
}
