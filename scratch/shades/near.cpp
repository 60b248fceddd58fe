/*
 * Cuts a square around a given point out of several images, enlarges it by repeating pixels, and
 * lays the squares out in one PNG with white gaps.
 */
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <vector>
#include <cstdlib>
#include <algorithm>
// near OUT HALF ZOOM COLUMNS {FILE X Y}...
int main(int n,char**w){int h=atoi(w[2]),z=atoi(w[3]),cols=atoi(w[4]),m=(n-5)/3,W=2*h*z,S=W+6,rows=(m+cols-1)/cols;std::vector<unsigned char>o(3ull*S*cols*S*rows,255);
for(int i=0;i<m;++i){int x,y,c;auto*a=stbi_load(w[5+3*i],&x,&y,&c,3);if(!a)continue;int cx=atoi(w[6+3*i]),cy=atoi(w[7+3*i]);
// Clamping repeats the border pixels where a square sticks out of its image.
for(int j=0;j<W;++j)for(int k=0;k<W;++k){int u=std::clamp(cx-h+k/z,0,x-1),v=std::clamp(cy-h+j/z,0,y-1);for(int e=0;e<3;++e)o[3ull*((i/cols*S+j)*S*cols+i%cols*S+k)+e]=a[3*(v*x+u)+e];}free(a);}
stbi_write_png(w[1],S*cols,S*rows,3,o.data(),3*S*cols);}
