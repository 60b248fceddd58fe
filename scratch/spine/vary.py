s=open('/work/spine/qdVerifierCore/src/rendering/VisibleLines.cpp').read()
import re
s=s.replace('namespace Verifier\n{\nnamespace\n{\n','#include <cstdlib>\nnamespace Verifier\n{\nnamespace\n{\nfloat V(const char* n, float d) { const char* v = getenv(n); return v ? atof(v) : d; }\n',1)
for n,e in (('kAway','AWAY'),('kFromFront','FRONT'),('kChange','CHANGE'),('kBehind','HIDDEN'),('kOnCrest','CREST')):
    s,c=re.subn(r'constexpr float %s = ([-0-9.f]+);'%n, r'static const float %s = V("%s", \1);'%(n,e), s)
    assert c==1,n
open('/tmp/spine/vl.cpp','w').write(s)
s=open('/tmp/spine/vl.cpp').read()
k="        bool goesOn = false;\n"
assert k in s
s=s.replace(k,'''        if (const char* dump = getenv("DUMP"))
        {
            double px, py, pr; sscanf(dump, "%lf,%lf,%lf", &px, &py, &pr);
            for (const Part& p : parts)
            {
                const double x = p.pixel % m_sight.width, y = m_sight.height - 1.0 - p.pixel / m_sight.width;
                if (std::hypot(x - px, y - py) < pr) fprintf(stderr, "%zu (%.0f %.0f) count %d length %.2f seen %d loose %d %d\\n", begin, x, y, p.count, p.length, p.isSeen, isLoose[0], isLoose[1]);
            }
        }
'''+k)
open('/tmp/spine/vl.cpp','w').write(s)
s=open('/tmp/spine/vl.cpp').read()
s=s.replace("/ kFromFront, 0.1f, 1.0f)","/ kFromFront, kLeast, 1.0f)").replace("const float weight =",'static const float kLeast = V("LEAST", 0.1f), kSure = V("SURE", 1); const float weight =')
s=s.replace("part.count == 0 ? kBehind : 2.0f",'part.count == 0 ? kBehind : part.count == 9 ? kSure : 2.0f').replace("std::array<float, kStates> gains{};",'static const float kSure = V("SURE", 1); std::array<float, kStates> gains{};')
open('/tmp/spine/vl.cpp','w').write(s)
