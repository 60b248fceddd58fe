import subprocess,sys,time
L=open('m1.txt').read().splitlines()
V="66.5,19,6,8,-50,30"
def bad(l,tag=''):
    open('mt.txt','w').write('\n'.join(l)+'\n')
    subprocess.run(['./jy','y1@'+V,'n'],env={'MOVES':'mt.txt','PATH':'/usr/bin:/bin'},stdout=subprocess.DEVNULL)
    return subprocess.run(['./pix','n/y1@'+V+'.png'],stdout=subprocess.DEVNULL).returncode==0
t=time.time(); n=len(L)//2
while n and time.time()-t<150:
    i=0; changed=False
    while i<len(L) and time.time()-t<150:
        c=L[:i]+L[i+n:]
        if c and bad(c): L=c; changed=True
        else: i+=n
    n=n//2 if n>1 else (1 if changed else 0)
open('m2.txt','w').write('\n'.join(L)+'\n'); print(len(L)); print('\n'.join(L)); bad(L)
