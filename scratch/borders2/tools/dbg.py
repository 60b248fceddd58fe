s=open('/work/borders2/qdVerifierCore/src/triangulation/BlockSurface.cpp').read()
def rep(a,b):
    global s
    assert a in s, a
    s=s.replace(a,b,1)
rep('#include <algorithm>','#include <algorithm>\n#include <cstdio>\n#include <cstdlib>')
rep('''constexpr std::array kSweepDepths''','''bool Dbg(const Vector& p) { static const char* d = std::getenv("TDBG"); if (!d) return false; float x, y, z, r; std::sscanf(d, "%f,%f,%f,%f", &x, &y, &z, &r); return Length(p - Vector(x, y, z)) < r; }
constexpr std::array kSweepDepths''')
rep('''    const Vector place = FindVertex(m_crossings, cell, m_crossings.GetCrossings(), patch, walls.planes, box, &m_swept);
''','''    const Vector place = FindVertex(m_crossings, cell, m_crossings.GetCrossings(), patch, walls.planes, box, &m_swept);
    const bool dbg = Dbg(Vector(box.GetCenter())); if (dbg) { std::fprintf(stderr, "CELL %d %d %d box %.3f %.3f %.3f - %.3f %.3f %.3f vertex %.4f %.4f %.4f walls %d needs2 %d strip %d roundings %d\\n", cell[0]+m_firstPoint[0], cell[1]+m_firstPoint[1], cell[2]+m_firstPoint[2], box.min.x, box.min.y, box.min.z, box.max.x, box.max.y, box.max.z, place.x, place.y, place.z, (int)walls.planes.GetCount(), NeedsTwo(patch, place, walls.planes), bool(FindStrip(cell, patch)), bool(FindOnRoundings(place, patch, box)));
      for (auto& c : patch) { const auto& e = m_crossings.GetCrossings()[c.crossing]; std::fprintf(stderr, "   end %.4f %.4f %.4f n %.3f %.3f %.3f kind %d move %d off %.4f\\n", e.position.x, e.position.y, e.position.z, e.normal.x, e.normal.y, e.normal.z, (int)m_polygons[c.crossing].kind, e.data ? (int)e.data->GetMove() : -1, Dot(e.normal, place - e.position)); } }
''')
rep('''    if (!isOnOutline)
        KeepApart(patches);
''','''    if (Dbg(Vector(box.GetCenter()))) for (auto& p : patches) { std::fprintf(stderr, "PATCH of %zu in cell %d %d %d\\n", patches.size(), cell[0]+m_firstPoint[0], cell[1]+m_firstPoint[1], cell[2]+m_firstPoint[2]); for (auto& c : p.rim) { const auto& e = m_crossings.GetCrossings()[c.crossing.crossing]; std::fprintf(stderr, "   end %.4f %.4f %.4f n %.3f %.3f %.3f move %d vertex %d\\n", e.position.x, e.position.y, e.position.z, e.normal.x, e.normal.y, e.normal.z, e.data ? (int)e.data->GetMove() : -1, (int)c.vertex); } for (auto& v : p.vertices) std::fprintf(stderr, "     vertex %.4f %.4f %.4f\\n", v.x, v.y, v.z); }
    if (!isOnOutline)
        KeepApart(patches);
''')
open('/tmp/bd2/d/BlockSurface.cpp','w').write(s)
