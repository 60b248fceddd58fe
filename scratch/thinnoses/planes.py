import re
p='qdVerifierCore/src/triangulation/FindVertex.cpp'
s=open(p).read()
s=s.replace('''                    if (std::abs(data.normal.z) == 1 ||''','''                    static const float A = std::getenv("NA") ? std::atof(std::getenv("NA")) : 2;
                    if (std::abs(data.normal.z) == 1 || (grid.IsSharp() && Dot(util::FromNewZ(axis, data.normal), getEnd(patch.front()).normal) > A) ||''')
s=s.replace('#include <algorithm>','#include <algorithm>\n#include <cstdlib>')
open(p,'w').write(s)
p='qdVerifierCore/src/triangulation/BlockSurface.cpp'
s=open(p).read()
s=s.replace('''constexpr float kFarthest = 0.097f; // in nail distances; steps of a fifth have two edges''','''static const float kFarthest = std::getenv("NB") ? std::atof(std::getenv("NB")) : 0.097f; // in nail distances; steps of a fifth have two edges''')
open(p,'w').write(s)
