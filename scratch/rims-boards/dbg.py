import re
p='/work/rims/qdVerifierCore/src/triangulation/SharpNails.cpp'
s=open(p).read()
s=s.replace('''        m_sight = std::max(m_sight, mover.GetSight());
''','''        m_sight = std::max(m_sight, mover.GetSight());
        { //DBG
            static const char* const w = getenv("NEAR"); //DBG
            static const float4_ q(w); //DBG
            const auto at = board.ToStock(place.x, place.y, nail[i].height); //DBG
            if (w && std::abs(at.x - q.x) < q.r && std::abs(at.y - q.y) < q.r && std::abs(at.z - q.z) < q.r) { //DBG
                const auto n = util::FromNewZ(board.GetDirection(), nail[i].data.normal); const auto m = util::FromNewZ(board.GetDirection(), moved ? moved->data.normal : nail[i].data.normal); //DBG
                std::printf("%c %s %.3f,%.3f,%.3f  n %.3f,%.3f,%.3f mv %u", "xyz"[int(board.GetDirection())], i % 2 ? "exit " : "entry", at.x, at.y, at.z, n.x, n.y, n.z, nail[i].data.moveWord); //DBG
                if (moved) std::printf("  -> %+.3f  n %.3f,%.3f,%.3f", moved->height - nail[i].height, m.x, m.y, m.z); //DBG
                std::printf(" %s\\n", mover.m_why.c_str()); } //DBG
        } //DBG
''')
s=s.replace('''namespace Verifier::Dual
{
namespace
{
''','''#include <string> //DBG
#include <cstdio> //DBG
namespace Verifier::Dual
{
namespace
{
struct float4_ { float x = 0, y = 0, z = 0, r = 0; float4_(const char* w) { if (w) std::sscanf(w, "%f,%f,%f,%f", &x, &y, &z, &r); } }; //DBG
''',1)
s=s.replace('''    /// As `SharpNails` tells it.
''','''    std::string m_why; //DBG
    /// As `SharpNails` tells it.
''',1)
s=s.replace('''                return found;
        }
        if (!m_outline)''','''                return m_why = "narrow", found; //DBG
        }
        if (!m_outline)''',1)
s=s.replace('''            return std::nullopt;
        qdvSurfaceElement found = m_point;
''','''            return m_why = "wide", std::nullopt; //DBG
        qdvSurfaceElement found = m_point;
        m_why = "ridge?"; //DBG
        for (const GridPoint way : {GridPoint{1, 0}, GridPoint{0, 1}}) { //DBG
            const auto* a = FindEnd(m_nail - way, m_point.height, m_end.normal.z); const auto* b = FindEnd(m_nail + way, m_point.height, m_end.normal.z); //DBG
            if (!a || !b) { m_why += " none"; continue; } //DBG
            const OfStock turn = b->data.normal - a->data.normal, me = m_point.data.normal; const OfStock step = OfStock(way.x, way.y, 0) * float(m_spacing); //DBG
            const auto reach = [&](const qdvSurfaceElement& e, const OfStock& ahead) { return std::abs(Dot(ahead + OfStock{0, 0, e.height - m_point.height}, e.data.normal)) / Length(Cross(me, e.data.normal)); }; //DBG
            char t[200]; std::snprintf(t, 200, " [same %.4f %.4f turn %.3f out %d between %.2f wide %.2f]", Dot(a->data.normal, me), Dot(b->data.normal, me), 1 - Dot(a->data.normal, b->data.normal), Dot(turn, step) > 0, Dot(me - a->data.normal, b->data.normal - me) / (1 - Dot(a->data.normal, b->data.normal)), (reach(*a, step * -1.f) + reach(*b, step)) / float(m_spacing)); m_why += t; } //DBG
''',1)
open(p,'w').write(s)
