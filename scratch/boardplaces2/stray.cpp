// stray FOLDER: single black pixels beside straight lines of at least 7 pixels, by picture
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <filesystem>
#include <set>
#include <string>
// Tests each black pixel in four directions for a neighbouring line that it sticks out of, and
// prints how many there are, with their places if a further argument is given.
int main(int n, char** w)
{
    std::set<std::string> names; for (auto& f : std::filesystem::directory_iterator(w[1])) names.insert(f.path().string());
    int all = 0;
    for (auto& name : names)
    {
        int W, H, c; auto* p = stbi_load(name.c_str(), &W, &H, &c, 3); if (!p) continue;
        const auto black = [&](int x, int y) { return p[3 * (y * W + x)] + p[3 * (y * W + x) + 1] + p[3 * (y * W + x) + 2] < 12; };
        for (int y = 5; y < H - 5; ++y) for (int x = 5; x < W - 5; ++x) for (int d = 0; d < 4 && black(x, y); ++d)
        {
            const int ax = d < 2 ? (d ? 1 : -1) : 0, ay = d < 2 ? 0 : (d == 2 ? 1 : -1); bool is = true;
            // With d = 2 the row below must be black from x - 3 to x + 3, this row black at x
            // alone, and the rows on either side of both light.
            for (int k = -3; k <= 3; ++k) { const int sx = ay ? k : 0, sy = ax ? k : 0; is &= black(x + ax + sx, y + ay + sy) && (k == 0 || !black(x + sx, y + sy)) && !black(x - ax + sx, y - ay + sy) && !black(x + 2 * ax + sx, y + 2 * ay + sy); }
            if (is) { ++all; if (n > 2) printf("%s %d,%d\n", name.c_str(), x, y); }
        }
        stbi_image_free(p);
    }
    printf("%s %d\n", w[1], all);
}
