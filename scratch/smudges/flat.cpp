// flat FILE [LEAST]: of a dump: area of flat faces in false light, and the worst places
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <map>
#include <tuple>
#include <vector>
// Reads triangles whose six points are taken in turn as corner and normal, and finds large flat
// faces whose stored normals stray from the direction their corners give. Area is first summed by
// plane over the whole mesh, and only then can each triangle be judged, so there are two passes.
struct P { float x, y, z; P operator-(P o) const { return {x - o.x, y - o.y, z - o.z}; } };
float Dot(P a, P b) { return a.x * b.x + a.y * b.y + a.z * b.z; }
P Cross(P a, P b) { return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x}; }
float Length(P a) { return std::sqrt(Dot(a, a)); }
struct T { P c[6]; };
int main(int n, char** w)
{
    // Records are read as raw memory, 18 floats each, so the writer must use the same layout. An
    // incomplete record at the end is dropped.
    const float least = n > 2 ? atof(w[2]) : 0.004f; std::FILE* f = std::fopen(w[1], "rb"); std::vector<T> all; T t; while (std::fread(&t, sizeof t, 1, f) == 1) all.push_back(t);
    // Rounding lets triangles of one plane share a key though their normals differ slightly: a
    // face looking along Z at height 12.5 gives (0, 0, 2000, 1250).
    std::map<std::tuple<int, int, int, int>, double> planes; auto key = [](const T& t, P n) { return std::tuple(int(std::lround(n.x * 2000)), int(std::lround(n.y * 2000)), int(std::lround(n.z * 2000)), int(std::lround(Dot(t.c[0], n) * 100))); };
    std::vector<P> normals; std::vector<float> areas; double total = 0;
    // A triangle without area still gets its entries, which keeps both lists in step with all.
    for (auto& t : all) { P c = Cross(t.c[2] - t.c[0], t.c[4] - t.c[0]); const float l = Length(c); areas.push_back(l / 2); total += l / 2; normals.push_back(l > 0 ? P{c.x / l, c.y / l, c.z / l} : P{}); if (l > 0) planes[key(t, normals.back())] += l / 2; }
    double bad = 0, flat = 0; struct Spot { double s; P at, n; float d; const T* t; }; std::vector<Spot> spots;
    for (std::size_t i = 0; i < all.size(); ++i)
    {
        // A plane counts as flat from a 300th of the total area, which passes over the small
        // facets of curved faces.
        if (areas[i] <= 0 || planes[key(all[i], normals[i])] < total / 300) continue; flat += areas[i];
        // Between unit vectors this length is nearly the angle in radians: 0.004 is about 0.23
        // degrees.
        float most = 0, sum = 0; for (int k : {1, 3, 5}) { const float d = Length(all[i].c[k] - normals[i]); most = std::max(most, d); sum += d / 3; }
        // The worst corner decides whether a triangle counts, the mean of the three how much.
        // Spots point into all, which must not grow from here on.
        if (most < least) continue; bad += areas[i] * sum; const T& t = all[i]; spots.push_back({areas[i] * sum, {(t.c[0].x + t.c[2].x + t.c[4].x) / 3, (t.c[0].y + t.c[2].y + t.c[4].y) / 3, (t.c[0].z + t.c[2].z + t.c[4].z) / 3}, normals[i], most, &all[i]});
    }
    std::sort(spots.begin(), spots.end(), [](auto& a, auto& b) { return a.s > b.s; });
    std::printf("%s triangles %zu total %.0f flat %.0f false %.4f (%.5f %%)\n", w[1], all.size(), total, flat, bad, 100 * bad / total);
    for (std::size_t i = 0; i < std::min<std::size_t>(spots.size(), n > 3 ? atoi(w[3]) : 3); ++i) std::printf("   at %.2f %.2f %.2f  looks %.3f %.3f %.3f  strays %.3f  %.4f\n", spots[i].at.x, spots[i].at.y, spots[i].at.z, spots[i].n.x, spots[i].n.y, spots[i].n.z, spots[i].d, spots[i].s), [&] { if (getenv("V")) for (int k = 0; k < 6; k += 2) std::printf("      %.4f %.4f %.4f  %.4f %.4f %.4f\n", spots[i].t->c[k].x, spots[i].t->c[k].y, spots[i].t->c[k].z, spots[i].t->c[k+1].x, spots[i].t->c[k+1].y, spots[i].t->c[k+1].z); }();
}
