import sys
s=open(sys.argv[1]).read()
k='        return share < 1 ? Kind::Short : Kind::Long;'
assert k in s
s=s.replace(k,r'''        if (const char* g = std::getenv("GRP"))
        {
            float lo = 0, hi = 9; std::sscanf(g, "%f,%f", &lo, &hi);
            if (share >= lo && share <= hi)
            {
                float faint = 0, w2 = 0, faintShare = 0, flip = 0, last = m_strokes[line.strokes[0]].sharpness; Point c; int hollow = 0;
                for (const std::uint32_t i : line.strokes) { const auto& s = m_strokes[i]; if (s.sharpness < m_leastSharpness) { faint += s.length; faintShare += GetShare(i); } w2 += s.length * s.sharpness * s.sharpness; hollow += s.isHollow; flip += std::abs(s.sharpness - last); last = s.sharpness; c += s.edge[0]; }
                const float m = line.weight / line.length; c = c / line.strokes.size();
                std::printf("LINE share %.3f without faint %.3f n %zu len %.2f faint %.2f hollow %.2f sharp mean %.3f dev %.3f flip %.3f ends %d %d corner %d at %.2f,%.2f,%.2f\n", share, share - faintShare, line.strokes.size(), line.length, faint, hollow / float(line.strokes.size()), m, std::sqrt(std::max(0.f, w2 / line.length - m * m)), flip / line.strokes.size() , a.count, b.count, isFromCorner, c.x, c.y, c.z);
            }
        }
'''+k,1)
open(sys.argv[2],'w').write(s)
