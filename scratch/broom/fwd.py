import re,subprocess,sys
root=sys.argv[1]+'/'
for f in subprocess.run(['git','ls-files','*.h','*.cpp'],cwd=root,capture_output=True,text=True).stdout.split():
    t=open(root+f,errors='replace').read()
    c=re.sub(r'//.*','',t)
    for m in re.finditer(r'^(?:enum )?(?:class|struct)\s+(\w+)(?:\s*:\s*[\w:]+)?;',c,re.M):
        if len(re.findall(r'\b'+m[1]+r'\b',c))<2: print(f,m[0])
    for m in re.finditer(r'^\s*using\s+(\w+)\s*=',c,re.M):
        if f.endswith('.cpp') and len(re.findall(r'\b'+m[1]+r'\b',c))<2: print('using',f,m[0].strip())
    for m in re.finditer(r'^\s*using\s+[\w:]+::(\w+);',c,re.M):
        if f.endswith('.cpp') and len(re.findall(r'\b'+m[1]+r'\b',c))<2: print('using',f,m[0].strip())
    for m in re.finditer(r'constexpr\s+[\w:<> ]+?\b(k\w+)\b',c):
        if f.endswith('.cpp') and len(re.findall(r'\b'+m[1]+r'\b',c))<2: print('const',f,m[1])
