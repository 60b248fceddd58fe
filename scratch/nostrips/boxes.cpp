/*
 * Reads a file of picture pieces and prints the boxes that hold a given x and y, with 0.3 to
 * spare. Each piece is a box and two arrays with their lengths in front, which must be read in
 * full to reach the next piece.
 */
#include "qdVerifierCore/src/rendering/StockPicture.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier;
int main(int n, char** a)
{
    const float x=atof(a[2]),y=atof(a[3]),z=atof(a[4]);
    FILE* f=fopen(a[1],"rb"); const auto read=[f](auto& v){ if(fread((void*)&v,sizeof v,1,f)!=1) exit(3); };
    bool s; read(s); std::size_t count; read(count);
    for(std::size_t i=0;i<count;++i){ StockPicture::Piece p; read(p.box); std::size_t k; read(k); Picture t(k); if(k&&!fread((void*)t.data(),sizeof t[0],k,f)) return 4; read(k); StockPicture::Edges e(k); if(k&&!fread((void*)e.data(),sizeof e[0],k,f)) return 5;
        if (x>=p.box.min.x-0.3 && x<=p.box.max.x+0.3 && y>=p.box.min.y-0.3 && y<=p.box.max.y+0.3) printf("piece %zu %g..%g %g..%g %g..%g\n", i,p.box.min.x,p.box.max.x,p.box.min.y,p.box.max.y,p.box.min.z,p.box.max.z); }
}
