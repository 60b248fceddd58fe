// diff OUT A B name...: pieces of pictures that differ most, A beside B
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
int main(int n, char** w)
{
    const std::string a = w[2], b = w[3];
    // Two numbers stand before the names: how many pieces a picture may give, and how many the
    // sheet may hold.
    const int per = std::atoi(w[4]), most = std::atoi(w[5]);
    constexpr int T = 125, S = 2;
    std::vector<std::vector<unsigned char>> crops;
    for (int i = 6; i < n; ++i)
    {
        int W, H, c;
        // W and H end up as those of the second picture, so both must have the same size.
        unsigned char* p = stbi_load((a + "/" + w[i]).c_str(), &W, &H, &c, 3);
        unsigned char* q = stbi_load((b + "/" + w[i]).c_str(), &W, &H, &c, 3);
        if (!p || !q) { std::printf("%s missing\n", w[i]); continue; }
        std::vector<std::pair<int, int>> tiles;
        int all = 0;
        // t numbers whole squares of 125 pixels row by row. In a picture 1000 wide, 8 fit in a
        // row, so t = 10 is column 2 of row 1 and starts at 250,125. Strips left over at the right
        // and lower edges aren't compared.
        for (int t = 0; t < (W / T) * (H / T); ++t)
        {
            int sum = 0;
            for (int y = 0; y < T; ++y)
                for (int x = 0; x < T; ++x)
                {
                    const int k = 3 * ((t / (W / T) * T + y) * W + t % (W / T) * T + x);
                    // Counts a pixel once if its three channels together differ by more than 60.
                    sum += std::abs(p[k] - q[k]) + std::abs(p[k + 1] - q[k + 1]) + std::abs(p[k + 2] - q[k + 2]) > 60;
                }
            all += sum;
            // Three pixels or fewer don't make a piece, though they still count in the sum printed
            // for the picture.
            if (sum > 3)
                tiles.push_back({-sum, t});
        }
        // Counts are stored negative, so ascending order puts the greatest first and ties follow
        // the order of tiles.
        std::sort(tiles.begin(), tiles.end());
        if (all)
            std::printf("%s %d:", w[i], all);
        for (int j = 0; j < per && j < (int)tiles.size(); ++j)
        {
            const int t = tiles[j].second;
            // The number in brackets is the index the crop is about to get, so it must be printed
            // before push_back. It tells the place on the sheet, as long as it is below MOST.
            std::printf(" [%d]%d@%d,%d", (int)crops.size(), -tiles[j].first, t % (W / T) * T, t / (W / T) * T);
            // A crop is 508 x 254: two halves of 250, a gap of 2 between them, and 6 columns and 4
            // rows left black as a border.
            std::vector<unsigned char> crop(3 * (2 * T * S + 8) * (T * S + 4), 0);
            for (int y = 0; y < T * S; ++y)
                for (int x = 0; x < 2 * T * S; ++x)
                {
                    unsigned char* s = x < T * S ? p : q;
                    // The remainder by T * S gives both halves the same place in their pictures: x
                    // = 2 and x = 252 both read column 1 of the tile.
                    const int X = t % (W / T) * T + x % (T * S) / S, Y = t / (W / T) * T + y / S;
                    std::memcpy(&crop[3 * (y * (2 * T * S + 8) + x + (x >= T * S ? 2 : 0))], s + 3 * (Y * W + X), 3);
                }
            crops.push_back(crop);
        }
        if (all)
            std::puts("");
        stbi_image_free(p), stbi_image_free(q);
    }
    // With no crops rows is 0; the sheet still gets the height of one row, all white, so that an
    // image can be written.
    const int cols = 3, w1 = 2 * T * S + 8, h1 = T * S + 4, count = std::min<int>(most, crops.size()), rows = (count + cols - 1) / cols;
    std::vector<unsigned char> sheet(3ull * cols * w1 * std::max(rows, 1) * h1, 255);
    // Crops fill the sheet by rows of three: crop 4 goes to row 1, column 1, at 508,254.
    for (int i = 0; i < count; ++i)
        for (int y = 0; y < h1; ++y)
            std::memcpy(&sheet[3ull * ((i / cols * h1 + y) * cols * w1 + i % cols * w1)], &crops[i][3 * y * w1], 3 * w1);
    stbi_write_png(w[1], cols * w1, std::max(rows, 1) * h1, 3, sheet.data(), 3 * cols * w1);
}
