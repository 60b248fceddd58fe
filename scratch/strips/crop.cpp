// crop OUT X Y W H SCALE FILE...: the same part of pictures side by side
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdlib>
#include <vector>
int main(int n,char**a){int X=atoi(a[2]),Y=atoi(a[3]),W=atoi(a[4]),H=atoi(a[5]),S=atoi(a[6]),N=n-7;int R=N*(W*S+6);std::vector<unsigned char>o(3ull*R*H*S,255);
for(int f=0;f<N;++f){int x,y,c;auto*p=stbi_load(a[7+f],&x,&y,&c,3);if(!p)continue;for(int j=0;j<H*S;++j)for(int i=0;i<W*S;++i){int u=X+i/S,v=Y+j/S;if(u<x&&v<y)for(int e=0;e<3;++e)o[3ull*(j*R+f*(W*S+6)+i)+e]=p[3*(v*x+u)+e];}free(p);}
stbi_write_png(a[1],R,H*S,3,o.data(),3*R);}
