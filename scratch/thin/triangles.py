import re,sys
def read(f):
    d={}
    for l in open(f):
        m=re.match(r'(\w+).*pictures\s+(\d+) ms,\s+(\d+) tri',l)
        if m: d[m[1]]=(int(m[2]),int(m[3]))
    return d
a=read(f'/tmp/thin.p/{sys.argv[1]}.log');b=read(f'/tmp/thin.p/{sys.argv[2]}.log')
print('  '.join(f'{k} {a[k][1]}->{b[k][1]}' for k in b if k in a and a[k][1]!=b[k][1]))
