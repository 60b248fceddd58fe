import re
p='/work/flatfast/qdVerifierCore/SolidIntersection/src/swept/CurvedWay.cpp'
s=open(p).read()
def r(a,b,n=1):
    global s
    assert a in s,a
    s=s.replace(a,b,n)
r('#include <span>\n','#include <span>\n#include <cstdio>\n#include <x86intrin.h>\n')
r('''using Vector = SweptWay::Vector;

void Unite''','''using Vector = SweptWay::Vector;
struct Cnt { long rows[6]{},tsc[6]{},lan[6]{},blk[6]{},pas[6]{},non[6]{},found[6]{},hit[6]{},ftsc[6]{},st[6]{},sl[6]{},rl[6][6]{},rc[6][6]{}; ~Cnt(){ for(int a=0;a<6;++a){ fprintf(stderr,"kind %d: rows %ld tsc %ldM stretches %ldM blocks %ld lanes %ld past-bounds %ld nonefound %ld found %ld hits %ld stands %ld lanes %ld\\n",a,rows[a],tsc[a]/1000000,ftsc[a]/1000000,blk[a],lan[a],pas[a],non[a],found[a],hit[a],st[a],sl[a]); for(int b=0;b<6;++b) fprintf(stderr,"   round %d: %ld %ld\\n",b,rc[a][b],rl[a][b]);} } } C; int K;
struct T { long& t; unsigned long s=__rdtsc(); ~T(){ t+=__rdtsc()-s; } };
void Unite''')
r('''    if (stretch.first > stretch.last)
        return;
    if (m_way.length <= kShortestWay)
''','''    if (stretch.first > stretch.last)
        return;
    K = !m_isTurning ? (GetAxis().z > 0.7 ? 3 : std::abs(GetAxis().y)>0.7 ? 4 : 5) : m_turningAxis.z > 0.7 ? 0 : TurnsFast() ? 1 : 2;
    C.rows[K]++; T t{C.tsc[K]};
    if (m_way.length <= kShortestWay)
''')
r('''            Scan::Stretches reached;
            Passages''','''            C.lan[K]+=count; C.blk[K]++;
            Scan::Stretches reached;
            Passages''')
r('''            const double slight = m_isTurning ?''','''            C.pas[K]++;
            const double slight = m_isTurning ?''')
r('''            const auto getRise =''','''            C.found[K]+=foundCount; C.non[K]+=foundCount==0;
            const auto getRise =''')
r('''                        hits.emplace_back(column, nail.lowPlace''','''                        C.hit[K]++, hits.emplace_back(column, nail.lowPlace''')
r('''    const Vector axis = m_turningAxis; // the compiler must know that nothing changes them
    const Vector turn = m_turnOnWay;
    const Vector common''','''    C.st[K]++; C.sl[K]+=standings.count;
    const Vector axis = m_turningAxis; // the compiler must know that nothing changes them
    const Vector turn = m_turnOnWay;
    const Vector common''')
r('''        Stand(passages, *tried);
''','''        Stand(passages, *tried); C.rc[K][round]++; C.rl[K][round]+=tried->count;
''')
r('''void CurvedWay::FindStretches(const Scan& scan, RowStretches& stretches) const
{
''','''void CurvedWay::FindStretches(const Scan& scan, RowStretches& stretches) const
{
    K = !m_isTurning ? (GetAxis().z > 0.7 ? 3 : std::abs(GetAxis().y)>0.7 ? 4 : 5) : m_turningAxis.z > 0.7 ? 0 : TurnsFast() ? 1 : 2;
    T t{C.ftsc[K]};
''')
r('''            NailIntervals standing;
''','''            NailIntervals standing; C.blk[K]++; C.lan[K]+=count;
''')
r('''                : !IsLeftToNext(scan, columns.GetPlace(block + lane), y))
                    hits''','''                : !IsLeftToNext(scan, columns.GetPlace(block + lane), y))
                    C.hit[K]++, hits''')
open('/tmp/ff/cnt/CurvedWay.cpp','w').write(s)
import sys
if len(sys.argv)>1:
    s=open('/tmp/ff/cnt/CurvedWay.cpp').read()
    r('''                    if (low < high && (!m_isTurning ||''','''                    { const bool h=low < high && scan.HasMaterial(column, low + slight, high - slight); static int N[4]; static int M[4]; if(!h && N[K]++%1000==0 && M[K]++<45) { const Vector ax=GetAxis(); const double x=columns.GetPlace(column)-m_start.x, yy=y-m_start.y;
 fprintf(stderr,"%d at %.2f %.2f z %.2f way %.2f %.2f %.2f axis %.2f %.2f %.2f has %.3f %.3f bound %.3f %.3f lost %.3f %.3f passages %.2f %.2f of %.2f heights %.3f %.3f\\n",K,x,yy,m_start.z,m_end.x-m_start.x,m_end.y-m_start.y,m_end.z-m_start.z,ax.x,ax.y,ax.z,scan.bottoms[column],scan.tops[column],reached.lows[nail.lane],reached.highs[nail.lane],low,high,passages.lower.places[nail.lane],passages.upper.places[nail.lane],m_way.length,passages.lower.heights[nail.lane],passages.upper.heights[nail.lane]); }}
                    if (low < high && (!m_isTurning ||''')
    open('/tmp/ff/cnt/CurvedWay.cpp','w').write(s)
