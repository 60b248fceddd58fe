# Off(n) around rules of borders; run in a worktree's root, undo with git checkout
R='qdVerifierCore/src/triangulation/'
def sub(f,*pairs):
    s=open(R+f).read()
    for a,b in pairs:
        if s.count(a)<1: print('MISSING',f,a); continue
        s=s.replace(a,b,1)
    open(R+f,'w').write('#include "/work/desk/house/Off.h"\n'+s)
sub('FieldCell.cpp',
 ('    if (edges.size() == 2 && !IsTurned(m_lines[edges[0]]','    if (!Off(1) && edges.size() == 2 && !IsTurned(m_lines[edges[0]]'),
 ('const bool isGroove = ','const bool isGroove = !Off(3) && '),
 ('!hasBase && isHollow(i) ==','!Off(4) && !hasBase && isHollow(i) =='),
 ('    int source = wall;\n','    int source = wall;\n    if (Off(5)) return wall;\n'),
 ('(isWall(edge) ? m_borders.GetLowestWall() : 0)','(isWall(edge) && !Off(26) ? m_borders.GetLowestWall() : 0)'),
 ('if (nearest >= kNear)','if (Off(23) || nearest >= kNear)'),
 ('if (!edge.IsWall() && fallsAhead','if (!Off(35) && !edge.IsWall() && fallsAhead'),
)
sub('FieldBorders.cpp',
 ('constexpr float kLeastLedge = 0.1f;','const float kLeastLedge = Off(2) ? 0 : 0.1f;'),
 ('        isHollow ? Dot(GetBorderNormal','        isHollow && !Off(21) ? Dot(GetBorderNormal'),
 (': first.before.height - last.behind.height <= m_lowestWall &&',': !Off(13) && first.before.height - last.behind.height <= m_lowestWall &&'),
 ('const float place = isHollow ?','const float place = !Off(12) && isHollow ?'),
 ('const bool hidesFin = ','const bool hidesFin = !Off(11) && '),
 ('(hasLedge || (GetHeight','(hasLedge || (!Off(14) && GetHeight'),
 ('const bool hasFloor = isEdge','const bool hasFloor = !Off(15) && isEdge'),
 ('!section.HasGroove(start, section.FindBend(start, end), end));','(Off(16) || !section.HasGroove(start, section.FindBend(start, end), end)));'),
 ('section.HasGroove(start, topBend, rim) ||','(!Off(17) && section.HasGroove(start, topBend, rim)) ||'),
 ('const float rise = isFilled ?','const float rise = Off(20) || isFilled ?'),
 ('    if (!isLike(upper + upper','    if (!Off(19) && !isLike(upper + upper'),
 ('((IsWall(from, to) || isUneven())','((IsWall(from, to) || (!Off(27) && isUneven()))'),
)
sub('SweptSection.cpp',
 ('if (IsEnd(first, nail) || IsSharp(first.normal, nail.normal))','if (!Off(33) && (IsEnd(first, nail) || IsSharp(first.normal, nail.normal)))'),
 ('if (bend.share != from.share)','if (!Off(22) && bend.share != from.share)'),
 ('if (wall.isWall && last.behind.aboveTip','if (!Off(6) && wall.isWall && last.behind.aboveTip'),
 ('(!Narrow(first) && !IsSharp(first.before.normal, first.behind.normal))','(!Narrow(first) && (Off(34) || !IsSharp(first.before.normal, first.behind.normal)))'),
 ('''    return std::nullopt;
}

/// Returns false if there is none from near.''','''    if (Off(41) || Off(42))
    for (std::size_t kNarrow = Off(41) ? 4 : 3, i = kNarrow; i <= end; ++i)
        if (IsSharp(m_places[i - kNarrow].normal, m_places[i].normal))
        {
            const Break edge{GetShare(i - kNarrow), GetShare(i), m_places[i - kNarrow], m_places[i]};
            return Breaks{edge, edge, edge};
        }
    return std::nullopt;
}

/// Returns false if there is none from near.'''),
 ('constexpr float kMargin = 0.01f; // of a step','const float kMargin = Off(36) ? 0 : 0.01f; // of a step'),
)
sub('AddFinerCell.cpp',
 ('isOther |= getDistance','isOther |= !Off(28) && getDistance'),
 ('if (line && std::abs(i - place)','if (!Off(29) && line && std::abs(i - place)'),
)
sub('qdvROAMTerrain.cpp',
 ('return isSmall ? m_borders.IsSharp','return !Off(30) && isSmall ? m_borders.IsSharp'),
)
R='qdVerifierCore/src/rendering/'
sub('PictureEdges.cpp',
 ('''        else if (ends.size() == 2)
            weight -= static_cast<float>(std::ranges::count_if(ends, isFadingRidge));''',
'''        else if (ends.size() == 2)
        {
            const float raw = weight;
            const auto fade = [&](float k) { float sum = 0; for (const std::uint32_t i : ends) if (strokes[i].faces[0] == Point()) sum += std::clamp(k * (1 - getSharpness(i) / most), 0.0f, 1.0f); return sum; };
            const auto uneven = [&](float k) { float length = 0; std::size_t hollow = 0; for (const std::uint32_t i : line) length += strokes[i].length, hollow += strokes[i].faces[0] != Point(); return 2 * hollow > line.size() ? 0 : std::min(2.0f, k * (1 - raw / length / most)); };
            weight -= Off(40) ? fade(2.5f) : Off(43) ? fade(2) : Off(44) || Off(45) ? uneven(Off(44) ? 5 : 4) : static_cast<float>(std::ranges::count_if(ends, isFadingRidge));
            static const bool dump = std::getenv("DUMP");
            if (dump && raw > 0.7f && raw < 4 && most > GetLeastSharpness())
            {
                float length = 0; std::uint32_t hollow = 0; Point middle; for (const std::uint32_t i : line) length += strokes[i].length, hollow += strokes[i].faces[0] != Point(), middle += strokes[i].edge[0] / float(line.size());
                std::fprintf(stderr, "LINE %.1f %.1f %.1f n %zu raw %.3f mean %.4f most %.4f ends %.4f %.4f hollow %d %d all %u goesOn %d\\n", middle.x, middle.y, middle.z, line.size(), raw, raw / length, most, getSharpness(ends[0]), getSharpness(ends[1]), strokes[ends[0]].faces[0] != Point(), strokes[ends[1]].faces[0] != Point(), hollow, goesOn);
            }
        }'''),
 ('#include <bit>','#include <bit>\n#include <cstdio>\n#include <algorithm>'),
)
