// tri FILE.s X Y Z R: triangles near a place
#include "qdVerifierCore/src/rendering/StockPicture.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier;
// Walks through a saved picture piece by piece and prints the triangles that have a corner within
// R of the given point.
int main(int n, char** a)
{
    const float x=atof(a[2]),y=atof(a[3]),z=atof(a[4]),r=atof(a[5]);
    FILE* f=fopen(a[1],"rb"); const auto read=[f](auto& v){ if(fread((void*)&v,sizeof v,1,f)!=1) exit(3); };
    bool s; read(s); std::size_t count; read(count);
    // The reads must follow the file's order: box, triangle count, triangles, edge count, edges.
    // The edges are read just to reach the next piece.
    for(std::size_t i=0;i<count;++i){ StockPicture::Piece p; read(p.box); std::size_t k; read(k); Picture t(k); if(k&&!fread((void*)t.data(),sizeof t[0],k,f)) return 4; read(k); StockPicture::Edges e(k); if(k&&!fread((void*)e.data(),sizeof e[0],k,f)) return 5;
        // Numbers start at 1 in each piece and also count the triangles skipped.
        int id=0; for(auto& q:t){ ++id; float m=1e9; for(auto& v:q) m=std::min(m,std::hypot(v.position.x-x,v.position.y-y,v.position.z-z)); if(m>r) continue;
            printf("%zu/%d %02x%02x%02x ",i,id,q[0].color.red,q[0].color.green,q[0].color.blue); for(auto& v:q) printf(" (%.3f %.3f %.3f|%.2f %.2f %.2f)",v.position.x,v.position.y,v.position.z,v.normal.x,v.normal.y,v.normal.z); puts(""); } }
}
