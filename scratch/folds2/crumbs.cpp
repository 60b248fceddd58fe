// crumbs NAILS SAVED...: small pieces of the surface with edges all around, as far as view a sees them: place, pixels, area in nails' shares
#include "saved.h"
#include <map>
#include <numeric>
#include <cstring>
// Finds small patches of surface and how much of them is visible. Triangles sharing a side are
// joined into patches when their normals agree there, while the ones facing the viewer fill a
// depth buffer. Patch areas can be summed only after all joins are done, and visibility tested
// only once the depth buffer is full. Patches small in area but large enough in pixels are
// printed, largest first.
int main(int n, char** w)
{
    // For unit normals, a cosine of 0.9 lets directions up to about 26 degrees apart count as
    // smooth.
    const float most = getenv("MOST") ? atof(getenv("MOST")) : 1.5f, cosine = 0.9f;
    // Arguments come in pairs, so each picture has its own nail size.
    for (int k = 1; k + 1 < n; k += 2)
    {
        const float nails = atof(w[k]); const Saved s(w[k + 1]); const char* name = strrchr(w[k + 1], '/') + 1; const int v = 0;
        const int W = 1264, H = 948; std::vector<float> depth(W * H, 9); std::vector<int> owner(W * H, -1);
        // Each triangle starts as its own patch; joining points one root at another.
        std::vector<std::uint32_t> parent(s.triangles.size()); std::iota(parent.begin(), parent.end(), 0u);
        // Each step also hangs i on its grandparent, which keeps later searches short.
        const auto root = [&](std::uint32_t i) { while (parent[i] != i) i = parent[i] = parent[parent[i]]; return i; };
        // Comparing bytes gives the map a consistent order, not a numeric one; only identical
        // points count as one.
        struct Less { bool operator()(const P& a, const P& b) const { return std::memcmp(&a, &b, 12) < 0; } };
        // Adding zero turns -0 into +0, which would otherwise differ in bytes. The size is taken
        // before the insertion, so numbers run 0, 1, 2.
        std::map<P, std::uint32_t, Less> number; const auto num = [&](const P& p) { P q = p + P{0, 0, 0}; return number.try_emplace(q, number.size()).first->second; };
        struct Side { std::uint32_t t; P a, b; }; std::map<std::pair<std::uint32_t, std::uint32_t>, Side> sides;
        for (std::uint32_t i = 0; i < s.triangles.size(); ++i)
        {
            const T& t = s.triangles[i];
            for (int c = 0; c < 3; ++c)
            {
                // Neighbours run along a shared side in opposite directions: 5 to 7 in one, 7 to 5
                // in the other. Swapping gives both the key (5, 7), and the normals are swapped
                // alike.
                const auto& p = t[c]; const auto& q = t[(c + 1) % 3]; auto a = num(p.position), b = num(q.position); const bool r = b < a; if (r) std::swap(a, b);
                const Side own{i, r ? q.normal : p.normal, r ? p.normal : q.normal};
                // The first triangle on a side stays stored and later ones are compared with it.
                // Agreement at either end joins them, so a patch ends only where both ends differ.
                if (const auto [it, isNew] = sides.try_emplace({a, b}, own); !isNew)
                    if (Dot(it->second.a, own.a) > cosine || Dot(it->second.b, own.b) > cosine) parent[root(i)] = root(it->second.t);
            }
            P a = s.Show(t[0].position, v), b = s.Show(t[1].position, v), c = s.Show(t[2].position, v);
            // Skips triangles facing away or without area, which also keeps the divisions below
            // from zero. It comes after the joining, so hidden triangles still belong to patches.
            const float area = (b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x); if (area >= 0) continue;
            for (int y = std::max(0, int(std::min({a.y, b.y, c.y}))); y <= std::min(H - 1, int(std::max({a.y, b.y, c.y}))); ++y)
                for (int x = std::max(0, int(std::min({a.x, b.x, c.x}))); x <= std::min(W - 1, int(std::max({a.x, b.x, c.x}))); ++x)
                {
                    // Weights of the three corners at the pixel's centre; they sum to 1 and are
                    // all at least zero inside.
                    const float px = x + .5f, py = y + .5f, u = ((c.x - b.x) * (py - b.y) - (c.y - b.y) * (px - b.x)) / area, q = ((a.x - c.x) * (py - c.y) - (a.y - c.y) * (px - c.x)) / area, r = 1 - u - q;
                    if (u < 0 || q < 0 || r < 0) continue;
                    if (const float z = u * a.z + q * b.z + r * c.z; z < depth[y * W + x]) depth[y * W + x] = z, owner[y * W + x] = i;
                }
        }
        // The area is in squares of the nail size: with nails 0.5, an area of 0.25 counts as 1.
        std::map<std::uint32_t, float> area; for (std::uint32_t i = 0; i < s.triangles.size(); ++i) { const T& t = s.triangles[i]; area[root(i)] += Length(Cross(t[1].position - t[0].position, t[2].position - t[0].position)) / 2 / nails / nails; }
        struct Spot { float area, pixels; P at, n; int count; }; std::map<std::uint32_t, Spot> spots;
        for (std::uint32_t i = 0; i < s.triangles.size(); ++i) if (area[root(i)] < most)
        {
            const T& t = s.triangles[i]; P a = s.Show(t[0].position, v), b = s.Show(t[1].position, v), c = s.Show(t[2].position, v); const float px = -((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x)) / 2;
            // Visibility is tested at the triangle's middle only. The 0.003 allows for the buffer
            // holding the depth at the pixel's centre instead.
            const P m = (a + b + c) / 3; const int x = m.x, y = m.y; if (px <= 0 || x < 0 || y < 0 || x >= W || y >= H || m.z > depth[y * W + x] + 0.003f) continue;
            Spot& spot = spots[root(i)]; spot.area = area[root(i)]; spot.pixels += px; spot.at += m * px; spot.n += t[0].normal; ++spot.count;
        }
        // at was summed weighted by pixels, so dividing gives the patch's visible centre.
        std::vector<Spot> list; for (auto& [r, q] : spots) if (q.pixels > (getenv("PIXELS") ? atof(getenv("PIXELS")) : 0.5)) q.at = q.at / q.pixels, list.push_back(q);
        std::sort(list.begin(), list.end(), [](auto& a, auto& b) { return a.pixels > b.pixels; });
        std::printf("%s %zu\n", name, list.size()); for (auto& q : list) std::printf("   %s-a.png %.0f,%.0f  pixels %.1f area %.3f triangles %d\n", name, q.at.x, q.at.y, q.pixels, q.area, q.count);
    }
}
