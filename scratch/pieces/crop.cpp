// crop OUT A B...: pairs of pictures side by side, 160 x 120 pixels around their worst difference, 4 times as large
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <vector>
#include <cstdlib>
int main(int n, char** v)
{
    // The program's name and OUT are not pictures: two pairs make n = 6 and (6 - 2) / 2 = 2 rows.
    const int W = 160, H = 120, Z = 4, rows = (n - 2) / 2;
    std::vector<unsigned char> out(size_t(2 * W * Z) * rows * H * Z * 3);
    for (int r = 0; r < rows; ++r)
    {
        int w, h, c;
        unsigned char* p[2] = {stbi_load(v[2 + 2 * r], &w, &h, &c, 3), stbi_load(v[3 + 2 * r], &w, &h, &c, 3)};
        int bx = 0, by = 0; long best = -1;
        // Windows are tried every 20 pixels. As best starts at -1, the first window wins if the
        // pictures are equal.
        for (int y = 0; y + H < h; y += 20) for (int x = 0; x + W < w; x += 20)
        {
            long sum = 0;
            // Here i runs over channels, not pixels, hence W * 3. The sum weighs strong
            // differences more than many faint ones.
            for (int j = 0; j < H; ++j) for (int i = 0; i < W * 3; ++i) { size_t k = (size_t(y + j) * w + x) * 3 + i; sum += std::abs(p[0][k] - p[1][k]); }
            if (sum > best) best = sum, bx = x, by = y;
        }
        // Dividing by Z repeats a source pixel 4 times in both directions, and s puts A left and B
        // right.
        for (int s = 0; s < 2; ++s) for (int y = 0; y < H * Z; ++y) for (int x = 0; x < W * Z; ++x) for (int k = 0; k < 3; ++k)
            out[((size_t(r * H * Z + y)) * 2 * W * Z + s * W * Z + x) * 3 + k] = p[s][(size_t(by + y / Z) * w + bx + x / Z) * 3 + k];
    }
    // A stride of 0 tells stb that the rows follow each other without gaps.
    stbi_write_png(v[1], 2 * W * Z, rows * H * Z, 3, out.data(), 0);
}
