// near OUT.png OLD NEW NAME...: for each picture the place where both folders differ most, three times as large, old beside new
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>
int main(int n, char** v) {
    // Rounding up keeps a row for a last single picture: 5 names give (5 + 1) / 2 = 3 rows.
    const int S = 190, Z = 3, W = S * Z, count = n - 4, cols = 2, rows = (count + 1) / 2;
    const int width = cols * (2 * W + 16), height = rows * (W + 10);
    std::vector<unsigned char> out(3ull * width * height, 255);
    for (int i = 0; i < count; ++i) {
        int x, y, c; const std::string name = std::string("/") + v[i + 4] + ".png";
        unsigned char* a = stbi_load((v[2] + name).c_str(), &x, &y, &c, 3); unsigned char* b = stbi_load((v[3] + name).c_str(), &x, &y, &c, 3);
        // A summed area table with an extra row and column of zeros, so that windows touching the
        // top or left border need no special case. An entry counts the differing pixels above and
        // left of it.
        std::vector<int> sum((x + 1) * (y + 1));
        for (int j = 0; j < y; ++j) for (int k = 0; k < x; ++k) { int d = 0; for (int q = 0; q < 3; ++q) d += std::abs(a[3*(j*x+k)+q] - b[3*(j*x+k)+q]);
            sum[(j+1)*(x+1)+k+1] = (d > 24) + sum[j*(x+1)+k+1] + sum[(j+1)*(x+1)+k] - sum[j*(x+1)+k]; }
        int best = -1, bx = 0, by = 0;
        // Four table lookups give the count for a window of 190 x 190 pixels, whatever its size.
        // Since best starts at -1, equal pictures still select the first window, at 0, 0.
        for (int j = 0; j + S <= y; j += 10) for (int k = 0; k + S <= x; k += 10) { const int s = sum[(j+S)*(x+1)+k+S] - sum[j*(x+1)+k+S] - sum[(j+S)*(x+1)+k] + sum[j*(x+1)+k]; if (s > best) best = s, bx = k, by = j; }
        std::printf("%s: %d near %d, %d\n", v[i + 4], best, bx, by);
        // Dividing j and k by Z repeats a source pixel 3 times both ways. Name 3 (i = 2) lands in
        // row 1, left column. What is not written stays white and separates the pictures.
        for (int side = 0; side < 2; ++side) for (int j = 0; j < W; ++j) for (int k = 0; k < W; ++k) for (int q = 0; q < 3; ++q)
            out[3ull * ((i / 2 * (W + 10) + j) * width + i % 2 * (2 * W + 16) + side * (W + 4) + k) + q] = (side ? b : a)[3 * ((by + j / Z) * x + bx + k / Z) + q];
    }
    stbi_write_png(v[1], width, height, 3, out.data(), 3 * width);
}
