p='/work/boardlight/qdVerifierCore/src/workpiece/FindSmoothNormal.cpp'
s=open(p).read()
s=s.replace("""        Quadric surface;                      // over the place, in nail distances
        for (const End& end : std::span(m_ends).first(m_count))
        {
""","""        Quadric surface;                      // over the place, in nail distances
        auto G=[](const char* n, float d) { const char* e = getenv(n); return e ? (float) atof(e) : d; };
        static const float kA = G("SA", 0), kB = G("SB", 0.07), kH = G("SH", 0.3), kM = G("SM", 0);
        std::size_t own = 0, other = 0;
        for (const End& end : std::span(m_ends).first(m_count).subspan(1))
            if (end.stray <= kA * std::hypot(end.x, end.y)) ++own; else if (end.stray >= kB) ++other;
        const bool isExact = kA > 0 && own + other + 1 == m_count && own >= kH * (m_count - 1) && other >= kM * (m_count - 1);
        for (const End& end : std::span(m_ends).first(m_count))
        {
            if (isExact && end.stray >= kB)
                continue;
""")
s=s.replace("""        double weight;
    };""","""        double weight;
        float stray;
        float up;
    };""")
s=s.replace("alongX, alongY, weight};","alongX, alongY, weight, stray};")
open(p,'w').write(s)
