import sys,re
for f in sys.argv[1:]:
    L=[re.sub(r'^==\d+== ?','',l.rstrip()) for l in open(f,errors='replace')]
    seen={}
    i=0
    while i<len(L):
        if re.match(r'(Invalid|Conditional|Use of|Syscall|Mismatched|Source and|Process term|Argument)',L[i]):
            j=i+1; fr=[]
            while j<len(L) and re.match(r'\s+(at|by) 0x',L[j]): fr.append(re.sub(r'\s+(at|by) 0x\w+: ','',L[j])); j+=1
            own=[x for x in fr[:4] if re.search(r'\.(cpp|h):',x) and not re.search(r'llvm|/usr',x)]
            k=(L[i],tuple(fr[:5]))
            if own: seen[k]=seen.get(k,0)+1
            i=j
        else: i+=1
    print(f,len(seen))
    for (a,fr),n in list(seen.items())[:15]:
        print(n,a); [print('    ',x[:170]) for x in fr]
