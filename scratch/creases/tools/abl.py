import subprocess,os,sys
src=open('/work/creases/qdVerifierCore/src/rendering/PictureLines.cpp').read()
V=[
('flat-ways','''        if (Dot(out + back, out + back) < -kNarrow * Dot(out, back) &&
            Dot(ways, tip.ways) < -kBeside * Dot(tip.ways, tip.ways))''','''        if (Dot(out + back, out + back) < -kNarrow * Dot(out, back))'''),
('twins-color','stroke.colors[0] == stroke.colors[1] ? stroke.sharpness : m_leastSharpness','stroke.sharpness'),
('twins-apart','''            if (Length(Cross(getMiddle(twins[0]) - getMiddle(twins[1]), way)) > Length(gap) / 2 * Length(way))
                continue;''',''),
('leastfaint','m_strokes[i].sharpness > m_leastSharpness / 2;','m_strokes[i].sharpness > m_leastSharpness;'),
('walk','line.length <= kShortest || line.weight >= kEnough || m_places','line.length <= kShortest || m_places'),
('sides-gapstraight','GetSquareDistance(gap, way) < Dot(way, way);','true;'),
('others-peak','Dot(gap, way) > (mayBeLink ? kSide : kPeak) * Length(gap) * Length(way)','Dot(gap, way) > kPeak * Length(gap) * Length(way)'),
('others-count','return place.count > (mayBeLink ? 1 : 2) &&','return place.count > 2 &&'),
('others-countb','return place.count > (mayBeLink ? 1 : 2) &&','return place.count > 1 &&'),
('enough','return place.isCorner && place.sum','return place.sum'),

('pass-speck','const bool isSpeck = fewest == 1 && weight < kSpeck && std::max(a.sharpness, b.sharpness) > kSharp;','const bool isSpeck = false;'),
('pass-alike','(isSpeck || place.sum - m_strokes[stroke].sharpness > (1 + kAlike) * place.sharpness)','true'),
('pass-count','''            else if (!isSpeck)
                ++place.count;''','            else if (false) ++place.count;'),
('sides-all','    ReachSides();\n}','}'),
('sides-side','''            m_places[*ahead].isSide = true;''',''),
('sides-hollow','(line.length <= 1 && IsHollow(middle) ? 3 : 1)','1'),
('sides-sharp','(line.length > 1 ? m_leastSharpness : kSharp)','m_leastSharpness'),
('others-link','const bool mayBeLink = line','const bool mayBeLink = false && line'),
('others-light','line.weight < kLight && middle',' middle'),
('others-beside','std::max(1.6f - 2 * middle.sharpness, 1.0f) * reach','reach'),
('others-leads','middle.sharpness < kSharp && !FindNearest((middle.edge[0] + middle.edge[1]) / 2, beside, isSharp)','middle.sharpness < kSharp'),
('others-reach','line.length > 1 ? widest : widest / 3','widest'),
('weigh-corner','''        fewest == 1 && std::max(a.sharpness, b.sharpness) <= kSharp && std::max(a.sum, b.sum) > kCorner;''','false;'),
('weigh-aside','|| std::ranges::any_of(line.strokes, isMetAside)',''),
('weigh-runs','((blunt < kSharp && sharp > kSharp) || std::ranges::any_of(line.strokes, isMetAside))','std::ranges::any_of(line.strokes, isMetAside)'),
('weigh-runs2','(blunt < kSharp && sharp > kSharp)','sharp > kSharp'),
('weigh-stub','(fewest > 1 || line.length > (IsHollow(GetMiddle(line)) ? 1 : kStub)) &&',''),
('weigh-stub1','(IsHollow(GetMiddle(line)) ? 1 : kStub)','kStub'),
('weigh-loop3','(!isLoop || most == 3) &&',''),
('weigh-speck','''(!isLoop || most == 3) &&
                        line.weight > kSpeck''','(!isLoop || most == 3)'),
('weigh-sharp','''    const bool isSharp = std::ranges::any_of(
        line.strokes, [&](std::uint32_t i) { return m_strokes[i].sharpness > m_leastSharpness / 2; });''','const bool isSharp = true;'),
('weigh-share','float share = isLoop || isFromCorner; // the edge of a face','float share = isLoop;'),
('weigh-share2','float share = isLoop || isFromCorner; // the edge of a face','float share = 0;'),
('weigh-both','weight += kOfOthers * (a.sharpness + (isLoop ? 0 : b.sharpness));','weight += kOfOthers * (a.sharpness + b.sharpness);'),
('runs-out','(isMet && !RunsOut(line))','isMet'),
('runs-fork','(place.count > 2 ? 2.0f : 1.8f)','2.0f'),
('runs-blunt','return place.isCorner && place.sum < (place.count > 2 ? 2.0f : 1.8f) * place.sharpness;','return place.isCorner;'),
('finish-rest','way * way + rest * rest : way + sharpness','way * way : way + sharpness'),
('grp-loop','firsts.Find(a) == firsts.Find(b) ? kOfLoop : GetShare(i)','GetShare(i)'),
('grp-ways','ways[end] > 1 ? Kind::Short','false ? Kind::Short'),
('grp-order','''    for (const bool isDrawn : {true, false})    // others come last, as they close nothing''','''    for (const bool isDrawn : {true})'''),
('grp-ahead','''            if (const auto next = FindNearest(m_positions[i], Length(way), isAhead))
                firsts.Unite(i, *next);''',''),
('gap-hardly','''            if (Dot(gap, gap) < kHardly * most)
                place.isGap = other.isGap = true;''',''),
('gap-blunt','kStraight * bluntness * most','kStraight * most'),
('share-hollow','std::max(stroke.isHollow ? kOfHollow : kOfRidge, square','std::max(kOfRidge, square'),
('share-uneven','(isUneven ? kUneven : 1)','1'),
('flat-all','    FlattenSlivers();\n    Join','    Join'),
('isHollow','return stroke.isHollow && stroke.sharpness < 1;','return stroke.isHollow;'),
]
only=sys.argv[1:]
def run(name,s):
    open('/tmp/cr2/v/abl.cpp','w').write(s)
    e=dict(os.environ,MAIN='/tmp/cr2/sum.cpp')
    r=subprocess.run(['/work/desk/creases/mkr.sh','/tmp/cr2/abl-bin','/tmp/cr2/v/abl.cpp'],env=e,capture_output=True,text=True)
    if r.returncode: return None
    fs=[l.strip() for l in open('/tmp/cr2/ablfiles')]
    o=subprocess.run("xargs -P %s -n 5 sh -c 'timeout 40 /tmp/cr2/abl-bin \"$@\" | sed \"s#^#x #\"' x"%os.environ.get('P','2'),shell=True,input='\n'.join(fs),capture_output=True,text=True).stdout
    return sorted(o.split('\n'))
def table(o):
    d={}
    for l in o:
        f=l.split()
        if len(f)==5: d.setdefault(f[1],[]).append(tuple(f[2:]))
    return d
base=table(run('base',src)); print('base',len(base),flush=True)
for n,a,b in V:
    if only and n not in only: continue
    if n in ('pass-count',): continue
    if a not in src: print(n,'NOT FOUND',flush=True); continue
    o=run(n,src.replace(a,b,1))
    if o is None: print(n,'no build',flush=True); continue
    t=table(o); dif=[(sum(float(x[2]) for x in t.get(j,[]))-sum(float(x[2]) for x in base[j]),j) for j in base if base[j]!=t.get(j)]
    dif.sort(key=lambda x:-abs(x[0]))
    print(n,len(dif),' '.join('%s %+.1f'%(j,d) for d,j in dif[:8]),flush=True)
