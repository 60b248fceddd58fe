import subprocess,sys,os
s=open('/tmp/strokes/orig.cpp').read()
V={
'hardly':[('if (Dot(gap, gap) < kHardly * most)','if (false)')],
'turns':[('if (tip.count != 2 || strokes','if (true || strokes')],
'sharp':[('if (sharpness < kSharp && length > 1 && places[end].count == 1 &&','if (false &&')],
'peaks':[('if (places[end].count == 1 && (length > 1 || goesOn))','if (false)')],
'leads':[('places[end].isGap |= leadsOn(end)','(void)0')],
'change':[('places[i].count = kChange','(void)0')],
'corner':[('weight += kOfOthers; // from','; // from')],
'speck':[('(most == kChange || weight > kSpeck * std::max(length, 1.0f))','true')],
'loop3':[('(!isLoop || most == 3)','!isLoop')],
'ofloop':[('isDrawn ? isClosed ? kOfLoop : getShare(i) : 0','isDrawn ? getShare(i) : 0')],
'link':[('isLink && !isLoop && std::ranges::any_of(line, isSharp) ? Line::Link','false ? Line::Link')],
'nearblunt':[('std::max(1.6f - 2 * sharpness, 1.0f) * reach','1.0f * reach')],
'goeson':[('goesOn ? 1 : kOfOthers','false ? 1 : kOfOthers')],
'goeson2':[('(length > 1 || goesOn)','length > 1')],
}
for n,r in V.items():
    if len(sys.argv)>1 and n not in sys.argv[1:]: continue
    t=s
    for a,b in r:
        assert t.count(a)==1,(n,a,t.count(a)); t=t.replace(a,b)
    open(f'/tmp/strokes/v_{n}.cpp','w').write(t)
    subprocess.run(['/tmp/strokes/mk.sh',f'/tmp/strokes/v_{n}.cpp',f'/tmp/strokes/r_{n}'],check=True)
