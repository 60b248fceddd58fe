import re,sys
x=sys.argv[1]
s=open('/tmp/feet/src/SharpNails+%s.cpp'%x).read()
s='#include <cstdio>\n#include <string>\n#include <cstdlib>\n#include <cstring>\nstatic thread_local char why[40000]; static thread_local int depthy;\n#define W(...) (depthy==1? (void)(std::snprintf(why+std::strlen(why),100,__VA_ARGS__)):(void)0)\n'+s
def r(a,b):
    global s
    assert len(re.findall(a,s))==1,(len(re.findall(a,s)),a)
    s=re.sub(a,lambda m:m.expand(b),s)
r(r'(if \(goesOn && goesBack\)\s*)continue;',r'\1{ W(" onon"); continue; }')
r(r'(// as most do\s*)continue;',r'\1{ W(" on2"); continue; }')
r(r'(if \(!m_sides\)\s*)continue;',r'\1{ W(" nosides"); continue; }')
r(r'( +const bool isEdge = most < kNear;)',r'''W(" S%d one %.2f %.2f %.2f d %.3f other %.2f %.2f %.2f d %.3f ",m_foot.has_value(),one.normal.x,one.normal.y,one.normal.z,getDepth(one),other.normal.x,other.normal.y,other.normal.z,getDepth(other));
\1''')
r(r'(: least < -kNear\)\)\s*)continue;',r'\1{ W(" notnarrow"); continue; }')
r(r'(largest\)\)\)\s*)continue;',r'''\1{ W(" large tb%d wf%d %.3f %.3f F%.2f",turnsBack,isWideFloor,least+most,largest,0.0); continue; }''')
r(r'( +const std::optional<qdvSurfaceElement> moved = mover.Find\(\);)',r'''why[0]=0; depthy=1;
\1
        {
            const auto p=board.ToStock(place.x,place.y,nail[i].height); const auto n=util::FromNewZ(board.GetDirection(),nail[i].data.normal);
            static const double x0=atof(getenv("X0")),x1=atof(getenv("X1")),y0=atof(getenv("Y0")),y1=atof(getenv("Y1")),z0=atof(getenv("Z0")),z1=atof(getenv("Z1"));
            if(p.x>=x0&&p.x<=x1&&p.y>=y0&&p.y<=y1&&p.z>=z0&&p.z<=z1){
              std::string o; char t[300]; std::snprintf(t,300,"E %d %.3f %.3f %.3f n %.3f %.3f %.3f",(int)board.GetDirection(),p.x,p.y,p.z,n.x,n.y,n.z); o=t; o+=why;
              if(moved){const auto q=board.ToStock(place.x,place.y,moved->height); const auto m=util::FromNewZ(board.GetDirection(),moved->data.normal); std::snprintf(t,300," => %.3f %.3f %.3f n %.3f %.3f %.3f",q.x,q.y,q.z,m.x,m.y,m.z); o+=t;}
              std::puts(o.c_str());}
        }''')
r(r'( +const bool turnsBack = )',r'''W(" RHO %.3f near %.3f", std::abs(least+most)/turn, nearest);
\1''')
r(r'kFarthest \* m_spacing && !IsShownBeside\(\)\)\s*return found;',r'''kFarthest * m_spacing && (depthy=2, !IsShownBeside()))
                return found;
            depthy=1; W(" SHOWN");''')
r(r'if \(!isNarrow\)\s*return true;',r'''if (!isNarrow)
                { depthy=1; const auto q=m_board.ToStock(nail.x,nail.y,next->height); W(" [by %.3f %.3f %.3f]", q.x,q.y,q.z); return true; }''')

i=s.find('FindSidesOfFoot(const qdv'); s=s.replace('    if (fillet > kFillet)','    W(" FF%.3f",fillet);\n    if (fillet > kFillet)'); j=s.find('/// Finds where an end of a nail goes. Directions')
if i>0:
    n=[0]
    def f(m): n[0]+=1; return '{ W(" r%d"); return std::nullopt; }'%n[0]
    s=s[:i]+re.sub('return std::nullopt;',f,s[i:j])+s[j:]
open('/tmp/feet/src/SharpNails+%sd.cpp'%x,'w').write(s)
