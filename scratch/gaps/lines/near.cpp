// near OLD NEW OUT.png [SIZE ZOOM COLS FIRST MOST]: every place where pictures of two folders differ, old | new
#define STB_IMAGE_IMPLEMENTATION
#define STB_IMAGE_WRITE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <stb/stb_image_write.h>
#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <string>
#include <vector>
// Gathers differing pixels of equally named pictures into spots, then cuts a window around each
// from both folders and lays the enlarged pairs out on one sheet. Pictures are loaded again for
// the cutting, since only the spots are kept.
int main(int n,char**w){
 auto arg=[&](int i,int d){return n>i?atoi(w[i]):d;}; const int S=arg(4,36),Z=arg(5,6),C=arg(6,4),F=arg(7,0),M=arg(8,32);
 struct Spot{std::string f;int x,y,c,x0,x1,y0,y1;}; std::vector<Spot> all; std::vector<std::string> names; for(auto&f:std::filesystem::directory_iterator(w[2]))names.push_back(f.path().filename()); std::sort(names.begin(),names.end());
 for(auto&f:names){int x,y,u,v,c;auto*a=stbi_load((std::string(w[1])+"/"+f).c_str(),&x,&y,&c,3);auto*b=stbi_load((std::string(w[2])+"/"+f).c_str(),&u,&v,&c,3);if(!a||!b||x!=u){std::printf("%s missing\n",f.c_str());continue;}
  // Pixels differing by more than 12 join the first spot within 8 pixels, if its box stays within
  // S - 4, 32 by default. Rows run downwards, so y0 never changes.
  std::vector<Spot> s;for(int i=0;i<x*y;++i){int m=0;for(int k=0;k<3;++k)m=std::max(m,std::abs(a[3*i+k]-b[3*i+k]));if(m<=12)continue;int X=i%x,Y=i/x;bool in=false;for(auto&t:s)if(X>=t.x0-8&&X<=t.x1+8&&Y<=t.y1+8&&std::max(X,t.x1)-std::min(X,t.x0)<S-4&&Y-t.y0<S-4){t.x0=std::min(t.x0,X);t.x1=std::max(t.x1,X);t.y1=std::max(t.y1,Y);++t.c;in=true;break;}if(!in)s.push_back({f,0,0,1,X,X,Y,Y});}
  // Spots of one pixel are dropped. The clamp keeps the window inside, which needs pictures at
  // least S wide and high.
  for(auto&t:s)if(t.c>1){t.x=std::clamp((t.x0+t.x1)/2-S/2,0,x-S);t.y=std::clamp((t.y0+t.y1)/2-S/2,0,y-S);all.push_back(t);}free(a);free(b);}
 std::printf("%zu spots\n",all.size());all.erase(all.begin(),all.begin()+std::min<int>(F,all.size()));if((int)all.size()>M)all.resize(M);if(all.empty())return 0;
 // By default a window is 36 * 6 = 216 pixels, so the sheet is 4 * (432 + 14) = 1784 wide.
 const int R=(all.size()+C-1)/C,W=C*(2*S*Z+14),H=R*(S*Z+6);std::vector<unsigned char>o(3ull*W*H,255);
 // Dividing by Z repeats each pixel as a Z by Z block.
 for(int i=0;i<(int)all.size();++i){auto&s=all[i];std::printf("%d %s %d,%d %d\n",i+F,s.f.c_str(),s.x+S/2,s.y+S/2,s.c);for(int e=0;e<2;++e){int x,y,c;auto*a=stbi_load((std::string(w[1+e])+"/"+s.f).c_str(),&x,&y,&c,3);for(int j=0;j<S*Z;++j)for(int k=0;k<S*Z;++k)for(int q=0;q<3;++q)o[3ull*((i/C*(S*Z+6)+j)*W+i%C*(2*S*Z+14)+e*(S*Z+2)+k)+q]=a[3*((s.y+j/Z)*x+s.x+k/Z)+q];free(a);}}
 stbi_write_png(w[3],W,H,3,o.data(),3*W);}
