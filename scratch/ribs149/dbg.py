p='/work/ribs149/qdVerifierCore/src/rendering/PictureEdges.cpp'
s=open(p).read()
s=s.replace('#include <numbers>','#include <cstdio>\n#include <cstdlib>\n#include <numbers>',1)
a='''        for (const std::uint32_t i : line)
            lines[i] = isHeavy '''
assert a in s
d='''        static const char* const where = std::getenv("WHERE"); // DBG
        if (where)
        {
            float x, y, r;
            std::sscanf(where, "%f,%f,%f", &x, &y, &r);
            bool is = false;
            for (const std::uint32_t i : line)
                is |= std::hypot(strokes[i].edge[0].x - x, strokes[i].edge[0].y - y) < r;
            is &= std::ranges::any_of(line, [&](auto i) { return i >= first && i < first + count; });
            if (is)
            {
                std::string t;
                char b[200];
                std::snprintf(b, 200, "LINE weight %.2f length %.2f share %.2f %s ends %u %u strokes %zu\\n", weight, length, share, isHeavy ? "HEAVY" : "light", places[lineEnds[0]].count, places[lineEnds[1]].count, line.size());
                t += b;
                for (const std::uint32_t i : line)
                {
                    std::snprintf(b, 200, "  %.3f %.3f %.3f - %.3f %.3f %.3f sharp %.3f%s%s\\n", strokes[i].edge[0].x, strokes[i].edge[0].y, strokes[i].edge[0].z, strokes[i].edge[1].x, strokes[i].edge[1].y, strokes[i].edge[1].z, strokes[i].sharpness, strokes[i].isHollow ? " hollow" : "", i >= first && i < first + count ? "" : " (other)");
                    if (std::hypot(strokes[i].edge[0].x - x, strokes[i].edge[0].y - y) < r) t += b;
                }
                std::fputs(t.c_str(), stdout);
            }
        }
'''
s=s.replace(a,d+a,1)
open(p,'w').write(s)
