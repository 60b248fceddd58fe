// places list T COUNT A B JOB…: the COUNT strongest places of each job where picture A/JOB-a.png or B/JOB-a.png shows what the other has nowhere within a pixel: "SUM JOB X,Y"
// places show OUT.png COLS R TIMES LIST FOLDER…: the places of LIST ("SUM JOB X,Y" a line), from each folder side by side, numbered; R: half the width in pixels
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <map>
#include <string>
#include <vector>
// p stays null if the file can't be read; callers test it before they use the size.
struct Picture { int w = 0, h = 0, n = 0; unsigned char* p = nullptr; };
static Picture Load(const std::string& f) { Picture r; r.p = stbi_load(f.c_str(), &r.w, &r.h, &r.n, 3); return r; }
// Each digit is five rows of three cells, one row after the other; show draws a cell as 2 by 2
// pixels.
static const char* kDigits[10] = {"111101101101111", "010110010010111", "111001111100111", "111001111001111", "101101111001001", "111100111001111", "111100111101111", "111001001001001", "111101111101111", "111101111001111"};
int main(int c, char** v)
{
    const std::string mode = v[1];
    if (mode == "list")
    {
        // NEAR widens the distance within which a shifted pixel still counts as the same.
        const int T = atoi(v[2]), count = atoi(v[3]), N = std::getenv("NEAR") ? atoi(std::getenv("NEAR")) : 1;
        for (int i = 6; i < c; ++i)
        {
            const std::string j = v[i]; Picture a = Load(v[4] + ("/" + j) + "-a.png"), b = Load(v[5] + ("/" + j) + "-a.png");
            if (!a.p || !b.p || a.w != b.w || a.h != b.h) { std::fprintf(stderr, "%s missing\n", v[i]); continue; }
            const int w = a.w, h = a.h; std::vector<int> s(w * h);
            // How far the pixel of p is from the most similar pixel of q within N, by the colour
            // that differs most. A line moved by one pixel finds itself again and gives 0.
            const auto far = [&](unsigned char* p, unsigned char* q, int x, int y) { int best = 1000; for (int v = -N; v <= N; ++v) for (int u = -N; u <= N; ++u) { const int X = std::clamp(x + u, 0, w - 1), Y = std::clamp(y + v, 0, h - 1); int d = 0; for (int k = 0; k < 3; ++k) d = std::max(d, std::abs(p[3 * (y * w + x) + k] - q[3 * (Y * w + X) + k])); best = std::min(best, d); } return best; };
            // Looks both ways, since a line that only one picture has shows from that side: the
            // other side may find its plain ground right beside it. Only what exceeds T counts: a
            // distance of 100 with T 40 gives 60.
            for (int y = 0; y < h; ++y) for (int x = 0; x < w; ++x) { bool same = true; for (int k = 0; k < 3; ++k) same &= a.p[3 * (y * w + x) + k] == b.p[3 * (y * w + x) + k]; if (!same) s[y * w + x] = std::max({0, far(a.p, b.p, x, y) - T, far(b.p, a.p, x, y) - T}); }
            if (std::getenv("LIGHT")) // only light: nothing beside lines
            {
                std::vector<char> dark(w * h);
                // Where a pixel of either picture differs by more than 45 from its left or upper
                // neighbour there is an edge, and 3 pixels around it are marked. The border of 4
                // keeps these marks inside the picture.
                for (int y = 4; y < h - 4; ++y) for (int x = 4; x < w - 4; ++x) for (unsigned char* p : {a.p, b.p}) { const unsigned char* q = p + 3 * (y * w + x); const unsigned char* l = q - 3; const unsigned char* u = q - 3 * w; int d = 0; for (int k = 0; k < 3; ++k) d = std::max({d, std::abs(q[k] - l[k]), std::abs(q[k] - u[k])}); if (d > 45) for (int v = -3; v <= 3; ++v) for (int t = -3; t <= 3; ++t) dark[(y + v) * w + x + t] = 1; }
                for (int i = 0; i < w * h; ++i) if (dark[i]) s[i] = 0;
            }
            for (int n = 0; n < count; ++n)
            {
                long best = 0; int bx = 0, by = 0;
                // Sums squares of 16 by 16 pixels, moved by 4 at a time; bx and by are the middle
                // of the strongest.
                for (int y = 8; y < h - 8; y += 4) for (int x = 8; x < w - 8; x += 4) { long t = 0; for (int q = -8; q < 8; ++q) for (int p = -8; p < 8; ++p) t += s[(y + q) * w + x + p]; if (t > best) best = t, bx = x, by = y; }
                // Nothing above T is left, so fewer than COUNT places are printed.
                if (!best) break;
                std::printf("%ld %s %d,%d\n", best, j.c_str(), bx, by);
                // Clears 36 by 36 pixels around the place, more than was summed, so the next one
                // isn't the rest of the same spot.
                for (int q = -18; q < 18; ++q) for (int p = -18; p < 18; ++p) if (by + q >= 0 && by + q < h && bx + p >= 0 && bx + p < w) s[(by + q) * w + bx + p] = 0;
            }
            stbi_image_free(a.p); stbi_image_free(b.p);
        }
        return 0;
    }
    // The arguments from the seventh on are the folders. W is the side of one enlarged cutting: R
    // 20 and TIMES 4 give 160 pixels.
    const int cols = atoi(v[3]), R = atoi(v[4]), E = atoi(v[5]), W = 2 * R * E, n = c - 7;
    // The first word of each line, the sum, is read and dropped, so the output of list can serve
    // as LIST unchanged.
    struct Place { std::string job; int x, y; }; std::vector<Place> places;
    { std::ifstream f(v[6]); std::string s, j, p; while (f >> s >> j >> p) { Place q{j}; std::sscanf(p.c_str(), "%d,%d", &q.x, &q.y); places.push_back(q); } }
    // A place takes one cutting per folder with 2 pixels after each, and 10 more before the next
    // place.
    const int step = n * (W + 2) + 10, rows = (int(places.size()) + cols - 1) / cols, ow = cols * step, oh = rows * (W + 10);
    // The map keeps each picture, also one that failed to load, so no file is read twice.
    std::vector<unsigned char> o(size_t(ow) * oh * 3, 255); std::map<std::string, Picture> all;
    for (size_t i = 0; i < places.size(); ++i)
        for (int k = 0; k < n; ++k)
        {
            const std::string f = v[7 + k] + ("/" + places[i].job) + "-a.png"; if (!all.count(f)) all[f] = Load(f);
            const Picture& a = all[f]; const int x0 = int(i) % cols * step + k * (W + 2), y0 = int(i) / cols * (W + 10);
            // Near a border the outermost pixels are repeated to fill the cutting. Without a
            // picture it stays white.
            if (a.p) for (int y = 0; y < W; ++y) for (int x = 0; x < W; ++x) { const int X = std::clamp(places[i].x - R + x / E, 0, a.w - 1), Y = std::clamp(places[i].y - R + y / E, 0, a.h - 1); for (int q = 0; q < 3; ++q) o[3 * (size_t(y0 + y) * ow + x0 + x) + q] = a.p[3 * (Y * a.w + X) + q]; }
            // Writes the place's index in LIST, from 0, yellow on black over the first folder's
            // cutting only. Digits stand 8 pixels apart.
            if (k == 0) { const std::string t = std::to_string(i); for (size_t d = 0; d < t.size(); ++d) for (int y = 0; y < 14; ++y) for (int x = 0; x < 10; ++x) { const bool on = x >= 1 && x < 10 && y >= 2 && y < 12 && x < 7 && kDigits[t[d] - '0'][(y - 2) / 2 * 3 + (x - 1) / 2] == '1'; unsigned char* p = &o[3 * (size_t(y0 + y) * ow + x0 + int(d) * 8 + x)]; if (x < 8) p[0] = on ? 255 : 0, p[1] = on ? 255 : 0, p[2] = on ? 0 : 0; } }
        }
    stbi_write_png(v[2], ow, oh, 3, o.data(), 3 * ow);
}
