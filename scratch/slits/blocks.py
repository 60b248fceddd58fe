p='/work/slits/qdVerifierCore/src/triangulation/BlockSurface.cpp'
s=open(p).read()
s=s.replace("""namespace Verifier::Dual
{
namespace
{
""","""#include <mutex>
#include <sstream>
namespace Verifier::Dual
{
namespace
{
thread_local std::string t_why;
struct Known { std::vector<Vector> v; std::string why; Place first; };
std::mutex s_mutex; std::map<Place, Known> s_known; std::string s_epoch;
void Check(const Place& cell, std::vector<Vector> v, const Place& first)
{
    const char* e = getenv("EPOCH");
    if (!e) return;
    std::lock_guard lock(s_mutex);
    if (s_epoch != e) { s_epoch = e; s_known.clear(); }
    auto [i, isNew] = s_known.try_emplace(cell, Known{v, t_why, first});
    if (isNew || i->second.v == v) return;
    const Known& k = i->second;
    printf("cell %d %d %d blocks %d %d %d / %d %d %d\\n", cell[0], cell[1], cell[2], k.first[0], k.first[1], k.first[2], first[0], first[1], first[2]);
    for (auto& p : k.v) printf("   %.7g %.7g %.7g", p.x, p.y, p.z);
    printf("  %s\\n", k.why.c_str());
    for (auto& p : v) printf("   %.7g %.7g %.7g", p.x, p.y, p.z);
    printf("  %s\\n", t_why.c_str());
}
""",1)
s=s.replace("""        const auto end = static_cast<std::uint32_t>(m_surface.vertices.size());
        m_surface.shared""","""        const auto end = static_cast<std::uint32_t>(m_surface.vertices.size());
        Check(cell + m_firstPoint, {m_surface.vertices.begin() + first, m_surface.vertices.end()}, m_firstPoint);
        m_surface.shared""")
s=s.replace("""void BlockSurfaceBuilder::AddPatch(const Place& cell, unsigned corners)
{""","""void BlockSurfaceBuilder::AddPatch(const Place& cell, unsigned corners)
{
    t_why = "patch";""")
s=s.replace("""    std::vector<Patch> patches = FindPatches(m_crossings, cell);
""","""    std::vector<Patch> patches = FindPatches(m_crossings, cell);
    t_why += " PATCHES" + std::to_string(patches.size());
""")
s=s.replace("""    AddVertex(border ? *border : middle""","""    std::ostringstream o; o << " place " << place.x << " " << place.y << " " << place.z << " walls " << walls.planes.GetCount() << " hasKinds " << hasKinds() << " border " << !!border << " kb " << m_kindBorders.size() << " middle " << !!middle;
    for (auto& c : patch) { auto& e = m_crossings.GetCrossings()[c.crossing]; o << "\\n      end " << e.position.x << " " << e.position.y << " " << e.position.z << " n " << e.normal.x << " " << e.normal.y << " " << e.normal.z << " kind " << std::hex << m_polygons[c.crossing].kind << std::dec; }
    t_why += o.str();
    AddVertex(border ? *border : middle""")
open(p,'w').write(s)
