// crops OLD NEW OUT.png [SIZE] [MOST]: where the pictures of two folders differ, most first: pairs (old, new) of cut-outs, magnified twice
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>
// The count is of changed pixels in the window that was found; x and y are the corner of the
// cut-out after clamping. Each row of pixels holds the old picture's row, then the new one's.
struct Spot { int count; std::string name; int x, y; std::vector<unsigned char> pixels; };
int main(int n, char** w)
{
    const int size = n > 4 ? std::atoi(w[4]) : 130, most = n > 5 ? std::atoi(w[5]) : 18, kTwice = 2, columns = 3;
    std::vector<Spot> spots;
    for (const auto& file : std::filesystem::directory_iterator(w[1]))
    {
        const std::string name = file.path().filename();
        int x = 0, y = 0, u = 0, v = 0, c = 0;
        unsigned char* const a = stbi_load(file.path().c_str(), &x, &y, &c, 3);
        unsigned char* const b = stbi_load((std::string(w[2]) + "/" + name).c_str(), &u, &v, &c, 3);
        // Pictures are compared only if both folders have them in the same size.
        if (!a || !b || x != u || y != v) continue;
        // Changes are counted in cells of half a cut-out, with one more for the rest at the edge:
        // 640 pixels and size 130 give 640 / 65 + 1 = 10 cells.
        const int half = size / 2, nx = x / half + 1, ny = y / half + 1;
        std::vector<int> counts(nx * ny);
        for (int j = 0; j < y; ++j) for (int i = 0; i < x; ++i)
        { int d = 0; for (int k = 0; k < 3; ++k) d = std::max(d, std::abs(a[3 * (j * x + i) + k] - b[3 * (j * x + i) + k])); counts[j / half * nx + i / half] += d > 20; }
        // Takes the window of 2 by 2 cells with the most changes, again and again. Clearing its
        // cells keeps spots from counting a change twice and makes the loop end.
        for (;;)
        {
            int best = 0, bi = 0, bj = 0;
            for (int j = 0; j + 1 < ny; ++j) for (int i = 0; i + 1 < nx; ++i)
            { const int s = counts[j * nx + i] + counts[j * nx + i + 1] + counts[(j + 1) * nx + i] + counts[(j + 1) * nx + i + 1]; if (s > best) best = s, bi = i, bj = j; }
            if (best < 4) break;
            for (int j : {0, 1}) for (int i : {0, 1}) counts[(bj + j) * nx + bi + i] = 0;
            // The last window may reach over the edge, so it is pushed back inside. This needs
            // pictures of at least `size` pixels each way.
            const int x0 = std::clamp(bi * half, 0, x - size), y0 = std::clamp(bj * half, 0, y - size);
            Spot s{best, name, x0, y0};
            // The white first row and column of each half separate the cut-outs on the sheet.
            for (int j = 0; j < kTwice * size; ++j) for (const unsigned char* p : {a, b}) for (int i = 0; i < kTwice * size; ++i) for (int k = 0; k < 3; ++k)
                s.pixels.push_back(i == 0 || j == 0 ? 255 : p[3 * ((y0 + j / kTwice) * x + x0 + i / kTwice) + k]);
            spots.push_back(s);
        }
        std::free(a), std::free(b);
    }
    std::stable_sort(spots.begin(), spots.end(), [](auto& a, auto& b) { return a.count > b.count; });
    std::printf("%zu spots\n", spots.size());
    if ((int)spots.size() > most) spots.resize(most);
    if (spots.empty()) return 0;
    const int wide = 2 * kTwice * size, high = kTwice * size, rows = (spots.size() + columns - 1) / columns;
    std::vector<unsigned char> sheet(3ull * columns * wide * rows * high, 255);
    for (int s = 0; s < (int)spots.size(); ++s)
    {
        std::printf("%d,%d: %s at %d,%d (%d)\n", s / columns + 1, s % columns + 1, spots[s].name.c_str(), spots[s].x, spots[s].y, spots[s].count);
        // Copies one row of a pair; a row of the sheet is `columns * wide` pixels long.
        for (int j = 0; j < high; ++j) std::copy_n(&spots[s].pixels[3ull * j * wide], 3 * wide, &sheet[3ull * ((s / columns * high + j) * columns * wide + s % columns * wide)]);
    }
    // The writer returns 0 on failure, which becomes exit code 1.
    return !stbi_write_png(w[3], columns * wide, rows * high, 3, sheet.data(), 3 * columns * wide);
}
