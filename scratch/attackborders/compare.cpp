// compare OFF ON NAILS: areas by colour, patches that shrank, triangles that look backwards, open edges
#include <cstdio>
#include <cmath>
#include <vector>
#include <map>
#include <array>
#include <algorithm>
#include <cstdlib>
#include <numeric>
#include <string>
using P = std::array<float,3>;
// Reads two triangle dumps, pairs the triangles by index and prints what changed from the first to
// the second: moved corners, colours, open edges, backward triangles and areas. Look checks one
// dump by itself and joins neighbours of equal colour into patches; main then measures how much of
// each patch of the first dump keeps its colour in the second. The results mean something only if
// both dumps hold the same triangles in the same order. T is filled straight from the file, so its
// field order is the file format: 24 floats per triangle.
struct T { P p[3], n[3]; P c; float g, a, b; };
static std::vector<T> Read(const char* f){ std::vector<T> v; FILE* h=fopen(f,"rb"); T t; while(fread(&t,sizeof t,1,h)==1) v.push_back(t); fclose(h); return v; }
// The cross product of two sides: its direction follows the winding and its length is twice the
// area.
static P X(const T&t){ P a,b; for(int i=0;i<3;++i){a[i]=t.p[1][i]-t.p[0][i];b[i]=t.p[2][i]-t.p[0][i];} return {a[1]*b[2]-a[2]*b[1],a[2]*b[0]-a[0]*b[2],a[0]*b[1]-a[1]*b[0]}; }
static double L(const P&a){return std::sqrt(double(a[0])*a[0]+double(a[1])*a[1]+double(a[2])*a[2]);}
static double D(const P&a,const P&b){return double(a[0])*b[0]+double(a[1])*b[1]+double(a[2])*b[2];}
struct Info { int bad=0, back=0, flat=0, nan=0; std::vector<int> patch; };
static Info Look(const std::vector<T>& v, float nails)
{
    Info f; std::map<P,int> id; std::map<std::pair<int,int>,std::vector<std::pair<int,int>>> e;
    // Corners get the same number only if their coordinates are exactly equal; a gap of one
    // rounding step makes two corners and so open edges.
    for(size_t i=0;i<v.size();++i){ int k[3]; for(int j=0;j<3;++j){ k[j]=id.emplace(v[i].p[j],id.size()).first->second; for(float x:v[i].p[j]) f.nan+=!std::isfinite(x); for(float x:v[i].n[j]) f.nan+=!std::isfinite(x);}
        // The limit applies to twice the area, so with nails 0.5 it is 0.000025. Flat triangles
        // are not tested for direction, as their normal is mostly rounding noise.
        P x=X(v[i]); double l=L(x); if(l<1e-4*nails*nails) ++f.flat; else { P n{}; for(auto&m:v[i].n) for(int j=0;j<3;++j) n[j]+=m[j]; if(D(x,n)<0) ++f.back; }
        // An edge is stored under its smaller corner number first, with +1 or -1 for the direction
        // in which the triangle runs along it.
        for(int j=0;j<3;++j){ int a=k[j],b=k[(j+1)%3]; if(a==b) continue; e[std::minmax(a,b)].push_back({(int)i,a<b?1:-1}); } }
    std::vector<int> u(v.size()); std::iota(u.begin(),u.end(),0); auto find=[&](int a){while(u[a]!=a)a=u[a]=u[u[a]];return a;};
    // In a closed surface each edge is run equally often both ways and sums to 0. One triangle
    // alone gives 1, two with opposed winding give 2, and both count as open.
    for(auto&[k,s]:e){ int sum=0; for(auto&q:s) sum+=q.second; f.bad+=sum!=0; for(auto&q:s) for(auto&r:s) if(v[q.first].c==v[r.first].c) u[find(q.first)]=find(r.first); }
    for(size_t i=0;i<v.size();++i) f.patch.push_back(find(i));
    return f;
}
// Cosine between the winding normal and the summed corner normals. A triangle without area gives
// 0/0, a NaN, which fails the tests for below 0.
static double B(const T&t){P x=X(t);P m{};for(auto&q:t.n)for(int j=0;j<3;++j)m[j]+=q[j];return D(x,m)/L(x)/std::max(L(m),1e-9);}
int main(int n,char**a)
{
    auto o=Read(a[1]),w=Read(a[2]); float nails=atof(a[3]);
    if(o.size()!=w.size()){ printf("  %zu %zu triangles!\n",o.size(),w.size()); return 1; }
    Info fo=Look(o,nails),fw=Look(w,nails);
    if(n>4) for(size_t i=0;i<o.size();++i) if(L(X(w[i]))>1e-4*nails*nails&&B(w[i])<0&&!(B(o[i])<0&&L(X(o[i]))>1e-4*nails*nails)){ printf("  back %zu: cos %.2f > %.2f area %.3f > %.3f\n",i,B(o[i]),B(w[i]),L(X(o[i]))/2/nails/nails,L(X(w[i]))/2/nails/nails); for(int j=0;j<3;++j) printf("     %.3f %.3f %.3f (%.2f %.2f %.2f) > %.3f %.3f %.3f (%.2f %.2f %.2f)\n",o[i].p[j][0],o[i].p[j][1],o[i].p[j][2],o[i].n[j][0],o[i].n[j][1],o[i].n[j][2],w[i].p[j][0],w[i].p[j][1],w[i].p[j][2],w[i].n[j][0],w[i].n[j][1],w[i].n[j][2]); }
    double most=0; int moved=0,recol=0; std::map<P,std::array<double,2>> area; std::map<int,std::array<double,3>> patch; std::map<int,P> at;
    for(size_t i=0;i<o.size();++i){ for(int j=0;j<3;++j){P d; for(int k=0;k<3;++k)d[k]=o[i].p[j][k]-w[i].p[j][k]; double l=L(d); most=std::max(most,l); moved+=l>0;}
        // The second area is added only where the colour stayed, so q[1] / q[0] is the share of
        // the patch that survived.
        recol+=o[i].c!=w[i].c; double x=L(X(o[i]))/2,y=L(X(w[i]))/2; area[o[i].c][0]+=x; area[w[i].c][1]+=y; auto&q=patch[fo.patch[i]]; q[0]+=x; if(o[i].c==w[i].c) q[1]+=y; at[fo.patch[i]]=o[i].p[0]; }
    printf("  %zu triangles, %d corners moved, farthest %.2f nails, %d recoloured; open %d>%d, backward %d>%d, flat %d>%d, nan %d>%d\n",o.size(),moved,most/nails,recol,fo.bad,fw.bad,fo.back,fw.back,fo.flat,fw.flat,fo.nan,fw.nan);
    // Changes up to 2 percent of the larger area stay silent: 100 to 101 is not printed, 100 to
    // 103 is.
    for(auto&[c,x]:area) if(std::abs(x[1]-x[0])>0.02*std::max(x[0],x[1])) printf("    colour %.2f %.2f %.2f area %.1f > %.1f nails\n",c[0],c[1],c[2],x[0]/nails/nails,x[1]/nails/nails);
    if(n>4) for(auto&[k,q]:patch) if(q[1]==0) printf("  gone %.2f nails at %.2f %.2f %.2f\n",q[0]/nails/nails,at[k][0],at[k][1],at[k][2]);
    int gone=0,shrunk=0; double worst=1; P where{}; double size=0;
    // Patches of half a square nail or less are left out. A patch of 10 that keeps 7 has r = 0.7
    // and counts as shrunk; r = 0 counts as gone and never as the worst.
    for(auto&[k,q]:patch) if(q[0]>0.5*nails*nails){ double r=q[1]/q[0]; gone+=r==0; shrunk+=r>0&&r<0.8; if(r>0&&r<worst) worst=r,where=at[k],size=q[0]/nails/nails; }
    printf("    %zu patches, %d gone, %d shrunk by a fifth, worst %.2f of %.1f nails at %.2f %.2f %.2f\n",patch.size(),gone,shrunk,worst,size,where[0],where[1],where[2]);
}
