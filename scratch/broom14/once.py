"""Classes of one source whose only public member beside constructors is one function, or whose objects are made once: candidates for a function."""
import re,subprocess,sys
for f in subprocess.run("git ls-files '*.cpp' | grep -vE '^(tests|benchmarks|examples)/'",shell=True,capture_output=True,text=True).stdout.split():
    L=open(f).read().split('\n')
    text='\n'.join(L)
    i=0
    while i<len(L):
        m=re.match(r'(class|struct) (\w+)( final)?( : .*)?$',L[i])
        if m and i+1<len(L) and L[i+1]=='{':
            j=i+1
            while L[j]!='};': j+=1
            name=m[2]; body=L[i+2:j]
            vis='private' if m[1]=='class' else 'public'
            pub=[];data=0;ctor=0
            for b in body:
                if re.match(r'(public|private|protected):',b): vis=b[:-1]; continue
                mm=re.match(r'    (?!return|if|for|using|friend|struct|class|enum|//|static_assert|template|constexpr|\{|\}|:)(.*?)(~?\w+)\(',b)
                if mm and b.startswith('    ') and not b.startswith('     '):
                    if mm[2].strip('~')==name: ctor+=1
                    elif vis=='public': pub.append(mm[2])
                if re.match(r'    [\w:<>,&\* ]+ m_\w+.*;',b): data+=1
            uses=len(re.findall(r'\b'+name+r'\b',text))
            if m[1]=='class' and len(set(pub))<=1 and not m[4]: print(f"{j-i+1:4} pub={set(pub)} data={data} uses={uses} {f}:{i+1} {name}")
            i=j
        i+=1
