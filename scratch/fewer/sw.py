root='/tmp/fewer/src/qdVerifierCore/src/'
files={}
def e(f,a,b,n=1):
    s=files.get(f) or open(root+f).read()
    if s.count(a)!=n: print('MISSING',f,s.count(a),a); return
    files[f]=s.replace(a,b)
T='triangulation/'; R='rendering/'
e(T+'JoinFaces.cpp','const bool isAtWall =\n        ways','const bool isAtWall =\n        !Off(27) && ways')
e('workpiece/FindSmoothNormal.cpp','    surface.DropFillet();','    if (!Off(64)) surface.DropFillet();')
e(T+'HiddenWalls.cpp','            return FindSwept();','            return Off(30) ? std::nullopt : FindSwept();')
e(T+'HiddenWalls.cpp','            WallFinder finder(m_stock, m_axis, place, next, m_clue, m_swept);','if (Off(44)) return std::nullopt;\n            WallFinder finder(m_stock, m_axis, place, next, m_clue, m_swept);')
e(T+'HiddenWalls.cpp','if (!known && isOnTop','if (!Off(67) && !known && isOnTop')
e(T+'CellPatches.cpp','!(divider.HasCrest() && divider.AddValley(stretch))','!(!Off(38) && divider.HasCrest() && divider.AddValley(stretch))')
e(T+'FieldBorders.cpp','    constexpr float kLeast = 0.01f;\n    constexpr float kClear','    if (Off(75)) return false;\n    if (Off(76)) return IsSharp(GetOwnNormal(a), GetOwnNormal(b));\n    constexpr float kLeast = 0.01f;\n    constexpr float kClear')
e(T+'BlockCrossings.cpp','    if (m_sharpNails)\n        AddGrooves','    if (m_sharpNails && !Off(78))\n        AddGrooves')
e(T+'BlockCrossings.cpp','m_sharpNails && low == high ?','!Off(21) && m_sharpNails && low == high ?')
e(T+'BlockSurface.cpp','    const bool isOnStep =','    const bool isOnStep = !Off(66) &&')
e(R+'SurfacePainter.cpp','        if (roundings.HasRoundings())','        if (!Off(45) && roundings.HasRoundings())')
# fields
e(T+'FieldBorders.cpp','    if (m_sight < kSight || known == kUp','    if (Off(53) || m_sight < kSight || known == kUp')
e(T+'FieldBorders.cpp','if (side && (turnsOn','if (!Off(68) && side && (turnsOn')
e(T+'FieldBorders.cpp','    line.isRidge = !isHollow','    line.isRidge = !Off(85) && !isHollow')
e(T+'FieldCell.cpp','        if (!FindCorner(from, to))','        if (Off(33) ? !IsTurned(from.normal, to.normal) : !FindCorner(from, to))')
e(T+'FieldCell.cpp','    int source = wall;','    int source = wall;\n    if (Off(34)) return source;')
e(R+'SurfacePainter.cpp','if (smooth.z < SweptPlaces::kSteep)','if (!Off(65) && smooth.z < SweptPlaces::kSteep)')
e(T+'SweptSection.cpp','        if (highest != i && highest != k)','        if (!Off(36) && highest != i && highest != k)')
for f,s in files.items(): open(root+f,'w').write('#include "Off.h"\n'+('namespace Trial { bool off[200]; int generation; }\n' if 'FieldBorders' in f else '')+s)
