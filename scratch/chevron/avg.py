p='/work/chevron/qdVerifierCore/src/rendering/CornerNormals.cpp'
s=open(p).read()
a='''    const bool isAtEdge = !isOnBlade && m_edges.IsSharp(getNormal(opposite), across);
'''
assert a in s
s=s.replace(a,'''    static const char* const q = getenv("AVG");
    bool isAtEdge = !isOnBlade && m_edges.IsSharp(getNormal(opposite), across);
    if (isAtEdge && q)
    {
        std::array<Point, 2> sides;
        for (const std::uint32_t other : GetTrianglesAt(vertex))
            sides[Dot(getNormal(other), across) > Dot(getNormal(other), getNormal(opposite))] +=
                getNormal(other) * (*q == '2' ? std::sqrt(m_faces[other].area) : m_faces[other].area);
        isAtEdge = m_edges.IsSharp(Normalized(sides[0]), Normalized(sides[1]));
    }
''')
open(p,'w').write(s)
