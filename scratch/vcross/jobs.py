import re,sys
# "job" -> program
def prog(j):
    n=int(j[1:])
    if j[0]=='z': return '/tmp/judgeNb/prog' if n>25 else '/tmp/judgeMb/prog'
    if j[0]=='h': return '/tmp/judgeNb/prog' if n>=130 else '/tmp/judgeMb/prog'
    return '/tmp/cmp/fin'+{'x':'L','w':'K','v':'J','t':'H','s':'G'}[j[0]]
for l in open('/tmp/vcross/m-m.log'):
    m=re.match(r'(\w+) NORMALS differ (\d+) much (\d+)',l)
    if m and int(m[3])>int(sys.argv[1]): print(prog(m[1]),m[1])
