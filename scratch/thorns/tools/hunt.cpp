// hunt COARSE FINE [LIMIT=0.3]: corners of the coarse surface that lie farther than so many of its nail distances from the fine one
#include <cstdio>
#include <cstdlib>
#include <cmath>
#include <vector>
#include <array>
#include <unordered_map>
#include <algorithm>
#include <cstdint>
#include <string>
struct V{double x,y,z;}; V operator-(V a,V b){return{a.x-b.x,a.y-b.y,a.z-b.z};} V operator+(V a,V b){return{a.x+b.x,a.y+b.y,a.z+b.z};} V operator*(V a,double s){return{a.x*s,a.y*s,a.z*s};}
double dot(V a,V b){return a.x*b.x+a.y*b.y+a.z*b.z;} V cross(V a,V b){return{a.y*b.z-a.z*b.y,a.z*b.x-a.x*b.z,a.x*b.y-a.y*b.x};}
// A surface as corners and triangles, the latter three indices into v. prec is the nail distance
// of the last block read.
struct S{std::vector<V> v; std::vector<std::array<uint32_t,3>> t; float prec=0;};
// A file is a row of blocks: a mark, the numbers of corners and triangles, four floats of which
// the last is the nail distance, then corners and indices. Indices count from the start of their
// block, so o shifts them to where its corners land in v. A file that won't open exits with 2, a
// wrong mark with 3.
S load(const char*n){S s;FILE*f=fopen(n,"rb");if(!f)exit(2);int32_t h[3];while(fread(h,4,3,f)==3){if(h[0]!=0x7777)exit(3);float p[4];(void)!fread(p,4,4,f);s.prec=p[3];uint32_t o=s.v.size();std::vector<float>c(3*h[1]);(void)!fread(c.data(),4,c.size(),f);for(int i=0;i<h[1];++i)s.v.push_back({c[3*i],c[3*i+1],c[3*i+2]});std::vector<uint32_t>t(3*h[2]);(void)!fread(t.data(),4,t.size(),f);for(int i=0;i<h[2];++i)s.t.push_back({o+t[3*i],o+t[3*i+1],o+t[3*i+2]});}fclose(f);return s;}
// The point of triangle abc nearest to p. Corners and edges are tried first; if p lies beyond none
// of them, va, vb and vc weigh the corners for a point inside. With a = (0,0,0), b = (2,0,0), c =
// (0,2,0) and p = (1,-1,0), d1 = 2, d3 = -2 and vc = -8, so edge ab gives a + ab * 2/4 = (1,0,0).
V closest(V p,V a,V b,V c){V ab=b-a,ac=c-a,ap=p-a;double d1=dot(ab,ap),d2=dot(ac,ap);if(d1<=0&&d2<=0)return a;V bp=p-b;double d3=dot(ab,bp),d4=dot(ac,bp);if(d3>=0&&d4<=d3)return b;double vc=d1*d4-d3*d2;if(vc<=0&&d1>=0&&d3<=0)return a+ab*(d1/(d1-d3));V cp=p-c;double d5=dot(ab,cp),d6=dot(ac,cp);if(d6>=0&&d5<=d6)return c;double vb=d5*d2-d1*d6;if(vb<=0&&d2>=0&&d6<=0)return a+ac*(d2/(d2-d6));double va=d3*d6-d5*d4;if(va<=0&&d4-d3>=0&&d5-d6>=0)return b+(c-b)*((d4-d3)/((d4-d3)+(d5-d6)));double q=1/(va+vb+vc);return a+ab*(vb*q)+ac*(vc*q);}
int main(int n,char**a){S c=load(a[1]),f=load(a[2]);double lim=n>3?atof(a[3]):0.3;double s=c.prec;
 // Cells are one nail distance of the coarse surface wide. The key packs three cell numbers in
 // base 200000, so they must lie from -100000 to 99999 to stay distinct. floor keeps cells equally
 // wide across zero, where a plain cast would join two.
 std::unordered_map<int64_t,std::vector<uint32_t>> g;auto key=[&](int x,int y,int z){return (int64_t(x+100000)*200000+(y+100000))*200000+(z+100000);};auto cell=[&](double v){return int(std::floor(v/s));};
 // Files a triangle under every cell its bounding box touches. The number of cells is worked out
 // in double, as int could overflow, and a triangle over 200000 cells is left out of the grid.
 for(uint32_t i=0;i<f.t.size();++i){V p=f.v[f.t[i][0]],q=f.v[f.t[i][1]],r=f.v[f.t[i][2]];auto mm=[&](double x,double y,double z){return std::pair(cell(std::min({x,y,z})),cell(std::max({x,y,z})));};auto[x0,x1]=mm(p.x,q.x,r.x);auto[y0,y1]=mm(p.y,q.y,r.y);auto[z0,z1]=mm(p.z,q.z,r.z);if((double)(x1-x0+1)*(y1-y0+1)*(z1-z0+1)>200000)continue;for(int x=x0;x<=x1;++x)for(int y=y0;y<=y1;++y)for(int z=z0;z<=z1;++z)g[key(x,y,z)].push_back(i);}
 // Corners that no triangle uses keep distance 0 and so aren't listed.
 std::vector<double> d(c.v.size(),0);std::vector<char> used(c.v.size());for(auto&t:c.t)for(auto i:t)used[i]=1;
 // The 27 cells around a corner hold whatever filed triangle lies within one nail distance.
 // Triangles that share the nearest edge or corner tie; among them the one with the greatest
 // height over its plane gives the sign, as it tells inside from outside most clearly. With
 // nothing near, best stays 1e9 and the corner ranks as very far.
 for(size_t i=0;i<c.v.size();++i)if(used[i]){V p=c.v[i];double best=1e9,side=0;for(int x=-1;x<=1;++x)for(int y=-1;y<=1;++y)for(int z=-1;z<=1;++z){auto it=g.find(key(cell(p.x)+x,cell(p.y)+y,cell(p.z)+z));if(it==g.end())continue;for(uint32_t k:it->second){auto&t=f.t[k];V q=closest(p,f.v[t[0]],f.v[t[1]],f.v[t[2]]);V w=p-q;double e=std::sqrt(dot(w,w));V m=cross(f.v[t[1]]-f.v[t[0]],f.v[t[2]]-f.v[t[0]]);double l=std::sqrt(dot(m,m));if(l==0)continue;double h=dot(w,m)/l;if(e<best-1e-6*s||(e<best+1e-6*s&&std::abs(h)>std::abs(side)))best=std::min(best,e),side=h;}}d[i]=std::copysign(best/s,side);}
 // neighbours
 std::vector<double> least(c.v.size(),1e9);for(auto&t:c.t)for(int k=0;k<3;++k){uint32_t i=t[k];for(int m=1;m<3;++m)least[i]=std::min(least[i],std::abs(d[t[(k+m)%3]]));}
 // Farthest first, so that the loop below meets the worst corner of a place before its neighbours.
 std::vector<uint32_t> o;for(uint32_t i=0;i<c.v.size();++i)if(std::abs(d[i])>lim)o.push_back(i);std::sort(o.begin(),o.end(),[&](auto x,auto y){return std::abs(d[x])>std::abs(d[y]);});
 // A corner within 3 nail distances of a place already printed is skipped. cnt includes the corner
 // itself, so a lone thorn shows 1.
 std::vector<V> seen;for(uint32_t i:o){V p=c.v[i];bool near=false;int cnt=0;for(V q:seen)if(dot(p-q,p-q)<9*s*s)near=true;if(near)continue;for(uint32_t j:o){V w=c.v[j]-p;if(dot(w,w)<9*s*s)++cnt;}seen.push_back(p);printf("%s %.2f at %.3f,%.3f,%.3f around %d\n",d[i]>0?"OUT":"in ",std::abs(d[i]),p.x,p.y,p.z,cnt);}
 printf("%zu corners, %zu places, %zu of %zu\n",o.size(),seen.size(),o.size(),c.v.size());}
