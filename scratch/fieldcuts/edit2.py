import os
os.chdir('/work/fieldcuts')
def sub(f,a,b,n=1):
    s=open(f).read(); assert s.count(a)==n,(f,a,s.count(a)); open(f,'w').write(s.replace(a,b))
S='qdVerifierCore/SolidIntersection/src/'; N='qdVerifierCore/src/nails/'
sub(S+'swept/UprightWay.cpp','''    Scan::Stretches bounds;
    bounds.Fill(lowest, highest);
    Scan::Stretches material; // where nobody knows more
    material.Fill(scan.heights.first, scan.heights.last);
''','''    Scan::Stretches bounds;
    if (scan.isOneOfMany)
        bounds.Fill(lowest, highest);
    Scan::Stretches material; // where nobody knows more
    if (!tops || !scan.bottoms)
        material.Fill(scan.heights.first, scan.heights.last);
''')
s=open(S+'swept/qdvUprightSweep.cpp').read()
for f in ['void qdvUprightSweep::FollowArc(','bool qdvUprightSweep::Pass(','void qdvUprightSweep::Stand(']:
    a='__attribute__((target_clones("avx2", "default"))) '+f
    assert a in s,f
    s=s.replace(a,'__attribute__((always_inline)) inline '+f)
open(S+'swept/qdvUprightSweep.cpp','w').write(s)
