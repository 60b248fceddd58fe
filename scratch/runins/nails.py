p='/work/runins2/qdVerifierCore/src/triangulation/SharpNails.cpp'; s=open(p).read()
s=s.replace('''            if (!isLedge && !isLip && (turnsBack''','''            if (getenv("NAIL") && m_outline->IsRound()) printf("%d %.3f %.3f %.3f [%.2f %.2f %.2f] sides (%.3f %.3f %.3f) [%.2f %.2f %.2f] (%.3f %.3f %.3f) [%.2f %.2f %.2f]  least %.3f most %.3f cosine %.2f turn %.2f lip %d next %d\\n", (int)m_board.GetDirection(), m_end.place.x, m_end.place.y, m_end.place.z + m_board.GetBase(), m_end.normal.x, m_end.normal.y, m_end.normal.z, one.place.x, one.place.y, one.place.z + m_board.GetBase(), one.normal.x, one.normal.y, one.normal.z, other.place.x, other.place.y, other.place.z + m_board.GetBase(), other.normal.x, other.normal.y, other.normal.z, least, most, cosine, turn, isLip, areNext);
            if (!isLedge && !isLip && (turnsBack''',1)
s=s.replace('''        if (!moved)
            continue;
        if (!changed)''','''        if (const char* at = getenv("NAIL"))
        {
            float x, y, z, r;
            sscanf(at, "%f,%f,%f,%f", &x, &y, &z, &r);
            const OfStock p = board.ToStock(place.x, place.y, nail[i].height);
            const OfStock q = moved ? board.ToStock(place.x, place.y, moved->height) : p;
            const OfStock n = util::FromNewZ(board.GetDirection(), nail[i].data.normal), m = moved ? util::FromNewZ(board.GetDirection(), moved->data.normal) : n;
            if (Length(p - OfStock{x, y, z}) < r)
                printf("nail %d exit %d (%.3f %.3f %.3f) n (%.2f %.2f %.2f) data %d -> (%.3f %.3f %.3f) n (%.2f %.2f %.2f) %s\\n", board.GetDirection(), (int)i % 2, p.x, p.y, p.z, n.x, n.y, n.z, (int)nail[i].data.moveWord, q.x, q.y, q.z, m.x, m.y, m.z, moved ? "MOVED" : "");
        }
        if (!moved)
            continue;
        if (!changed)''')
s=s.replace('#include <optional>\n','#include <optional>\n#include <cstdio>\n',1)
open(p,'w').write(s)
