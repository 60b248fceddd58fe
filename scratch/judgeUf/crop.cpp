// crop IN.png X Y W H TIMES OUT.png: a part of a picture, each pixel enlarged
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdlib>
#include <vector>
int main(int, char** a)
{
    int w, h, n;
    const auto* const p = stbi_load(a[1], &w, &h, &n, 3);
    const int x = atoi(a[2]), y = atoi(a[3]), u = atoi(a[4]), v = atoi(a[5]), k = atoi(a[6]);
    std::vector<unsigned char> o(3 * u * v * k * k);
    for (int j = 0; j < v * k; ++j) for (int i = 0; i < u * k; ++i) for (int c = 0; c < 3; ++c)
        o[3 * (j * u * k + i) + c] = x + i / k < w && y + j / k < h ? p[3 * ((y + j / k) * w + x + i / k) + c] : 0;
    stbi_write_png(a[7], u * k, v * k, 3, o.data(), 3 * u * k);
}
