// hot OLD NEW OUT.png [N] [LEAST] [SKIP]: where pictures in two folders differ most, the N worst places (old left, new right of each pair, twice as large), with a list of them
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
int main(int n, char** w)
{
    // LEAST is the smallest channel difference that counts for a pixel, and SKIP drops that many
    // of the worst places before N are kept.
    const int most = n > 4 ? atoi(w[4]) : 24, least = n > 5 ? atoi(w[5]) : 8, skip = n > 6 ? atoi(w[6]) : 0;
    constexpr int B = 160, H = 120, F = 2, columns = 4;
    // One per picture, for its worst window: sum weighs that window alone, while count covers the
    // whole picture. The vectors a and b hold the old and new pixels of the window.
    struct Spot { long sum; std::string name; int x, y, count; std::vector<unsigned char> a, b; };
    std::vector<Spot> found;
    for (const auto& file : std::filesystem::directory_iterator(w[1]))
    {
        const std::string name = file.path().filename();
        int x = 0, y = 0, u = 0, v = 0, c;
        unsigned char* a = stbi_load(file.path().c_str(), &x, &y, &c, 3);
        unsigned char* b = stbi_load((std::string(w[2]) + "/" + name).c_str(), &u, &v, &c, 3);
        // A picture that is missing from the new folder, fails to load or has another size is
        // passed over silently.
        if (a && b && x == u && y == v)
        {
            // Differences are gathered in tiles of 40 by 40, with one more column and row for the
            // remainder: at a width of 1264, pixels from 1240 on fall into tile 31.
            std::vector<long> sums((x / 40 + 1) * (y / 40 + 1));
            int count = 0;
            for (int j = 0; j < y; ++j)
                for (int i = 0; i < x; ++i)
                {
                    int d = 0;
                    // A pixel differs by as much as its most different channel.
                    for (int k = 0; k < 3; ++k) d = std::max(d, abs(a[3 * (j * x + i) + k] - b[3 * (j * x + i) + k]));
                    if (d >= least) sums[j / 40 * (x / 40 + 1) + i / 40] += d, ++count;
                }
            Spot s{0, name, 0, 0, count};
            for (int j = 0; j + H <= y; j += 40)
                for (int i = 0; i + B <= x; i += 40)
                {
                    long sum = 0;
                    // A window is 4 by 3 tiles, so twelve additions replace a walk over 19200
                    // pixels.
                    for (int q = 0; q < H / 40; ++q) for (int p = 0; p < B / 40; ++p) sum += sums[(j / 40 + q) * (x / 40 + 1) + i / 40 + p];
                    // On equal sums the first window stays. Pictures smaller than 160 by 120 have
                    // no window and are never listed.
                    if (sum > s.sum) s.sum = sum, s.x = i, s.y = j;
                }
            if (s.sum > 0)
            {
                for (int j = 0; j < H; ++j) for (int i = 0; i < 3 * B; ++i)
                    s.a.push_back(a[3 * ((s.y + j) * x + s.x) + i]), s.b.push_back(b[3 * ((s.y + j) * x + s.x) + i]);
                found.push_back(std::move(s));
            }
        }
        // Either may be null after a failed load, which free accepts.
        free(a), free(b);
    }
    std::sort(found.begin(), found.end(), [](auto& a, auto& b) { return a.sum > b.sum; });
    // Counts before SKIP and N cut the list.
    std::printf("%zu differ\n", found.size());
    found.erase(found.begin(), found.begin() + std::min<std::size_t>(skip, found.size()));
    if (found.size() > most) found.resize(most);
    // A pair is 640 wide plus 12 for gaps; five places need two rows.
    const int rows = (found.size() + columns - 1) / columns, W = columns * (2 * B * F + 12), R = H * F + 8;
    std::vector<unsigned char> out(3ul * W * rows * R, 255);
    for (std::size_t s = 0; s < found.size(); ++s)
    {
        std::printf("%zu.%zu %s@%d,%d %ld %d%s", s / columns + 1, s % columns + 1, found[s].name.c_str(), found[s].x, found[s].y, found[s].sum, found[s].count, s % columns == columns - 1 ? "\n" : " | ");
        // The new picture starts 2 pixels after the old one, leaving 10 white ones before the next
        // pair. At i = 320, i / F % B is 0 again, so both halves read from the left of their
        // window.
        for (int j = 0; j < H * F; ++j) for (int i = 0; i < 2 * B * F; ++i) for (int k = 0; k < 3; ++k)
            out[3ul * ((s / columns * R + j) * W + s % columns * (2 * B * F + 12) + i + (i >= B * F ? 2 : 0)) + k] = (i < B * F ? found[s].a : found[s].b)[3 * (j / F * B + i / F % B) + k];
    }
    std::puts("");
    stbi_write_png(w[3], W, rows * R, 3, out.data(), 3 * W);
}
