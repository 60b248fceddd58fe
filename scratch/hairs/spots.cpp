// spots A.png B.png: boxes of what differs, clustered roughly
#define STB_IMAGE_IMPLEMENTATION
#include <stb/stb_image.h>
#include <cstdio>
#include <cstdlib>
#include <vector>
#include <algorithm>
// The box of one cluster, from x, y to u, v inclusive, with n differing pixels.
struct B{int x,y,u,v,n;};
int main(int,char**w){int x,y,c;auto*a=stbi_load(w[1],&x,&y,&c,3);auto*b=stbi_load(w[2],&x,&y,&c,3);std::vector<B>s;
// A pixel joins the first box less than 25 pixels away, and boxes that grow together are not
// merged. Both pictures must have the same size, since one index serves both.
for(int j=0;j<y;++j)for(int i=0;i<x;++i){int k=3*(j*x+i);int d=std::max({abs(a[k]-b[k]),abs(a[k+1]-b[k+1]),abs(a[k+2]-b[k+2])});if(d<=30)continue;bool f=false;for(auto&q:s)if(i>q.x-25&&i<q.u+25&&j>q.y-25&&j<q.v+25){q.x=std::min(q.x,i);q.u=std::max(q.u,i);q.y=std::min(q.y,j);q.v=std::max(q.v,j);++q.n;f=true;break;}if(!f)s.push_back({i,j,i,j,1});}
std::sort(s.begin(),s.end(),[](auto&a,auto&b){return a.n>b.n;});for(size_t i=0;i<s.size()&&i<6;++i)printf("%d %d %d %d n=%d\n",s[i].x,s[i].y,s[i].u-s[i].x,s[i].v-s[i].y,s[i].n);}
