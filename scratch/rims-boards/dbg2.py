p='/work/rims/qdVerifierCore/src/rendering/SurfacePainter.cpp'
s=open(p).read()
s=s.replace('''        picture.triangles.push_back(painted);
''','''        { static const char* const w = getenv("NEAR"); static const float4_ q(w); //DBG
          if (w && getenv("TRI")) for (int k = 0; k < 3; ++k) { const Point m = places[k]; if (std::abs(m.x - q.x) < q.r && std::abs(m.y - q.y) < q.r && std::abs(m.z - q.z) < q.r) { //DBG
             const auto f = surface.triangles[i].normal; const auto r = normals ? normals->Find(i, k).normal : Point(); const auto sm = FindSmoothNormal(m_workpiece, m, r, normals ? normals->Find(i, k).isOfFillet : false); const auto o1 = places[(k + 1) % 3], o2 = places[(k + 2) % 3]; //DBG
             std::printf("T %.3f,%.3f,%.3f | tri %zu to %.3f,%.3f,%.3f and %.3f,%.3f,%.3f face %.3f,%.3f,%.3f rough %.3f,%.3f,%.3f smooth %.3f,%.3f,%.3f shown %.3f,%.3f,%.3f\\n", m.x, m.y, m.z, i, o1.x, o1.y, o1.z, o2.x, o2.y, o2.z, f.x, f.y, f.z, r.x, r.y, r.z, sm.x, sm.y, sm.z, painted[k].normal.x, painted[k].normal.y, painted[k].normal.z); } } } //DBG
        picture.triangles.push_back(painted);
''',1)
s=s.replace('''namespace Verifier
{
namespace
{
''','''#include <cstdio> //DBG
namespace Verifier
{
namespace
{
struct float4_ { float x = 0, y = 0, z = 0, r = 0; float4_(const char* w) { if (w) std::sscanf(w, "%f,%f,%f,%f", &x, &y, &z, &r); } }; //DBG
''',1)
open(p,'w').write(s)
p='/work/rims/qdVerifierCore/src/rendering/PictureEdges.cpp'
s=open(p).read()
s=s.replace('''    return stroke;
}
''','''    { static const char* const w = getenv("NEAR"); static float x, y, z, r; static const int c = w ? std::sscanf(w, "%f,%f,%f,%f", &x, &y, &z, &r) : 0; const Point m = (a.edge[0] + a.edge[1]) / 2; //DBG
      if (c && square > 0.01f && std::abs(m.x - x) < r && std::abs(m.y - y) < r && std::abs(m.z - z) < r) std::printf("S %.3f,%.3f,%.3f to %.3f,%.3f,%.3f square %.3f %s -> %.3f | a %.3f,%.3f,%.3f  %.3f,%.3f,%.3f b %.3f,%.3f,%.3f  %.3f,%.3f,%.3f\\n", a.edge[0].x, a.edge[0].y, a.edge[0].z, a.edge[1].x, a.edge[1].y, a.edge[1].z, square, isHollow ? "hollow" : "ridge", stroke.sharpness, //DBG
        a.normals[0].x, a.normals[0].y, a.normals[0].z, a.normals[1].x, a.normals[1].y, a.normals[1].z, b.normals[0].x, b.normals[0].y, b.normals[0].z, b.normals[1].x, b.normals[1].y, b.normals[1].z); } //DBG
    return stroke;
}
''',1)
s=s.replace('#include <numbers>','#include <cstdio> //DBG\n#include <numbers>',1)
open(p,'w').write(s)
