// ticks OUT.png COUNT A.png B.png: places where one picture has a black line and the other none within 3 pixels, side by side (3 times larger); prints them. For a job's whole view with its own nails and with FINER=2.
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>
int main(int, char** a)
{
    // Both loads write the same w and h, so the pictures must be of one size.
    int w, h, c; unsigned char* p[2] = {stbi_load(a[3], &w, &h, &c, 3), stbi_load(a[4], &w, &h, &c, 3)};
    const auto dark = [&](int k, int x, int y) { const unsigned char* q = p[k] + 3 * (y * w + x); return q[0] + q[1] + q[2] < 45; };
    std::vector<char> odd(w * h);
    // The border of 4 keeps the search 3 pixels around inside the picture. odd gets 1 where only
    // the first picture has a line and 2 where only the second has. Both can't happen at one
    // pixel, as each would then be near the other.
    for (int y = 4; y < h - 4; ++y) for (int x = 4; x < w - 4; ++x) for (int k = 0; k < 2; ++k) if (dark(k, x, y))
    { bool near = false; for (int v = -3; v <= 3; ++v) for (int u = -3; u <= 3; ++u) near |= dark(1 - k, x + u, y + v); if (!near) odd[y * w + x] = 1 + k; }
    struct S { int n, x, y, k; }; std::vector<S> s;
    // Gathers the odd pixels in tiles of 24 x 24, named by their middle. Tiles with 1 or 2 of them
    // are dropped. k joins the marks, so 3 means that both pictures have lines of their own there.
    for (int y = 0; y + 24 <= h; y += 24) for (int x = 0; x + 24 <= w; x += 24) { int n = 0, k = 0; for (int v = 0; v < 24; ++v) for (int u = 0; u < 24; ++u) if (odd[(y + v) * w + x + u]) ++n, k |= odd[(y + v) * w + x + u]; if (n > 2) s.push_back({n, x + 12, y + 12, k}); }
    std::sort(s.begin(), s.end(), [](auto& a, auto& b) { return a.n > b.n; });
    // There is at least one row, so that a picture can be written even if no place was found.
    const int count = std::min<int>(atoi(a[2]), s.size()), T = 3, W = 66, H = 50, cols = 3, rows = std::max(1, (count + cols - 1) / cols), OW = cols * (2 * W * T + 12), OH = rows * (H * T + 6);
    std::vector<unsigned char> o(3 * OW * OH); std::printf("%zu:", s.size());
    for (int i = 0; i < count; ++i)
    {
        // Plus stands for lines only in the first picture, minus for lines only in the second, and
        // nothing for both.
        std::printf(" %d,%d(%d%s)", s[i].x, s[i].y, s[i].n, s[i].k == 1 ? "+" : s[i].k == 2 ? "-" : "");
        // Draws 66 x 50 pixels around the place from each picture, the second one 200 columns
        // further right, which leaves 2 black ones between them.
        for (int k = 0; k < 2; ++k) for (int y = 0; y < H * T; ++y) for (int x = 0; x < W * T; ++x) { const int u = std::clamp(s[i].x - W / 2 + x / T, 0, w - 1), v = std::clamp(s[i].y - H / 2 + y / T, 0, h - 1); for (int q = 0; q < 3; ++q) o[3 * ((i / cols * (H * T + 6) + y) * OW + i % cols * (2 * W * T + 12) + k * (W * T + 2) + x) + q] = p[k][3 * (v * w + u) + q]; }
    }
    std::printf("\n"); stbi_write_png(a[1], OW, OH, 3, o.data(), 3 * OW);
}
