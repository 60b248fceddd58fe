// crop OLD.png NEW.png OUT.png: where two pictures differ, how much, and that place of both side by side, enlarged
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
    int w, h, n; auto* p = stbi_load(a[1], &w, &h, &n, 3); auto* q = stbi_load(a[2], &w, &h, &n, 3);
    int x0 = w, y0 = h, x1 = 0, y1 = 0, count = 0, worst = 0, wx = 0, wy = 0;
    // Counts differences in squares of 40. The extra column and row take what is left over: a
    // width of 100 needs 100 / 40 + 1 = 3.
    std::vector<int> cells((w / 40 + 1) * (h / 40 + 1));
    for (int y = 0; y < h; ++y) for (int x = 0; x < w; ++x) { int d = 0; for (int c = 0; c < 3; ++c) d = std::max(d, std::abs(p[(y * w + x) * 3 + c] - q[(y * w + x) * 3 + c]));
        if (d > 12) { ++count; ++cells[y / 40 * (w / 40 + 1) + x / 40]; x0 = std::min(x0, x), x1 = std::max(x1, x), y0 = std::min(y0, y), y1 = std::max(y1, y); } }
    // The square with the most differing points, the first one if several are equal.
    const int best = std::max_element(cells.begin(), cells.end()) - cells.begin();
    std::printf("%s: %d points, %d,%d to %d,%d\n", a[1], count, x0, y0, x1, y1);
    // Equal pictures end here, and no OUT.png is written.
    if (!count) return 0;
    // The middle of that square, moved inwards so that the 120 by 120 cutting stays in the
    // picture. This needs pictures of at least 120 both ways. Each half becomes 720 wide.
    const int r = 60, f = 6, cx = std::clamp(best % (w / 40 + 1) * 40 + 20, r, w - r), cy = std::clamp(best / (w / 40 + 1) * 40 + 20, r, h - r), s = 2 * r * f;
    std::vector<unsigned char> out(2 * s * s * 3);
    for (int y = 0; y < s; ++y) for (int x = 0; x < 2 * s; ++x) for (int c = 0; c < 3; ++c)
        out[(y * 2 * s + x) * 3 + c] = (x < s ? p : q)[((cy - r + y / f) * w + cx - r + x % s / f) * 3 + c];
    stbi_write_png(a[3], 2 * s, s, 3, out.data(), 2 * s * 3);
}
