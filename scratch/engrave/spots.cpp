// spots OUT.png COUNT A.png B.png ...: crops (old over new) where pictures differ most, five times as large
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>
#include <algorithm>
// Marks the pixels that clearly changed between two pictures, then repeatedly takes the window
// holding the most marks. Each window taken is cleared from the marks, so the next round finds
// another place, until COUNT is reached or no marks score. The enlarged crops of the pairs are
// gathered in tiles and joined side by side at the end.
int main(int n, char** w)
{
    const int W = 70, H = 70, S = 5, count = std::atoi(w[2]);
    std::vector<std::vector<unsigned char>> tiles;
    for (int k = 3; k + 1 < n; k += 2)
    {
        int x, y, c;
        unsigned char* a = stbi_load(w[k], &x, &y, &c, 3);
        // This load overwrites x and y, so both pictures of a pair must have the same size.
        unsigned char* b = stbi_load(w[k + 1], &x, &y, &c, 3);
        std::vector<char> d(x * y);
        // The largest channel difference decides: 10, 30 and 5 give 30, which is over 24 and marks
        // the pixel.
        for (int i = 0; i < x * y; ++i) { int m = 0; for (int j = 0; j < 3; ++j) m = std::max(m, std::abs(a[3 * i + j] - b[3 * i + j])); d[i] = m > 24; }
        for (int t = 0; t < count; ++t)
        {
            int best = 0, bu = 0, bv = 0;
            // Only the inner 50 by 50 pixels score, so a find has at least 10 pixels of
            // surroundings in its crop.
            for (int v = 0; v + H <= y; v += 10) for (int u = 0; u + W <= x; u += 10)
            { int s = 0; for (int j = 10; j < H - 10; ++j) for (int i = 10; i < W - 10; ++i) s += d[(v + j) * x + u + i]; if (s > best) best = s, bu = u, bv = v; }
            if (!best) break;
            std::printf("%s at %d,%d: %d\n", w[k], bu + W / 2, bv + H / 2, best);
            std::vector<unsigned char> tile(W * S * H * S * 2 * 3);
            for (int p = 0; p < 2; ++p) for (int j = 0; j < H * S; ++j) for (int i = 0; i < W * S; ++i) for (int q = 0; q < 3; ++q)
                tile[((p * H * S + j) * W * S + i) * 3 + q] = i == 0 || j == 0 ? 255 * (q == 0) : (p ? b : a)[((bv + j / S) * x + bu + i / S) * 3 + q];
            tiles.push_back(tile);
            for (int j = 0; j < H; ++j) for (int i = 0; i < W; ++i) d[(bv + j) * x + bu + i] = 0;
        }
    }
    const int T = tiles.size(); if (!T) return 0;
    std::vector<unsigned char> out(T * W * S * H * S * 2 * 3);
    // With T = 3, row 1 of tile 2 goes to pixel (1 * 3 + 2) * 350 = 1750, which is 700 pixels into
    // sheet row 1.
    for (int t = 0; t < T; ++t) for (int j = 0; j < 2 * H * S; ++j)
        std::copy_n(&tiles[t][j * W * S * 3], W * S * 3, &out[(j * T + t) * W * S * 3]);
    stbi_write_png(w[1], T * W * S, 2 * H * S, 3, out.data(), T * W * S * 3);
}
