import re,sys
p='/work/letters/qdVerifierCore/src/triangulation/SharpNails.cpp'
s=open(p).read()
s=s.replace('#include <array>\n#include <cmath>\n','#include <array>\n#include <cmath>\n#include <cstdio> //DBG\n#include <cstdlib> //DBG\n',1)
s=s.replace('''        See(1, m_point.height);
        for (const GridPoint step : {GridPoint{1, 0}, {0, 1}})
''','''        static const char* const dbg = std::getenv("DBG");
        bool on = false;
        const auto at = m_board.ToStock(m_nail.x, m_nail.y, m_point.height);
        if (dbg) { float x, y, z, r; std::sscanf(dbg, "%f,%f,%f,%f", &x, &y, &z, &r); on = Length(at - OfStock{x, y, z}) < r; }
        const auto st = [&](const Vector& v) { return util::FromNewZ(m_board.GetDirection(), OfStock(v)); };
        const auto say = [&](const char* why, double a = 0, double b = 0) { if (on) { const auto n = st(m_end.normal); std::printf("END %d at %.4f %.4f %.4f n %.3f %.3f %.3f: %s %.3f %.3f\\n", (int)m_board.GetDirection(), at.x, at.y, at.z, n.x, n.y, n.z, why, a, b); } };
        See(1, m_point.height);
        for (const GridPoint step : {GridPoint{1, 0}, {0, 1}})
''',1)
def c(old,say):
    global s
    assert s.count(old)==1,(old,s.count(old))
    i=s.index(old); j=i+len(old)
    m=re.match(r'\n?\s*(continue;)',s[j:])
    s=s[:j]+' { '+say+' continue; }'+s[j+m.end():]
c('if (goesOn && goesBack)','say("both");')
s=s.replace('IsWide(way)) // as most ends turn out to be\n                continue;','IsWide(way)) { say("wide"); continue; }')
c('            if (!sides)','say("no sides");')
s=s.replace('            const auto& [one, other] = *sides;\n            m_sides','            const auto& [one, other] = *sides;\n            if (on) { auto a = st(one.normal), b = st(other.normal); std::printf("  sides %.3f %.3f %.3f / %.3f %.3f %.3f\\n", a.x, a.y, a.z, b.x, b.y, b.z); }\n            m_sides',1)
c('(isEdge ? goesOn || goesBack : least < -kNear))','say("edge", isEdge, least);')
c('(1 - nearest) + kNear)','say("nearone", nearest, least);')
c('(turnsBack || !(std::abs(least + most) < largest)))','say("large", turnsBack, (least + most) / largest);')
s=s.replace('            found.data.normal = OfStock(shown.normal);\n','            found.data.normal = OfStock(shown.normal);\n            say("MOVED", found.height - m_point.height);\n',1)
s=s.replace('''            if (!isNarrow)
                return true;
''','''            if (!isNarrow)
            { if (std::getenv("DBG")) std::printf("   shown beside\\n"); return true; }
''',1)
open(p,'w').write(s)
