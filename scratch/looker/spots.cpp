// spots OLD NEW NAME OUT N: the N blocks that differ most, old left, new right, three times as large
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>
int main(int, char** w)
{
    int x, y, c, n = atoi(w[5]);
    unsigned char* a = stbi_load((std::string(w[1]) + "/" + w[3]).c_str(), &x, &y, &c, 3);
    // Overwrites x and y, so both pictures must have the same size.
    unsigned char* b = stbi_load((std::string(w[2]) + "/" + w[3]).c_str(), &x, &y, &c, 3);
    if (!a || !b) return 1;
    const int W = 320, H = 240, Z = 1;
    std::vector<int> d(x * y);
    // A pixel counts as different, with 1, once any channel is off by more than 25.
    for (int i = 0; i < x * y; ++i) { int m = 0; for (int k = 0; k < 3; ++k) m = std::max(m, std::abs(a[3*i+k] - b[3*i+k])); d[i] = m > 25; }
    // White background; the 6 spare pixels part old from new and each row from the next.
    std::vector<unsigned char> o(3 * (2 * W * Z + 6) * (n * (H * Z + 6)), 255);
    const int ow = 2 * W * Z + 6;
    int done = 0;
    for (; done < n; ++done)
    {
        // A block needs at least 13 differing pixels to be shown.
        int best = 12, bx = -1, by = 0;
        // Blocks are tried in steps of 20 and 15, so they overlap and a spot is not split by a
        // fixed grid.
        for (int v = 0; v + H <= y; v += 15) for (int u = 0; u + W <= x; u += 20)
        { int s = 0; for (int j = v; j < v + H; ++j) for (int i = u; i < u + W; ++i) s += d[j*x+i]; if (s > best) best = s, bx = u, by = v; }
        if (bx < 0) break;
        std::printf("%s %d,%d %d\n", w[3], bx, by, best);
        for (int j = 0; j < H * Z; ++j) for (int i = 0; i < W * Z; ++i) for (int k = 0; k < 3; ++k)
        {
            const int from = 3 * ((by + j / Z) * x + bx + i / Z) + k, to = 3 * ((done * (H * Z + 6) + j) * ow + i) + k;
            o[to] = a[from], o[to + 3 * (W * Z + 6)] = b[from];
        }
        // Wipes the differences of this block, so that the next search finds another place.
        for (int j = by; j < by + H; ++j) for (int i = bx; i < bx + W; ++i) d[j*x+i] = 0;
    }
    stbi_write_png(w[4], ow, n * (H * Z + 6), 3, o.data(), 3 * ow);
}
