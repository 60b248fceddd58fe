import re,subprocess
fs=subprocess.run("git ls-files | grep -vE '^(tests|benchmarks|examples)/|src/(triangulation|rendering)/' | grep -E '\\.(h|cpp)$'",shell=True,capture_output=True,text=True).stdout.split()
n=0;m=0
for f in fs:
    L=open(f).read().split('\n')
    for i,l in enumerate(L):
        if re.match(r'^\s*try$',l):
            ind=len(l)-len(l.lstrip())
            if L[i-1]==' '*(ind-4)+'{' if ind>=4 else False:
                # end of last catch
                j=i
                while not (L[j]==' '*(ind-4)+'}' or L[j]==' '*(ind-4)+'});' or L[j]==' '*(ind-4)+'};' or L[j].startswith(' '*(ind-4)+'}')): j+=1
                # last statement before j must be catch's closing at ind
                if L[j-1]==' '*ind+'}':
                    # ensure nothing between: all lines at indent ind are try/{/}/catch
                    ok=all(re.match(r'^\s*(try|\{|\}|catch \(.*\)( //.*)?)$',x) for x in L[i:j] if len(x)-len(x.lstrip())==ind and x.strip())
                    if ok: n+=1; print(f,i+1,L[i-2].strip()[:110])
        if l=='try' or (re.match(r'^\s+try$',l) and not L[i-1].endswith('{') and L[i-1].strip().endswith(')')): m+=1
print(n,'function try blocks now',m)
