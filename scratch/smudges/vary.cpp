// vary MAP IN.png X Y W H ZOOM OUT.png: a cut-out whose light is spread, so that one step of 255 shows (GAIN=12)
// vary FIND OUT.png COUNT FILE...: where light wavers within a face of one colour, strongest first, place | spread
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <string>
#include <vector>
// Makes faint unevenness of light in pictures visible, in two ways. MAP enlarges one cut-out and
// stretches its light around a middle value. FIND gives every pixel a measure of how far it
// departs from its surroundings, by Waver or by Flat, adds these up in windows, and puts the
// strongest places of all the pictures on one sheet. Both measures first check that the colour is
// alike, so that edges between faces do not count as wavering.
struct Picture { int w = 0, h = 0; std::vector<float> light, hue, sat; std::vector<unsigned char> p; };
Picture Load(const char* name)
{
    // A picture that fails to load keeps width 0, by which FIND passes over it.
    Picture r; int c; auto* a = stbi_load(name, &r.w, &r.h, &c, 3); if (!a) return r;
    r.p.assign(a, a + 3 * r.w * r.h); free(a); const int n = r.w * r.h; r.light.resize(n); r.hue.resize(n); r.sat.resize(n);
    // Shares of the sum hardly change with brightness: (200, 100, 50) gives 0.570 and 0.285, half
    // as bright 0.568 and 0.284. The added 1 keeps black from dividing by zero.
    for (int i = 0; i < n; ++i) { const float R = r.p[3*i], G = r.p[3*i+1], B = r.p[3*i+2], s = R + G + B + 1; r.light[i] = s / 3; r.hue[i] = R / s; r.sat[i] = G / s; }
    return r;
}
// the light less a plane through what is around, as far as that has the same colour
std::vector<float> Waver(const Picture& r, int R)
{
    // Pixels nearer than R to the border keep 0, as their window would reach outside.
    std::vector<float> d(r.w * r.h, 0);
    for (int y = R; y < r.h - R; ++y) for (int x = R; x < r.w - R; ++x)
    {
        const int at = y * r.w + x; if (r.p[3*at] > 250 && r.p[3*at+1] > 250 && r.p[3*at+2] > 250) continue;
        if (r.light[at] < 12) continue;
        bool same = true; double s = 0, sxx = 0, n = 0, sr = 0; // quadratic in the distance: removes even curving
        for (int j = -R; j <= R && same; ++j) for (int i = -R; i <= R; ++i) { const int k = at + j * r.w + i;
            // One pixel of another colour, or a dark one, rules out the whole window: a fit across
            // an edge would report the edge.
            if (std::abs(r.hue[k] - r.hue[at]) > 0.03f || std::abs(r.sat[k] - r.sat[at]) > 0.03f || r.light[k] < 12) { same = false; break; }
            const double q = i * i + j * j; s += r.light[k]; sxx += q; n += 1; sr += q * r.light[k]; }
        if (!same) continue;
        double q2 = 0; for (int j = -R; j <= R; ++j) for (int i = -R; i <= R; ++i) { const double q = i * i + j * j - sxx / n; q2 += q * q; }
        // Least squares of light against squared distance; the pixel is compared with the fitted
        // value at distance 0. An even slope cancels out, since the window is symmetric. A pixel
        // of 102 among 100s gives about 1.91 with R 4, as it pulls the fit slightly towards
        // itself.
        const double b = (sr - s * sxx / n) / q2; d[at] = r.light[at] - (s / n - b * sxx / n);
    }
    return d;
}
// on faces of which half has one and the same colour around a place: how far the place is from that
std::vector<float> Flat(const Picture& r)
{
    const int R = 16; std::vector<float> d(r.w * r.h, 0); std::vector<int> l(r.w * r.h);
    for (int i = 0; i < r.w * r.h; ++i) l[i] = r.p[3*i] + r.p[3*i+1] + r.p[3*i+2];
    for (int y = R; y < r.h - R; y += 2) for (int x = R; x < r.w - R; x += 2)
    {
        const int at = y * r.w + x; if (l[at] > 750 || l[at] < 36) continue;
        // Counts how often each sum of the three channels, 0 to 765, occurs among pixels of like
        // colour, and keeps the commonest. n counts the others too, so mixed surroundings lower
        // the share.
        int most = 0, mode = 0, n = 0; std::vector<int> c(766); for (int j = -R; j <= R; j += 2) for (int i = -R; i <= R; i += 2) { const int k = at + j * r.w + i; ++n; if (std::abs(r.hue[k] - r.hue[at]) < 0.03f && std::abs(r.sat[k] - r.sat[at]) < 0.03f && ++c[l[k]] > most) most = c[l[k]], mode = l[k]; }
        const int gap = std::abs(l[at] - mode); if (most * 3 > n && gap > 0 && gap < 45) { // and no line or its soft rim beside it
            // A jump of more than 30 within two pixels is taken for a line. The scan goes in twos,
            // so the result fills four pixels; the added 0.5 lifts even a gap of 1 to 0.83, above
            // the 0.6 that main asks for.
            bool rim = false; for (int j = -2; j <= 2; ++j) for (int i = -2; i <= 2; ++i) rim |= std::abs(l[at + j * r.w + i] - l[at]) > 30; if (!rim) for (int k : {0, 1, r.w, r.w + 1}) d[at + k] = gap / 3.f + 0.5f; }
    }
    return d;
}
int main(int n, char** w)
{
    const float gain = getenv("GAIN") ? atof(getenv("GAIN")) : 12;
    if (!strcmp(w[1], "MAP"))
    {
        const Picture r = Load(w[2]); const int X = atoi(w[3]), Y = atoi(w[4]), W = atoi(w[5]), H = atoi(w[6]), Z = atoi(w[7]);
        std::vector<float> v; for (int j = 0; j < H; ++j) for (int i = 0; i < W; ++i) { const float l = r.light[(Y + j) * r.w + X + i]; if (l > 12 && l < 250) v.push_back(l); }
        // The median, which a few bright or dark pixels hardly move; MID sets it by hand.
        float mid = 128; if (getenv("MID")) mid = atof(getenv("MID")); else if (!v.empty()) { std::nth_element(v.begin(), v.begin() + v.size() / 2, v.end()); mid = v[v.size() / 2]; }
        // With a gain of 12, light 3 above the middle becomes 164. Clamping comes before the
        // narrowing to a byte, which would otherwise not hold the value.
        std::vector<unsigned char> o(W * H * Z * Z); for (int j = 0; j < H * Z; ++j) for (int i = 0; i < W * Z; ++i) o[j * W * Z + i] = std::clamp(128 + gain * (r.light[(Y + j / Z) * r.w + X + i / Z] - mid), 0.f, 255.f);
        stbi_write_png(w[8], W * Z, H * Z, 1, o.data(), 0); return 0;
    }
    struct Spot { float score; int x, y; std::string name; }; std::vector<Spot> spots; const int most = atoi(w[3]), B = 24, S = 60, Z = 4;
    const int each = getenv("EACH") ? atoi(getenv("EACH")) : 3;
    for (int f = 4; f < n; ++f)
    {
        const Picture r = Load(w[f]); if (!r.w) continue; const auto d = getenv("FLAT") ? Flat(r) : Waver(r, 4); std::vector<Spot> own;
        // Windows overlap by half, so a place cut by the edge of one lies whole in another.
        for (int y = 0; y + B < r.h; y += B / 2) for (int x = 0; x + B < r.w; x += B / 2) { double s = 0; for (int j = 0; j < B; ++j) for (int i = 0; i < B; ++i) { const double v = std::abs(d[(y + j) * r.w + x + i]); if (v > 0.6) s += v; } if (s > 12) own.push_back({float(s), x + B / 2, y + B / 2, w[f]}); }
        std::sort(own.begin(), own.end(), [](auto& a, auto& b) { return a.score > b.score; }); std::vector<Spot> kept;
        // Strongest first: a weaker window is kept only if it is at least S away in x or y from
        // all those kept, so one place does not fill several cut-outs.
        for (auto& s : own) if ((int)kept.size() < each && std::none_of(kept.begin(), kept.end(), [&](auto& k) { return std::abs(k.x - s.x) < S && std::abs(k.y - s.y) < S; })) kept.push_back(s);
        // Overlapping windows count the same pixel up to four times, so this total serves to
        // compare pictures, not to measure area.
        double all = 0; for (auto& s : own) all += s.score; std::printf("ALL %s %.0f\n", w[f], all); spots.insert(spots.end(), kept.begin(), kept.end());
    }
    std::sort(spots.begin(), spots.end(), [](auto& a, auto& b) { return a.score > b.score; });
    // Skipping comes before the cut to length, so SKIP=12 with a count of 12 shows places 13 to
    // 24.
    const int skip = getenv("SKIP") ? atoi(getenv("SKIP")) : 0; if (skip) spots.erase(spots.begin(), spots.begin() + std::min<int>(skip, spots.size())); if ((int)spots.size() > most) spots.resize(most);
    // Rows are rounded up: 7 places take 2 rows.
    const int cols = 6, rows = ((int)spots.size() + cols - 1) / cols, W = cols * (S * Z + 4), H = rows * (S * Z + 4); std::vector<unsigned char> o(3ull * W * H, 255);
    // Spots keep only the file's name, so the picture is loaded again.
    for (int i = 0; i < (int)spots.size(); ++i) { auto& s = spots[i]; const Picture r = Load(s.name.c_str()); std::printf("%d %s %d,%d %.0f\n", i, s.name.c_str(), s.x, s.y, s.score);
        // Near a border the outermost pixels are repeated, which keeps every cut-out the same
        // size.
        for (int j = 0; j < S * Z; ++j) for (int k = 0; k < S * Z; ++k) { const int y = std::clamp(s.y - S / 2 + j / Z, 0, r.h - 1), x = std::clamp(s.x - S / 2 + k / Z, 0, r.w - 1); for (int e = 0; e < 3; ++e) o[3ull * ((i / cols * (S * Z + 4) + j) * W + i % cols * (S * Z + 4) + k) + e] = r.p[3 * (y * r.w + x) + e]; } }
    stbi_write_png(w[2], W, H, 3, o.data(), 3 * W);
}
