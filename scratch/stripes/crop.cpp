// crop OUT ZOOM W H x,y FILE...  crops side by side
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdio>
#include <cstdlib>
#include <vector>
// Each picture gets W*Z columns and 6 white ones after them: 206 for W 50 and ZOOM 4.
int main(int n,char**w){int Z=atoi(w[2]),W=atoi(w[3]),H=atoi(w[4]),X,Y;sscanf(w[5],"%d,%d",&X,&Y);int k=n-6;int OW=k*(W*Z+6);std::vector<unsigned char>o(3ull*OW*H*Z,255);
// What can't be loaded or lies beyond the right or lower border stays white.
for(int f=0;f<k;++f){int x,y,c;auto*a=stbi_load(w[6+f],&x,&y,&c,3);if(!a)continue;for(int j=0;j<H*Z;++j)for(int i=0;i<W*Z;++i){int sx=X+i/Z,sy=Y+j/Z;if(sx<x&&sy<y)for(int e=0;e<3;++e)o[3ull*(j*OW+f*(W*Z+6)+i)+e]=a[3*(sy*x+sx)+e];}free(a);}stbi_write_png(w[1],OW,H*Z,3,o.data(),3*OW);}
