# dump.py WORKTREE on|off: DUMP=FILE in the environment writes all painted triangles, 18 floats each (corners with their normals)
import sys, re
p=sys.argv[1]+'/qdVerifierCore/src/rendering/SurfacePainter.cpp'
s=open(p).read()
s=re.sub(r".*// DUMP\n","",s)
if sys.argv[2]=='on':
    s=s.replace("#include <algorithm>\n","#include <algorithm>\n#include <cstdio> // DUMP\n#include <cstdlib> // DUMP\n#include <mutex> // DUMP\n",1)
    s=s.replace("        picture.triangles.push_back(painted);\n","""        picture.triangles.push_back(painted);
        if (const char* const dump = std::getenv("DUMP")) { static std::mutex m; static std::FILE* f = std::fopen(dump, "wb"); std::lock_guard l(m); for (const auto& v : painted) { std::fwrite(&v.position, 4, 3, f); std::fwrite(std::getenv("RAW") ? &normal : &v.normal, 4, 3, f); } } // DUMP
""")
open(p,'w').write(s)
