/*
 * Looks for pixels of four exact marker colours in pictures and gathers enlarged cutouts of the
 * places on sheets. For each picture with marks it prints the counts, the places and the numbers
 * of their tiles. The tiles of all pictures go into one list, which is written at the end, 18 to a
 * sheet.
 */
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <cstdio>
#include <vector>
#include <string>
#include <cstring>
#include <cstdlib>
// marks OUT.png MAXCOLOR FILE...
int main(int n,char**a){
 const int W=210,H=158,Z=2,C=3; std::vector<std::vector<unsigned char>> tiles; int most=atoi(a[2]);
 for(int f=3;f<n;++f){int w,h,c;unsigned char*p=stbi_load(a[f],&w,&h,&c,3); if(!p)continue;
  std::vector<char> m(w*h); int counts[4]{};
  for(int i=0;i<w*h;++i){unsigned char*q=p+3*i; int k=q[0]==255&&q[2]==1?(q[1]==0?1:q[1]==120?2:0):q[0]==1?(q[1]==230&&q[2]==1?3:q[1]==255&&q[2]==255?4:0):0; m[i]=k; if(k)++counts[k-1];}
  int t=0; if(counts[0]+counts[1]+counts[2]+counts[3]) {printf("%s red %d orange %d green %d cyan %d:",a[f],counts[0],counts[1],counts[2],counts[3]);
  // Colours above MAXCOLOR are counted but start no tile.
  for(int y=0;y<h;++y)for(int x=0;x<w;++x)if(m[y*w+x]&&m[y*w+x]<=most){
    // The cutout is pushed back inside the picture, which must be at least W by H: a mark at
    // 100,50 gives the corner 0,30.
    int x0=std::min(std::max(0,x-W/2),w-W),y0=std::min(std::max(0,y-20),h-H); printf(" %d,%d",x,y);++t;
    std::vector<unsigned char> s(W*Z*H*Z*3); for(int v=0;v<H*Z;++v)for(int u=0;u<W*Z;++u)memcpy(&s[3*(v*W*Z+u)],p+3*((y0+v/Z)*w+x0+u/Z),3);
    for(int u=0;u<W*Z;++u)memset(&s[3*u],0,3); for(int v=0;v<H*Z;++v)memset(&s[3*v*W*Z],0,3);
    // Marks inside the cutout are wiped, so a cluster gives one tile instead of one for each
    // pixel.
    tiles.push_back(s); for(int v=y0;v<y0+H;++v)for(int u=x0;u<x0+W;++u)m[v*w+u]=0; }
  printf(" -> tiles %zu..%zu\n",tiles.size()-t,tiles.size()-1);}
  stbi_image_free(p);}
 const int P=18; for(size_t s=0;s*P<tiles.size();++s){ int cnt=std::min<int>(P,tiles.size()-s*P),cols=C,rows=(cnt+cols-1)/cols; std::vector<unsigned char> o(cols*W*Z*rows*H*Z*3,255);
  // Places left over in the last row stay white.
  for(int i=0;i<cnt;++i)for(int v=0;v<H*Z;++v)memcpy(&o[3*(((i/cols)*H*Z+v)*cols*W*Z+(i%cols)*W*Z)],&tiles[s*P+i][3*v*W*Z],3*W*Z);
  stbi_write_png((std::string(a[1])+"."+std::to_string(s)+".png").c_str(),cols*W*Z,rows*H*Z,3,o.data(),cols*W*Z*3);}
}
