# penv.py IN OUT name... : make 'const double NAME = X * spacing' read from environment
import sys,re
s=open(sys.argv[1]).read()
for n in sys.argv[3:]:
    s,k=re.subn(r'(    (?:const|constexpr) double %s = )(-?[\d.]+)'%n, lambda m: '    static const double P_%s = std::getenv("%s") ? std::atof(std::getenv("%s")) : %s;\n    const double %s = P_%s'%(n,n,n,m.group(2),n,n), s, count=1)
    assert k,n
open(sys.argv[2],'w').write(s.replace('#include <cmath>\n','#include <cmath>\n#include <cstdlib>\n',1))
