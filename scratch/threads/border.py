p='/work/threads/qdVerifierCore/src/rendering/CornerNormals.cpp'
s=open(p).read()
s=s.replace('''    const auto isBefore = [&](std::uint32_t each)
    { return Dot(normal - m_surface.triangles[each].normal, turn) > kLeast * Dot(turn, turn); };
    const auto hasTurned = [&](std::uint32_t corner) { return std::ranges::any_of(GetTrianglesAt(corner), isBefore); };
''','''    const auto isBefore = [&](const Point& other) { return Dot(normal - other, turn) > kLeast * Dot(turn, turn); };
    const auto hasTurned = [&](std::uint32_t corner)
    {
        const Point& place = m_surface.vertices[corner];
        return std::ranges::any_of(GetTrianglesAt(corner), isBefore, [&](std::uint32_t each) { return m_surface.triangles[each].normal; }) ||
            (!m_isInside[corner] && isBefore(Normalized(FindSurfaceData(m_workpiece, place + (place - m_surface.vertices[vertex]), normal).normal)));
    };
''')
s=s.replace('float precision)\n    : m_surface(surface), m_edges(edges), m_tolerance(tolerance), m_precision(precision)','const qdvWorkpiece& workpiece)\n    : m_surface(surface), m_edges(edges), m_tolerance(tolerance), m_precision(workpiece.GetPrecision()), m_workpiece(workpiece)')
s=s.replace('#include "qdVerifierGeom/TAl','#include "qdVerifierCore/src/workpiece/FindSurfaceData.h"\n#include "qdVerifierCore/src/workpiece/qdvWorkpiece.h"\n#include "qdVerifierGeom/TAl')
open(p,'w').write(s)
p=p[:-3]+'h'
s=open(p).read()
s=s.replace('float precision);','const qdvWorkpiece& workpiece);').replace('    float m_precision;\n','    float m_precision;\n    const qdvWorkpiece& m_workpiece;\n')
s=s.replace('namespace Verifier\n{\n','namespace Verifier\n{\nclass qdvWorkpiece;\n\n')
open(p,'w').write(s)
p='/work/threads/qdVerifierCore/src/rendering/SurfacePainter.cpp'
s=open(p).read()
s=s.replace('tolerance, m_workpiece.GetPrecision())','tolerance, m_workpiece)')
open(p,'w').write(s)
