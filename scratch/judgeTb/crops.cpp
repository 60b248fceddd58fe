// crops OUT.png COLUMNS TIMES W H {IN.png X Y}...: parts of pictures of one size, enlarged, side by side
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdlib>
#include <vector>
int main(int n, char** a)
{
    // Six arguments, the program's name among them, come before the groups of three, so 12
    // arguments mean 2 pictures. The count is rounded up to whole rows, and each cell has 6 pixels
    // to spare at its right and bottom.
    const int columns = atoi(a[2]), t = atoi(a[3]), w = atoi(a[4]), h = atoi(a[5]), count = (n - 6) / 3, rows = (count + columns - 1) / columns, W = columns * (w * t + 6), H = rows * (h * t + 6);
    std::vector<unsigned char> out(3 * W * H, 0);
    for (int i = 0; i < count; ++i)
    {
        int iw, ih, c;
        unsigned char* const p = stbi_load(a[6 + 3 * i], &iw, &ih, &c, 3);
        if (!p) return 1;
        // Whole division by t repeats each source pixel t times both ways. What lies outside the
        // source picture stays black from the fill.
        for (int y = 0; y < h * t; ++y) for (int x = 0; x < w * t; ++x)
            if (const int u = atoi(a[7 + 3 * i]) + x / t, v = atoi(a[8 + 3 * i]) + y / t; u >= 0 && v >= 0 && u < iw && v < ih)
                for (int k = 0; k < 3; ++k) out[3 * ((i / columns * (h * t + 6) + y) * W + i % columns * (w * t + 6) + x) + k] = p[3 * (v * iw + u) + k];
        stbi_image_free(p);
    }
    stbi_write_png(a[1], W, H, 3, out.data(), 3 * W);
}
