// clouds OUT.png MOST LEAST FOLDER FOLDER...: places where faint light differs from the first folder (many pixels with
// small differences); each folder's picture, below it the same with its contrast 8 times as strong around its median
// ONLY="B89 B90": these jobs. AT="B89 545,690;B100 567,700": these places instead. SIZE=80, ZOOM=3, COLS=3
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <map>
#include <sstream>
#include <string>
#include <vector>
int Env(const char* n, int d) { auto* e = getenv(n); return e ? atoi(e) : d; }
int main(int n, char** w)
{
    struct Spot { int count, x, y; std::string name; };
    // Spots hold the top left corner of a window S pixels wide, in pixels of the unenlarged
    // picture.
    std::vector<Spot> spots; const int S = Env("SIZE", 80), Z = Env("ZOOM", 3), cols = Env("COLS", 3), most = atoi(w[2]), least = atoi(w[3]);
    std::vector<std::string> dirs(w + 4, w + n), names;
    // The place given is the middle of the window, so half its size is taken off, but never below
    // 0: "B89 545,690" with SIZE 80 starts at 505,650 of B89-a.png.
    if (auto* at = getenv("AT")) { std::stringstream s(at); std::string t; while (std::getline(s, t, ';')) { char j[64]; int x, y; if (sscanf(t.c_str(), "%63s %d,%d", j, &x, &y) == 3) spots.push_back({0, std::max(0, x - S / 2), std::max(0, y - S / 2), std::string(j) + "-a.png"}); } }
    else
    {
        const std::string only = getenv("ONLY") ? " " + std::string(getenv("ONLY")) + " " : "";
        // The spaces around both names make them match whole, so B8 doesn't pick B89. The job is
        // what comes before the first dash.
        for (auto& f : std::filesystem::directory_iterator(dirs[1])) { auto name = f.path().filename().string(); if (only.empty() || only.find(" " + name.substr(0, name.find('-')) + " ") != only.npos) names.push_back(name); }
        std::sort(names.begin(), names.end());
        for (auto& name : names)
        {
            int x, y, u, v, c; auto* a = stbi_load((dirs[0] + "/" + name).c_str(), &x, &y, &c, 3); auto* b = stbi_load((dirs[1] + "/" + name).c_str(), &u, &v, &c, 3);
            if (!a || !b || x != u) { free(a), free(b); continue; }
            std::map<std::pair<int, int>, int> m;
            // A pixel counts by its largest channel difference, at most 10, so that many faint
            // pixels outweigh a few stronger ones; from 30 on it isn't faint. Sums are kept in
            // cells of 20 pixels.
            for (int i = 0; i < x * y; ++i) { int d = 0; for (int k = 0; k < 3; ++k) d = std::max(d, std::abs(a[3 * i + k] - b[3 * i + k])); if (d >= least && d < 30) m[{i % x / 20, i / x / 20}] += std::min(d, 10); }
            const int g = S / 20;
            for (int round = 0; round < 6; ++round)
            {
                // Tries a window of g by g cells from each cell that has a sum, and keeps the
                // heaviest.
                int best = 0, bx = 0, by = 0; for (auto& [p, k] : m) { int s = 0; for (int i = 0; i < g; ++i) for (int j = 0; j < g; ++j) if (auto f = m.find({p.first + i, p.second + j}); f != m.end()) s += f->second; if (s > best) best = s, bx = p.first, by = p.second; }
                // Six pixels at the cap of 10 are just enough.
                if (best < 60) break;
                spots.push_back({best, std::min(bx * 20, x - S), std::min(by * 20, y - S), name});
                // Also clears a ring of one cell around the window, or the next round would find
                // the rest of the same cloud.
                for (int i = -1; i <= g; ++i) for (int j = -1; j <= g; ++j) m.erase({bx + i, by + j});
            }
            free(a), free(b);
        }
        // Stable, so equal sums stay in the order of names.
        std::stable_sort(spots.begin(), spots.end(), [](auto& a, auto& b) { return a.count > b.count; });
        std::printf("%zu spots\n", spots.size()); spots.erase(spots.begin(), spots.begin() + std::min<int>(spots.size(), Env("SKIP", 0))); if ((int)spots.size() > most) spots.resize(most);
    }
    // With two folders, SIZE 80 and ZOOM 3, a spot takes 2 * 242 + 12 = 496 by 494 pixels. What
    // isn't painted stays white.
    const int D = dirs.size(), rows = ((int)spots.size() + cols - 1) / cols, cw = D * (S * Z + 2) + 12, ch = 2 * (S * Z + 2) + 10, W = cols * cw, H = rows * ch; std::vector<unsigned char> o(3ull * W * H, 255);
    for (int i = 0; i < (int)spots.size(); ++i)
    {
        auto& s = spots[i]; std::printf("%d %s %d,%d %d\n", i, s.name.c_str(), s.x, s.y, s.count);
        int med[3] = {};
        for (int side = 0; side < D; ++side)
        {
            int x, y, c; auto* a = stbi_load((dirs[side] + "/" + s.name).c_str(), &x, &y, &c, 3); if (!a) continue;
            // Taken once, as soon as green isn't 0, and then kept for the other folders: with a
            // median of their own, a shift in brightness between them would vanish.
            if (!med[1]) for (int e = 0; e < 3; ++e) { std::vector<int> t; for (int j = 0; j < S; ++j) for (int k = 0; k < S; ++k) t.push_back(a[3 * (std::min(y - 1, s.y + j) * x + std::min(x - 1, s.x + k)) + e]); std::nth_element(t.begin(), t.begin() + t.size() / 2, t.end()); med[e] = t[t.size() / 2]; }
            // The second row is the stronger one: 3 above the median becomes 128 + 24 = 152.
            for (int r = 0; r < 2; ++r) for (int j = 0; j < S * Z; ++j) for (int k = 0; k < S * Z; ++k) for (int e = 0; e < 3; ++e)
            { int p = a[3 * (std::min(y - 1, s.y + j / Z) * x + std::min(x - 1, s.x + k / Z)) + e]; if (r) p = std::clamp(128 + 8 * (p - med[e]), 0, 255);
              o[3ull * ((i / cols * ch + r * (S * Z + 2) + j) * W + i % cols * cw + side * (S * Z + 2) + k) + e] = p; }
            free(a);
        }
    }
    stbi_write_png(w[1], W, H, 3, o.data(), 3 * W);
}
