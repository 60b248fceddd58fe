// tri JOB x,y,z,r: triangles there with normals at corners
#include "qdVerifierCore/src/rendering/Picture.h"
#include "qdVerifierCore/src/rendering/PictureEdges.h"
#include <cstdio>
#include <string>
using namespace Verifier; using P = cadcam::qdTPoint3d<float>;
int main(int, char** v)
{
    // The file starts with a flag and the number of groups.
    std::vector<Picture::value_type> t; FILE* f = fopen((std::string("/tmp/folds/s/") + v[1]).c_str(), "rb"); bool solid; size_t n, k; fread(&solid, sizeof solid, 1, f), fread(&n, 8, 1, f);
    // Each group holds a box, a counted run of triangles and a counted run of strokes. The
    // triangles of all groups are gathered in t; the strokes are skipped by their size, which must
    // match the file.
    for (size_t i = 0; i < n; ++i) { char box[sizeof(geom::TAlignedBox3<float>)]; fread(box, sizeof box, 1, f); fread(&k, 8, 1, f); const size_t o = t.size(); t.resize(o + k); fread((void*)(t.data() + o), sizeof t[0], k, f); fread(&k, 8, 1, f); fseek(f, k * sizeof(PictureEdges::Stroke), SEEK_CUR); }
    float x, y, z, r; sscanf(v[2], "%f,%f,%f,%f", &x, &y, &z, &r);
    // A triangle counts as there if the mean of its corners is closer than r.
    for (const auto& a : t) if (Length((a[0].position + a[1].position + a[2].position) / 3 - P(x, y, z)) < r)
    {
        // The normal that follows from the order of the corners, printed beside the stored ones so
        // that a disagreement can be seen.
        const P c = Normalized(Cross(a[1].position - a[0].position, a[2].position - a[0].position));
        printf("face %.2f %.2f %.2f:", c.x, c.y, c.z);
        for (const auto& p : a) printf("  (%.2f %.2f %.3f | %.2f %.2f %.2f)", p.position.x, p.position.y, p.position.z, p.normal.x, p.normal.y, p.normal.z);
        puts("");
    }
}
