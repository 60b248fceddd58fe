import sys
s=open('/work/flatswing/qdVerifierCore/SolidIntersection/src/swept/CurvedWay.cpp').read()
def r(a,b):
    global s
    assert a in s,a
    s=s.replace(a,b,1)
r('#include <span>\n','#include <span>\n#include <cstdio>\n')
r('''using Vector = SweptWay::Vector;

void Unite''','''using Vector = SweptWay::Vector;
struct Cnt { long lan[3]{},blk[3]{},non[3]{},emp[3]{},f[9][3]{},h[9][3]{}, st=0,sl=0; ~Cnt(){ for(int a=0;a<3;++a) fprintf(stderr,"board %d: blocks %ld lanes %ld blocks without found %ld  without bounds %ld\\n",a,blk[a],lan[a],non[a],emp[a]); for(int a=0;a<9;++a)for(int b=0;b<3;++b) fprintf(stderr,"low %d high %d: found %ld hits %ld\\n",a,b,f[a][b],h[a][b]); fprintf(stderr,"stands %ld lanes %ld\\n",st,sl);} } C;
void Unite''')
r('''        [&](std::int32_t block, std::int32_t count)
        {
            Scan::Stretches reached;
            Passages''','''        [&](std::int32_t block, std::int32_t count)
        {
            const auto B=[&]{ return m_turningAxis.z>0.7 ? 0 : TurnsFast() ? 1 : 2; };
            C.lan[B()]+=count; C.blk[B()]++;
            Scan::Stretches reached;
            Passages''')
r('''            StandFarthest(passages, scan, block, lows);
''','''            if(!foundCount) C.non[B()]++;
            { Scan::Stretches q; q.Fill(m_lowest,m_highest); FindBounds(columns.GetPlaces() + block, y, count, q); if(!scan.FindMaterial(block,count,q).count) C.emp[B()]++; }
            StandFarthest(passages, scan, block, lows);
''')
r('''                if (low < high && (!m_isTurning ||''','''                { int a=B()*3+(int)nail.lowPlace,b=(int)nail.highPlace; C.f[a][b]++; C.h[a][b]+= lost.low<lost.high && scan.HasMaterial(column, lost.low + slight, lost.high - slight); }
                if (low < high && (!m_isTurning ||''')
r('''    const Vector axis = m_turningAxis; // the compiler must know that nothing changes them
    const Vector turn = m_turn;
    const Vector common''','''    C.st++; C.sl+=standings.count;
    const Vector axis = m_turningAxis; // the compiler must know that nothing changes them
    const Vector turn = m_turn;
    const Vector common''')
open('/tmp/fl/cnt/CurvedWay.cpp','w').write(s)
s=open('/tmp/fl/cnt/CurvedWay.cpp').read()
r('long lan[3]{}','long rc[2][5]{},rl[2][5]{},lan[3]{}')
r('~Cnt(){','~Cnt(){ for(int a=0;a<2;++a) for(int b=0;b<5;++b) fprintf(stderr,"upper %d round %d: calls %ld lanes %ld\\n",a,b,rc[a][b],rl[a][b]);')
r('''    Stand(passages, standings);
    if (!m_isTurning)''','''    C.rc[standings.isUpper][0]++; C.rl[standings.isUpper][0]+=standings.count;
    Stand(passages, standings);
    if (!m_isTurning)''')
r('''        Stand(passages, *tried);
''','''        Stand(passages, *tried); C.rc[standings.isUpper][round+1]++; C.rl[standings.isUpper][round+1]+=tried->count;
''')
open('/tmp/fl/cnt/CurvedWay.cpp','w').write(s)
