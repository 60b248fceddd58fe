p='/work/relief/qdVerifierCore/src/rendering/PictureEdges.cpp'
s=open(p).read()
s=s.replace("""    Strokes chosen;
    for (auto i""","""    if (const char* dbg = std::getenv("EDGES")) {
        std::map<std::uint32_t, std::vector<std::uint32_t>> m;
        for (std::uint32_t i = 0; i < strokes.size(); ++i) m[lines.Find(i)].push_back(i);
        static std::mutex mu; std::lock_guard g(mu);
        for (auto& [l, v] : m) {
            if (!(all[l].weight >= 1 || all[l].meetings == 2)) continue;
            float len = 0, hollow = 0, most = 0; Point mid; bool in=false;
            for (auto i : v) { const float a = Length(strokes[i].edge[1]-strokes[i].edge[0]); len += a; mid += (strokes[i].edge[0]+strokes[i].edge[1])*(a/2); const bool h = strokes[i].faces[0] != Point(); hollow += h*a; const float w = strokes[i].weight*std::atof(dbg)/a; most = std::max(most, h?w:std::sqrt(w)); in |= i>=first&&i<first+count; }
            if (!in) continue;
            mid = mid / len;
            std::fprintf(stderr, "line w %.2f meet %d n %zu len %.2f hollow %.2f sharp %.2f most %.2f at %.1f,%.1f,%.1f\\n", all[l].weight, all[l].meetings, v.size(), len, hollow/len, all[l].weight*std::atof(dbg)/len, most, mid.x, mid.y, mid.z);
        }
    }
    Strokes chosen;
    for (auto i""")
s=s.replace("#include <bit>\n","#include <bit>\n#include <map>\n#include <mutex>\n#include <cstdio>\n#include <cstdlib>\n",1)
open(p,'w').write(s)
