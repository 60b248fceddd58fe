# slice.py FILE ANGLE LOW_R: outline in the half plane at an angle around Z, as segments (r, z) -> svg
import sys,math
def load(f): return [[float(x) for x in l.split()] for l in open(f)]
def seg(f,a):
    c,s=math.cos(a),math.sin(a); out=[]
    for t in load(f):
        P=[(t[3*i]*c+t[3*i+1]*s, t[3*i+2], -t[3*i]*s+t[3*i+1]*c) for i in range(3)]
        q=[]
        for i in range(3):
            A,B=P[i],P[(i+1)%3]
            if (A[2]<0)!=(B[2]<0):
                k=A[2]/(A[2]-B[2]); q.append((A[0]+(B[0]-A[0])*k,A[1]+(B[1]-A[1])*k))
        if len(q)==2: out.append(q)
    return out
