import re
H='''#include <cstdlib>
#include <cstring>
static bool Trial(char n) { static const char* const t = std::getenv("TRIAL"); return t && std::strchr(t, n); }
'''
def ed(f, *reps):
    p='/work/shorter2/qdVerifierCore/src/'+f; s=open(p).read()
    i=s.index('\nnamespace Verifier')
    s=s[:i+1]+H+s[i+1:]
    for a,b in reps:
        assert s.count(a)==1,(f,a,s.count(a))
        s=s.replace(a,b)
    open(p,'w').write(s)
ed('triangulation/SharpNails.cpp',
 ('if (const auto normal = !found && IsBelowRim() ? FindNormalUpToRim(m_stock, own, m_swept) : std::nullopt)',
  'if (const auto normal = found ? std::nullopt : Trial(\'a\') ? m_swept.FindWallNormal(own.position, own.normal, static_cast<float>(m_spacing)) : IsBelowRim() && !Trial(\'A\') ? FindNormalUpToRim(m_stock, own, m_swept) : std::nullopt)'),
 ('        const std::optional<SweptSection::Beside> side = FindSideOfRidge();\n','        const std::optional<SweptSection::Beside> side = Trial(\'j\') ? std::nullopt : FindSideOfRidge();\n'),
 ('        if (IsSliver())\n','        if (!Trial(\'i\') && IsSliver())\n'))
ed('rendering/CornerNormals.cpp',
 ('        faces[i].normal = LookAround(i);','        faces[i].normal = Trial(\'b\') ? faces[i].normal : LookAround(i);'),
 ('    const float most = 4 * m_tolerance;','    if (Trial(\'f\')) return normal;\n    const float most = 4 * m_tolerance;'),
 ('    if (const std::optional<Point> flat = FindEvenBeside(triangle, corners[corner]))','    if (const std::optional<Point> flat = Trial(\'e\') ? std::nullopt : FindEvenBeside(triangle, corners[corner]))'))
ed('triangulation/BlockSurface.cpp',
 ('    turns.resize(m_surface.vertices.size());\n','    turns.resize(m_surface.vertices.size());\n    if (Trial(\'c\')) return;\n'),
 ('    constexpr float kBehind = -4; // counts so much more','    if (Trial(\'l\')) return m_polygons[patch.rim.front().crossing.crossing].kind;\n    constexpr float kBehind = -4; // counts so much more'))
ed('triangulation/FieldBorders.cpp',
 ('    const Point normal = GetOwnNormal(upper);\n    const bool isSteep','    if (Trial(\'d\')) return std::nullopt;\n    const Point normal = GetOwnNormal(upper);\n    const bool isSteep'))
ed('triangulation/HiddenWalls.cpp',
 ('m_clue.lower ? FindBetweenSurfaces(next, nail, way)','m_clue.lower && !Trial(\'g\') ? FindBetweenSurfaces(next, nail, way)'))
ed('triangulation/FieldCell.cpp',
 ('        if (m_center)\n            AddFan(corners, handle);\n        else','        if (m_center || Trial(\'s\'))\n            AddFan(corners, handle);\n        else'))
ed('triangulation/CellPatches.cpp',
 ('if (ring.size() > 2 && grid.IsSharp())','if (ring.size() > 2 && grid.IsSharp() && !Trial(\'w\'))'))
ed('triangulation/SweptPlaces.cpp',
 ('    std::uint32_t first = last;\n    float lowest','    if (Trial(\'x\')) return last;\n    std::uint32_t first = last;\n    float lowest'))
ed('triangulation/SweptSection.cpp',
 ('    const bool isOnRidge = GetStart()','    if (Trial(\'y\')) return sharp;\n    const bool isOnRidge = GetStart()'))
ed('triangulation/qdvROAMTerrain.cpp',
 ('        MarkNotches(patch, marks);','        if (!Trial(\'p\')) MarkNotches(patch, marks);'))
ed('rendering/SurfacePainter.cpp',
 ('    if (!stroke.isHollow || stroke.sharpness == kOfColors','    if (Trial(\'q\') || !stroke.isHollow || stroke.sharpness == kOfColors'))
