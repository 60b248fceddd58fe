p='/work/letters/qdVerifierCore/src/triangulation/BlockSurface.cpp'
s=open(p).read()
s=s.replace('#include <map>\n','#include <map>\n#include "qdVerifierCore/src/nails/ToNewZ.h"\n#include <cstdio>\n#include <cstdlib>\n',1)
s=s.replace('''private:
    /// Around a crossing, counter''','''private:
    bool dbgNext = false;
    /// Around a crossing, counter''',1)
s=s.replace('''void BlockSurfaceBuilder::AddVertices(const Place& cell)
{
''','''void BlockSurfaceBuilder::AddVertices(const Place& cell)
{
    static const char* const dbg = std::getenv("CELL");
    if (dbg && m_crossings.IsSharp())
    {
        float x, y, z, r;
        std::sscanf(dbg, "%f,%f,%f,%f", &x, &y, &z, &r);
        const Vector mid = m_crossings.GetBox(cell, cell + Place{1, 1, 1}).GetCenter();
        if (Length(mid - Vector{x, y, z}) < r)
        {
            std::printf("cell %.3f %.3f %.3f corners %02x thin %d\\n", mid.x, mid.y, mid.z, m_crossings.GetCorners(cell), m_crossings.HasThinPart(cell));
            for (const CellEdge& edge : kCellEdges)
                for (auto i = m_crossings.FindCrossing(edge.axis, cell + edge.offset); i != Crossing::kNone; i = m_crossings.GetCrossings()[i].next)
                {
                    const Crossing& c = m_crossings.GetCrossings()[i];
                    std::printf("  axis %d %s at %.4f %.4f %.4f n %.3f %.3f %.3f kind %llx move %x%s\\n", edge.axis, c.isExit ? "exit" : "entry", c.position.x, c.position.y, c.position.z, c.normal.x, c.normal.y, c.normal.z, (unsigned long long)m_polygons[i].kind, c.data ? c.data->moveWord : 0, "");
                }
            dbgNext = true;
        }
    }
    struct Print { BlockSurfaceBuilder& b; std::size_t first; bool on; ~Print() { if (on) { for (; first < b.m_surface.vertices.size(); ++first) { auto v = b.m_surface.vertices[first]; std::printf("  -> %.4f %.4f %.4f\\n", v.x, v.y, v.z); } } } } print{*this, m_surface.vertices.size(), dbgNext};
    dbgNext = false;
''',1)
open(p,'w').write(s)
