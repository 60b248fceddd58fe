// pc OUT.png SIZE OLD NEW: the window that differs most, side by side, three times as large
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
#include <cstdio>
#include <cstdlib>
#include <vector>
int main(int, char** w)
{
    int x, y, n, size = std::atoi(w[2]);
    // Both pictures must have the same size: the second load overwrites x and y, and the loops
    // then index a and b alike.
    auto* a = stbi_load(w[3], &x, &y, &n, 3); auto* b = stbi_load(w[4], &x, &y, &n, 3);
    // The spare zero row and column let windows at the top and left edge be summed without a
    // special case.
    std::vector<long> sum((x + 1) * (y + 1)); long all = 0;
    for (int j = 0; j < y; ++j) for (int i = 0; i < x; ++i) { int d = 0; for (int c = 0; c < 3; ++c) d += std::abs(a[3 * (j * x + i) + c] - b[3 * (j * x + i) + c]); all += d > 12;
        sum[(j + 1) * (x + 1) + i + 1] = d + sum[j * (x + 1) + i + 1] + sum[(j + 1) * (x + 1) + i] - sum[j * (x + 1) + i]; }
    long best = -1; int bi = 0, bj = 0;
    // Four corners give a window's total. Starts go in steps of 4, and of equal windows the first
    // stays.
    for (int j = 0; j + size <= y; j += 4) for (int i = 0; i + size <= x; i += 4) { long s = sum[(j + size) * (x + 1) + i + size] - sum[j * (x + 1) + i + size] - sum[(j + size) * (x + 1) + i] + sum[j * (x + 1) + i]; if (s > best) best = s, bi = i, bj = j; }
    std::printf("%s: %ld points differ, most at %d %d\n", w[4], all, bi, bj);
    // The zeroed vector leaves 6 black columns between the halves.
    const int z = 3, W = size * z; std::vector<unsigned char> out(3 * (2 * W + 6) * W);
    for (int j = 0; j < W; ++j) for (int i = 0; i < 2 * W; ++i) { auto* p = i < W ? a : b; for (int c = 0; c < 3; ++c) out[3 * (j * (2 * W + 6) + i + (i >= W ? 6 : 0)) + c] = p[3 * ((bj + j / z) * x + bi + (i % W) / z) + c]; }
    stbi_write_png(w[1], 2 * W + 6, W, 3, out.data(), 3 * (2 * W + 6));
}
