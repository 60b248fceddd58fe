// near OLD NEW OUT.png PICTURE...: where each picture differs most between two folders, six times as large, old beside new
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <string>
#include <vector>
int main(int n, char** w)
{
    const int W = 100, H = 60, K = 6;
    // Each picture gets a strip 360 high and 1200 wide: two crops of 100 x 60 pixels, six times
    // enlarged.
    std::vector<unsigned char> out((n - 4) * H * K * 2 * W * K * 3);
    for (int i = 4; i < n; ++i)
    {
        int x, y, c;
        unsigned char* p[2];
        // Both pictures must have one size, as x and y keep that of the second. Asking for 3
        // channels makes the steps of 3 below hold for files with alpha or grey too.
        for (int k : {0, 1}) p[k] = stbi_load((std::string(w[1 + k]) + "/" + w[i] + ".png").c_str(), &x, &y, &c, 3);
        int best = -1, bx = 0, by = 0;
        // Windows overlap, so a difference on the border of one lies further inside another.
        for (int v = 0; v + H <= y; v += 15) for (int u = 0; u + W <= x; u += 20)
        {
            int sum = 0;
            // Counts color values that differ by more than 20, so one pixel can add up to three.
            for (int b = 0; b < H; ++b) for (int a = 0; a < 3 * W; ++a) { const int at = 3 * ((v + b) * x + u) + a; sum += std::abs(p[0][at] - p[1][at]) > 20; }
            // On a tie the first window stays. Since best starts at -1, equal pictures still show
            // their upper left corner, with a count of 0.
            if (sum > best) best = sum, bx = u, by = v;
        }
        std::printf("%s: %d around %d, %d\n", w[i], best, bx + W / 2, by + H / 2);
        // Dividing by K repeats each pixel six times both ways. The first row and column of a crop
        // stay black to part it from its neighbours.
        for (int k : {0, 1}) for (int b = 0; b < H * K; ++b) for (int a = 0; a < W * K; ++a) for (int s = 0; s < 3; ++s)
            out[3 * (((i - 4) * H * K + b) * 2 * W * K + k * W * K + a) + s] = a == 0 || b == 0 ? 0 : p[k][3 * ((by + b / K) * x + bx + a / K) + s];
    }
    stbi_write_png(w[3], 2 * W * K, (n - 4) * H * K, 3, out.data(), 0);
}
