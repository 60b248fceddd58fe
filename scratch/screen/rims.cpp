// rims FOLDER JOB…: outlines against the white ground whose black line comes and goes: "LENGTH black|bare JOB X,Y" for short black pieces between bare ones (to 90 pixels) and short bare ones between black ones (4 to 90)
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <algorithm>
#include <cstdio>
#include <string>
#include <vector>
int main(int c, char** v)
{
    for (int i = 2; i < c; ++i)
    {
        int w, h, n; unsigned char* p = stbi_load((v[1] + ("/" + std::string(v[i])) + "-a.png").c_str(), &w, &h, &n, 3); if (!p) continue;
        // Only the exact ground colour counts; a pixel blended with it already belongs to the
        // part.
        const auto white = [&](int x, int y) { const unsigned char* q = p + 3 * (y * w + x); return q[0] == 255 && q[1] == 255 && q[2] == 255; };
        std::vector<char> kind(w * h); // 1 bare, 2 black
        for (int y = 3; y < h - 3; ++y) for (int x = 3; x < w - 3; ++x)
        {
            // Keeps the pixels of the part that have ground directly left, right, above or below:
            // a thin outline that can be followed.
            if (white(x, y) || !(white(x - 1, y) || white(x + 1, y) || white(x, y - 1) || white(x, y + 1))) continue;
            // The darkest pixel within 2 decides, because the black line may lie a little inside
            // the outermost pixel.
            int d = 255; for (int a = -2; a <= 2; ++a) for (int b = -2; b <= 2; ++b) { const unsigned char* q = p + 3 * ((y + a) * w + x + b); d = std::min(d, int(std::max({q[0], q[1], q[2]}))); }
            kind[y * w + x] = d < 70 ? 2 : 1;
        }
        // part holds an index into parts, and 0 means none yet. That is why parts starts with an
        // unused entry.
        std::vector<int> part(w * h); struct Part { int kind, size = 0; long x = 0, y = 0; std::vector<int> pixels; }; std::vector<Part> parts(1);
        for (int s = 0; s < w * h; ++s) if (kind[s] && !part[s])
        {
            Part q{kind[s]}; std::vector<int> todo{s}; part[s] = int(parts.size());
            // Follows pixels of the same kind, corners included. Marking them when they are put on
            // the list keeps each in one part only.
            while (!todo.empty()) { const int t = todo.back(); todo.pop_back(); ++q.size; q.pixels.push_back(t); for (int a = -1; a <= 1; ++a) for (int b = -1; b <= 1; ++b) { const int u = t + a * w + b; if (kind[u] == q.kind && !part[u]) part[u] = int(parts.size()), todo.push_back(u); } }
            parts.push_back(q);
        }
        for (size_t k = 1; k < parts.size(); ++k)
        {
            const Part& q = parts[k]; if (q.size < 5 || q.size > 90) continue;
            int touches = 0; std::vector<int> ends; // pixels beside the other kind, in groups
            // Touching pixels of one kind share a part, so another part beside this one is of the
            // other kind; those under 8 pixels are ignored. Ends less than 4 apart both ways are
            // one: beside 100,50 the pixel 102,51 adds nothing, but 104,50 is a new end.
            for (const int t : q.pixels) { bool end = false; for (int a = -1; a <= 1; ++a) for (int b = -1; b <= 1; ++b) { const int u = t + a * w + b; end |= part[u] && part[u] != int(k) && parts[part[u]].size >= 8; } if (end) { bool known = false; for (const int e : ends) known |= std::abs(e % w - t % w) < 4 && std::abs(e / w - t / w) < 4; if (!known) ends.push_back(t); } }
            // With fewer than two ends the piece doesn't lie between two of the other kind, so it
            // interrupts nothing.
            touches = int(ends.size()); if (touches < 2) continue;
            const int m = q.pixels[q.pixels.size() / 2]; long x = 0, y = 0; for (int t : q.pixels) x += t % w, y += t / w;
            std::printf("%d %s %ld,%ld %s\n", q.size, v[i], x / q.size, y / q.size, q.kind == 2 ? "black" : "bare"); (void)m;
        }
        stbi_image_free(p);
    }
}
