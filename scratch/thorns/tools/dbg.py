# dbg.py: BlockSurface.cpp of the worktree that writes each sharp block's triangles before simplification to $DUMPTRI, and tells about cells near TDBG=x,y,z,r
import re
p='/tmp/thorns/bs.new'
s=open(p).read()
def rep(a,b):
    global s
    assert a in s, a
    s=s.replace(a,b,1)
rep('#include <algorithm>','#include <algorithm>\n#include <cstdio>\n#include <cstdlib>\n#include <mutex>')
rep('''            if (m_tolerance.surface > 0)
                Simplify();
''','''            Dump();
            if (m_tolerance.surface > 0)
                Simplify();
''')
rep('''private:
    /// Around a crossing, counter''','''    void Dump() const
    {
        static const char* name = std::getenv("DUMPTRI");
        if (!name || !m_tolerance.isSharp) return;
        static std::mutex mutex; static std::FILE* f = std::fopen(name, "wb");
        std::lock_guard lock(mutex);
        const std::int32_t head[3]{0x7777, int(m_surface.vertices.size()), int(m_surface.triangles.size())};
        std::fwrite(head, 4, 3, f);
        const float place[4]{float(m_firstPoint[0]), float(m_firstPoint[1]), float(m_firstPoint[2]), m_stock.GetPrecision()};
        std::fwrite(place, 4, 4, f);
        for (const Vector& v : m_surface.vertices) { const float c[3]{v.x, v.y, v.z}; std::fwrite(c, 4, 3, f); }
        for (const Triangle& t : m_surface.triangles) { const std::uint32_t c[4]{t.corners[0], t.corners[1], t.corners[2], std::uint32_t(t.kind)}; std::fwrite(c, 4, 4, f); }
        std::fflush(f);
    }
    bool Dbg(const Place& cell) const
    {
        static const char* d = std::getenv("TDBG"); if (!d) return false; float x, y, z, r; std::sscanf(d, "%f,%f,%f,%f", &x, &y, &z, &r);
        return m_tolerance.isSharp && Length(m_crossings.GetBox(cell, cell + Place{1, 1, 1}).GetCenter() - Vector(x, y, z)) < r;
    }
private:
    /// Around a crossing, counter''')
rep('''    const HiddenWalls walls = FindHiddenWalls(m_crossings, cell, patch, true, {1, 1, 1}, &m_swept);
    LookAsFarAs(walls.sight);
    Vector place = FindVertex(m_crossings, cell, m_crossings.GetCrossings(), patch, walls.planes, box, &m_swept);
''','''    const HiddenWalls walls = FindHiddenWalls(m_crossings, cell, patch, true, {1, 1, 1}, &m_swept);
    LookAsFarAs(walls.sight);
    Vector place = FindVertex(m_crossings, cell, m_crossings.GetCrossings(), patch, walls.planes, box, &m_swept);
    if (Dbg(cell)) {
        std::fprintf(stderr, "CELL %d %d %d box %.4f %.4f %.4f  %.4f %.4f %.4f\\n", cell[0], cell[1], cell[2], box.min.x, box.min.y, box.min.z, box.max.x, box.max.y, box.max.z);
        for (const auto& c : patch) { const auto& e = m_crossings[c]; std::fprintf(stderr, "   end %.4f %.4f %.4f n %.3f %.3f %.3f move %d\\n", e.position.x, e.position.y, e.position.z, e.normal.x, e.normal.y, e.normal.z, e.data ? int(e.data->GetMove()) : -1); }
        std::fprintf(stderr, "   walls %d  FindVertex %.4f %.4f %.4f two %d strip %d\\n", int(walls.planes.GetCount()), place.x, place.y, place.z, NeedsTwo(patch, place, walls.planes), FindStrip(cell, patch).has_value());
    }
''')
rep('''    AddVertex(border ? *border : middle ? *middle : PutOnSweep(place, cell, patch, walls.planes, box));
''','''    AddVertex(border ? *border : middle ? *middle : PutOnSweep(place, cell, patch, walls.planes, box));
    if (Dbg(cell)) { const Vector& v = m_surface.vertices.back(); std::fprintf(stderr, "   ADDED %.4f %.4f %.4f%s\\n", v.x, v.y, v.z, border ? " border" : middle ? " middle" : ""); }
''')
rep('''    for (const auto& [rim, vertices, kinds, edge] : patches)
    {
''','''    if (Dbg(cell)) { std::fprintf(stderr, "PATCHES %zu in %d %d %d outline %d\\n", patches.size(), cell[0], cell[1], cell[2], isOnOutline);
       for (const Patch& p : patches) { std::fprintf(stderr, " patch kinds %zu\\n", p.kinds.size()); for (auto& v : p.vertices) std::fprintf(stderr, "   vertex %.4f %.4f %.4f\\n", v.x, v.y, v.z);
         for (auto& c : p.rim) { const auto& e = m_crossings[c.crossing]; std::fprintf(stderr, "   end %.4f %.4f %.4f n %.3f %.3f %.3f move %d of %u\\n", e.position.x, e.position.y, e.position.z, e.normal.x, e.normal.y, e.normal.z, e.data ? int(e.data->GetMove()) : -1, c.vertex); } } }
    for (const auto& [rim, vertices, kinds, edge] : patches)
    {
''')
open('/tmp/thorns/d/BlockSurface.cpp','w').write(s)
a="""    if (middle && !hasKinds())
    {
"""
s=open('/tmp/thorns/d/BlockSurface.cpp').read()
assert a in s
s=s.replace(a,"""    if (Dbg(cell)) {
        std::fprintf(stderr, "PATCH %d %d %d%s\\n", cell[0], cell[1], cell[2], middle ? " flat" : "");
        for (const auto& c : patch) { const auto& e = m_crossings[c]; std::fprintf(stderr, "   end %.4f %.4f %.4f n %.3f %.3f %.3f move %d\\n", e.position.x, e.position.y, e.position.z, e.normal.x, e.normal.y, e.normal.z, e.data ? int(e.data->GetMove()) : -1); }
    }
"""+a)
open('/tmp/thorns/d/BlockSurface.cpp','w').write(s)
