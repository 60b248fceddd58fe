# adds debugging to the worktree's PictureLines
import sys
s=open('/work/creases/qdVerifierCore/src/rendering/PictureLines.cpp').read()
d=open('/tmp/cr/v0/PictureLines.cpp').read(); i=d.find('    if (static const char* d'); j=d.find('    for (const std::uint32_t i : line.strokes)',d.find('std::printf("DBG',i))
kk='''    const Kind kind = Weigh(line);
'''
s=s.replace(kk,kk+d[i:j],1).replace('#include <ranges>','#include <ranges>\n#include <cstdio>\n#include <cstdlib>',1)
open('/tmp/cr/v4/PictureLines.cpp','w').write(s)
