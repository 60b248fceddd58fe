import subprocess,re,os,sys
from concurrent.futures import ThreadPoolExecutor
root=sys.argv[1]; os.chdir(root)
fs=[f for f in subprocess.run(['git','diff','--name-only',sys.argv[2]],capture_output=True,text=True).stdout.split() if not f.startswith('tests')]+sys.argv[3:]
cmds=subprocess.run(['ninja','-C','build/release','-t','commands','libqdVerifier.so'],capture_output=True,text=True).stdout.split('\n')
flags={};own={}
for c in cmds:
    m=re.search(r'-c '+root+r'/(\S+\.cpp)',c)
    if m:
        fl=' '.join(re.findall(r'(-I\S+|-D\S+|-std=\S+|-isystem \S+)',c)); flags.setdefault(os.path.dirname(m[1]),fl); own[m[1]]=fl
def run(h):
    if h.endswith('.cpp'): a=own[h].split()+['-Wall','-Wextra','-Wno-unused-parameter',root+'/'+h]
    else:
        d=os.path.dirname(h)
        while d not in flags and d: d=os.path.dirname(d)
        a=['-x','c++','-w']+flags.get(d,'').split()+['-include',h,'/dev/null']
    r=subprocess.run(['g++-12','-fsyntax-only']+a,capture_output=True,text=True,cwd=root+'/build/release')
    return h,[l for l in r.stderr.split('\n') if 'error' in l or 'warning' in l][:4]
with ThreadPoolExecutor(4) as p:
    for h,e in p.map(run,fs):
        if e: print(h,*e,sep='\n   ')
print(len(fs))
