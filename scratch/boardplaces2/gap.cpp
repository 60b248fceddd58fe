// gap A B: pixels black in one of two folders only; of those gone in B, how many leave a gap (black on opposite sides, no black neighbour bridging)
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <filesystem>
#include <set>
#include <string>
int main(int n, char** w)
{
    int gone = 0, come = 0, gaps = 0, gapsA = 0, all = 0;
    for (auto& f : std::filesystem::directory_iterator(w[1]))
    {
        std::string b = std::string(w[2]) + "/" + f.path().filename().string(); int W, H, c; auto* p = stbi_load(f.path().c_str(), &W, &H, &c, 3); auto* q = stbi_load(b.c_str(), &W, &H, &c, 3); if (!p || !q) continue;
        const auto black = [&](const unsigned char* p, int x, int y) { return p[3 * (y * W + x)] + p[3 * (y * W + x) + 1] + p[3 * (y * W + x) + 2] < 12; };
        // gap: light pixel, exactly two runs of black around it, whose removal breaks a thin line: 8 neighbours have 2 separate groups and 5x5 ring continues them
        const auto gap = [&](const unsigned char* p, int x, int y) {
            if (black(p, x, y)) return false; static const int dx[] = {1, 1, 0, -1, -1, -1, 0, 1}, dy[] = {0, 1, 1, 1, 0, -1, -1, -1}; int k = 0, t = 0, m = 0;
            for (int i = 0; i < 8; ++i) { const bool a = black(p, x + dx[i], y + dy[i]), b = black(p, x + dx[(i + 1) % 8], y + dy[(i + 1) % 8]); k += a; t += a != b; m |= a << i; }
            for (int i = 0; i < 8; i += 2) if (m == (1 << i | 1 << (i + 2) % 8)) return false;
            return k == 2 && t == 4; };
        for (int y = 5; y < H - 5; ++y) for (int x = 5; x < W - 5; ++x)
        {
            const bool a = black(p, x, y), b = black(q, x, y); all += a; gone += a && !b; come += b && !a;
            if (gap(q, x, y) && a) { ++gaps; if (n > 3) printf("%s %d,%d\n", b ? "" : f.path().filename().c_str(), x, y); }
            gapsA += gap(p, x, y) && b;
        }
        stbi_image_free(p), stbi_image_free(q);
    }
    printf("%s: %d black, %d gone, %d come, %d gaps opened, %d closed\n", w[2], all, gone, come, gaps, gapsA);
}
