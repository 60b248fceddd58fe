cd /tmp/ringsrun; mkdir -p gu
(python3 - <<'P'
import re
o=[]
for k,d in (('K','w'),('J','v'),('H','t'),('G','s')):
    t=open(f'/work/desk/judge{k}/boards.inc').read()
    parts=re.split(r'\{"(%s\d\d)"'%d,t)
    o.append([k+' '+n for n,b in zip(parts[1::2],parts[2::2]) if re.search(r'\.Turn\(|Shaft\(|\.Bar\(|Lathe|Spin',b)])
for i in range(20):
    for l in o:
        if i<len(l): print(l[i])
P
for i in 87 89; do echo "K h$i"; done) | COMPARE=1 OMP_NUM_THREADS=1 nice -n 3 xargs -P 3 -L1 sh -c 'LD_PRELOAD=/tmp/ringsrun/modes/libqdVerifier.so.1 timeout 300 /tmp/cmp/new$0 $1 gu >gu/$1.log 2>&1'
touch gu.done
