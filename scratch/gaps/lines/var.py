import subprocess,sys
BASE='base.cpp'
S='/work/gaps/qdVerifierCore/src/rendering/'
def make(name,reps):
    t=open(BASE).read()
    for a,b in reps:
        assert t.count(a)==1,(name,a,t.count(a)); t=t.replace(a,b)
    open(f'v_{name}.cpp','w').write(t)
    subprocess.run(['./mk.sh',f'{S}PictureEdges.cpp v_{name}.cpp','r_'+name],check=True)
    import glob
    with open('o_'+name,'w') as f: subprocess.run(['./r_'+name]+sorted(glob.glob('/tmp/strokes/d/A*'))+sorted(glob.glob('/tmp/strokes/d/B*')),stdout=f,check=True)
    subprocess.run(['python3','cmp.py','o0','o_'+name,'14'])
