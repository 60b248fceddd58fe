def edit(p,pairs):
    s=open(p).read()
    for a,b in pairs:
        assert s.count(a)==1,(p,a,s.count(a))
        s=s.replace(a,b)
    open(p,'w').write(s)
D='/work/broom9/qdVerifierCore/SolidIntersection/src/swept/'
s=open(D+'CurvedWay.cpp').read()
i=s.index("\n    const bool isAcross = axis.z == 0 && !m_isTurning;"); j=s.index("}\n\n/// Between which heights nails may lose anything")
s=s[:i]+s[j:]
open(D+'CurvedWay.cpp','w').write(s)
edit(D+'CurvedWay.cpp',[
('''    const Plane cone = m_radius;
    const double smallest = GetOverlap(); // beyond the tip
    const double largest = m_solid.GetSolid().GetLargestRadius() + GetOverlap();
''','''    const double radius = m_solid.GetSolid().GetLargestRadius() + GetOverlap();
'''),
('''        const double ofCone = cone.At(x, y);
        const double atMost = ofCone < largest ? ofCone : largest;
        const double radius = atMost > smallest ? atMost : smallest;
''',''),
])
edit(D+'CurvedWay.h',[('''    Plane m_radius; ///< that a nail may meet, if it isn't beyond the largest
''','')])
edit(D+'qdvConvexSolid.h',[('''    /// About all of it: the one along its longest straight wall.
    struct Cone
    {
        double radius; ///< at the middle
        double widening;
    };
    const Cone& GetCone() const { return m_cone; }

''',''),('''    Cone m_cone{};
''','')])
edit(D+'qdvConvexSolid.cpp',[('''    m_cone = {m_largestRadius, 0};
    double longest = 0;
''',''),
('''        const double height = upper.height - lower.height;
''',''),
('''        if (height > longest)
        {
            longest = height;
            const double widening = (upper.radius - lower.radius) / height;
            m_cone = {lower.radius - widening * lower.height, widening};
        }
''',''),
])
