// spots OLD NEW OUT [LEAST]: where pictures of two folders differ most, old beside new, as sheets OUT-N.png with a list
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <string>
#include <vector>
constexpr int kSize = 240, kColumns = 4, kRows = 5, kGap = 6;
// A place found in one picture. Its pixels hold the old and the new crop side by side, in rows of
// 480 pixels of three bytes, and x and y are the crop's upper left corner in the picture.
struct Spot { int count; std::string name; std::vector<unsigned char> both; int x, y; };
int main(int n, char** words)
{
    const int least = n > 4 ? atoi(words[4]) : 60;
    std::vector<Spot> spots; int same = 0, all = 0;
    for (const auto& file : std::filesystem::directory_iterator(words[1]))
    {
        const std::string name = file.path().filename();
        int w = 0, h = 0, u = 0, v = 0, c = 0;
        unsigned char* a = stbi_load(file.path().c_str(), &w, &h, &c, 3);
        unsigned char* b = stbi_load((std::string(words[2]) + "/" + name).c_str(), &u, &v, &c, 3);
        if (!a || !b || u != w || v != h) { std::printf("no pair: %s\n", name.c_str()); continue; }
        ++all;
        // Differences are counted in cells of 40 by 40 pixels. A rest at the right or lower border
        // that fills no cell is left out: a width of 250 gives 6 cells, up to 240.
        const int cw = w / 40, ch = h / 40; std::vector<int> cells(cw * ch);
        // A pixel counts as different if its most changed channel differs by more than 24.
        for (int y = 0; y < ch * 40; ++y) for (int x = 0; x < cw * 40; ++x)
        { int d = 0; for (int k = 0; k < 3; ++k) d = std::max(d, std::abs(a[3 * (y * w + x) + k] - b[3 * (y * w + x) + k])); cells[y / 40 * cw + x / 40] += d > 24; }
        for (int times = 0; times < 2; ++times)
        {
            int best = -1, bx = 0, by = 0;
            // Six cells are 240 pixels, the size of a crop, so each window tried lies wholly
            // within the picture. A picture smaller than that has no window and best stays at -1.
            for (int y = 0; y + 6 <= ch; ++y) for (int x = 0; x + 6 <= cw; ++x)
            { int s = 0; for (int j = 0; j < 6; ++j) for (int i = 0; i < 6; ++i) s += cells[(y + j) * cw + x + i]; if (s > best) best = s, bx = x, by = y; }
            // Only a picture that fails in the first round is alike; one that fails in the second
            // has already given a spot.
            if (best < least) { same += times == 0; break; }
            Spot s{best, name, std::vector<unsigned char>(kSize * kSize * 6), bx * 40, by * 40};
            for (int y = 0; y < kSize; ++y) { std::memcpy(&s.both[y * kSize * 6], a + 3 * ((by * 40 + y) * w + bx * 40), kSize * 3); std::memcpy(&s.both[y * kSize * 6 + kSize * 3], b + 3 * ((by * 40 + y) * w + bx * 40), kSize * 3); }
            // Emptied, so that the second round finds another place instead of the same one again.
            for (int j = 0; j < 6; ++j) for (int i = 0; i < 6; ++i) cells[(by + j) * cw + bx + i] = 0;
            spots.push_back(std::move(s));
        }
        stbi_image_free(a); stbi_image_free(b);
    }
    // Sorted before the sheets are filled, so the first sheet has the largest differences.
    std::ranges::sort(spots, std::greater{}, &Spot::count);
    std::printf("%d pictures, %d alike, %zu spots\n", all, same, spots.size());
    const int w = kColumns * (2 * kSize + kGap), h = kRows * (kSize + kGap);
    for (std::size_t first = 0, sheet = 0; first < spots.size(); first += kColumns * kRows, ++sheet)
    {
        std::vector<unsigned char> out(w * h * 3, 255);
        std::printf("%zu:", sheet);
        for (std::size_t i = first; i < std::min<std::size_t>(spots.size(), first + kColumns * kRows); ++i)
        {
            // Place within the sheet. Spot 27 is number 7 of the second sheet, so it goes to
            // column 3 and row 1, at x = 3 * 486 = 1458 and y = 246.
            const int k = i - first, x = k % kColumns * (2 * kSize + kGap), y = k / kColumns * (kSize + kGap);
            for (int j = 0; j < kSize; ++j) std::memcpy(&out[3 * ((y + j) * w + x)], &spots[i].both[j * kSize * 6], kSize * 6);
            std::printf("%s %s+%d,%d(%d)", k % kColumns == 0 ? "\n   " : " |", spots[i].name.c_str(), spots[i].x, spots[i].y, spots[i].count);
        }
        std::puts("");
        stbi_write_png((std::string(words[3]) + "-" + std::to_string(sheet) + ".png").c_str(), w, h, 3, out.data(), w * 3);
    }
}
