# adds to Choose: with EDGES=shortestEdge set, drawn lines are told on stderr (for 8a1b8976); undo with git checkout
p='/work/ridges/qdVerifierCore/src/rendering/PictureEdges.cpp'
s=open(p).read()
s=s.replace("""        for (const std::uint32_t i : line)
            isDrawn""","""        if (const char* dbg = std::getenv("EDGES"); dbg && (weight >= kEnough || meetings == 2)) {
            float len = 0, hollow = 0, most = 0; Point mid;
            for (auto i : line) { const float a = Length(strokes[i].edge[1]-strokes[i].edge[0]); len += a; mid += (strokes[i].edge[0]+strokes[i].edge[1])*(a/2); const bool h = strokes[i].faces[0] != Point(); hollow += h*a; most = std::max(most, strokes[i].weight*float(std::atof(dbg))/a); }
            mid = mid / len;
            std::fprintf(stderr, "line w %.2f meet %d n %zu len %.2f hollow %.2f mean %.2f most %.2f at %.1f,%.1f,%.1f\\n", weight, meetings, line.size(), len, hollow/len, weight*std::atof(dbg)/len, most, mid.x, mid.y, mid.z);
        }
        for (const std::uint32_t i : line)
            isDrawn""")
s=s.replace("#include <bit>\n","#include <bit>\n#include <cstdio>\n#include <cstdlib>\n",1)
open(p,'w').write(s)
