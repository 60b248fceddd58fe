python3 - <<'E'
s=open('/work/meshes/qdVerifierCore/src/chunks/RemoveFromSurface.cpp').read()
s=s.replace("    JoinRegions(surface, edges, isDivided, owners);\n","""    auto show = [&](const char* w) { std::map<int, std::pair<double, AlignedBox>> a; for (std::size_t i = 0; i < owners.size(); ++i) { auto& [x, y, z] = surface.triangles[i].corners; auto& v = surface.vertices; auto& q = a[owners[i]]; q.first += Length(Cross(v[y] - v[x], v[z] - v[x])) / 2; for (auto c : surface.triangles[i].corners) q.second.Extend(v[c]); } for (auto& [k, q] : a) printf("    %s %d: %.2f  %g %g %g to %g %g %g\\n", w, k, q.first, q.second.min.x-1000, q.second.min.y+500, q.second.min.z-2000, q.second.max.x-1000, q.second.max.y+500, q.second.max.z-2000); };
    printf("pass divided %d triangles %zu want %d sel %d\\n", isDivided, owners.size(), ids.size()?*ids.begin():-1, (int)selection); show("nearest");
    JoinRegions(surface, edges, isDivided, owners); show("joined");
""")
s=s.replace("    const auto isInSpace =","    if (borders.IsValid()) printf(\"    borders %g %g %g to %g %g %g\\n\", borders.min.x-1000, borders.min.y+500, borders.min.z-2000, borders.max.x-1000, borders.max.y+500, borders.max.z-2000);\n    const auto isInSpace =")
s=s.replace("#include <map>\n","#include <map>\n#include <cstdio>\n")
open('/tmp/RemoveFromSurface.cpp','w').write(s)
E
./quick.sh /work/desk/meshes/chunks.cpp /tmp/meshes.chunks /tmp/RemoveFromSurface.cpp 2>&1 | grep error
