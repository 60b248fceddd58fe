# Members defined outside the class with a short body that are used once: candidates to stand in place.
import re,subprocess,collections,sys
most=int(sys.argv[1]) if len(sys.argv)>1 else 1
fs=[f for f in subprocess.run(['git','ls-files','*.h','*.cpp'],capture_output=True,text=True).stdout.split() if not f.startswith(('tests','benchmarks','examples')) and '/triangulation/' not in f and '/rendering/' not in f]
cnt=collections.Counter(subprocess.run(['git','grep','-how','[A-Za-z_][A-Za-z0-9_]*','--','*.h','*.cpp','*.inc'],capture_output=True,text=True).stdout.split())
spec=set(subprocess.run("grep -rhow '[A-Za-z_][A-Za-z0-9_]*' /work/shared/texts | sort -u",shell=True,capture_output=True,text=True).stdout.split())
for f in fs:
    L=open(f,errors='replace').read().split('\n')
    for i,l in enumerate(L):
        if l=='{' and i>0:
            j=i+1
            while j<len(L) and L[j]!='}': j+=1
            if j-i-1>most: continue
            h=i-1
            while h>0 and L[h-1] and not L[h-1].startswith(('}','template','#','//')): h-=1
            head=' '.join(L[h:i])
            m=re.search(r'(\w+)::(\w+)\(',head)
            if not m or m[1]==m[2] or '~' in head: continue
            if cnt[m[2]]==3 and m[2] not in spec:
                u=subprocess.run(['git','grep','-nw',m[2],'--','*.cpp','*.h'],capture_output=True,text=True).stdout
                print(f+':'+str(h+1)); print('  '+head); print('\n'.join('  '+x for x in L[i+1:j])); print(''.join('      '+x+'\n' for x in u.split('\n') if m[1]+'::' not in x and x))
