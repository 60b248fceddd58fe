// crop IN.png X Y W H SCALE OUT.png
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdlib>
#include <vector>
int main(int, char** v)
{
    // Asking for 3 channels gives RGB whatever the picture holds; c only tells what it had.
    int w, h, c; auto* p = stbi_load(v[1], &w, &h, &c, 3);
    const int x = atoi(v[2]), y = atoi(v[3]), a = atoi(v[4]), b = atoi(v[5]), s = atoi(v[6]);
    std::vector<unsigned char> o(3ul * a * b * s * s);
    // Whole division repeats each pixel s times both ways: at scale 4, columns 0 to 3 all read x.
    // Beyond the right or lower border the last pixel is repeated.
    for (int j = 0; j < b * s; ++j) for (int i = 0; i < a * s; ++i) for (int k = 0; k < 3; ++k)
        o[3 * (j * a * s + i) + k] = p[3 * (std::min(y + j / s, h - 1) * w + std::min(x + i / s, w - 1)) + k];
    stbi_write_png(v[7], a * s, b * s, 3, o.data(), 3 * a * s);
}
