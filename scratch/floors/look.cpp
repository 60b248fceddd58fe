// look OUT.png COLUMNS CONTRAST FILE[:X,Y,W,H]...: parts of pictures side by side at 800 pixels each; CONTRAST above 1 shows faint stains: what strays from the shade around is multiplied by it
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>
int main(int n, char** words)
{
    const int columns = atoi(words[2]); const float contrast = atof(words[3]);
    const int side = 800; std::vector<std::vector<unsigned char>> all; int height = 0;
    for (int i = 4; i < n; ++i)
    {
        std::string name = words[i]; int w, h, c, x = 0, y = 0, u = 0, v = 0;
        // Only a name with .png before the colon can carry a part: a.png:10,20,100,50 loads a.png
        // and takes 100 x 50 pixels from (10, 20).
        if (auto at = name.rfind(".png:"); at != name.npos) { sscanf(name.c_str() + at + 5, "%d,%d,%d,%d", &x, &y, &u, &v); name.resize(at + 4); }
        // One picture that can't be read ends the run before a sheet is written.
        unsigned char* p = stbi_load(name.c_str(), &w, &h, &c, 3); if (!p) return fprintf(stderr, "no %s\n", name.c_str()), 1;
        if (!u) u = w, v = h;
        // Sums of each channel over all pixels above and to the left, with a row and a column of
        // zeros in front, so the mean around a pixel takes four lookups.
        std::vector<float> sum(3ull * (w + 1) * (h + 1));
        for (int j = 0; j < h; ++j) for (int k = 0; k < w; ++k) for (int q = 0; q < 3; ++q)
            sum[3ull * ((j + 1) * (w + 1) + k + 1) + q] = p[3 * (j * w + k) + q] + sum[3ull * (j * (w + 1) + k + 1) + q] + sum[3ull * ((j + 1) * (w + 1) + k) + q] - sum[3ull * (j * (w + 1) + k) + q];
        // Keeps the proportions: a part of 100 x 50 becomes 800 x 400. The tallest one sets the
        // height of all cells.
        const int out = side * v / u; height = std::max(height, out); std::vector<unsigned char> r(3ull * side * out);
        for (int j = 0; j < out; ++j) for (int k = 0; k < side; ++k) for (int q = 0; q < 3; ++q)
        {
            // Takes the nearest pixel; where the part reaches beyond the right or lower border,
            // the last pixel is repeated.
            const int px = std::min(w - 1, x + k * u / side), py = std::min(h - 1, y + j * v / out);
            float value = p[3 * (py * w + px) + q];
            if (contrast > 1)
            {
                // A square of 51 pixels around the pixel, cut off at the borders; x1 and y1 are
                // exclusive, as the sums need.
                const int R = 25, x0 = std::max(0, px - R), x1 = std::min(w, px + R + 1), y0 = std::max(0, py - R), y1 = std::min(h, py + R + 1);
                auto at = [&](int a, int b) { return (double)sum[3ull * (b * (w + 1) + a) + q]; };
                const float mean = (at(x1, y1) - at(x0, y1) - at(x1, y0) + at(x0, y0)) / ((x1 - x0) * (y1 - y0));
                // The shade around becomes a middle grey of 128: at a contrast of 10, a pixel 3
                // above its mean gets 158.
                value = 128 + (value - mean) * contrast;
            }
            // Values can leave the range of a byte after the contrast, and converting such a float
            // is undefined.
            r[3ull * (j * side + k) + q] = std::clamp(value, 0.f, 255.f);
        }
        all.push_back(r); free(p);
    }
    // Rounded up: five pictures in two columns take three rows. What no picture covers stays
    // white.
    const int rows = (all.size() + columns - 1) / columns; std::vector<unsigned char> sheet(3ull * side * columns * height * rows, 255);
    for (size_t i = 0; i < all.size(); ++i) for (size_t j = 0; j < all[i].size() / 3 / side; ++j)
        memcpy(&sheet[3ull * ((i / columns * height + j) * side * columns + i % columns * side)], &all[i][3 * j * side], 3 * side);
    // The writer returns nonzero on success, so the program ends with 0 then.
    return !stbi_write_png(words[1], side * columns, height * rows, 3, sheet.data(), 3 * side * columns);
}
