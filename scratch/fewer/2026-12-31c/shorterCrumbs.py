import re
f='/work/fewer/qdVerifierCore/src/rendering/SmoothBorders.cpp'
s=open(f).read()
a=s.index('    /// Where a few nails of another tool lie in a smooth face, they get its colour')
b=s.index('    void FindWays()')
new='''    /// Where a few nails of another tool lie in a smooth face, they get its colour.
    void JoinCrumbs()
    {
        constexpr float kLargest = 10; // nails
        constexpr float kHighest = 3;  // of walls between upright nails, which only see how wide these are
        struct Patch
        {
            float area = 0;           // endless where it goes on elsewhere
            float largest = 0;        // area of one beside it in the same face
            Dual::SurfaceKind kind{}; // there
        };
        std::vector<Patch> patches(m_triangles.size());
        qdvDsu firsts(patches.size()); // triangles of a patch
        std::vector<float> areas;
        for (const Dual::Triangle* const triangle : m_triangles)
        {
            const auto getHeight = [&](std::uint32_t corner) { return m_surface.vertices[corner].z; };
            const auto [low, high] = std::ranges::minmax(triangle->corners | std::views::transform(getHeight));
            const float height = m_surface.known.empty() ? 0 : (high - low) / m_precision;
            areas.push_back(Length(GetCross(*triangle)) / 2 / std::max(1.0f, height / kHighest));
        }
        for (const auto& [a, b] : m_meetings)
            if (a.triangle == b.triangle)
                areas[a.triangle] = std::numeric_limits<float>::infinity();
            else if (m_triangles[a.triangle]->kind == m_triangles[b.triangle]->kind)
                firsts.Unite(a.triangle, b.triangle);
        for (std::uint32_t i = 0; i < areas.size(); ++i)
            patches[firsts.Find(i)].area += areas[i];
        for (const auto& [a, b] : m_meetings)
            for (const auto& [own, beyond] : {std::pair(a.triangle, b.triangle), {b.triangle, a.triangle}})
            {
                Patch& patch = patches[firsts.Find(own)];
                const float area = patches[firsts.Find(beyond)].area;
                if (firsts.Find(own) != firsts.Find(beyond) && patch.largest < area && AreInFace(a, b))
                    std::tie(patch.largest, patch.kind) = std::tie(area, m_triangles[beyond]->kind);
            }
        for (std::uint32_t i = 0; i < m_triangles.size(); ++i)
            if (const Patch& patch = patches[firsts.Find(i)];
                patch.largest > 0 && patch.area < kLargest * m_precision * m_precision)
                m_triangles[i]->kind = patch.kind;
    }

'''
s=s[:a]+new+s[b:]
open(f,'w').write(s)
