import sys
p='/tmp/thorns/src/qdVerifierCore/src/triangulation/outline/ThreadOutline.cpp'
s=open(p).read()
def rep(a,b):
    global s
    assert a in s, a
    s=s.replace(a,b,1)
rep('#include <algorithm>','#include <algorithm>\n#include <cstdio>\n#include <cstdlib>\n#include <string>')
rep('namespace\n{\n','''namespace
{
bool Dbg(const Vector& p) { static const char* d = std::getenv("TDBG"); if (!d) return false; float x, y, z, r; std::sscanf(d, "%f,%f,%f,%f", &x, &y, &z, &r); return Length(p - Vector(x, y, z)) < r; }
''')
rep("""        FindShownFaces();
    }
""","""        FindShownFaces();
            if (Dbg(ends.ToStock(ends.GetOwn()).place)) {
                const Vector p = ends.ToStock(ends.GetOwn()).place; //DBG
                std::string t = "at " + std::to_string(p.x) + " " + std::to_string(p.y) + " " + std::to_string(p.z) + " own " + std::to_string(ends.GetOwn().place.x) + " " + std::to_string(ends.GetOwn().place.y) + (ends.GetOwn().data ? " end" : " cell") + " rise " + std::to_string(rise) + " chamfers " + std::to_string(chamfers.size()) + "\\n"; char b[200]; //DBG
                for (const TurnedEnd& f : ends.Get()) if (std::getenv("ENDS")) std::snprintf(b, 200, "    end x %.3f y %.3f n %.3f %.3f %.3f %d%d\\n", f.place.x, f.place.y, f.normal.x, f.normal.y, f.normal.z, f.isOfThread, f.isFlank), t += b;
                for (const Face& f : m_faces) std::snprintf(b, 200, "  %c x %.3f y %.3f n %.3f %.3f  first %.3f last %.3f lo %.3f hi %.3f %s%s\\n", std::ranges::count(m_shown, &f) ? '+' : '-', f.place.x, f.place.y, f.normal.x, f.normal.y, f.first, f.last, f.lowest, f.highest, f.isOfThread ? "T" : "", f.isFlank ? "F" : ""), t += b; //DBG
                for (const Vector& c : m_corners) std::snprintf(b, 200, "  corner %.3f %.3f\\n", c.x, c.y), t += b; //DBG
                std::fputs(t.c_str(), stderr); } //DBG
    }
""")
rep("""        const auto [first, last] = std::ranges::minmax(faces);
""","""        const auto [first, last] = std::ranges::minmax(faces);
        if (Dbg(Vector(box.GetCenter()))) { for (std::size_t i = 0; i < ends.size(); ++i) { const auto e = m_ends.FromStock(ends[i]); std::fprintf(stderr, "   end on %zu: x %.4f y %.4f n %.3f %.3f %.3f %d%d\\n", faces[i], e.place.x, e.place.y, e.normal.x, e.normal.y, e.normal.z, e.isOfThread, e.isFlank); }
           for (std::size_t i = first; i < last; ++i) { const End c = m_ends.ToStock({m_corners[i], {}, nullptr}); std::fprintf(stderr, "   corner at %.4f %.4f %.4f\\n", c.place.x, c.place.y, c.place.z); }
           std::fprintf(stderr, "   box %.4f %.4f %.4f  %.4f %.4f %.4f\\n", box.min.x, box.min.y, box.min.z, box.max.x, box.max.y, box.max.z); }
""")
rep("""    const Vector place(box.GetCenter());
""","""    const Vector place(box.GetCenter());
    const bool dbg = Dbg(Vector(box.GetCenter()));
    if (dbg) { std::fprintf(stderr, "OUTLINE %.4f %.4f %.4f rise %.4f\\n", place.x, place.y, place.z, axis->rise); for (auto& e : own) std::fprintf(stderr, "    crossing %.4f %.4f %.4f n %.3f %.3f %.3f move %d\\n", e.place.x, e.place.y, e.place.z, e.normal.x, e.normal.y, e.normal.z, e.data ? int(e.data->GetMove()) : -1); }
""")
rep("""    if (!ends.LookAround(isOfThread) && !(isOfThread && HasGroove(ends) && FindChamfers(ends).empty()))
        return std::nullopt;
""","""    if (!ends.LookAround(isOfThread) && !(isOfThread && HasGroove(ends) && FindChamfers(ends).empty()))
    {
        if (dbg) { const auto& e = ends.Get().back(); std::fprintf(stderr, "  NOTHREAD isOfThread %d groove %d chamfers %zu last x %.3f y %.3f n %.3f %.3f %.3f\\n", isOfThread, HasGroove(ends), FindChamfers(ends).size(), e.place.x, e.place.y, e.normal.x, e.normal.y, e.normal.z); }
        return std::nullopt;
    }
""")
rep("""    return outline.IsEmpty() ? std::nullopt : outline.FindCorners(box, own);
""","""    auto found = outline.IsEmpty() ? std::nullopt : outline.FindCorners(box, own); if (dbg) std::fprintf(stderr, "  FOUND %zu\\n", found ? found->places.size() : 0); if (dbg && found) for (auto& p : found->places) std::fprintf(stderr, "     %.4f %.4f %.4f\\n", p.x, p.y, p.z); return found;
""")
open('/tmp/thorns/d/ThreadOutline.cpp','w').write(s)
s=open('/tmp/thorns/d/ThreadOutline.cpp').read()
a="""std::optional<End> FindBesideThread(TurnedEnds& ends, bool isWhole, const Vector& way)
{
"""
assert a in s
s=s.replace(a,a+"""    if (Dbg(ends.ToStock(ends.GetOwn()).place)) { std::fprintf(stderr, "BESIDE whole %d rise %.4f milled %d rough %d groove %d chamfers %zu own x %.4f y %.4f n %.3f %.3f %.3f size %zu\\n", isWhole, FindRise(ends), ends.IsMilled(), ends.IsRough(), HasGroove(ends), FindChamfers(ends).size(), ends.GetOwn().place.x, ends.GetOwn().place.y, ends.GetOwn().normal.x, ends.GetOwn().normal.y, ends.GetOwn().normal.z, ends.Get().size()); }
""")
open('/tmp/thorns/d/ThreadOutline.cpp','w').write(s)
t=open('/tmp/thorns/src/qdVerifierCore/src/triangulation/SharpNails.cpp').read()
t=t.replace('#include <algorithm>','#include <algorithm>\n#include <cstdio>\n#include <cstdlib>',1)
a="""        const std::optional<qdvSurfaceElement> moved = mover.Find();
"""
assert a in t
t=t.replace(a,a+"""        { static const char* d = std::getenv("TDBG"); if (d) { float x, y, z, r; std::sscanf(d, "%f,%f,%f,%f", &x, &y, &z, &r); const auto p = board.ToStock(place.x, place.y, nail[i].height); if (Length(p - OfStock(x, y, z)) < r) { const auto n = util::FromNewZ(board.GetDirection(), nail[i].data.normal); std::fprintf(stderr, "NAIL %d at %.4f %.4f %.4f n %.3f %.3f %.3f move %d", int(board.GetDirection()), p.x, p.y, p.z, n.x, n.y, n.z, int(nail[i].data.GetMove())); if (moved) { const auto q = board.ToStock(place.x, place.y, moved->height); const auto m = util::FromNewZ(board.GetDirection(), moved->data.normal); std::fprintf(stderr, " -> %.4f %.4f %.4f n %.3f %.3f %.3f move %d", q.x, q.y, q.z, m.x, m.y, m.z, int(moved->data.GetMove())); } std::fputs("\\n", stderr); } } }
""")
open('/tmp/thorns/d/SharpNails.cpp','w').write(t)
