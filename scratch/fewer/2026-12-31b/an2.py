# rules by tests and jobs: id, jobs, tests
import collections,sys
rules={int(l.split('\t')[0]):l.rstrip('\n').split('\t')[1:] for l in open('/tmp/fw/rules.txt')}
def read(f):
    d=collections.defaultdict(dict)
    for l in open(f):
        w=l.split()
        for x in w[1:]:
            i,c=x.split(':'); d[int(i)][w[0]]=int(c)
    return d
J=read('/tmp/fw/out/all.rules'); T=read('/tmp/fw/out/tests.rules')
for i in list(rules)+list(range(5000,7000)):
    if i not in rules and i not in T: continue
    r=rules.get(i,['custom','',''])
    print(i,len(J[i]),sum(J[i].values()),len(T[i]),sum(T[i].values()),r[0].replace('qdVerifierCore/src/',''),r[1],r[2],','.join(list(T[i])[:4]),sep='\t')
