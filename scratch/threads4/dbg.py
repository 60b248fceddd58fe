# dbg.py WORKTREE: prints of cells (CELL=x,y,z,r) and of ends of nails (NAIL=x,y,z,r), about the axis Z. Take back with git checkout.
import sys
w=sys.argv[1]+'/qdVerifierCore/src/triangulation/'
p=w+'BlockSurface.cpp'; s=open(p).read()
s=s.replace('''constexpr std::array kSweepDepths{''','''bool At(const Vector& v) { static const char* at = getenv("CELL"); if (!at) return false; float x, y, z, r; sscanf(at, "%f,%f,%f,%f", &x, &y, &z, &r); return Length(v - Vector{x, y, z}) < r; }
void Show(const Crossing& k, unsigned i, unsigned v) { const float r = std::hypot(k.position.x, k.position.y); printf("   #%u (%.3f %.3f %.3f) r %.3f n (%.2f %.2f %.2f) out %.2f exit %d vertex %u data %d next %d\\n", i, k.position.x, k.position.y, k.position.z, r, k.normal.x, k.normal.y, k.normal.z, (k.normal.x * k.position.x + k.normal.y * k.position.y) / r, k.isExit, v, k.data ? (int)k.data->moveWord : -1, (int)k.next); }
void Show(const char* what, const Place& cell, const Vector& v) { printf("%s %d %d %d vertex (%.3f %.3f %.3f) angle %.2f r %.3f\\n", what, cell[0], cell[1], cell[2], v.x, v.y, v.z, std::atan2(v.y, v.x) * 57.29578, std::hypot(v.x, v.y)); }
constexpr std::array kSweepDepths{''',1)
s=s.replace('''        AddVertex(PutOnSweep(place, cell, patch, walls.planes, box));
}
''','''    {
        AddVertex(PutOnSweep(place, cell, patch, walls.planes, box));
        if (At(place)) { printf("walls %d before (%.3f %.3f %.3f) ", walls.planes.GetCount(), place.x, place.y, place.z); Show("cell", cell + m_firstPoint, m_surface.vertices.back()); for (auto& c : patch) Show(m_crossings.GetCrossings()[c.crossing], c.crossing, 0); }
    }
}
''',1)
s=s.replace('''    KeepApart(patches);
''','''    const std::vector<Patch> old = patches;
    KeepApart(patches);
    for (const Patch& patch : patches) if (At(patch.vertices[0])) { printf("%zu PATCHES thin %d, was at (%.3f %.3f %.3f) %zu\\n", patches.size(), m_crossings.HasThinPart(cell), old[&patch - patches.data()].vertices[0].x, old[&patch - patches.data()].vertices[0].y, old[&patch - patches.data()].vertices[0].z, old[&patch - patches.data()].vertices.size()); for (auto& v : patch.vertices) Show("  cell", cell + m_firstPoint, v); for (auto& c : patch.rim) Show(m_crossings.GetCrossings()[c.crossing.crossing], c.crossing.crossing, c.vertex); }
''',1)
s=s.replace('#include <optional>\n','#include <optional>\n#include <cstdio>\n#include <cstdlib>\n',1)
open(p,'w').write(s)
p=w+'SharpNails.cpp'; s=open(p).read()
t=open('/work/desk/threads3/dbg.py').read().split("s=open(p).read()\n",1)[1].rsplit("open(p,'w')",1)[0]
exec(t)
s=s.replace('''    const float reach = kFarthest * board.GetFirstAxis().spacing;
    const qdvNail& nail''','''    if (getenv("NOSHARP")) return board.GetNail(place.x, place.y);
    const float reach = kFarthest * board.GetFirstAxis().spacing;
    const qdvNail& nail''',1)
open(p,'w').write(s)
