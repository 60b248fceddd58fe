# mkdbg.py IN OUT: prints strokes near DBT=x,y,z,r after each step, and what Weigh says
import sys,re
s=open(sys.argv[1]).read()
s=s.replace('#include <ranges>','#include <ranges>\n#include <cstdio>\n#include <cstdlib>',1)
i=s.index('PictureLines::PictureLines('); j=s.index('\n}\n',i)
c=s[i:j]
c=re.sub(r'\n    (\w+)\(\);',r'''\n    \1(); Show("\1");''',c)
s=s[:i]+'''
#define Show(step) do { static const char* const dbt = std::getenv("DBT"); if (!dbt) break; float q[4]; std::sscanf(dbt, "%f,%f,%f,%f", q, q+1, q+2, q+3); \\
    for (std::uint32_t i = 0; i < m_strokes.size(); ++i) { const auto& [a, b] = m_strokes[i].edge; if (Length((a + b) / 2 - Point{q[0], q[1], q[2]}) < q[3]) \\
        std::printf("%s %u: %.4f,%.4f,%.4f %.4f,%.4f,%.4f len %.3f sharp %.3f hollow %d smooth %d kind %d ends %u(%u%s) %u(%u%s)\\n", step, i, a.x, a.y, a.z, b.x, b.y, b.z, m_strokes[i].length, m_strokes[i].sharpness, m_strokes[i].isHollow, !(m_strokes[i].colors[0] == m_strokes[i].colors[1]), (int)m_lines[i], \\
          m_ends[i][0], m_places[m_ends[i][0]].count, m_places[m_ends[i][0]].isGap ? "g" : "", m_ends[i][1], m_places[m_ends[i][1]].count, m_places[m_ends[i][1]].isGap ? "g" : ""); } } while (false)
'''+c+s[j:]
k='    const Kind kind = Weigh(line);\n'
assert k in s
s=s.replace(k,k+'''    if (const char* const dbt = std::getenv("DBT")) { float q[4]; std::sscanf(dbt, "%f,%f,%f,%f", q, q+1, q+2, q+3);
        for (auto i : line.strokes) if (Length((m_strokes[i].edge[0] + m_strokes[i].edge[1]) / 2 - Point{q[0], q[1], q[2]}) < q[3]) {
            std::printf("LINE of %zu strokes (first %u last %u), length %.3f weight %.3f ends %u(%u) %u(%u) kind %d\\n", line.strokes.size(), line.strokes.front(), line.strokes.back(), line.length, line.weight, line.ends[0], m_places[line.ends[0]].count, line.ends[1], m_places[line.ends[1]].count, (int)kind); break; } }
''',1)
s=s.replace('    if (m_lines[i] == Kind::Unknown)\n            Follow(i);\n        if ((m_lines','    if (m_lines[i] == Kind::Unknown)\n            Follow(i);\n        if ((m_lines')
open(sys.argv[2],'w').write(s)
