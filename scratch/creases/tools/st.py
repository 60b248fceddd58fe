import re,sys
R=[]
for l in open(sys.argv[1]):
    m=re.match(r'(\S+) share (\S+) without faint (\S+) n (\d+) len (\S+) faint (\S+) hollow (\S+) sharp mean (\S+) dev (\S+) flip (\S+) ends (\d+) (\d+) corner (\d) at (\S+)',l)
    j=m[1]; s,w,n,L,f,h,me,d,fl=[float(x) for x in m.groups()[1:10]]
    if 0.9<=s<2.2 and h<0.5 and me<0.75: R.append((fl/me,j,s,L,me,d,fl,m[11]+m[12],m[14]))
R.sort(); c={}
for r in R:
    c[r[1]]=c.get(r[1],0)+1
    if c[r[1]]<=8: print('%.3f %s share %.2f len %.1f mean %.2f dev %.2f flip %.3f ends %s at %s'%r)
