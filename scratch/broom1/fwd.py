import re,subprocess,collections
fs=subprocess.check_output("git ls-files | grep -E '\\.(h|cpp)$' | grep -vE '^(tests|benchmarks|examples)/'",shell=True,text=True).split()
tot=0
for f in fs:
    s=open(f,errors='replace').read()
    for m in re.finditer(r'^namespace ([\w:]+)\n\{\n((?:(?:template <[^>]*>|class \w+;|struct \w+;|enum class \w+[^;{]*;)\n)+)\}[^\n]*\n\n?',s,re.M):
        n=m.group(0).count('\n'); tot+=n
        print(f,m.group(1),m.group(2).replace('\n',' '),n)
print(tot)
