import subprocess,re,sys,collections
src=open('/work/feet6/qdVerifierCore/src/rendering/PictureLines.cpp').read()
A=[('slivers','    FlattenSlivers();\n',''),('twins','    JoinTwins();\n',''),('faint','    PassFaintOnes();\n',''),
('tip','if (std::abs(cosine - kLean) < 0.2f && Dot(m_places[end].ways, way) < kBack * whole)','if (false)'),
('peak','else if (const auto peak = FindNearest(m_positions[end], reach, isPeak))','else if (const auto peak = std::optional<std::uint32_t>(); peak)'),
('ahead','else if (line.weight < kEnough && getCounts().second > 1)','else if (false)'),
('beside','std::max(1.6f - 2 * middle.sharpness, 1.0f) * reach','reach'),
('leadsToSharp','const bool leadsToSharp =\n        middle','const bool leadsToSharp = false &&\n        middle'),
('speck','(most == kChange || line.weight > kSpeck * std::max(line.length, 1.0f))','true'),
('stub','(fewest > 1 || line.length > (IsHollow(GetMiddle(line)) ? 1 : kStub))','true'),
('change','place.count = kChange;',';'),
('corner','place.sum < 1.8f','place.sum < 0'),
('fromCorner','isFromCorner || (fewest','(fewest'),
('shortLink','isShortLink && m_places[end].isGap ? Kind::Short : kind','kind'),
('loopLink','(!isLoop || most == 3) &&',''),
]
R='/work/feet6/qdVerifierCore/src/rendering'
jobs=subprocess.check_output('bash have.sh 256 | tr " " "\n" | sort -u',shell=True,text=True,cwd='/tmp/feet6').split()
def load(f):
    c=collections.defaultdict(set)
    for l in open(f):
        p=l.split(None,1)
        if not p[1].startswith('sure'): c[p[0]].add(p[1])
    return c
base=load('/tmp/feet6/t.main')
for n,a,b in A:
    if len(sys.argv)>1 and n not in sys.argv[1:]: continue
    assert a in src,n
    open('/tmp/feet6/ab.cpp','w').write(src.replace(a,b,1))
    r=subprocess.run(f'/work/desk/feet6/mk.sh /work/desk/strokes/replay.cpp /tmp/feet6/repa /tmp/feet6/ab.cpp {R}/PictureEdges.cpp',shell=True,capture_output=True,text=True)
    if 'error' in r.stderr: print(n,r.stderr[:300]); continue
    subprocess.run('../repa '+' '.join(jobs)+' > ../t.a 2>/dev/null',shell=True,cwd='/tmp/feet6/r')
    c=load('/tmp/feet6/t.a')
    d={j:len(base[j]^c[j]) for j in base if base[j]!=c[j]}
    print(n,'jobs',len(d),'strokes',sum(d.values()),sorted(d.items(),key=lambda x:-x[1])[:6],flush=True)
