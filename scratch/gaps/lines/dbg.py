import sys
s=open(sys.argv[1]).read()
s=s.replace('#include <ranges>','#include <ranges>\n#include <cstdio>\n#include <cstdlib>',1)
a='''    return choice;
}
'''
assert a in s
d='''    if (const char* const where = std::getenv("WHERE"))
    {
        float x, y, r;
        std::sscanf(where, "%f,%f,%f", &x, &y, &r);
        for (auto i = static_cast<std::uint32_t>(first); i < first + count; ++i)
        {
            const auto& t = m_strokes[i];
            if (std::hypot((t.edge[0].x + t.edge[1].x) / 2 - x, (t.edge[0].y + t.edge[1].y) / 2 - y) > r) continue;
            const auto& p = m_places[m_ends[i][0]]; const auto& q = m_places[m_ends[i][1]];
            static const char* const names[] = {"Strip", "Unknown", "Light", "Link", "Open", "Short", "Long"};
            const auto line = FindLine(i);
            std::printf("DBG %.3f %.3f %.3f - %.3f %.3f %.3f len %.3f sharp %.3f%s color %d  %s ends %u(%u%s) %u(%u%s) strength %.2f %.2f line %zu len %.2f weight %.2f\\n", t.edge[0].x, t.edge[0].y, t.edge[0].z, t.edge[1].x, t.edge[1].y, t.edge[1].z,
                t.length, t.sharpness, t.isHollow ? " hollow" : "", !(t.colors[0] == t.colors[1]), names[int(m_lines[i])], m_ends[i][0], p.count, p.isGap ? "g" : "", m_ends[i][1], q.count, q.isGap ? "g" : "", t.strength[0], t.strength[1], m_lines[i] == Kind::Strip ? 0 : line.strokes.size(), line.length, line.weight);
        }
    }
'''
s=s.replace(a,d+a,1)
open(sys.argv[2],'w').write(s)
