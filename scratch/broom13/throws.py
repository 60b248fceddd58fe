import subprocess,re,sys
fs=subprocess.run("git ls-files | grep -vE '^(tests|benchmarks|examples)/|src/(triangulation|rendering)/|SolidIntersection/src/swept' | grep -E '\\.(h|cpp)$'",shell=True,capture_output=True,text=True).stdout.split()
pat=re.compile(r'^( *)(else )?if \(((?:(?!\n\n)[^;{}]|\{[^{};]*\}|\{[^{}]*;[^{}]*\})*?)\)\n +(misc::)?ThrowException\(([^;{}]*?)\);( //[^\n]*)?\n(?! *else)',re.M)
n=0;files={}
for f in fs:
    s=open(f).read()
    for m in pat.finditer(s):
        cond=re.sub(r'\s+',' ',m.group(3)); arg=re.sub(r'\s+',' ',m.group(5))
        lit=bool(re.fullmatch(r'("(\\.|[^"])*"\s*)+',arg.strip()))
        arg1=re.sub(r'" "','',arg)
        n+=1; files[f]=files.get(f,0)+1
        print(f"{n}\t{f.replace('qdVerifierCore/','')}:{s[:m.start()].count(chr(10))+1}\t{'L' if lit else 'X'}{'E' if m.group(2) else ''}\t{cond}\t{arg1[:60]}\t{len(arg1)}")
print(n,len(files),len([f for f in files if f.endswith('.h')]))
