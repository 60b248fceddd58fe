// spots OLD NEW OUT COUNT SIZE SKIP: the places where pictures of two folders differ most, old above new, magnified
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>
// Marks pixels that differ between pictures of the same name, gathers them into square spots, and
// sorts the spots of all pictures by their count. The chosen ones are then loaded again and drawn
// in a grid, eight to a row, with their names and places printed in the same order.
int main(int, char** w)
{
    const int want = atoi(w[4]), S = atoi(w[5]), skip = atoi(w[6]);
    struct Spot { int count; std::string name; int x, y; };
    std::vector<Spot> spots;
    for (const auto& f : std::filesystem::directory_iterator(w[1]))
    {
        const std::string name = f.path().filename();
        
        int x, y, u, v, c;
        unsigned char* a = stbi_load(f.path().c_str(), &x, &y, &c, 3);
        unsigned char* b = stbi_load((std::string(w[2]) + "/" + name).c_str(), &u, &v, &c, 3);
        if (!a || !b) continue;
        std::vector<char> d(x * y);
        for (int i = 0; i < x * y; ++i)
            d[i] = std::max({std::abs(a[3*i] - b[3*i]), std::abs(a[3*i+1] - b[3*i+1]), std::abs(a[3*i+2] - b[3*i+2])}) > 30;
        // Takes the fullest window, clears its marks so that they count once, and searches again
        // until fewer than 12 are left in the best. Windows move by a quarter of S, so S must be
        // at least 4.
        for (;;)
        {
            Spot best{0, name, 0, 0};
            for (int j = 0; j + S <= y; j += S / 4) for (int i = 0; i + S <= x; i += S / 4)
            {
                int n = 0;
                for (int q = 0; q < S; ++q) for (int p = 0; p < S; ++p) n += d[(j + q) * x + i + p];
                if (n > best.count) best = {n, name, i, j};
            }
            if (best.count < 12) break;
            spots.push_back(best);
            for (int q = 0; q < S; ++q) for (int p = 0; p < S; ++p) d[(best.y + q) * x + best.x + p] = 0;
        }
        free(a), free(b);
    }
    std::sort(spots.begin(), spots.end(), [](const Spot& a, const Spot& b) { return a.count > b.count; });
    const int M = 3, W = S * M, cols = 8;
    // A skip past the end makes the difference negative as an int, which gives 0 spots. Rows are
    // rounded up: 9 spots need 2.
    const int n = std::min<int>(want, std::max<int>(0, spots.size() - skip)), rows = (n + cols - 1) / cols;
    std::vector<unsigned char> out(3 * cols * (W + 4) * rows * (2 * W + 12), 255);
    const int OW = cols * (W + 4);
    for (int k = 0; k < n; ++k)
    {
        const Spot& s = spots[skip + k];
        printf("%d:%s@%d,%d(%d) ", k, s.name.c_str(), s.x, s.y, s.count);
        for (int t = 0; t < 2; ++t)
        {
            int x, y, c;
            unsigned char* a = stbi_load((std::string(w[1 + t]) + "/" + s.name).c_str(), &x, &y, &c, 3);
            // Dividing by M repeats each pixel three times both ways. For S = 40 a tile is 120
            // wide, in a cell of 124 by 252.
            for (int q = 0; q < W; ++q) for (int p = 0; p < W; ++p) for (int e = 0; e < 3; ++e)
                out[3 * ((k / cols * (2 * W + 12) + t * (W + 2) + q) * OW + k % cols * (W + 4) + p) + e] = a[3 * ((s.y + q / M) * x + s.x + p / M) + e];
            free(a);
        }
    }
    printf("\n%zu spots\n", spots.size());
    stbi_write_png(w[3], OW, rows * (2 * W + 12), 3, out.data(), OW * 3);
}
