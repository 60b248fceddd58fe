R='/work/house2/qdVerifierCore/src/triangulation/'
def sub(f,*pairs):
    s=open(R+f).read()
    for a,b in pairs:
        assert s.count(a)>=1,(f,a)
        s=s.replace(a,b,1)
    s='#include "/tmp/house/Off.h"\n'+s if not f.endswith('.h') else s
    open(R+f,'w').write(s)
sub('SweptSection.cpp',
 ('''        const auto sliver = //''','''        if (Off(1)) { first = nail; return false; }
        const auto sliver = //'''),
 ('return reach < kStray;','return Off(2) || reach < kStray;'),
 ('if (IsEnd(first, nail) || IsSharp(first.normal, nail.normal))','if (!Off(3) && (IsEnd(first, nail) || IsSharp(first.normal, nail.normal)))'),
 ('if (bend.share != from.share)','if (!Off(4) && bend.share != from.share)'),
 ('if (isWall && last.behind.aboveTip','if (!Off(5) && isWall && last.behind.aboveTip'),
 ('(!Narrow(first) && !IsSharp(first.before.normal, first.behind.normal))','(!Narrow(first) && (Off(6) || !IsSharp(first.before.normal, first.behind.normal)))'),
 ('(Narrow(last) || last.before','(Narrow(last) || !Off(7) && last.before'),
 ('wall.isWall && 2 *','wall.isWall && (Off(8) || 2 *'),
 ('m_places[i].height - m_places[k + 1].height;\n','m_places[i].height - m_places[k + 1].height);\n'),
 ('- 2 * steepest','- (Off(9) ? 0 : 2) * steepest'),
 ('if (isLike || lead <= most)','if (Off(10) ? isLike || change : isLike || lead <= most)'),
 ('constexpr float kMargin = 0.01f; // of a step','const float kMargin = Off(11) ? 0 : 0.01f; // of a step'),
)
sub('FieldBorders.cpp',
 ('(SweptSection::GetTurn(GetStep(a, b)','(!Off(12) && SweptSection::GetTurn(GetStep(a, b)'),
 ('IsRidge(a, b)));','(!Off(13) && IsRidge(a, b))));'),
 ('if (IsOneFloor(a, b))','if (!Off(14) && IsOneFloor(a, b))'),
 ('if (m_sight < kSight)','if (Off(15) || m_sight < kSight)'),
 ('const float rise = isFilled ?','const float rise = Off(16) || isFilled ?'),
 ('const bool isSmooth = !breaks || (','const bool isSmooth = !breaks || (!Off(17) && '),
 ('!section.HasGroove(start, section.FindBend(start, end), end));','(Off(18) || !section.HasGroove(start, section.FindBend(start, end), end)));'),
 ('const float place = isHollow ?','const float place = !Off(19) && isHollow ?'),
 (': first.before.height - last.behind.height <= m_lowestWall &&',': !Off(20) && first.before.height - last.behind.height <= m_lowestWall &&'),
 ('const bool hidesFin = ','const bool hidesFin = !Off(21) && '),
 ('constexpr float kLeastLedge = 0.1f;','const float kLeastLedge = Off(22) ? 0 : 0.1f;'),
 ('(hasLedge || (GetHeight','(hasLedge || (!Off(23) && GetHeight'),
 ('const bool hasFloor = isEdge','const bool hasFloor = !Off(24) && isEdge'),
 ('(hasFloor || section.HasGroove(start, topBend, rim) ||','(hasFloor || Off(25) ? hasFloor : section.HasGroove(start, topBend, rim) ||'),
 ('    if (!isLike(upper + upper','    if (!Off(27) && !isLike(upper + upper'),
)
sub('FieldLines.cpp',
 ('turns = isRound(*first, *line);','turns = !Off(29) && isRound(*first, *line);'),
 ('return count == 4 ?','return count == 4 && !Off(30) ?'),
)
sub('FieldCell.cpp',
 ('!hasBase && isHollow(i) ==','!Off(31) && !hasBase && isHollow(i) =='),
 ('const bool isGroove = ','const bool isGroove = !Off(32) && '),
 ('    int source = wall;\n','    int source = wall;\n    if (Off(34)) return wall;\n'),
)
sub('AddFinerCell.cpp',
 ('isOther |= getDistance','isOther |= !Off(36) && getDistance'),
 ('if (line && std::abs(i - place)','if (!Off(37) && line && std::abs(i - place)'),
)
sub('qdvROAMTerrain.cpp',
 ('constexpr std::int32_t kFewNails = 4; // along a side','constexpr std::int32_t kFewNails = 4; if (Off(40)) return false;'),
 ('return isSmall ? m_borders.IsSharp','return !Off(42) && isSmall ? m_borders.IsSharp'),
)
sub('SweptCorners.cpp',
 ('    if (std::ranges::all_of(\n','    if (!Off(50) && std::ranges::all_of(\n'),
 ('corners.first = getError','corners.first = Off(51) ? 0 : getError'),
 ('constexpr float kOwnWeight = 5;','const float kOwnWeight = Off(52) ? 1 : 5;'),
 ('if (!swept.HasMoves())','if (Off(53) || !swept.HasMoves())'),
)
