# inline members and others in headers whose name occurs once in all of the library (and nowhere in tests)
import subprocess,re,collections
fs=[f for f in subprocess.check_output(['git','ls-files'],text=True).split() if f.endswith(('.h','.cpp','.inc'))]
lib=[f for f in fs if not f.startswith(('tests','benchmarks','examples'))]
words=collections.Counter()
texts={}
for f in lib:
    try: t=open(f).read()
    except: continue
    t=re.sub(r'//.*','',t)
    texts[f]=t
pub=[f for f in lib if 'interface' in f or f.startswith('api')]
# calls: .Name( or ->Name( or ::Name( per member, group by class is hard: find names with few call-like uses overall
calls=collections.Counter(); defs=collections.defaultdict(list)
for f,t in texts.items():
    for m in re.finditer(r'(\.|->|::|\b)(\w+)\b',t): words[m.group(2)]+=1
for f,t in texts.items():
    if not f.endswith('.h') or f in pub: continue
    for m in re.finditer(r'^    (?:static |virtual |constexpr |explicit |\[\[nodiscard\]\] )*[\w:<>,&\* ]+?[ &\*](\w+)\([^;{}]*\)(?: const)?(?: noexcept)?(?: override)? *(\{|;)',t,re.M):
        defs[m.group(1)].append(f)
for n,l in sorted(defs.items(),key=lambda x:x[1][0]):
    if words[n]==len(l): print(n,l)
