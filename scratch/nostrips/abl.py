import subprocess,os,sys
R='qdVerifierCore/src/rendering'
src=open(f'/work/nostrips/{R}/PictureLines.cpp').read()
V={
'loop3':("(!isLoop || most == 3) &&","true &&"),
'stub':("(fewest > 1 || line.length > (IsHollow(GetMiddle(line)) ? 1 : kStub)) &&","(fewest > 1 || line.length > kStub) &&"),
'beside':("std::max(1.6f - 2 * middle.sharpness, 1.0f) * reach;","reach;"),
'bluntsharp':("((blunt < kSharp && sharp > kSharp) || std::ranges::any_of(line.strokes, isMetAside))","std::ranges::any_of(line.strokes, isMetAside)"),
'fromcorner':("std::max(a.sharpness, b.sharpness) <= kSharp && std::max(a.sum, b.sum) > kCorner;","std::max(a.sharpness, b.sharpness) <= kSharp && false;"),
'twindist':("> Length(gap) / 2 * Length(way))\n                continue;","> 1e9f)\n                continue;"),
'rank':("const float sharpness = stroke.colors[0] == stroke.colors[1] ? stroke.sharpness : m_leastSharpness;","const float sharpness = stroke.sharpness;"),
'speck':("                        line.weight > kSpeck;","                        true;"),
'hardly':("            if (Dot(gap, gap) < kHardly * most)\n                place.isGap = other.isGap = true;\n",""),
'reach3':("const float reach = line.length > 1 ? widest : widest / 3;","const float reach = widest;"),
'flatways':("            Dot(ways, tip.ways) < -kBeside * Dot(tip.ways, tip.ways))","            true)"),
'alike':("(isSpeck || place.sum - m_strokes[stroke].sharpness > (1 + kAlike) * place.sharpness)","true"),
'issharp':("    if (weight >= kEnough && isSharp)","    if (weight >= kEnough)"),
}
want=sys.argv[1:] or V
for n in want:
    a,b=V[n]
    if src.count(a)!=1: print(n,'not found',src.count(a)); continue
    d=f'/tmp/ns/v/x{n}/{R}'; os.makedirs(d,exist_ok=True)
    open(d+'/PictureLines.cpp','w').write(src.replace(a,b)); open(d+'/PictureLines.h','w').write(open(f'/work/nostrips/{R}/PictureLines.h').read())
    subprocess.run(['/tmp/ns/mkv.sh','x'+n,'x'],stderr=subprocess.DEVNULL); subprocess.run(['/tmp/ns/rep.sh','x'+n],stderr=subprocess.DEVNULL)
    o=subprocess.run(['python3','/work/desk/nostrips/cmp.py','/tmp/ns/T-cur','/tmp/ns/T-x'+n,'.2'],capture_output=True,text=True).stdout.splitlines()
    print(n,len(o),' | '.join(' '.join(l.split()[:5]) for l in o[:5]),flush=True)
