#!/bin/bash
# mkdbg.sh V: lib s7-dbgV with prints
python3 - $1 <<'P'
import sys,os
v=sys.argv[1]
s=open(f'/tmp/strips7/{v}/JoinFaces.cpp').read()
d=open('/work/desk/valleys/dbg.patch.cpp').read()
i=d.index('    const auto dump=[&]'); j=d.index('dump("before");')+len('dump("before");\n')
blk=d[i:j].replace("if(*what=='b')","if(*what=='b'&&r<20)")
s=s.replace('#include <vector>','#include <vector>\n#include <mutex>\n#include <cstdio>\n#include <cstdlib>',1)
s=s.replace("    std::vector<Strip> strips;\n    for (const GridPoint way : kWays)",blk+"    std::vector<Strip> strips;\n    for (const GridPoint way : kWays)",1)
s=s.replace("    SmoothBorders(borders, kinds, isOnBoard);\n}\n} //",'    dump("strips");\n    SmoothBorders(borders, kinds, isOnBoard);\n    dump("smooth");\n}\n} //',1)
s=s.replace("    return 2 * std::ranges::count(shown, *middle) >","""    if (static const char* e=std::getenv("VOT"); e) { int x,y,r=0; std::sscanf(e,"%d,%d,%d",&x,&y,&r); if(std::abs(nail.x-x)<=r&&std::abs(nail.y-y)<=r) std::printf("vote %d,%d %c->%c votes %d of %d normal %.2f\\n",nail.x,nail.y,".abcdefghij"[own&15],".abcdefghij"[*middle&15],(int)std::ranges::count(shown,*middle),(int)shown.size(),normal.z); }
    return 2 * std::ranges::count(shown, *middle) >""",1)
os.makedirs(f'/tmp/strips7/dbg{v}',exist_ok=True)
open(f'/tmp/strips7/dbg{v}/JoinFaces.cpp','w').write(s)
P
/tmp/strips7/mk.sh dbg$1 /tmp/strips7/dbg$1/JoinFaces.cpp
