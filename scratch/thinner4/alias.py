# `using` names, constants and includes that are used never or once: candidates to stand in place.
import re,subprocess,collections
fs=[f for f in subprocess.run(['git','ls-files','*.h','*.cpp'],capture_output=True,text=True).stdout.split() if not f.startswith(('tests','examples'))]
cnt=collections.Counter(subprocess.run(['git','grep','-how','[A-Za-z_][A-Za-z0-9_]*','--','*.h','*.cpp','*.inc'],capture_output=True,text=True).stdout.split())
out=[]
for f in fs:
    t=open(f,errors='replace').read()
    code=re.sub(r'//.*','',t)
    local=f.endswith('.cpp')
    for m in re.finditer(r'^( *)using (\w+) = ([^;]*);',code,re.M):
        n=len(re.findall(r'\b'+m[2]+r'\b',code)) if local else cnt[m[2]]
        if n<=2: out.append((n,f,m[0].strip()))
    if local:
      for m in re.finditer(r'^( *)using ([\w:]+)::(\w+);',code,re.M):
        n=len(re.findall(r'\b'+m[3]+r'\b',code))
        if n<=2: out.append((n,f,m[0].strip()))
      for m in re.finditer(r'^template <[^>]*>\n(?:class|struct) (\w+);|^(?:class|struct|enum class) (\w+)(?: : [\w:]+)?;',code,re.M):
        x=m[1] or m[2]
        if len(re.findall(r'\b'+x+r'\b',code))<=1: out.append((1,f,m[0]))
    else:
      for m in re.finditer(r'^ *(?:class|struct|enum class) (\w+)(?: : [\w:]+)?;',code,re.M):
        if len(re.findall(r'\b'+m[1]+r'\b',code))<=1: out.append((1,f,m[0].strip()))
for o in sorted(out): print(*o)
