// two OUT X Y W H TIMES A B ...: same part of pictures side by side
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdlib>
#include <vector>
int main(int n, char** a)
{
    const int x = atoi(a[2]), y = atoi(a[3]), u = atoi(a[4]), v = atoi(a[5]), k = atoi(a[6]), m = n - 7, W = m * (u * k + 6);
    std::vector<unsigned char> o(3 * W * v * k);
    for (int q = 0; q < m; ++q) { int w, h, c0; const auto* const p = stbi_load(a[7 + q], &w, &h, &c0, 3); if (!p) return 1;
      for (int j = 0; j < v * k; ++j) for (int i = 0; i < u * k; ++i) for (int c = 0; c < 3; ++c)
        o[3 * (j * W + q * (u * k + 6) + i) + c] = x + i / k < w && y + j / k < h ? p[3 * ((y + j / k) * w + x + i / k) + c] : 0; }
    stbi_write_png(a[1], W, v * k, 3, o.data(), 3 * W);
}
