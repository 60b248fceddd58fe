import re,os
c={}
for f in ['/tmp/p0.log','/tmp/newz/f.log','/tmp/newz/b.log']:
    for l in open(f,errors='ignore'):
        m=re.match(r'([AB]\d+) nails [\d.]+ +\d+ moves +(\d+) ms, pictures +(\d+)',l)
        if m: c[m[1]]=int(m[2])+int(m[3])
done={l.split()[2] for l in open('/tmp/screen/done.log')}
todo=[j for j in sorted(c,key=c.get) if j not in done]
print(sum(c.values())/1000,'s'); open('/tmp/screen/LIST.new','w').write(''.join(f'0.96 {j}\n' for j in todo))
