import sys
p='/work/steep/qdVerifierCore/src/rendering/SurfacePainter.cpp'
s=open(p).read()
if sys.argv[1]=='on':
    s=s.replace("""        picture.triangles.push_back(painted);
""","""        picture.triangles.push_back(painted);
        if (std::getenv("DUMP")) { char b[400]; int k = std::snprintf(b, 400, "T %d", (int)kind); for (int c = 0; c < 3; ++c) k += std::snprintf(b + k, 400 - k, "  %g %g %g %g %g %g", places[c].x, places[c].y, places[c].z, painted[c].normal.x, painted[c].normal.y, painted[c].normal.z); std::puts(b); }
""")
else:
    import re
    s=re.sub(r"        if \(std::getenv\(\"DUMP\"\)\).*\n","",s)
open(p,'w').write(s)
