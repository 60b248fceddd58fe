import re
p='/work/walls/qdVerifierCore/src/rendering/SurfacePainter.cpp'
s=open(p).read()
s=s.replace("        picture.triangles.push_back(painted);\n","""        picture.triangles.push_back(painted);
        static const char* const dump = std::getenv("DUMPT"); if (dump) {
            static std::mutex m; std::lock_guard l(m); static FILE* f = std::fopen(dump, "w");
            for (int c = 0; c < 3; ++c) { const Point& k = normals ? painted[c].normal : surface.known[corners[c]].normal; std::fprintf(f, "%.5f %.5f %.5f  %.5f %.5f %.5f  %.5f %.5f %.5f\\n", places[c].x, places[c].y, places[c].z, painted[c].normal.x, painted[c].normal.y, painted[c].normal.z, k.x, k.y, k.z); }
        }
""")
s=s.replace("#include <algorithm>\n","#include <algorithm>\n#include <mutex>\n#include <cstdlib>\n#include <cstdio>\n",1)
open(p,'w').write(s)
