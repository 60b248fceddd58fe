T='/work/newb/qdVerifierCore/src/triangulation/'
s=open(T+'BlockSurface.cpp').read()
a="""    if (!m_crossings.IsSharp() || std::ranges::none_of(patch, isOther))
        return std::nullopt;
    std::vector<Outline::End> ends;"""
assert a in s
s=s.replace(a,"""    static float dbg[4]{}; static const int has = getenv("TDBG") ? sscanf(getenv("TDBG"), "%f,%f,%f,%f", dbg, dbg+1, dbg+2, dbg+3) : 0;
    const bool shows = has == 4 && Length(box.GetCenter() - Vector{dbg[0], dbg[1], dbg[2]}) < dbg[3];
    if (shows) { fprintf(stderr, "CELL %.3f %.3f %.3f r %.3f sharp %d other %d\\n", box.GetCenter().x, box.GetCenter().y, box.GetCenter().z, hypot(box.GetCenter().x, box.GetCenter().y), m_crossings.IsSharp(), !std::ranges::none_of(patch, isOther)); for (const auto& c : patch) { const auto& e = m_crossings[c]; fprintf(stderr, "   end %.4f %.4f %.4f r %.4f n %.3f %.3f %.3f kind %d\\n", e.position.x, e.position.y, e.position.z, hypot(e.position.x, e.position.y), e.normal.x, e.normal.y, e.normal.z, int(m_polygons[c.crossing].kind)); } }
"""+a)
b="""    auto found = Outline::FindThreadCorners(m_stock, m_swept, ends, box, sight);
"""
assert b in s
s=s.replace(b,"""    g_shows = shows;
"""+b+"""    g_shows = false; if (shows) { if (!found) fprintf(stderr, "   NONE\\n"); else for (auto p : found->places) fprintf(stderr, "   corner %.4f %.4f %.4f r %.4f\\n", p.x, p.y, p.z, hypot(p.x, p.y)); }
""")
s=s.replace("namespace Verifier::Dual\n{","bool g_shows = false;\nnamespace Verifier::Dual\n{",1)
s="#include <cstdio>\n#include <cstdlib>\n"+s
open('/tmp/nb/d/BlockSurface.cpp','w').write(s)
t=open(T+'outline/ThreadOutline.cpp').read()
t="#include <cstdio>\nextern bool g_shows;\n"+t
a="""        JoinOverNotches();
        FindShownFaces();
"""
assert a in t
t=t.replace(a,"""        const auto show = [&](const char* w) { if (!g_shows) return; fprintf(stderr, "  %s rise %.4f milled %d\\n", w, rise, ends.IsMilled()); for (const Face& f : m_faces) fprintf(stderr, "    face %.4f %.4f n %.3f %.3f %.3f first %.4f last %.4f lowest %.4f highest %.4f thread %d flank %d\\n", f.place.x, f.place.y, f.normal.x, f.normal.y, f.normal.z, f.first, f.last, f.lowest, f.highest, f.isOfThread, f.isFlank); };
        show("faces"); JoinOverNotches();
        FindShownFaces(); if (g_shows) for (std::size_t i = 0; i < m_shown.size(); ++i) { fprintf(stderr, "    shown %.4f %.4f n %.3f %.3f\\n", m_shown[i]->place.x, m_shown[i]->place.y, m_shown[i]->normal.x, m_shown[i]->normal.y); if (i < m_corners.size()) fprintf(stderr, "    corner %.4f %.4f\\n", m_corners[i].x, m_corners[i].y); }
""")
open('/tmp/nb/d/ThreadOutline.cpp','w').write(t)
