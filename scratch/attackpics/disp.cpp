// disp OLD NEW LEAST FILE...: how far new vertices lie from the old surface, in nails; and triangles turned backwards
#include <array>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <set>
#include <string>
#include <vector>
#include <algorithm>
using T = std::array<float, 21>; using V = std::array<double, 3>;
// Compares pictures of the same name in two directories, each a float for nails followed by
// triangles of 21 floats. Corners found only in the new picture are measured against the old
// surface by Dist, and Back adds up the triangles that wind against their normals. The short
// helpers are difference, dot product, corner and cross product.
V s(V a, V b) { return {a[0]-b[0], a[1]-b[1], a[2]-b[2]}; } double d(V a, V b) { return a[0]*b[0]+a[1]*b[1]+a[2]*b[2]; }
V at(const T& t, int i) { return {t[3*i], t[3*i+1], t[3*i+2]}; } V x(V a, V b) { return {a[1]*b[2]-a[2]*b[1], a[2]*b[0]-a[0]*b[2], a[0]*b[1]-a[1]*b[0]}; }
// A file that cannot be opened gives an empty list and leaves n alone. An incomplete last triangle
// is dropped.
std::vector<T> Read(std::string f, float& n) { std::vector<T> v; FILE* h = std::fopen(f.c_str(), "rb"); if (!h) return v; std::fread(&n, 4, 1, h); T t; while (std::fread(&t, sizeof t, 1, h)) v.push_back(t); std::fclose(h); return v; }
// The foot of p is held within the segment, and a segment without length counts as a point.
double Seg(V p, V a, V b) { V w = s(b, a), q = s(p, a); double l = d(w, w), t = l > 0 ? std::clamp(d(q, w) / l, 0., 1.) : 0; for (int i = 0; i < 3; ++i) q[i] -= w[i] * t; return std::sqrt(d(q, q)); }
double Dist(V p, const T& t)
{
    V a = at(t, 0), b = at(t, 1), c = at(t, 2), n = x(s(b, a), s(c, a)); double l = std::sqrt(d(n, n)); double e = std::min({Seg(p, a, b), Seg(p, b, c), Seg(p, c, a)});
    // The distance to the plane counts only if p lies over the inside of the triangle, which is so
    // when it is on the inner side of all three edges. A triangle without area has only its edges.
    if (l > 1e-12 && d(x(s(b, a), s(p, a)), n) >= 0 && d(x(s(c, b), s(p, b)), n) >= 0 && d(x(s(a, c), s(p, c)), n) >= 0) e = std::min(e, std::abs(d(s(p, a), n)) / l);
    return e;
}
// m is the sum of three normals, so with unit normals -0.3 * l means a mean cosine below -0.1.
// Slivers of up to 0.005 square nails are left out. The result is in square nails.
double Back(const std::vector<T>& v, double nails, V* where) { double sum = 0, most = 0; for (auto& t : v) { V n = x(s(at(t, 1), at(t, 0)), s(at(t, 2), at(t, 0))); double l = std::sqrt(d(n, n)); V m{}; for (int i = 0; i < 9; ++i) m[i % 3] += t[9 + i]; double k = d(m, n); if (k < -0.3 * l && l > 0.01 * nails * nails) { sum += l / 2; if (l > most) most = l, *where = at(t, 0); } } return sum / nails / nails; }
int main(int n, char** a)
{
    for (int i = 4; i < n; ++i)
    {
        float nails = 1; auto o = Read(std::string(a[1]) + "/" + a[i], nails), w = Read(std::string(a[2]) + "/" + a[i], nails); if (o.empty() || w.empty() || o == w) continue;
        std::set<V> old; for (auto& t : o) for (int k : {0, 1, 2}) old.insert(at(t, k)); std::set<V> fresh; for (auto& t : w) for (int k : {0, 1, 2}) if (!old.count(at(t, k))) fresh.insert(at(t, k));
        double most = 0; V where{}; for (auto& p : fresh) { double e = 1e9; for (auto& t : o) { if (std::abs(t[0] - p[0]) > 8 * nails + e) {} e = std::min(e, Dist(p, t)); } if (e > most) most = e, where = p; }
        V bo{}, bn{}; const double back = Back(o, nails, &bo), now = Back(w, nails, &bn);
        if (most / nails > atof(a[3]) || now > back + 0.3) std::printf("%s nails %g: %zu new vertices, %.2f nails off at %.3f %.3f %.3f; backwards %.2f -> %.2f at %.3f %.3f %.3f\n", a[i], nails, fresh.size(), most / nails, where[0], where[1], where[2], back, now, bn[0], bn[1], bn[2]);
    }
}
