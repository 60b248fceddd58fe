p='/work/chevron/qdVerifierCore/src/rendering/CornerNormals.cpp'
s=open(p).read()
a='''    const bool isAtEdge = !isOnBlade && m_edges.IsSharp(getNormal(opposite), across);
'''
assert a in s
s=s.replace(a,'''    static const char* const q = getenv("HYS");
    bool isAtEdge = !isOnBlade && m_edges.IsSharp(getNormal(opposite), across);
    if (!isOnBlade && !isAtEdge && q && 1 - Dot(getNormal(opposite), across) > atof(q) * m_edges.GetLeastSharpness())
    {
        // an edge that is hardly sharp goes on from the vertices beside, along it
        const Point way = Normalized(Cross(getNormal(opposite), across));
        for (const std::uint32_t other : GetTrianglesAt(vertex))
            for (const std::uint32_t next : m_surface.triangles[other].corners)
                if (next != vertex && !isAtEdge && std::abs(Dot(Normalized(m_surface.vertices[next] - m_surface.vertices[vertex]), way)) > 0.7f)
                    for (const std::uint32_t i : GetTrianglesAt(next))
                        for (const std::uint32_t j : GetTrianglesAt(next))
                            isAtEdge |= m_edges.IsSharp(getNormal(i), getNormal(j));
    }
''')
open(p,'w').write(s)
