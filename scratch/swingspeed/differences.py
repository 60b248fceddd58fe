import array
def r(p):
    a=array.array('d'); b=open(p,'rb').read(); a.frombytes(b); return a
a=r('new.bin');b=r('ref.bin'); print(len(a),len(b)); k=len(a)//9
for i in range(9):
    d=[a[j]-b[j] for j in range(i*k,(i+1)*k)]; print(i,min(d),max(d),*[sum(abs(x)>t for x in d) for t in (1e-4,2e-3,0.02,0.2)])
