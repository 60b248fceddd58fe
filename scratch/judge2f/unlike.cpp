// unlike A.png B.png OUT.png COUNT [THRESHOLD=60]: places where B shows something that A has nowhere within a pixel, or the other way round
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>
int main(int c, char** v)
{
    // Both loads write the same w and h and the second one stays, so the two pictures must be of
    // one size.
    int w, h, n; unsigned char* a = stbi_load(v[1], &w, &h, &n, 3); unsigned char* b = stbi_load(v[2], &w, &h, &n, 3); const int count = atoi(v[4]); const int T = c > 5 ? atoi(v[5]) : 60;
    std::vector<int> s(w * h);
    // The distance of a pixel of p from the best of the 3 x 3 pixels around the same place in q,
    // measured by the channel that differs most. A line moved by one pixel thus costs nothing.
    const auto far = [&](unsigned char* p, unsigned char* q, int x, int y) { int best = 1000; for (int v = -1; v <= 1; ++v) for (int u = -1; u <= 1; ++u) { const int X = std::clamp(x + u, 0, w - 1), Y = std::clamp(y + v, 0, h - 1); int d = 0; for (int k = 0; k < 3; ++k) d = std::max(d, std::abs(p[3 * (y * w + x) + k] - q[3 * (Y * w + X) + k])); best = std::min(best, d); } return best; };
    // Asked both ways, because a thing that only one picture has shows up only when starting from
    // that picture. Just the excess over T counts: with T at 60, a distance of 75 gives 15 and one
    // of 60 gives 0.
    for (int y = 0; y < h; ++y) for (int x = 0; x < w; ++x) s[y * w + x] = std::max({0, far(a, b, x, y) - T, far(b, a, x, y) - T});
    // A crop shows 48 x 48 pixels, 6 times larger, so W is 288 and a pair with its margin takes
    // 588 x 300.
    const int R = 24, E = 6, W = 2 * R * E; std::vector<unsigned char> o; const int cols = 4, rows = (count + cols - 1) / cols, ow = cols * (2 * W + 12), oh = rows * (W + 12); o.assign(ow * oh * 3, 255);
    for (int i = 0; i < count; ++i)
    {
        long best = 0; int bx = 0, by = 0;
        // Sums up a 16 x 16 window in steps of 4. Starting 8 from the border keeps it inside the
        // picture, and of equal sums the first one wins.
        for (int y = 8; y < h - 8; y += 4) for (int x = 8; x < w - 8; x += 4) { long t = 0; for (int q = -8; q < 8; ++q) for (int p = -8; p < 8; ++p) t += s[(y + q) * w + x + p]; if (t > best) best = t, bx = x, by = y; }
        if (!best) break;
        std::printf("%d: %d,%d %ld\n", i, bx, by, best);
        // A is drawn on the left and B on the right, with 4 white columns between them. Near the
        // border the clamp repeats the edge pixels.
        for (int y = 0; y < W; ++y) for (int x = 0; x < 2 * W + 4; ++x) { if (x >= W && x < W + 4) continue; const bool second = x >= W; const int X = std::clamp(bx - R + (second ? x - W - 4 : x) / E, 0, w - 1), Y = std::clamp(by - R + y / E, 0, h - 1); for (int k = 0; k < 3; ++k) o[3 * ((i / cols * (W + 12) + y) * ow + i % cols * (2 * W + 12) + x) + k] = (second ? b : a)[3 * (Y * w + X) + k]; }
        // Clears 18 pixels each way, so the next round must find another place: a window whose
        // middle is within 10 of this one is now empty.
        for (int q = -18; q < 18; ++q) for (int p = -18; p < 18; ++p) if (by + q >= 0 && by + q < h && bx + p >= 0 && bx + p < w) s[(by + q) * w + bx + p] = 0;
    }
    stbi_write_png(v[3], ow, oh, 3, o.data(), 3 * ow);
}
