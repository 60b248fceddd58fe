/*
 * Cuts the same S by S square out of each picture, enlarges it Z times and sets the squares side
 * by side, the last 4 columns of each left white.
 */
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdlib>
#include <vector>
int main(int n,char**w){int X=atoi(w[2]),Y=atoi(w[3]),S=atoi(w[4]),Z=atoi(w[5]);int m=n-6;std::vector<unsigned char>o(3ull*m*S*Z*S*Z,255);for(int f=0;f<m;++f){int x,y,c;auto*a=stbi_load(w[6+f],&x,&y,&c,3);if(!a)continue;for(int j=0;j<S*Z;++j)for(int k=0;k<S*Z-4;++k)for(int e=0;e<3;++e){int sx=X+k/Z,sy=Y+j/Z;if(sx<x&&sy<y)o[3ull*(j*m*S*Z+f*S*Z+k)+e]=a[3*(sy*x+sx)+e];}}stbi_write_png(w[1],m*S*Z,S*Z,3,o.data(),0);}
