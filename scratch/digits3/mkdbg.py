import sys
s=open('/work/digits3/qdVerifierCore/src/triangulation/SharpNails.cpp').read()
d=open('/work/desk/digits2/SharpNails.debug.cpp').read()
s=s.replace('#include <cmath>\n','#include <cmath>\n#include <cstdio>\n#include <cstdlib>\n',1)
i=d.index('    void Tell('); j=d.index('    }\n',i)+6
s=s.replace('private:',d[i:j]+'\nprivate:',1)
s=s.replace('        const std::optional<qdvSurfaceElement> moved = mover.Find();','''        static const bool off = std::getenv("OFF") != nullptr;
        const std::optional<qdvSurfaceElement> moved = off ? std::nullopt : mover.Find();''')
k=d.index('        static const std::array<double, 4> dbg'); e=d.index('\n',d.index('if (dbg[3] > 0)'))
s=s.replace('        if (!moved)\n            continue;\n        if (!changed)',d[k:e]+'\n        if (!moved)\n            continue;\n        if (!changed)')
open('/tmp/d3/src/SharpNails.cpp','w').write(s)
