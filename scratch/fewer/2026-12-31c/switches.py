import re
T='/tmp/fv/qdVerifierCore/src/'
def sub(f,a,b,n=1):
    s=open(T+f).read(); assert s.count(a)==n,(f,a,s.count(a)); s=s.replace(a,b)
    if 'drop.h' not in s: s='#include "/tmp/fv/drop.h"\n'+s
    open(T+f,'w').write(s)
sub('rendering/SmoothBorders.cpp','        JoinCrumbs();\n        FindWays','        if (!Dropped(\'a\')) JoinCrumbs();\n        FindWays')
sub('triangulation/SweptSection.cpp','if (highest != i && highest != k)','if (highest != i && highest != k && !Dropped(\'b\'))')
sub('triangulation/SweptSection.cpp','if (4 * depth >','if (!Dropped(\'c\') && 4 * depth >')
sub('triangulation/FieldCell.cpp','            2 * line->foot.position.z < known','            (Dropped(\'d\') || 2 * line->foot.position.z < known')
sub('triangulation/FieldCell.cpp','known.top.position.z + known.foot.position.z)','known.top.position.z + known.foot.position.z))')
sub('triangulation/FieldCell.cpp','&& 2 * nearest < kSmallestRadius * turn','&& (Dropped(\'e\') || 2 * nearest < kSmallestRadius * turn)')
sub('triangulation/SharpNails.cpp','&& nearest < kFlat &&','&& (Dropped(\'f\') || nearest < kFlat) &&')
sub('triangulation/JoinFaces.cpp','borders.IsUpper(last, nail) && isEdge()','borders.IsUpper(last, nail) && (Dropped(\'g\') || isEdge())')
sub('triangulation/HiddenWalls.cpp','if (const auto side = m_stock.FindInitialSide(m_across, start, end))','if (const auto side = Dropped(\'h\') ? std::nullopt : m_stock.FindInitialSide(m_across, start, end))')
sub('triangulation/FieldCell.cpp','const int source = FindSource(edge);','const int source = Dropped(\'i\') ? edge : FindSource(edge);')
T='/tmp/fv/qdVerifierCore/src/'
f=T+'triangulation/JoinFaces.cpp'
s=open(f).read()
a="isAtWall || (!isOlder && borders.IsUpper"
assert s.count(a)==1
s=s.replace(a,"isAtWall || (!Dropped('n') && !isOlder && borders.IsUpper")
open(f,'w').write(s)
