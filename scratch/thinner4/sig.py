import re,subprocess,collections
fs=[f for f in subprocess.run(['git','ls-files'],capture_output=True,text=True).stdout.split() if re.search(r'\.(h|cpp|inc)$',f) and not f.startswith(('tests/','benchmarks/','examples/'))]
rx=re.compile(r'^(?P<ind>[ ]{0,8})(?P<ret>(?:template <[^\n]*>\n\s*)?(?:(?:inline|constexpr|static|virtual|const|explicit|QD_API|\[\[nodiscard\]\]) )*[\w:<>,\*& \.]+?[\s\*&]+)(?P<name>[\w:~]+)\((?P<args>[^{};]*?)\)(?P<tail>(?: const| override| noexcept| final)*)\s*\n?\s*(?:\n\s*)?\{',re.M)
groups=collections.defaultdict(list)
def norm(t):
    t=re.sub(r'\b(const|inline|constexpr|static|virtual|QD_API|explicit)\b','',t); t=re.sub(r'\b\w+::','',t)
    t=re.sub(r'[&\*]','',t); t=re.sub(r'\s+',' ',t).strip()
    t=re.sub(r'template <.*?> ?','T ',t)
    t=re.sub(r'\b(Vector|Point|Place|qdTPoint3d<\w+>|math::TVector3<\w+>|TVector3<\w+>)\b(<\w+>)?','P3',t)
    return t.replace('double','float').replace('std::','')
for f in fs:
    s=open(f,errors='replace').read(); s=re.sub(r'//[^\n]*','',s)
    for m in rx.finditer(s):
        if m['name'] in('if','for','while','switch','catch','return') or m['ret'].strip() in('else','return','new'): continue
        # body
        i=m.end(); d=1
        while i<len(s) and d: d+= (s[i]=='{')-(s[i]=='}'); i+=1
        body=s[m.end():i-1]; n=body.count('\n')
        args=re.sub(r'\s+',' ',m['args'])
        types=[]
        dep=0; cur=''
        for ch in args+',':
            if ch in '<(': dep+=1
            if ch in '>)': dep-=1
            if ch==',' and dep==0:
                a=re.sub(r'=.*','',cur).strip(); a=re.sub(r'\s*\b\w+$','',a) if ' ' in a else a
                if a: types.append(norm(a))
                cur=''
            else: cur+=ch
        key=(norm(m['ret']),tuple(sorted(types)))
        groups[key].append((f,m['name'],n,re.sub(r'\s+',' ',body).strip()[:170]))
import sys
tot=0
for k,v in sorted(groups.items(),key=lambda x:str(x[0])):
    free=[x for x in v if '::' not in x[1]]
    if len({x[0] for x in free})<2 or not k[1] : continue
    print('##',k[0],'(',', '.join(k[1]),')')
    for x in free: print('  ',x[0].replace('qdVerifierCore/','').replace('src/',''),x[1],x[2],'|',x[3]); tot+=1
print(tot)
