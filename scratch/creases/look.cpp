// look FOLDER A B OUT SEEN: the places where pictures of variants A and B differ most, side by side
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <set>
#include <string>
#include <vector>
// One place that differs: count is the number of changed pixels in the window that found it, i and
// j are the left and top of the cut-out, and a and b hold its RGB pixels from either variant, 160
// * 120 * 3 = 57600 bytes each.
struct Tile { int count; std::string name; int i, j; std::vector<unsigned char> a, b; };
int main(int, char** w)
{
    int W = 1264, H = 948; constexpr int w0 = 160, h0 = 120;
    // Names already listed are skipped, and the list is written back at the end with the new ones,
    // so repeated runs show only new pictures.
    std::set<std::string> seen; { std::ifstream f(w[5]); for (std::string s; f >> s;) seen.insert(s); }
    std::vector<Tile> tiles;
    for (auto& e : std::filesystem::directory_iterator(std::string(w[1]) + "/" + w[3]))
    {
        const std::string n = e.path().filename(), other = std::string(w[1]) + "/" + w[2] + "/" + n;
        if (seen.count(n)) continue;
        int x, y, c;
        auto* b = stbi_load(e.path().c_str(), &x, &y, &c, 3); auto* a = stbi_load(other.c_str(), &x, &y, &c, 3);
        // A picture that lacks a readable partner isn't marked as seen, so a later run tries it
        // again. Both pictures must have the same size, since one width and height index both.
        if (!a || !b) continue; W = x; H = y;
        seen.insert(n);
        std::vector<int> m(W * H); int all = 0;
        // A pixel counts as changed when its largest channel difference exceeds 12: 12 doesn't
        // count, 13 does.
        for (int k = 0; k < W * H; ++k) { int d = 0; for (int q = 0; q < 3; ++q) d = std::max(d, std::abs(a[3 * k + q] - b[3 * k + q])); all += m[k] = d > 12; }
        for (int rep = 0; rep < 3 && all >= 8; ++rep)
        {
            // Summed-area table with an extra zero row and column, so the changed pixels in any
            // window come from four lookups.
            std::vector<int> s((W + 1) * (H + 1));
            for (int j = 0; j < H; ++j) for (int i = 0; i < W; ++i) s[(j + 1) * (W + 1) + i + 1] = m[j * W + i] + s[j * (W + 1) + i + 1] + s[(j + 1) * (W + 1) + i] - s[j * (W + 1) + i];
            int best = 0, bi = 0, bj = 0;
            for (int j = 0; j + h0 <= H; j += 4) for (int i = 0; i + w0 <= W; i += 4)
                if (int v = s[(j + h0) * (W + 1) + i + w0] - s[j * (W + 1) + i + w0] - s[(j + h0) * (W + 1) + i] + s[j * (W + 1) + i]; v > best) best = v, bi = i, bj = j;
            if (best < 8) break;
            // Clearing the counted pixels makes the next round find another place. The divisor
            // below is the number of pixels summed here, at least 8.
            long sx = 0, sy = 0; for (int j = bj; j < bj + h0; ++j) for (int i = bi; i < bi + w0; ++i) if (m[j * W + i]) sx += i, sy += j, m[j * W + i] = 0;
            // The cut-out is centred on the mean changed pixel but kept inside the picture: with W
            // = 1264 a mean x of 50 gives 0 and not -30, and 1250 gives 1104 and not 1170.
            Tile t{best, n, std::clamp(int(sx / best) - w0 / 2, 0, W - w0), std::clamp(int(sy / best) - h0 / 2, 0, H - h0)};
            for (int j = 0; j < h0; ++j) { auto* p = a + 3 * ((t.j + j) * W + t.i); t.a.insert(t.a.end(), p, p + 3 * w0); p = b + 3 * ((t.j + j) * W + t.i); t.b.insert(t.b.end(), p, p + 3 * w0); }
            tiles.push_back(std::move(t));
        }
        stbi_image_free(a), stbi_image_free(b);
    }
    { std::ofstream f(w[5]); for (auto& s : seen) f << s << "\n"; }
    std::sort(tiles.begin(), tiles.end(), [](auto& a, auto& b) { return a.count > b.count; });
    std::printf("%zu pictures seen, %zu places\n", seen.size(), tiles.size());
    // A sheet has 3 columns and 4 rows. A tile is 2 * 160 * 2 + 15 = 655 wide and 120 * 2 + 8 =
    // 248 high, which leaves white margins.
    constexpr int per = 12, S = 2, TW = 2 * w0 * S + 15, TH = h0 * S + 8;
    for (std::size_t p = 0; p < tiles.size(); p += per)
    {
        std::vector<unsigned char> o(3 * 3 * TW * 4 * TH, 255);
        for (std::size_t q = 0; q < per && p + q < tiles.size(); ++q)
        {
            auto& t = tiles[p + q]; const int X = q % 3 * TW, Y = q / 3 * TH;
            std::printf("%s%zu.%zu %s %d @%d,%d; ", q ? "" : "\n", p / per, q, t.name.c_str(), t.count, t.i, t.j);
            // Dividing by S repeats each pixel twice in both directions. Variant A is on the left,
            // B starts 3 pixels after its end.
            for (int j = 0; j < h0 * S; ++j) for (int i = 0; i < w0 * S; ++i) for (int c = 0; c < 3; ++c)
                o[3 * ((Y + j) * 3 * TW + X + i) + c] = t.a[3 * (j / S * w0 + i / S) + c], o[3 * ((Y + j) * 3 * TW + X + w0 * S + 3 + i) + c] = t.b[3 * (j / S * w0 + i / S) + c];
        }
        stbi_write_png((std::string(w[4]) + "-" + std::to_string(p / per) + ".png").c_str(), 3 * TW, 4 * TH, 3, o.data(), 9 * TW);
    }
    std::puts("");
}
