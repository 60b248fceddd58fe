import sys
root=sys.argv[1]
p=root+'/FineParts.cpp'
s=open(p).read()
old='''    bool result = false;
    if (part.box.Overlaps(box))
        m_blocks.FindBlocks(box.Grown(m_blocks.GetSpacing()))
            .ForEach([&](const RefineBlocks::Place& block) { result |= FindOwner(block) == number; });
'''
assert old in s
s=s.replace(old,'''    const AlignedBox around = box.Grown(m_blocks.GetSpacing());
    bool result = false;
    if (part.box.Overlaps(around))
        m_blocks.FindBlocks(around).ForEach(
            [&](const RefineBlocks::Place& block) { result |= FindOwner(block) == number; });
''')
open(p,'w').write(s)
p=root+'/qdvTriangulator.cpp'
s=open(p).read()
old='''    const auto isShown = [&](const FineParts::Part& part) { return parts.Shows(part, space); };
'''
assert old in s
s=s.replace(old,'''    const auto known = space.Grown(whole.GetPrecision()); // to the next vertex
    const auto isShown = [&](const FineParts::Part& part) { return parts.Shows(part, known); };
''')
old='FindBlocks(space.Grown(whole.GetPrecision())); // to the next vertex'
assert old in s
s=s.replace(old,'FindBlocks(known);')
open(p,'w').write(s)
