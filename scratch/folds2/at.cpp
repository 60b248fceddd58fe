// at SAVED VIEW PX PY R [LARGEST]: triangles and lines within R pixels of a place of view 0 (a), 1 (b)...; only what looks to the viewer
#include "saved.h"
// Finds what lies at one pixel of a view. The first pass projects the triangles with Saved::Show,
// drops those facing away and takes the least middle depth among those covering the point as the
// front. Only then can the later loops keep triangles and strokes within 0.01 of that depth, so
// layers further back stay out.
int main(int n, char** w)
{
    const Saved s(w[1]); const int v = atoi(w[2]); const float px = atof(w[3]), py = atof(w[4]), r = atof(w[5]);
    // The pointers in found lead into s.triangles, which must not change meanwhile. The 9 lies
    // behind any depth in view, which ends at 1, and stays if nothing covers the point.
    struct Near { float z; const T* t; P c; }; std::vector<Near> found; float front = 9;
    for (const T& t : s.triangles)
    {
        P a = s.Show(t[0].position, v), b = s.Show(t[1].position, v), c = s.Show(t[2].position, v);
        // Corners (0,0), (10,0), (0,-10) run counterclockwise on the screen and give -100, so they
        // are kept.
        if ((b.x - a.x) * (c.y - a.y) - (b.y - a.y) * (c.x - a.x) > 0) continue; // y goes down
        const auto side = [&](P p, P q) { return (q.x - p.x) * (py - p.y) - (q.y - p.y) * (px - p.x); };
        // For the kept winding, a point inside is on the side giving zero or less for all three
        // edges.
        const bool covers = side(a, b) <= 0 && side(b, c) <= 0 && side(c, a) <= 0;
        // The distance is to the corners, not to the edges.
        const P m = (a + b + c) / 3; float least = 1e9; for (P p : {a, b, c}) least = std::min(least, std::hypot(p.x - px, p.y - py));
        if (covers) front = std::min(front, m.z);
        if (covers || least < r) found.push_back({m.z, &t, m});
    }
    std::printf("front %f\n", front);
    for (auto& [z, t, m] : found) if (std::abs(z - front) < 0.01)
    {
        // The cross product is twice the triangle's area, in model units, and points along its
        // face.
        const P cross = Cross((*t)[1].position - (*t)[0].position, (*t)[2].position - (*t)[0].position);
        const P g = Normalized(cross); std::printf("(%.1f %.1f) area %.4f face %.2f %.2f %.2f color %d %d %d\n", m.x, m.y, Length(cross) / 2, g.x, g.y, g.z, (*t)[0].color.red, (*t)[0].color.green, (*t)[0].color.blue);
        for (const auto& k : *t) std::printf("     %.4f %.4f %.4f   %.3f %.3f %.3f\n", k.position.x, k.position.y, k.position.z, k.normal.x, k.normal.y, k.normal.z);
    }
    // A stroke is taken by its ends: one within r is enough, but the depth is tested at the first.
    for (const auto& e : s.strokes) { const P a = s.Show(e.edge[0], v), b = s.Show(e.edge[1], v); if (std::min(std::hypot(a.x - px, a.y - py), std::hypot(b.x - px, b.y - py)) < r && std::abs(a.z - front) < 0.01)
        std::printf("stroke %.1f %.1f - %.1f %.1f  (%.3f %.3f %.3f - %.3f %.3f %.3f) sharp %.3f length %.3f hollow %d colors %d\n", a.x, a.y, b.x, b.y, e.edge[0].x, e.edge[0].y, e.edge[0].z, e.edge[1].x, e.edge[1].y, e.edge[1].z, e.sharpness, e.length, e.isHollow, e.colors[0] != e.colors[1]); }
}
