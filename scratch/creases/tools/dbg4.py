import sys
s=open(sys.argv[1]).read()
s=s.replace('#include <ranges>','#include <ranges>\n#include <cstdio>\n#include <cstdlib>\n#include <string>',1)
k='''    const Kind kind = Weigh(line);
'''
assert k in s
s=s.replace(k,k+r'''    if (kind >= Kind::Short)
    {
        float w = 0, l = 0, hollow = 0, most = 0; int colors = 0; Point c;
        for (const std::uint32_t i : line.strokes) { const auto& t = m_strokes[i]; if (!(t.colors[0] == t.colors[1])) ++colors; const float sh = t.isHollow && t.sharpness < 1 ? t.sharpness * t.sharpness : t.sharpness; w += t.length * sh; l += t.length; hollow += t.isHollow * t.length; most = std::max(most, sh); c += t.edge[0]; }
        c = c / line.strokes.size();
        if (!colors && w / l < 0.2f && l > 0.5f) std::printf("ANG %.3f len %.2f hollow %.1f most %.2f kind %d at %.3f,%.3f,%.3f\n", w / l, l, hollow / l, most, (int)kind, c.x, c.y, c.z);
    }
''',1)
open(sys.argv[2],'w').write(s)
