base='/work/fewer2/qdVerifierCore/src/'
def sub(f, pairs):
    s=open(base+f).read()
    s='#include "/tmp/fewer2/rule.h"\n'+s
    for a,b in pairs:
        if s.count(a)!=1: print('MISS',f,s.count(a),a[:90]); continue
        s=s.replace(a,b)
    open(base+f,'w').write(s)
T='triangulation/outline/'
sub(T+'ThreadOutline.cpp',[
('return most - least < kAlike * std::abs(most + least) ?','return RULE(1, most - least < kAlike * std::abs(most + least), true) ?'),
('std::ranges::none_of(ends.Get(), isAbove))','RULE(2, std::ranges::none_of(ends.Get(), isAbove), true))'),
('if (ends.GetSide() * end.normal.y > -kNear && (!end.isOfThread || std::ranges::none_of(ends.Get(), isAtEdge)))','if (RULE(3, ends.GetSide() * end.normal.y > -kNear, true) && RULE(4, !end.isOfThread || std::ranges::none_of(ends.Get(), isAtEdge), true))'),
('return Length(step) < spacing && std::ranges::none_of(thread, isBeyond);','return RULE(28, Length(step) < spacing, true) && RULE(5, std::ranges::none_of(thread, isBeyond), true);'),
('end.place.x -= gap / std::max(gaps, 1.);','end.place.x -= RULE(6, gap != 0, false) ? gap / std::max(gaps, 1.) : 0;'),
('return end.isOfThread || std::ranges::any_of(turn, isBeside);','return end.isOfThread || RULE(7, std::ranges::any_of(turn, isBeside), false);'),
('ends.GetSide() * end.place.y - outmost > -ends.GetNear() &&\n               std::ranges::none_of(known, isAround) && !(ends.IsMilled() && isWide(end));','RULE(8, ends.GetSide() * end.place.y - outmost > -ends.GetNear(), true) &&\n               RULE(9, std::ranges::none_of(known, isAround), true) && RULE(10, !(ends.IsMilled() && isWide(end)), true);'),
('if (chamfers.empty() && ends.IsMilled() && !HasGroove(ends))','if (RULE(11, chamfers.empty() && ends.IsMilled() && !HasGroove(ends), false))'),
('            const auto getCosine = [&](const Face& side)\n','            if (gRules.n[12]++; gRules.drop[12]) return m_ends.ToStock(shown);\n            const auto getCosine = [&](const Face& side)\n'),
('*next != &*face) // in a fillet','RULE(13, *next != &*face, false)) // in a fillet'),
('''GetTurn(face.normal, high.normal) > 0 && !low.isFlank && !high.isFlank;''','''GetTurn(face.normal, high.normal) > 0 && RULE(14, !low.isFlank && !high.isFlank, true);'''),
('if ((m_ends.IsMilled() && std::abs(face.normal.y) < kSame) ||','if (RULE(15, m_ends.IsMilled() && std::abs(face.normal.y) < kSame, false) ||'),
('return !(face.isOfThread && other.isOfThread) &&','return RULE(16, !(face.isOfThread && other.isOfThread), true) &&'),
('return face.IsLevel() ? m_faces.end()','return RULE(17, face.IsLevel(), false) ? m_faces.end()'),
('(!goesOn && Length(gap) >= kNarrow * m_spacing))\n                    continue;','(!goesOn && Length(gap) >= kNarrow * m_spacing) || RULE(18, false, true))\n                    continue;'),
('(m_ends.IsOn(end, face) || m_ends.IsOn(face, end)) &&','(m_ends.IsOn(end, face) || RULE(19, m_ends.IsOn(face, end), false)) &&'),
('else if (!m_ends.IsOn(end, *face)) // the','else if (RULE(20, !m_ends.IsOn(end, *face), false)) // the'),
('if (chamfer != chamfers.end() && (m_faces[i - 1].IsLevel() || m_faces[i].IsLevel()))','if (chamfer != chamfers.end() && RULE(21, m_faces[i - 1].IsLevel() || m_faces[i].IsLevel(), true))'),
('&& std::ranges::all_of(m_ends.Get(), isLeft);','&& RULE(22, std::ranges::all_of(m_ends.Get(), isLeft), true);'),
('return IsRound(end) && to.x - from.x > m_ends.GetNear() && (low.IsLevel() || end.place.x > from.x) &&\n                       (high.IsLevel() || end.place.x < to.x)','return IsRound(end) && RULE(23, to.x - from.x > m_ends.GetNear(), to.x > from.x) && RULE(24, (low.IsLevel() || end.place.x > from.x) &&\n                       (high.IsLevel() || end.place.x < to.x), true)'),
('if (isMilled && axis.rise == 0)','if (RULE(26, isMilled && axis.rise == 0, false))'),
('return isOnSide ? Length(place','return RULE(27, isOnSide, true) ? Length(place'),
('HasGroove(ends) && FindChamfers(ends).empty()))','HasGroove(ends) && RULE(29, FindChamfers(ends).empty(), true)))'),
('const bool isOfThread = std::ranges::all_of(crossings, goesAround);','const bool isOfThread = RULE(25, std::ranges::all_of(crossings, goesAround), false);'),
])
sub(T+'TurnedOutline.cpp',[
('const bool isFillet = ends.GetRise() == 0 &&','const bool isFillet = RULE(30, ends.GetRise() == 0, true) &&'),
('return {side.width, isTapering ? nullptr : first};','return {side.width, RULE(31, isTapering, false) ? nullptr : first};'),
('(width < kNarrow * spacing || ends.IsTurned(*first))','(RULE(32, width < kNarrow * spacing, false) || RULE(33, ends.IsTurned(*first), false))'),
('&& !ends.GetOwn().IsLevel(); // mills','&& RULE(34, !ends.GetOwn().IsLevel(), true); // mills'),
('if (!besideThread && (isRound || isTurned))','if (!besideThread && (isRound || RULE(35, isTurned, false)))'),
('(!isOther && Length(next->place - own->place) > spacing))','RULE(36, !isOther && Length(next->place - own->place) > spacing, false))'),
('(ends.GetOwn().isFlank && ends.GoesAround(ends.GetOwn()));','RULE(37, ends.GetOwn().isFlank && ends.GoesAround(ends.GetOwn()), false);'),
('if (!runsAlong && IsWide(ends))','if (RULE(38, !runsAlong, true) && IsWide(ends))'),
])
sub('triangulation/SharpNails.cpp',[
('if (!found && m_outline && m_outline->besideThread)','if (RULE(40, !found && m_outline && m_outline->besideThread, false))'),
('(next->data.moveWord != m_point.data.moveWord &&','(RULE(41, next->data.moveWord != m_point.data.moveWord, true) &&'),
('const bool isRound = !goesOn && std::min(bend, nextBend) > 0;','const bool isRound = RULE(42, !goesOn && std::min(bend, nextBend) > 0, false);'),
('|| IsOnRoundEnd(one, other)))','|| RULE(43, IsOnRoundEnd(one, other), false)))'),
('(isEdge && IsOnNarrowRebate(one, other));','RULE(44, isEdge && IsOnNarrowRebate(one, other), false);'),
('const bool isBelowRim','const bool isBelowRim'),
('const double widest = wasOnFillet && isOnFillet ?','const double widest = RULE(45, wasOnFillet && isOnFillet, false) ?'),
('const bool mayBeRoot = bend > 0 &&','const bool mayBeRoot = RULE(46, true, false) && bend > 0 &&'),
('if (isBesideThread || (isNear && !IsShownBeside()))','if (RULE(47, isBesideThread, false) || (isNear && !IsShownBeside()))'),
('if (m_isClear && std','if (RULE(48, m_isClear, false) && std'),
])
sub('rendering/CornerNormals.cpp',[
('&& !isAtEdge && Dot(normal, across) < kPlane;','&& !isAtEdge && RULE(60, Dot(normal, across) < kPlane, true);'),
('return isSpeck ?','return RULE(64, isSpeck, false) ?'),
('const float least = cosine > kNearlyAll ?','const float least = RULE(65, cosine > kNearlyAll, false) ?'),
('(less > kBothSides ||','(RULE(66, less > kBothSides, false) ||'),
('return less > kBefore && less + more > kBoth;','return RULE(67, less > kBefore, true) && RULE(68, less + more > kBoth, true);'),
('if (found && !AreAlike(*found, there))','if (RULE(69, found && !AreAlike(*found, there), false))'),
('const float along = mayBeCone ?','const float along = RULE(70, mayBeCone, false) ?'),
('(mayGoOnRound && GoesOnRound(vertex, triangle))','RULE(71, mayGoOnRound && GoesOnRound(vertex, triangle), false)'),
('|| Dot(there, across) > Dot(there, normal));','|| RULE(72, Dot(there, across) > Dot(there, normal), false));'),
('return {found, isAtEdge ? across : Point(), 0};','return {found, RULE(73, isAtEdge, false) ? across : Point(), 0};'),
('if (isHollow && most < kBefore)','if (RULE(74, isHollow && most < kBefore, false))'),
('const float most = 4 * m_tolerance;','const float most = RULE(75, false, true) ? 1e9f : 4 * m_tolerance;'),
('std::clamp','std::clamp'),
('const bool areOfFillet = !isFlat &&','const bool areOfFillet = RULE(76, !isFlat, true) &&'),
('std::max(share, 0.0f));','RULE(77, share < 0, false) ? *flat : *flat + (normal - *flat) * std::max(share, 0.0f));'),
])
sub('workpiece/FindSmoothNormal.cpp',[
('(isLevel ? kStep : kFarthest)','(RULE(62, isLevel, false) ? kStep : kFarthest)'),
('if (m_hasOneBoard || m_radius != 0 || std','if (RULE(63, false, true) || m_hasOneBoard || RULE(61, m_radius != 0, false) || std'),
('if (Dot(normal, frame.beyond) > Dot(normal, frame.normal))','if (RULE(78, Dot(normal, frame.beyond) > Dot(normal, frame.normal), false))'),
])
