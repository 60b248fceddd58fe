// multi OUT.png MOST LEAST SIZE ZOOM COLS DIR0 DIR1 ... : places where any folder differs from the first one, one group a place, all folders side by side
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
int main(int n, char** w)
{
    struct Spot { int count, x, y; std::string name; };
    const int most = atoi(w[2]), least = atoi(w[3]), S = atoi(w[4]), Z = atoi(w[5]), cols = atoi(w[6]), D = n - 7, H2 = S / 2;
    std::vector<std::string> dirs(w + 7, w + n), names; std::vector<Spot> spots; const char* only = getenv("ONLY");
    // The names come from the second folder, so at least two are needed. A name the first folder
    // lacks is passed over below.
    for (auto& f : std::filesystem::directory_iterator(dirs[1])) names.push_back(f.path().filename()); std::sort(names.begin(), names.end());
    auto load = [&](int d, const std::string& name, int& x, int& y) { int c; return stbi_load((dirs[d] + "/" + name).c_str(), &x, &y, &c, 3); };
    for (auto& name : names)
    {
        // ONLY holds beginnings of names, three letters each: "abc,def" keeps the pictures that
        // start with abc or def.
        if (only && !strstr(only, name.substr(0, 3).c_str())) continue;
        int x = 0, y = 0; auto* a = load(0, name, x, y); if (!a) continue; std::vector<unsigned char> d(x * y);
        // A pixel is marked as soon as one channel in one folder differs from the first folder by
        // more than LEAST, so all folders share one set of places.
        for (int k = 1; k < D; ++k) { int u = 0, v; auto* b = load(k, name, u, v); if (b && u == x) for (int i = 0; i < 3 * x * y; ++i) d[i / 3] |= std::abs(a[i] - b[i]) > least; free(b); }
        for (int round = 0; round < 4; ++round)
        {
            std::map<std::pair<int, int>, int> m; for (int i = 0; i < x * y; ++i) if (d[i]) ++m[{i % x / H2, i / x / H2}];
            // A place is two by two tiles of half its size, and only windows whose first tile has
            // a marked pixel are tried.
            int best = 0, bx = 0, by = 0; for (auto& [p, k] : m) { int s = 0; for (int i = 0; i < 2; ++i) for (int j = 0; j < 2; ++j) if (auto f = m.find({p.first + i, p.second + j}); f != m.end()) s += f->second; if (s > best) best = s, bx = p.first * H2, by = p.second * H2; }
            if (best < 5) break;
            // Moved in from the right and lower border, so that a whole crop can be read.
            spots.push_back({best, std::min(bx, x - S), std::min(by, y - S), name});
            // Clears half a size more on each side, so the next round finds a place of its own.
            // With SIZE 100 and a place at 200,100 this is x from 150 to 349 and y from 50 to 249.
            for (int j = std::max(0, by - H2); j < std::min(y, by + S + H2); ++j) for (int i = std::max(0, bx - H2); i < std::min(x, bx + S + H2); ++i) d[j * x + i] = 0;
        }
        free(a);
    }
    std::stable_sort(spots.begin(), spots.end(), [](auto& a, auto& b) { return a.count > b.count; }); std::printf("%zu spots\n", spots.size());
    // SKIP drops the largest places first and MOST limits what is left, so later runs can show the
    // next ones.
    if (getenv("SKIP")) spots.erase(spots.begin(), spots.begin() + std::min<int>(spots.size(), atoi(getenv("SKIP")))); if ((int)spots.size() > most) spots.resize(most);
    // The last row may be partly filled. With SIZE 100, ZOOM 2 and three folders, a group is 3 *
    // 202 + 10 = 616 wide. The 3ull makes the product for the buffer 64 bits wide.
    const int rows = ((int)spots.size() + cols - 1) / cols, G = D * (S * Z + 2) + 10, W = cols * G, H = rows * (S * Z + 8); std::vector<unsigned char> o(3ull * W * H, 255);
    for (int i = 0; i < (int)spots.size(); ++i)
    {
        auto& s = spots[i]; std::printf("%d %s %d,%d %d\n", i, s.name.c_str(), s.x, s.y, s.count);
        for (int k = 0; k < D; ++k) { int x, y; auto* a = load(k, s.name, x, y); if (!a) continue;
            // Dividing by Z repeats each source pixel Z times both ways, which enlarges without
            // blending.
            for (int j = 0; j < S * Z; ++j) for (int q = 0; q < S * Z; ++q) for (int e = 0; e < 3; ++e) o[3ull * ((i / cols * (S * Z + 8) + j) * W + i % cols * G + k * (S * Z + 2) + q) + e] = a[3 * ((s.y + j / Z) * x + s.x + q / Z) + e]; free(a); }
    }
    stbi_write_png(w[1], W, H, 3, o.data(), 3 * W);
}
