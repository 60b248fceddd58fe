// crops OLD NEW OUT.png [LEAST [MOST [WORD]]]: where the pictures of two folders differ, each place old and new beside each other, four times as large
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

int main(int n, char** words)
{
    constexpr int size = 64, scale = 4, columns = 3;
    const int least = n > 4 ? atoi(words[4]) : 4;
    const size_t most = n > 5 ? atoi(words[5]) : 18;
    // a and b point to the whole loaded pictures, which must therefore stay loaded until the
    // output is filled.
    struct Place { int count; std::string name; int x, y; unsigned char *a, *b; int w, h; };
    std::vector<Place> places;
    for (const auto& file : std::filesystem::directory_iterator(words[1]))
    {
        const std::string name = file.path().filename();
        if (n > 6 && name.find(words[6]) == std::string::npos) continue;
        int w = 0, h = 0, u = 0, v = 0, c = 0;
        unsigned char* a = stbi_load(file.path().c_str(), &w, &h, &c, 3);
        unsigned char* b = stbi_load((std::string(words[2]) + "/" + name).c_str(), &u, &v, &c, 3);
        if (!a || !b || w != u || h != v) continue;
        std::vector<char> differs(w * h);
        // A point differs if one of its colours is off by more than 30, so slight changes of shade
        // don't count.
        for (int i = 0; i < w * h; ++i)
            for (int k = 0; k < 3; ++k) differs[i] |= std::abs(a[3 * i + k] - b[3 * i + k]) > 30;
        // Takes up to four places from a picture, the strongest first, so that one picture can't
        // fill the whole output.
        for (int found = 0; found < 4; ++found)
        {
            Place best{0, name, 0, 0, a, b, w, h};
            // The windows overlap by three quarters, which lets a difference on the border of one
            // lie well inside another. Pictures smaller than 64 either way give no place.
            for (int y = 0; y + size <= h; y += size / 4) for (int x = 0; x + size <= w; x += size / 4)
            {
                int count = 0;
                for (int j = 0; j < size; ++j) for (int i = 0; i < size; ++i) count += differs[(y + j) * w + x + i];
                if (count > best.count) best.count = count, best.x = x, best.y = y;
            }
            if (best.count < least) break;
            places.push_back(best);
            // Wipes the place found, or the next round would find it again.
            for (int j = 0; j < size; ++j) for (int i = 0; i < size; ++i) differs[(best.y + j) * w + best.x + i] = 0;
        }
    }
    std::stable_sort(places.begin(), places.end(), [](const Place& a, const Place& b) { return a.count > b.count; });
    if (places.size() > most) places.resize(most);
    // Rows are rounded up: 7 places in 3 columns need (7 + 2) / 3 = 3 rows. A pair is 2 * 256 + 20
    // = 532 wide.
    const int side = size * scale, pair = 2 * side + 20, rows = (places.size() + columns - 1) / columns, W = columns * pair, H = rows * (side + 12);
    std::vector<unsigned char> out(3ull * W * H, 120);
    for (size_t p = 0; p < places.size(); ++p)
    {
        const auto& [count, name, x, y, a, b, w, h] = places[p];
        std::printf("%zu:%s@%d,%d(%d) ", p + 1, name.c_str(), x, y, count);
        // i runs over both halves: below 256 it reads the old picture, from there on the new one,
        // moved 6 to the right to leave a grey strip. Dividing by scale repeats each point 4 times
        // both ways.
        for (int j = 0; j < side; ++j) for (int i = 0; i < 2 * side; ++i)
            for (int k = 0; k < 3; ++k)
                out[3ull * ((p / columns * (side + 12) + j) * W + p % columns * pair + i + (i >= side ? 6 : 0)) + k] =
                    (i < side ? a : b)[3 * ((y + j / scale) * w + x + i % side / scale) + k];
    }
    std::puts("");
    // stbi_write_png gives 0 on failure, so the program ends with 0 when the picture was written.
    return !stbi_write_png(words[3], W, H, 3, out.data(), 3 * W);
}
