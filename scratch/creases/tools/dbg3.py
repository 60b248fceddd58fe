# dbg3.py SRC OUT: NEAR=x,y,z,r prints lines there, as they are weighed
import sys
s=open(sys.argv[1]).read()
s=s.replace('#include <ranges>','#include <ranges>\n#include <cstdio>\n#include <cstdlib>\n#include <string>',1)
k='''    const Kind kind = Weigh(line);
'''
assert k in s
s=s.replace(k,k+r'''    if (const char* const near = std::getenv("NEAR"))
    {
        Point at; float r = 0.1f; std::sscanf(near, "%f,%f,%f,%f", &at.x, &at.y, &at.z, &r);
        bool is = false; float share = 0; for (const std::uint32_t i : line.strokes) { is |= Length(m_strokes[i].edge[0] - at) < r; share += GetShare(i); }
        if (is)
        {
            std::string t;
            for (const std::uint32_t end : line.ends) { char b[200]; const Place& p = m_places[end]; std::snprintf(b, 200, " | %.3f,%.3f,%.3f count %u sharp %.2f sum %.2f gap%d side%d corner%d", m_positions[end].x, m_positions[end].y, m_positions[end].z, p.count, p.sharpness, p.sum, p.isGap, p.isSide, p.isCorner); t += b; }
            std::printf("NEAR kind %d n %zu len %.2f weight %.2f share %.2f%s\n", (int)kind, line.strokes.size(), line.length, line.weight, share, t.c_str());
        }
    }
''',1)
open(sys.argv[2],'w').write(s)
