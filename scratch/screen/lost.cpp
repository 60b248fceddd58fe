// lost A B JOB…: lines of picture A/JOB-a.png that B/JOB-a.png doesn't have within 3 pixels, from 10 pixels on: "LENGTH JOB X,Y"
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>
int main(int c, char** v)
{
    for (int i = 3; i < c; ++i)
    {
        int w, h, n; unsigned char* p[2]; for (int k = 0; k < 2; ++k) p[k] = stbi_load((v[1 + k] + ("/" + std::string(v[i])) + "-a.png").c_str(), &w, &h, &n, 3);
        if (!p[0] || !p[1]) continue;
        std::vector<char> line[2];
        for (int k = 0; k < 2; ++k)
        {
            // The brightest of the three colours, so a full blue counts as bright and only near
            // black is dark.
            std::vector<int> m(w * h); for (int t = 0; t < w * h; ++t) m[t] = std::max({p[k][3 * t], p[k][3 * t + 1], p[k][3 * t + 2]});
            line[k].resize(w * h);
            // A line is a dark pixel with one at least 51 brighter within 2 pixels, which leaves
            // out the inside of dark areas. A's pixels must be darker (70) than B's (130), so a
            // paler line in B still counts as found. The border of 4 keeps this window and the
            // later ones inside the picture.
            for (int y = 4; y < h - 4; ++y) for (int x = 4; x < w - 4; ++x) { const int t = y * w + x, limit = k ? 130 : 70; if (m[t] > limit) continue; for (int a = -2; a <= 2 && !line[k][t]; ++a) for (int b = -2; b <= 2; ++b) if (m[t + a * w + b] > m[t] + 50) { line[k][t] = 1; break; } }
        }
        std::vector<char> lost(w * h); for (int y = 4; y < h - 4; ++y) for (int x = 4; x < w - 4; ++x) { const int t = y * w + x; if (!line[0][t]) continue; bool found = false; for (int a = -3; a <= 3 && !found; ++a) for (int b = -3; b <= 3; ++b) if (line[1][t + a * w + b]) { found = true; break; } lost[t] = !found; }
        for (int s = 0; s < w * h; ++s) if (lost[s])
        {
            std::vector<int> todo{s}; lost[s] = 0; int x0 = w, x1 = 0, y0 = h, y1 = 0; long x = 0, y = 0, count = 0;
            // Gathers a piece across gaps of one pixel. Pixels are cleared when they are put on
            // the list, so each is counted once.
            while (!todo.empty()) { const int t = todo.back(); todo.pop_back(); ++count; x += t % w, y += t / w, x0 = std::min(x0, t % w), x1 = std::max(x1, t % w), y0 = std::min(y0, t / w), y1 = std::max(y1, t / w); for (int a = -2; a <= 2; ++a) for (int b = -2; b <= 2; ++b) { const int u = t + a * w + b; if (lost[u]) lost[u] = 0, todo.push_back(u); } }
            // The length is the longer side of the box around the piece: from x 10 to x 16 it is
            // 6, the shortest printed. The place is the mean of its pixels.
            const int length = std::max(x1 - x0, y1 - y0); if (length >= 6) std::printf("%d %s %ld,%ld\n", length, v[i], x / count, y / count);
        }
        for (auto* q : p) stbi_image_free(q);
    }
}
