# dumpjudge.py JUDGESURFACE.cpp: the same with DUMP=folder, which writes the meshes there
import sys
s=open(sys.argv[1]).read()
def put(mark,new,after=True):
    global s
    assert s.count(mark)==1,mark
    s=s.replace(mark,mark+new if after else new+mark)
put('#include <map>\n','#include <cstdio>\n#include <cstdlib>\n')
put('class Judge\n','''void Dump(const std::string& name, const FloatMesh& mesh, const Vector& origin)
{
    const char* folder = std::getenv("DUMP");
    if (!folder) return;
    FILE* f = std::fopen((std::string(folder) + "/" + name).c_str(), "w");
    for (const auto& p : mesh.GetPoints()) std::fprintf(f, "v %.9g %.9g %.9g\\n", p.x - origin.x, p.y - origin.y, p.z - origin.z);
    for (const auto& [a, b, c] : GetCorners(mesh)) std::fprintf(f, "f %u %u %u\\n", a + 1, b + 1, c + 1);
    std::fclose(f);
}

''',False)
put('const MeshPointer whole = m_engine.GetMesh(nullptr, 0, false);\n        if (std::string fault = FindFaultInMesh(*whole); !fault.empty())','',True) if 0 else None
m='const MeshPointer whole = m_engine.GetMesh(nullptr, 0, false);\n        if'
put(m,'') ; s=s.replace(m,m[:-2]+'Dump(m_isRefined ? "whole.fine.obj" : "whole.obj", *whole, m_program.origin);\n        if')
put('m_engine.GetMesh(nullptr, static_cast<float>(tolerance), false);\n','        Dump(m_isRefined ? "reduced.fine.obj" : "reduced.obj", *reduced, m_program.origin);\n')
put('const MeshPointer mesh = m_engine.GetChunkMesh(id, nullptr, 0);\n','            Dump((m_isRefined ? "chunk.fine." : "chunk.") + std::to_string(id) + ".obj", *mesh, m_program.origin);\n')
open(sys.argv[2],'w').write(s)
