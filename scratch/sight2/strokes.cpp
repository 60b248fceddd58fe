/*
 * Prints the strokes of a binary dump whose first end lies within the radius of a place, measured
 * along each axis by itself.
 */
#include "qdVerifierCore/src/rendering/StockPicture.h"
#include <cstdio>
#include <cstdlib>
using namespace Verifier;
// strokes JOB x y z radius: those near a place
int main(int n,char**a){ FILE*f=fopen(a[1],"rb"); auto rd=[&](auto&v){ if(fread(&v,sizeof v,1,f)!=1) exit(3);}; bool s; rd(s); size_t c; rd(c); double x=atof(a[2]),y=atof(a[3]),z=atof(a[4]),r=atof(a[5]);
 // Box, picture values and strokes follow one another as raw bytes, so these types must have the
 // layout of the program that wrote them.
 for(size_t i=0;i<c;++i){ StockPicture::Piece p; rd(p.box); size_t k; rd(k); fseek(f,k*sizeof(Picture::value_type),SEEK_CUR); rd(k); for(size_t j=0;j<k;++j){ PictureEdges::Stroke t{}; if(fread((void*)&t,sizeof t,1,f)!=1) exit(4); auto&e=t.edge; if(std::abs(e[0].x-x)<r&&std::abs(e[0].y-y)<r&&std::abs(e[0].z-z)<r) printf("%.3f %.3f %.3f  %.3f %.3f %.3f len %.2f sharp %.2f hollow %d strength %.2f %.2f\n",e[0].x,e[0].y,e[0].z,e[1].x,e[1].y,e[1].z,t.length,t.sharpness,t.isHollow,t.strength[0],t.strength[1]); } } }
