// specks OUT.png [SKIP MOST] PICTURE...: places where few pixels have another colour than all around them (c), or
// another shade (s), enlarged by 6, with their names on stdout. MODE=c or s finds only these.
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>
// Looks for specks in each picture in two ways: small connected parts whose colour differs from
// their surroundings, and single pixels that are lighter or darker than a ring of the same colour
// around them. Both kinds go into one list with a weight, which is thinned out for each picture
// and then sorted over all of them. What remains after skipping and limiting is listed and pasted,
// enlarged, into one sheet, for which the pictures are loaded again.
int main(int n, char** w)
{
    struct Spot { float weight; int x, y; std::string name; char kind; int size; };
    std::vector<Spot> spots; const int S = 44, Z = 6; const int skip = atoi(w[2]), most = atoi(w[3]);
    const std::string mode = getenv("MODE") ? getenv("MODE") : "cs";
    for (int f = 4; f < n; ++f)
    {
        int x, y, c; auto* a = stbi_load(w[f], &x, &y, &c, 3); if (!a) continue;
        std::vector<Spot> own;
        // hue: chroma directions of the colour, white and grey are one; -1 is a line
        std::vector<int> hue(x * y); std::vector<float> light(x * y);
        for (int i = 0; i < x * y; ++i)
        {
            const float r = a[3 * i], g = a[3 * i + 1], b = a[3 * i + 2], m = std::max({r, g, b}); light[i] = m;
            // Only the sign matters to the code below, which compares colours by their ratios.
            // 9.99 keeps a ratio of 1 at digit 9: (200, 100, 0) gives 940.
            hue[i] = m < 12 ? -1 : int(r / m * 9.99f) * 100 + int(g / m * 9.99f) * 10 + int(b / m * 9.99f);
        }
        // Dividing by the largest channel takes out brightness, so (200, 100, 0) and (100, 50, 0)
        // are alike. Dark pixels are alike only among themselves, which also keeps light at 12 or
        // more in the divisions.
        const auto like = [&](int i, int j) { if (hue[i] < 0 || hue[j] < 0) return hue[i] == hue[j];
            float d = 0; for (int k = 0; k < 3; ++k) d = std::max(d, std::abs(a[3 * i + k] / light[i] - a[3 * j + k] / light[j])); return d < 0.12f; };
        std::vector<int> part(x * y, -1);
        for (int s = 0; s < x * y && mode.find('c') != std::string::npos; ++s)
        {
            if (part[s] >= 0 || hue[s] < 0) continue;
            std::vector<int> all{s}; part[s] = s;
            // The list grows while it is walked, by index since push_back may move it. Each pixel
            // is compared with the neighbour that reached it, not with the seed, so a gradual
            // change of colour stays one part.
            for (size_t k = 0; k < all.size(); ++k) for (int dy = -1; dy <= 1; ++dy) for (int dx = -1; dx <= 1; ++dx)
            { const int px = all[k] % x + dx, py = all[k] / x + dy, p = py * x + px; if (px < 0 || py < 0 || px >= x || py >= y || part[p] >= 0 || !like(all[k], p)) continue; part[p] = s; all.push_back(p); }
            // Large parts are filled to their end before they are dropped, so that their pixels
            // are labelled and don't start again as seeds.
            if (all.size() > 14) continue;
            // Counts sides, not pixels: a neighbour that touches two pixels of the part counts
            // twice.
            int lines = 0, others = 0; for (int i : all) for (int d : {1, -1, x, -x}) if (const int p = i + d; p >= 0 && p < x * y && part[p] != s) (hue[p] < 0 ? lines : others)++;
            if (others < 2) continue;
            std::vector<int> next; for (int i : all) for (int dy = -1; dy <= 1; ++dy) for (int dx = -1; dx <= 1; ++dx) if (const int p = i + dy * x + dx; p >= 0 && p < x * y && part[p] != s && hue[p] >= 0) next.push_back(p);
            if (std::any_of(next.begin(), next.end(), [&](int p) { for (int k = 0; k < 3; ++k) if (std::abs(a[3 * next[0] + k] / light[next[0]] - a[3 * p + k] / light[p]) > 0.33f) return true; return false; })) continue; // a silhouette between two colours
            // Lines around a speck make it weigh less: 8 other sides and 4 of lines give 8 / 3 =
            // 2.67.
            own.push_back({float(others) / (1 + 0.5f * lines), s % x, s / x, w[f], 'c', int(all.size())});
        }
        // The margin of 3 keeps the ring inside the picture.
        for (int py = 3; py < y - 3 && mode.find('s') != std::string::npos; ++py) for (int px = 3; px < x - 3; ++px)
        {
            const int i = py * x + px; if (hue[i] < 0) continue; std::vector<float> around; float lo = 1e9, hi = 0;
            for (int dy = -3; dy <= 3; ++dy) for (int dx = -3; dx <= 3; ++dx) if (std::max(abs(dx), abs(dy)) == 3) { const int p = i + dy * x + dx; if (like(i, p)) around.push_back(light[p]); }
            // The ring has 24 pixels, of which one may have another colour. Leaving out the
            // darkest and the lightest keeps a single stray pixel from widening the range.
            if (around.size() < 23) continue; std::sort(around.begin(), around.end()); lo = around[1], hi = around[around.size() - 2];
            // Negative within the range. With lo 100, hi 110 and light 120, off is 10, above both
            // 5 and 3.5, and the weight is 10 / 14 = 0.71.
            const float off = std::max(lo - light[i], light[i] - hi); if (off > 5 && off > 0.35f * (hi - lo)) own.push_back({off / (4 + hi - lo), px, py, w[f], 's', int(off)});
        }
        std::stable_sort(own.begin(), own.end(), [](auto& a, auto& b) { return a.weight > b.weight; });
        // Strongest first, so a weaker spot less than 22 pixels away on both axes gives way. The
        // limit of 12 keeps one picture from filling the sheet.
        std::vector<Spot> kept; for (auto& s : own) { if (std::none_of(kept.begin(), kept.end(), [&](auto& k) { return std::abs(k.x - s.x) < S / 2 && std::abs(k.y - s.y) < S / 2; })) kept.push_back(s); if (kept.size() >= 12) break; }
        spots.insert(spots.end(), kept.begin(), kept.end()); free(a);
    }
    std::stable_sort(spots.begin(), spots.end(), [](auto& a, auto& b) { return a.weight > b.weight; });
    std::printf("%zu\n", spots.size()); spots.erase(spots.begin(), spots.begin() + std::min<int>(skip, spots.size())); if ((int)spots.size() > most) spots.resize(most);
    const int cols = 5, rows = ((int)spots.size() + cols - 1) / cols, W = cols * (S * Z + 6), H = rows * (S * Z + 6); std::vector<unsigned char> o(3ull * W * H, 255);
    for (int i = 0; i < (int)spots.size(); ++i)
    {
        // The dashes mark the first spot of each row of the sheet.
        auto& s = spots[i]; std::printf("%d%s %s %d,%d %c %d %.2f\n", i, i % cols ? "" : " --", s.name.c_str(), s.x, s.y, s.kind, s.size, s.weight);
        int x, y, c; auto* a = stbi_load(s.name.c_str(), &x, &y, &c, 3); const int bx = std::clamp(s.x - S / 2, 0, x - S), by = std::clamp(s.y - S / 2, 0, y - S);
        // Dividing by Z repeats each pixel 6 by 6 times, so 44 pixels become 264.
        for (int j = 0; j < S * Z; ++j) for (int k = 0; k < S * Z; ++k) for (int e = 0; e < 3; ++e) o[3ull * ((i / cols * (S * Z + 6) + j) * W + i % cols * (S * Z + 6) + k) + e] = a[3 * ((by + j / Z) * x + bx + k / Z) + e]; free(a);
    }
    stbi_write_png(w[1], W, H, 3, o.data(), 3 * W);
}
