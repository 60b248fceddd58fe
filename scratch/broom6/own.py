# Includes of a source that its own header has, and includes twice through another include of the same file (headers only).
import re,subprocess,os
fs=[f for f in subprocess.check_output(['git','ls-files','*.h','*.cpp'],text=True).split() if not re.match('(tests|benchmarks|examples)/',f)]
inc={f:re.findall(r'^#include ([<"][^>"]+[>"])',open(f,errors='replace').read(),re.M) for f in fs}
n=0
for f in fs:
    if f.endswith('.cpp'):
        own=f[:-4]+'.h'
        if own in inc and '"%s"'%own in inc[f]:
            for i in inc[f]:
                if i in inc[own]: print(f,i); n+=1
print(n)
