// crops OLD NEW OUT.png FIRST COUNT: where the pictures of two folders differ most, old and new side by side, four pairs a row of two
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
// W and H are the window searched for, in pixels of the picture; Z enlarges it on the sheet, so a
// crop takes 480 x 360 there.
constexpr int W = 240, H = 180, Z = 2;
// x and y are the upper left corner of the window in the picture; a and b hold the old and the new
// crop, already enlarged, as rows of W * Z RGB pixels.
struct Found { int count; std::string name; std::vector<unsigned char> a, b; int x, y; };
int main(int, char** words)
{
    std::vector<Found> found;
    for (const auto& file : std::filesystem::directory_iterator(words[1]))
    {
        const std::string name = file.path().filename();
        int w = 0, h = 0, u = 0, v = 0, c = 0;
        unsigned char* const a = stbi_load(file.path().c_str(), &w, &h, &c, 3);
        unsigned char* const b = stbi_load((std::string(words[2]) + "/" + name).c_str(), &u, &v, &c, 3);
        if (!a || !b || w != u || h != v)
            continue;
        // One more row and column than the picture, left at zero: the entry at (x, y) counts the
        // differing pixels above and left of it, so windows at the border need no special case.
        std::vector<int> sum((w + 1) * (h + 1));
        for (int y = 0; y < h; ++y)
            for (int x = 0; x < w; ++x)
            {
                const int i = 3 * (y * w + x);
                // The channel that differs most decides, and a difference of up to 15 counts as
                // none.
                const int d = std::max({std::abs(a[i] - b[i]), std::abs(a[i + 1] - b[i + 1]), std::abs(a[i + 2] - b[i + 2])});
                sum[(y + 1) * (w + 1) + x + 1] = (d > 15) + sum[y * (w + 1) + x + 1] + sum[(y + 1) * (w + 1) + x] - sum[y * (w + 1) + x];
            }
        Found f{0, name};
        // Windows lie wholly inside and advance by 10 pixels, so a picture smaller than 240 x 180
        // has none and is not listed.
        for (int y = 0; y + H <= h; y += 10)
            for (int x = 0; x + W <= w; x += 10)
            {
                const int n = sum[(y + H) * (w + 1) + x + W] - sum[y * (w + 1) + x + W] - sum[(y + H) * (w + 1) + x] + sum[y * (w + 1) + x];
                // Among windows of equal count the first one stays, the topmost and then the
                // leftmost.
                if (n > f.count)
                    f.count = n, f.x = x, f.y = y;
            }
        if (f.count > 0)
        {
            for (auto [from, to] : {std::pair(a, &f.a), {b, &f.b}})
                for (int y = 0; y < H * Z; ++y)
                    for (int x = 0; x < W * Z; ++x)
                        for (int k = 0; k < 3; ++k)
                            to->push_back(from[3 * ((f.y + y / Z) * w + f.x + x / Z) + k]);
            found.push_back(f);
        }
        free(a), free(b);
    }
    std::sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.count > b.count; });
    // Five pairs give (5 + 1) / 2 = 3 rows, each 370 pixels high with its gap; the width is four
    // crops and a gap of 20, 1940 pixels.
    const int first = atoi(words[4]), n = std::min<int>(atoi(words[5]), found.size() - first), rows = (n + 1) / 2, w = 4 * W * Z + 20, h = rows * (H * Z + 10);
    std::vector<unsigned char> sheet(3ull * w * h, 255);
    for (int i = 0; i < n; ++i)
    {
        const Found& f = found[first + i];
        // Gives the middle of the window, two pairs a line, in the same order as on the sheet.
        std::printf("%s %d at %d,%d%s", f.name.c_str(), f.count, f.x + W / 2, f.y + H / 2, i % 2 ? "\n" : " | ");
        for (int s = 0; s < 2; ++s)
            for (int y = 0; y < H * Z; ++y)
                std::copy_n((s ? f.b : f.a).begin() + 3 * y * W * Z, 3 * W * Z,
                    sheet.begin() + 3ull * ((i / 2 * (H * Z + 10) + y) * w + (i % 2) * (2 * W * Z + 20) + s * W * Z));
    }
    std::printf("\n%zu differ\n", found.size());
    stbi_write_png(words[3], w, h, 3, sheet.data(), 3 * w);
}
