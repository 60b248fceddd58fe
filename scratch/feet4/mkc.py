s=open('/work/feet/qdVerifierCore/src/rendering/CornerNormals.cpp').read()
def r(a,b,n=1):
    global s
    assert s.count(a)==n,(s.count(a),a)
    s=s.replace(a,b)
r('#include <algorithm>\n','#include <algorithm>\n#include <cstdlib>\nstatic double PP(const char* n,double d){const char* e=std::getenv(n); return e?std::atof(e):d;}\n#define P(n,d) ([]{static const float v=PP(n,d); return v;}())\n')
r('constexpr float kLeastBeside = 0.71f;','const float kLeastBeside = P("KLB",0.71f);')
r('constexpr float kBefore = ','const float kBefore = P("KBE",0)>0 ? P("KBE",0) : ')
r('constexpr float kShallow = 0.88f;','const float kShallow = P("KSH",0.88f);')
r('constexpr float kNearlyAll = 0.83f;','const float kNearlyAll = P("KNA",0.83f);')
r('mayBeRound && !MeetInEdge(','mayBeRound && !(P("MIE",1)>0 && MeetInEdge(')
i=s.index('!(P("MIE"'); k=s.index(';',i); s=s[:k]+')'+s[k:]
open('/tmp/feet/src/CornerNormals+Y.cpp','w').write(s)
