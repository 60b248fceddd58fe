// crop OLD NEW OUT: both pictures around the densest place where they differ, magnified
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdio>
#include <cstdlib>
#include <vector>
// Finds the window of 120 by 120 pixels with the most differing pixels and writes it from both
// pictures, side by side and five times as large. Both must have the same size.
int main(int, char** w)
{
    int x, y, c; unsigned char* p[2] = {stbi_load(w[1], &x, &y, &c, 3), stbi_load(w[2], &x, &y, &c, 3)};
    const int s = 120, z = 5; int best = -1, bx = 0, by = 0;
    // The break counts a pixel once, however many channels differ. On a tie the earlier window
    // stays.
    for (int j = 0; j + s <= y; j += 20) for (int i = 0; i + s <= x; i += 20) { int n = 0; for (int v = j; v < j + s; ++v) for (int u = i; u < i + s; ++u) for (int k = 0; k < 3; ++k) if (std::abs(p[0][3 * (v * x + u) + k] - p[1][3 * (v * x + u) + k]) > 30) { ++n; break; } if (n > best) best = n, bx = i, by = j; }
    // 1210 by 600 pixels, with a white gap of 10.
    std::vector<unsigned char> o(3 * (2 * s * z + 10) * s * z, 255); const int W = 2 * s * z + 10;
    for (int t = 0; t < 2; ++t) for (int v = 0; v < s * z; ++v) for (int u = 0; u < s * z; ++u) for (int k = 0; k < 3; ++k) o[3 * (v * W + u + t * (s * z + 10)) + k] = p[t][3 * ((by + v / z) * x + bx + u / z) + k];
    stbi_write_png(w[3], W, s * z, 3, o.data(), 3 * W); std::printf("%s %d at %d,%d\n", w[3], best, bx, by);
}
