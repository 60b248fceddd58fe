// trim OUT.png A.png B.png...: pictures side by side without their white margins
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <vector>
// The output picture is argument 1, so the inputs start at argument 2.
int main(int c, char** v)
{
    struct I { unsigned char* p; int w, x0, y0, x1, y1; }; std::vector<I> is; int W = 0, H = 0;
    for (int i = 2; i < c; ++i)
    {
        int w, h, n; I a{stbi_load(v[i], &w, &h, &n, 3), w, 1 << 20, 1 << 20, 0, 0};
        // The box is half-open: x1 and y1 lie one past the last pixel that isn't white. White adds
        // up to 765, so 253,253,253 (759) is content and 254,253,253 (760) still margin.
        for (int y = 0; y < h; ++y) for (int x = 0; x < w; ++x) if (a.p[3 * (y * w + x)] + a.p[3 * (y * w + x) + 1] + a.p[3 * (y * w + x) + 2] < 760) a.x0 = std::min(a.x0, x), a.y0 = std::min(a.y0, y), a.x1 = std::max(a.x1, x + 1), a.y1 = std::max(a.y1, y + 1);
        // W is printed before it grows, so it is the column where this picture starts in the
        // output. 10 white pixels follow each one.
        std::printf("%s from %d,%d at %d\n", v[i], a.x0, a.y0, W); W += a.x1 - a.x0 + 10; H = std::max(H, a.y1 - a.y0); is.push_back(a);
    }
    std::vector<unsigned char> o(3 * W * H, 255); int X = 0;
    // Rows are shifted up by y0, so all pictures are aligned at the top, and shorter ones keep
    // white below.
    for (const I& a : is) { for (int y = a.y0; y < a.y1; ++y) std::copy(a.p + 3 * (y * a.w + a.x0), a.p + 3 * (y * a.w + a.x1), &o[3 * ((y - a.y0) * W + X)]); X += a.x1 - a.x0 + 10; }
    stbi_write_png(v[1], W, H, 3, o.data(), 3 * W);
}
