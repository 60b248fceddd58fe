# hash.py SRC_TREE OUTDIR: BlockSurface.cpp and OpenGLOutput.cpp that print one number for all surfaces of a first picture, and end there
import sys
t,o=sys.argv[1:]
p=t+'/qdVerifierCore/src/triangulation/BlockSurface.cpp'
s=open(p).read()
def rep(a,b):
    global s
    assert a in s, a
    s=s.replace(a,b,1)
rep('#include <algorithm>','#include <algorithm>\n#include <atomic>')
rep('namespace Verifier::Dual\n{\n','std::atomic<unsigned long long> g_hash{0};\nnamespace Verifier::Dual\n{\n')
rep('''            if (m_tolerance.surface > 0)
                Simplify();
''','''            if (m_tolerance.isSharp)
            {
                unsigned long long h = 1469598103934665603ull;
                const auto add = [&](const void* d, std::size_t n) { for (std::size_t i = 0; i < n; ++i) h = (h ^ static_cast<const unsigned char*>(d)[i]) * 1099511628211ull; };
                for (const Vector& v : m_surface.vertices) { const float c[3]{v.x, v.y, v.z}; add(c, 12); }
                for (const Triangle& t : m_surface.triangles) { add(t.corners.data(), 12); add(&t.kind, 4); }
                g_hash += h;
            }
            if (m_tolerance.surface > 0)
                Simplify();
''')
open(o+'/BlockSurface.cpp','w').write(s)
s=open(t+'/qdVerifierCore/src/rendering/OpenGLOutput.cpp').read()
s='#include <cstdio>\n#include <cstdlib>\n#include <atomic>\nextern std::atomic<unsigned long long> g_hash;\n'+s
k="    FindCorners(picture, color, isSolid, kSmoothWidth"
rep(k,'    std::fprintf(stderr, "HASH %llx\\n", g_hash.load()); std::fflush(stderr); _Exit(0);\n'+k)
open(o+'/OpenGLOutput.cpp','w').write(s)
