import re
R='/work/broom1sw/qdVerifierCore/src/triangulation/'
def sub(f,*prs):
    p=R+f; t=open(p).read()
    for a,b in prs:
        assert t.count(a)==1,(f,a,t.count(a))
        t=t.replace(a,b)
    if 'Off(' in t:
        i=t.index('\n#include',t.index('#include')) if t.count('#include')>1 else t.index('#include')
        t=t[:t.index('#include')]+'#include "qdVerifierCore/src/triangulation/Off.h"\n'+t[t.index('#include'):]
    open(p,'w').write(t)
open(R+'Off.h','w').write('''#pragma once
#include <cstdlib>
inline bool Off(int i) { static const int off = getenv("OFF") ? atoi(getenv("OFF")) : 0; return off == i; }
''')
sub('FieldCell.cpp',
 ('!hasBase && isHollow(i)','!Off(1) && !hasBase && isHollow(i)'),
 ('if (isGroove || canJoinFirst || canJoinSecond)','if (!Off(2) && (isGroove || canJoinFirst || canJoinSecond))'),
 ('if ((end.z - from) * (end.z - farEnd.z) < 0)','if (!Off(3) && (end.z - from) * (end.z - farEnd.z) < 0)'),
 ('m_hasBorder[edge] && line->IsWall() &&\n','!Off(4) && m_hasBorder[edge] && line->IsWall() &&\n'),
 ('if (!m_lines[corner] || m_hasBorder[corner])','if (Off(5) || !m_lines[corner] || m_hasBorder[corner])'),
)
sub('FieldBorders.cpp',
 ('const bool isHollow = Dot(first','const bool isHollow = !Off(6) && Dot(first'),
 ('const bool hidesFin = first','const bool hidesFin = !Off(7) && first'),
 ('height > middle || (height','height > middle || (!Off(8) && height'),
 ('const Point known = GetKnownEnd(nail).normal;\n','const Point known = GetKnownEnd(nail).normal;\n    if (Off(9)) return known;\n'),
 ('return IsInField(first) && IsInField(last)','return !Off(10) && IsInField(first) && IsInField(last)'),
 ('(hasLedge || (GetHeight(lower) > 0 && findChange(root.share)))','(hasLedge || (!Off(11) && GetHeight(lower) > 0 && findChange(root.share)))'),
)
sub('SweptSection.cpp',
 ('if (sliver == places.begin() ||','if (Off(12) || sliver == places.begin() ||'),
 ('if (isWall && last.behind.aboveTip','if (!Off(13) && isWall && last.behind.aboveTip'),
 ('if (bend.share != from.share)','if (!Off(14) && bend.share != from.share)'),
 ('(Narrow(last) || last','(Off(15) || Narrow(last) || last'),
)
sub('SweptPlaces.cpp',('if (piece.bend == 0)','if (Off(16) || piece.bend == 0)'))
sub('FieldLines.cpp',('return count == 2','return !Off(17) && count == 2'))
sub('AddFinerCell.cpp',('corner.place == FieldCorner::Place::Between && !isPicture','!Off(18) && corner.place == FieldCorner::Place::Between && !isPicture'))
sub('UprightNails.cpp',('if (!isAtCorner && IsRound','if (!Off(19) && !isAtCorner && IsRound'),
 ('if (std::abs(up) > kSteepest || !acrossHole','if (Off(20) || std::abs(up) > kSteepest || !acrossHole'))
sub('BlockCrossings.cpp',
 ('if (sides)\n        AddSheets','if (!Off(21) && sides)\n        AddSheets'),
 ('if (m_sharpNails)\n        AddGrooves','if (!Off(22) && m_sharpNails)\n        AddGrooves'),
 ('if (sharpNails && points.data()','if (!Off(23) && sharpNails && points.data()'),
 ('if (!m_uprightNails)\n        RemoveSheets','if (!Off(24) && !m_uprightNails)\n        RemoveSheets'),
 ('m_sharpNails && low == high','!Off(25) && m_sharpNails && low == high'),
 ('const bool isFilm = end','const bool isFilm = !Off(26) && end'),
)
sub('SharpNails.cpp',
 ('if (IsSliver())','if (!Off(27) && IsSliver())'),
 ('return std::abs(m_end.normal.z) > kSame &&','return !Off(28) && std::abs(m_end.normal.z) > kSame &&'),
 ('See(kLong, m_point.height);','if (Off(29)) return false; See(kLong, m_point.height);'),
 ('const bool isRidge = isEdge','const bool isRidge = !Off(30) && isEdge'),
 ('const bool runsAlong = !isEdge','const bool runsAlong = !Off(31) && !isEdge'),
)
sub('FindVertex.cpp',
 ('if (cut && data.HasMove()','if (!Off(32) && cut && data.HasMove()'),
 ('if (std::abs(data.normal.z) == 1 ||','if (Off(33)) ; else if (std::abs(data.normal.z) == 1 ||'),
 ('if (whole)','if (!Off(34) && whole)'),
 ('if (walls.GetCount() == 0 &&','if (!Off(35) && walls.GetCount() == 0 &&'),
)
sub('BlockSurface.cpp',
 ('const bool isClear =\n        !m_stock','const bool isClear =\n        !Off(36) && !m_stock'),
 ('const bool isClear = Length(twice)','const bool isClear = !Off(37) && Length(twice)'),
 ('const bool bendsTwice = isGap','const bool bendsTwice = !Off(38) && isGap'),
 ('if (hidden && hidden->data)','if (!Off(39) && hidden && hidden->data)'),
)
sub('HiddenWalls.cpp',
 ('if (const auto side = m_stock.FindInitialSide(m_across, start, end))','if (const auto side = Off(40) ? std::optional<float>() : std::optional<float>(m_stock.FindInitialSide(m_across, start, end)))'),
 ('const std::optional<Wall> wall = finder.FindAboveOrBelow();','const std::optional<Wall> wall = Off(41) ? std::nullopt : finder.FindAboveOrBelow();'),
 ('if (slope >= kUprightWall && !m_clue.isStep)','if (!Off(42) && slope >= kUprightWall && !m_clue.isStep)'),
)
sub('KindBorders.cpp',('|| surface.HasEdge(nail, nail + step)','|| (!Off(43) && surface.HasEdge(nail, nail + step))'))
sub('CellPatches.cpp',
 ('if (!Meet(longer, place) || IsOutside(place))','if (!Meet(longer, place) || (!Off(44) && IsOutside(place)))'),
 ('const bool isRound = ring.size()','const bool isRound = !Off(45) && ring.size()'),
 ('if (top)\n','if (!Off(46) && top)\n'),
)
