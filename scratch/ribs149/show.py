import sys,math
f,x,y,r=sys.argv[1],*map(float,sys.argv[2:5]);seen=set();head=None
for l in open(f):
    if l.startswith('LINE'): head=l.strip();continue
    if not l.startswith('  ') or l in seen or l.endswith('(other)\n'): continue
    w=l.split()
    if len(w)<9 or math.hypot(float(w[0])-x,float(w[1])-y)>r: continue
    seen.add(l)
    if head: print(head); head=None
    print(l.rstrip())
