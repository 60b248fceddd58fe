p='/work/threads/qdVerifierCore/src/triangulation/SharpNails.cpp'; s=open(p).read()
s=s.replace('#include <optional>\n','#include <optional>\n#include <cstdio>\n#include <cstdlib>\n',1)
s=s.replace('''            if (!isLedge && !isLip && (turnsBack''','''            if (gNail) printf("   sides (%.3f %.3f) [%.2f %.2f] (%.3f %.3f) [%.2f %.2f] least %.3f most %.3f cos %.2f turn %.2f back %d lip %d ledge %d round %d\\n", Radius(one), one.place.z+(m_board.GetDirection()==2?m_board.GetBase():0), 0., 0., Radius(other), 0., 0., 0., least, most, cosine, turn, turnsBack, isLip, isLedge, m_outline->IsRound());
            if (!isLedge && !isLip && (turnsBack''',1)
s=s.replace('''struct End
{''','''thread_local bool gNail = false;
struct End
{''',1)
s=s.replace('''class EndMover
{''','''double Radius(const End& e){ return 0; }
class EndMover
{''',1)
s=s.replace('''        EndMover mover(m_stock, board, place, i, low, high);
''','''        {
            static const char* at = getenv("NAIL");
            float x, y, z, r;
            if (at) {
            sscanf(at, "%f,%f,%f,%f", &x, &y, &z, &r);
            const OfStock p = board.ToStock(place.x, place.y, nail[i].height);
            const OfStock n = util::FromNewZ(board.GetDirection(), nail[i].data.normal);
            gNail = Length(p - OfStock{x, y, z}) < r;
            if (gNail) printf("NAIL %d exit %d angle %.1f r %.3f z %.3f normal out %.2f z %.2f data %d\\n", (int)board.GetDirection(), (int)i % 2, std::atan2(p.y, p.x)*57.29578, std::hypot(p.x,p.y), p.z, (n.x*p.x+n.y*p.y)/std::hypot(p.x,p.y), n.z, (int)nail[i].data.moveWord);
            }
        }
        EndMover mover(m_stock, board, place, i, low, high);
''',1)
s=s.replace('''        if (!moved)
            continue;
        if (!changed)''','''        if (gNail && moved) { const OfStock p = board.ToStock(place.x, place.y, moved->height); const OfStock n = util::FromNewZ(board.GetDirection(), moved->data.normal);
            printf("   MOVED r %.3f z %.3f normal out %.2f z %.2f data %d\\n", std::hypot(p.x,p.y), p.z, (n.x*p.x+n.y*p.y)/std::hypot(p.x,p.y), n.z, (int)moved->data.moveWord); }
        gNail = false;
        if (!moved)
            continue;
        if (!changed)''',1)
s=s.replace('''        const Side one = Follow(-1);
        const Side other = one.next ? Follow(1) : one;
''','''        const Side one = Follow(-1);
        const Side other = one.next ? Follow(1) : one;
        if (gNail) { const auto show = [&](const Side& side) { if (side.next) printf("  width %.3f to r %.3f z %.3f [%.2f %.2f %.2f] %d", side.width/m_spacing, Dot(side.next->place, m_outwards), Dot(side.next->place, m_along), Dot(side.next->normal, m_outwards), Dot(side.next->normal, m_along), Dot(side.next->normal, m_aside), (int)side.next->data->moveWord); else printf("  none %.3f", side.width/m_spacing); }; show(one); show(other); puts(""); }
''',1)
open(p,'w').write(s)
