// rim FILE.tri: thorns of rims: where a line between kinds or at a sharp edge turns back on itself within a few nails
#include <cstdio>
#include <cstdlib>
#include <cmath>
#include <vector>
#include <array>
#include <map>
#include <unordered_map>
#include <algorithm>
#include <cstdint>
#include <cstring>
#include <string>
struct V{float x,y,z;}; V operator-(V a,V b){return{a.x-b.x,a.y-b.y,a.z-b.z};} V operator+(V a,V b){return{a.x+b.x,a.y+b.y,a.z+b.z};}
double dot(V a,V b){return (double)a.x*b.x+(double)a.y*b.y+(double)a.z*b.z;} V cross(V a,V b){return{a.y*b.z-a.z*b.y,a.z*b.x-a.x*b.z,a.x*b.y-a.y*b.x};} double len(V a){return std::sqrt(dot(a,a));}
struct H{size_t operator()(const std::array<uint32_t,3>&a)const{return a[0]*73856093u^a[1]*19349663u^a[2]*83492791u;}};
// v holds distinct points, and t three indices into it and a kind. ids finds a point's index by
// the bits of its coordinates.
int main(int n,char**a){FILE*f=fopen(a[1],"rb");if(!f)return 2;std::vector<V> v;std::vector<std::array<uint32_t,4>> t;float prec=0;std::unordered_map<std::array<uint32_t,3>,uint32_t,H> ids;
 // Blocks repeat the corners on their borders. Merging equal ones lets edges pair up across
 // blocks. Adding zero turns -0 into +0, which would otherwise differ in bits. m maps a block's
 // own index to the merged one.
 int32_t h[3];while(fread(h,4,3,f)==3){float p[4];(void)!fread(p,4,4,f);prec=p[3];std::vector<V>c(h[1]);(void)!fread(c.data(),12,c.size(),f);std::vector<uint32_t> m(h[1]);for(int i=0;i<h[1];++i){V q=c[i]+V{0,0,0};std::array<uint32_t,3>k;memcpy(k.data(),&q,12);auto[it,isNew]=ids.try_emplace(k,v.size());if(isNew)v.push_back(q);m[i]=it->second;}
  std::vector<std::array<uint32_t,4>>s(h[2]);(void)!fread(s.data(),16,s.size(),f);for(auto&e:s)t.push_back({m[e[0]],m[e[1]],m[e[2]],e[3]});}
 // Normals keep their length, twice the area, which serves below to tell tiny triangles.
 std::vector<V> nn(t.size());for(size_t i=0;i<t.size();++i){nn[i]=cross(v[t[i][1]]-v[t[i][0]],v[t[i][2]]-v[t[i][0]]);}
 // The smaller index goes into the upper half of the key, so both directions of an edge meet in
 // one entry. A third triangle at an edge replaces the second. Edges whose ends were merged into
 // one point are skipped.
 std::unordered_map<uint64_t,std::pair<int,int>> e;for(size_t i=0;i<t.size();++i){for(int k=0;k<3;++k){uint32_t p=t[i][k],q=t[i][(k+1)%3];if(p==q)continue;auto&x=e.try_emplace(uint64_t(std::min(p,q))<<32|std::max(p,q),std::pair(-1,-1)).first->second;(x.first<0?x.first:x.second)=i;}}
 // A rim edge parts two kinds, or two faces whose normals are more than about 37 degrees apart
 // (cosine under 0.8). Tiny triangles don't count as sharp, since their normals are mostly
 // rounding. c lists for a corner the other ends of its rim edges.
 std::unordered_map<uint32_t,std::vector<uint32_t>> c;for(auto&[k,x]:e){if(x.second<0)continue;double l=len(nn[x.first])*len(nn[x.second]);double tiny=1e-4*prec*prec;bool sharp=len(nn[x.first])>tiny&&len(nn[x.second])>tiny&&dot(nn[x.first],nn[x.second])<0.8*l;if(t[x.first][3]!=t[x.second][3]||sharp){c[k>>32].push_back(k&0xffffffff);c[k&0xffffffff].push_back(k>>32);}}
 // Degrees by which the line changes direction at q: 0 goes straight on, 180 turns back. The clamp
 // keeps rounding from pushing acos out of its range.
 auto turn=[&](uint32_t p,uint32_t q,uint32_t r){V a=v[q]-v[p],b=v[r]-v[q];return std::acos(std::clamp(dot(a,b)/(len(a)*len(b)),-1.,1.))*57.3;};
 struct F{double s;V p;double a,b,c;};std::vector<F> found;
 // Takes just corners with two rim edges, where the line doesn't branch or end. Both edges must be
 // 0.2 to 4 nails long and the turn at least 70 degrees.
 for(auto&[q,x]:c){if(x.size()!=2)continue;uint32_t p=x[0],r=x[1];double l1=len(v[p]-v[q]),l2=len(v[r]-v[q]);if(std::max(l1,l2)>4*prec||std::min(l1,l2)<0.2*prec)continue;double m=turn(p,q,r);if(m<70)continue;
  // The turn at neighbour o, going on to its other end w, or 0 where the line branches or ends
  // there.
  auto side=[&](uint32_t o){auto it=c.find(o);double b=0;if(it->second.size()!=2)return 0.;uint32_t w=it->second[0]==q?it->second[1]:it->second[0];return turn(q,o,w);};
  // A thorn also bends at its foot, which sets it apart from a plain corner: one neighbour must
  // turn by 35 degrees, and the other by 25 if the line runs on through both. A turn of 120 with
  // both edges one nail long has height cos 30 = 0.87 and scores 0.87 * 120 / 90 = 1.15. c[p] and
  // c[r] already exist, so nothing is inserted while the loop walks c.
  double sp=side(p),sr=side(r);if(std::max(sp,sr)<35||std::min(sp,sr)<(c[p].size()==2&&c[r].size()==2?25:0))continue; double height=std::min(l1,l2)*std::cos((180-m)/2/57.3)/prec;if(height<0.25)continue;found.push_back({height*m/90,v[q],m,sp,sr});}
 std::sort(found.begin(),found.end(),[](auto&a,auto&b){return a.s>b.s;});for(auto&x:found)printf("%.2f at %.3f,%.3f,%.3f turn %.0f beside %.0f %.0f\n",x.s,x.p.x,x.p.y,x.p.z,x.a,x.b,x.c);}
