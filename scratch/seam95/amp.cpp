// amp IN X Y W H TIMES OUT GAIN: a piece, enlarged, its contrast about its middle pixel's colour multiplied
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <vector>
int main(int n,char**w){int X=atoi(w[2]),Y=atoi(w[3]),W=atoi(w[4]),H=atoi(w[5]),Z=atoi(w[6]),G=atoi(w[8]),x,y,c;auto*a=stbi_load(w[1],&x,&y,&c,3);std::vector<unsigned char>o(3ull*W*Z*H*Z);
int p=Y+H/2,q=X+W/2;if(n>9)sscanf(w[9],"%d,%d",&q,&p);const unsigned char*m=a+3*(p*x+q);printf("%d %d %d\n",m[0],m[1],m[2]);
for(int j=0;j<H*Z;++j)for(int i=0;i<W*Z;++i)for(int e=0;e<3;++e){int sx=X+i/Z,sy=Y+j/Z;int v=sx<x&&sy<y?a[3*(sy*x+sx)+e]:0;o[3ull*(j*W*Z+i)+e]=std::clamp(128+(v-m[e])*G,0,255);}
stbi_write_png(w[7],W*Z,H*Z,3,o.data(),3*W*Z);}
