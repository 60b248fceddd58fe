// spots OLD NEW OUT.png [MOST [LEAST]]: the places where pictures of two folders differ, old | new, enlarged by 3, with their names on stdout
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <string>
#include <vector>
// Marks the pixels that differ between two pictures of the same name, and takes the densest
// windows of them as spots, up to six a picture. The spots of all pictures are then sorted by
// their number of differing pixels, cut down to the wanted range and listed. Pictures are loaded a
// second time for the sheet, so that only names and positions are kept in between.
int main(int n, char** w)
{
    struct Spot { int count, x, y; std::string name; };
    std::vector<Spot> spots; const int S = 36, Z = 4, most = n > 4 ? atoi(w[4]) : 24, least = n > 5 ? atoi(w[5]) : 12;
    // A directory is read in no fixed order; sorted names and the stable sort below keep equal
    // spots in the same order on each run.
    std::vector<std::string> names; for (auto& f : std::filesystem::directory_iterator(w[1])) names.push_back(f.path().filename()); std::sort(names.begin(), names.end());
    for (auto& name : names)
    {
        int x, y, u, v, c; auto* a = stbi_load((std::string(w[1]) + "/" + name).c_str(), &x, &y, &c, 3); auto* b = stbi_load((std::string(w[2]) + "/" + name).c_str(), &u, &v, &c, 3);
        if (!a || !b || x != u) { free(a), free(b); continue; }
        // One channel is enough: with a least of 12, 100 against 112 is equal, against 113 it
        // differs.
        std::vector<unsigned char> d(x * y); for (int i = 0; i < x * y; ++i) for (int k = 0; k < 3; ++k) d[i] |= std::abs(a[3 * i + k] - b[3 * i + k]) > least;
        for (int round = 0; round < 6; ++round) // densest windows first, three a picture
        {
            std::map<std::pair<int, int>, int> m; for (int i = 0; i < x * y; ++i) if (d[i]) ++m[{i % x / 40, i / x / 40}];
            // A window is 2 by 2 cells of 40 pixels, starting at a cell that has differences.
            int best = 0, bx = 0, by = 0, cx = 0, cy = 0; for (auto& [p, k] : m) { int s = 0; for (int i = 0; i < 2; ++i) for (int j = 0; j < 2; ++j) if (auto f = m.find({p.first + i, p.second + j}); f != m.end()) s += f->second; if (s > best) best = s, bx = p.first * 40, by = p.second * 40; }
            // These are the pixels counted in best, so k is at least 3 in the division.
            if (best < 3) break; { long sx = 0, sy = 0, k = 0; for (int j = by; j < std::min(y, by + 80); ++j) for (int i = bx; i < std::min(x, bx + 80); ++i) if (d[j * x + i]) sx += i, sy += j, ++k; cx = sx / k, cy = sy / k; }
            spots.push_back({best, std::clamp(cx - S / 2, 0, x - S), std::clamp(cy - S / 2, 0, y - S), name});
            // Clears the window and 40 pixels around it; otherwise the next round would find the
            // same place again.
            for (int j = std::max(0, by - 40); j < std::min(y, by + 120); ++j) for (int i = std::max(0, bx - 40); i < std::min(x, bx + 120); ++i) d[j * x + i] = 0;
        }
        free(a), free(b);
    }
    std::stable_sort(spots.begin(), spots.end(), [](auto& a, auto& b) { return a.count > b.count; });
    std::printf("%zu spots\n", spots.size()); if (getenv("SKIP")) spots.erase(spots.begin(), spots.begin() + std::min<int>(spots.size(), atoi(getenv("SKIP")))); if ((int)spots.size() > most) spots.resize(most);
    // Rounds rows up: 24 spots take 5 rows, on a sheet of 1500 by 760.
    const int cols = 5, rows = ((int)spots.size() + cols - 1) / cols, W = cols * (2 * S * Z + 12), H = rows * (S * Z + 8); std::vector<unsigned char> o(3ull * W * H, 255);
    for (int i = 0; i < (int)spots.size(); ++i)
    {
        auto& s = spots[i]; std::printf("%d %s %d,%d %d\n", i, s.name.c_str(), s.x, s.y, s.count);
        for (int side = 0; side < 2; ++side) { int x, y, c; auto* a = stbi_load((std::string(w[1 + side]) + "/" + s.name).c_str(), &x, &y, &c, 3);
            for (int j = 0; j < S * Z; ++j) for (int k = 0; k < S * Z; ++k) for (int e = 0; e < 3; ++e) o[3ull * ((i / cols * (S * Z + 8) + j) * W + i % cols * (2 * S * Z + 12) + side * (S * Z + 2) + k) + e] = a[3 * ((s.y + j / Z) * x + s.x + k / Z) + e]; free(a); }
    }
    stbi_write_png(w[3], W, H, 3, o.data(), 3 * W);
}
