// search.cpp: how near searches of the contact on a helix come, for random mills with rounded corners
#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstdlib>
#include <functional>
#include <random>
#include <vector>
using namespace std;
// Where a mill of radius R and corner radius c touches what it leaves while it sinks with slope k:
// b is the distance sideways from the path, D the squared distance from the mill's axis. At angle
// a the corner has slope tan(a), and its part along the path must equal k, so the cosine of the
// heading is k / tan(a). The curve runs from a = atan(k), where b is 0, to the widest place, where
// b is R.
struct Curve { double R,c,k; vector<double> b,D;
  Curve(double R,double c,double k):R(R),c(c),k(k){ double a0=atan(k); for(int i=0;i<=3000;++i){ double t=i/3000.; double a=a0+(M_PI/2-a0)*t; double d=R-c+c*sin(a), cb=i==3000?0:min(1.,k/tan(a)); b.push_back(d*sqrt(1-cb*cb)); D.push_back(d*d);} }
  double operator()(double x) const { x=min(abs(x),R); auto j=lower_bound(b.begin(),b.end(),x)-b.begin(); if(j==0) return D[0]; if(j>=(int)b.size()) return R*R; double u=(x-b[j-1])/max(b[j]-b[j-1],1e-300); return D[j-1]+(D[j]-D[j-1])*u; } };
// Smaller root b of 2rb = r*r - s*s + D with D = A + B*b*b, for a nail at s from the helix's axis
// and a path of radius r. With the square root in the divisor it also works for B = 0, where it
// gives q / (2r).
double solve(double r,double s,double A,double B){ double q=r*r-s*s+A; return q/(r+sqrt(max(0.,r*r-B*q))); }
double wide(const Curve&f,double r,double s,int n){ double R=f.R,q=f(0)/R/R,D=0; for(int i=0;i<n;++i){ double b=clamp(solve(r,s,q*R*R,1-q),-R,R); D=f(b); q=clamp((D-b*b)/max(R*R-b*b,1e-30),0.,1.);} return D; }
// The ellipse goes through the last two points found, starting with the curve's two ends. If they
// are too close together, the old B stays.
double two(const Curve&f,double r,double s,int n){ double R=f.R,D0=f(0),D=0,b1=R,D1=R*R,A=D0,B=(R*R-D0)/R/R; for(int i=0;i<n;++i){ double b=clamp(solve(r,s,A,B),-R,R); D=f(b); double g=b*b-b1*b1; if(abs(g)>1e-9) B=clamp((D-D1)/g,0.,1e9); A=D-B*b*b; b1=b; D1=D;} return D; }
// regula falsi of r(b)=2rb-(r2-s2)-D between r-s and the widest, with ellipses through both ends
double bracket(const Curve&f,double r,double s,int n){ double R=f.R; double lo=r-s, hi=R, Dlo=f(lo), Dhi=R*R, D=Dlo; for(int i=1;i<n;++i){ double g=hi*hi-lo*lo; double B=abs(g)>1e-9?(Dhi-Dlo)/g:0, A=Dlo-B*lo*lo; double b=clamp(solve(r,s,A,B),min(lo,hi),max(lo,hi)); D=f(b); if(2*r*b-(r*r-s*s)-D<0) lo=b,Dlo=D; else hi=b,Dhi=D; } return D; }
double plain(const Curve&f,double r,double s,int n){ double b=r-s,D=0; for(int i=0;i<n;++i){ D=f(b); b=min(f.R,(r*r-s*s+D)/2/r);} return D; }
struct Table{ double S0,inv; vector<double> b; int N; };
// Inverts the relation: a given b is the contact for one distance s. The walk starts at b = -R,
// where s is r + R, and ends as soon as s stops falling, so that one s has one b.
Table make(const Curve&f,double r,int N,int M){ double R=f.R; Table t; t.N=N; t.b.assign(N+2,0); double far=r+R; // walk
 vector<double> bs,S; for(int j=0;j<=M;++j){ double b=-R+2*R*j/M; double v=sqrt(max(0.,r*r-2*r*b+f(b))); if(j&&v>=S.back()) break; bs.push_back(b); S.push_back(v);} 
 t.S0=S.back(); t.inv=N/(far-t.S0); size_t j=0; for(int i=N;i>=0;--i){ double v=t.S0+i/t.inv; while(j+2<S.size()&&S[j+1]>v) ++j; double u=(S[j]-v)/(S[j]-S[j+1]); t.b[i]=bs[j]+(bs[j+1]-bs[j])*clamp(u,0.,1.);} t.b[N+1]=t.b[N]; return t; }
// The table is kept between calls. r and R are compared besides the address, since main's curves
// may come to lie at the same one.
double table(const Curve&f,double r,double s,int n){ static const Curve* last=0; static double lr=0,lR=0; static int ln=0; static Table t; if(last!=&f||lr!=r||ln!=n||lR!=f.R){ t=make(f,r,8*n,8*n); last=&f; lr=r; ln=n; lR=f.R; } double x=clamp((s-t.S0)*t.inv,0.,(double)t.N); int i=min((int)x,t.N-1); double b=t.b[i]+(t.b[i+1]-t.b[i])*(x-i); return f(b); }
// Splits the curve from b = -R to R into 2M arcs, puts an ellipse through the ends of each, and
// keeps the answer of the last arc that starts no nearer than s. The walk also ends where B*b0
// reaches r, since s would grow again from there.
double ellipses(const Curve&f,double r,double s,int M){ double R=f.R; double a0=atan(f.k),D=0; bool any=false; auto at=[&](int j,double&b,double&D){ double t=abs(j)/double(M); double a=a0+(M_PI/2-a0)*t; double d=R-f.c+f.c*sin(a), cb=abs(j)==M?0:min(1.,f.k/tan(a)); b=d*sqrt(1-cb*cb)*(j<0?-1:1); D=d*d; };
 for(int j=-M;j<M;++j){ double b0,D0,b1,D1; at(j,b0,D0); at(j+1,b1,D1); double g=b1*b1-b0*b0, B=(D1-D0)/g, A=D0-B*b0*b0; double S=r*r-2*r*b0+D0; if(any&&(S<s*s||B*b0>=r)) break; any=true; double b=solve(r,s,A,B); D=A+B*b*b; } return D; }
struct Nodes{ const Curve*f=0; double k=0,R=0; int M=0; vector<double> b,D; };
// Spaces the nodes evenly by the larger of two turns, that of the corner's angle and that of the
// heading. The t*t makes the fine steps smallest near atan(k), where the heading turns fastest.
const Nodes& nodes(const Curve&f,int M){ static Nodes n; if(n.f==&f&&n.M==M&&n.k==f.k&&n.R==f.R) return n; n={&f,f.k,f.R,M}; double a0=atan(f.k); vector<double> T{0},A{a0}; double la=a0,lb=0; int K=4000; for(int i=1;i<=K;++i){ double t=i/double(K); double a=a0+(M_PI/2-a0)*t*t, be=i==K?M_PI/2:acos(min(1.,f.k/tan(a))); T.push_back(T.back()+max(a-la,be-lb)); A.push_back(a); la=a; lb=be; }
 for(int j=-M;j<=M;++j){ double t=T.back()*abs(j)/M; int i=lower_bound(T.begin(),T.end(),t-1e-12)-T.begin(); i=min(i,K); double a=A[i],d=f.R-f.c+f.c*sin(a),cb=abs(j)==M?0:min(1.,f.k/tan(a)); n.b.push_back(d*sqrt(1-cb*cb)*(j<0?-1:1)); n.D.push_back(d*d);} return n; }
// Walks the arcs as ellipses does, but between these nodes, then does L lookups on the curve
// itself.
template<int L> double turns(const Curve&f,double r,double s,int M){ const Nodes&n=nodes(f,M); double D=0,b=0; bool any=false;
 for(int j=0;j<2*M;++j){ double b0=n.b[j],D0=n.D[j],b1=n.b[j+1],D1=n.D[j+1]; double g=b1*b1-b0*b0, B=(D1-D0)/g, A=D0-B*b0*b0; double S=r*r-2*r*b0+D0; if(any&&(S<s*s||B*b0>=r)) break; any=true; b=solve(r,s,A,B); b=clamp(b,b0,b1); D=A+B*b*b; }
 for(int l=0;l<L;++l){ if(l) b=clamp((r*r-s*s+D)/2/r,-f.R,f.R); D=f(b);} return D; }
struct Bad{double e,R,c,r,k,s,p;};
int main(){ struct{const char*n;double(*f)(const Curve&,double,double,int);} ms[]={{"turns",turns<0>},{"turns+find",turns<1>},{"turns+2",turns<2>},{"ellipses",ellipses},{"table*8",table},{"wide",wide},{"two",two},{"bracket",bracket},{"plain",plain}};
 // The generator starts afresh with the same seed, so all methods and counts meet the same 400
 // mills.
 for(auto&m:ms) for(int n:{1,2,3,4,8,16}){ mt19937 g(1); auto U=[&](double a,double b){return a+(b-a)*(g()%100001)/100000.;}; vector<Bad> bad; int over=0,over3=0;
  for(int t=0;t<400;++t){ double R=U(2,8),c=U(0.1,R*0.9),r=U(0.3,12),k=pow(10,U(-2.5,0.3)); Curve f(R,c,k); Bad w{-1};
   auto h=[&](double d){ if(d>R*(1+1e-9)) return 1e9; double e=max(0.,d-(R-c)); return c-sqrt(max(0.,c*c-e*e)); };
   for(int j=1;j<60;++j){ double s0=max(r-R,0.),s=s0+(r+R-s0)*j/60; auto F=[&](double p){ return h(sqrt(r*r+s*s-2*r*s*cos(p)))-k*r*p; };
     // Quarter-degree steps find the first valley of the height; the thirds below narrow it to the
     // value taken as exact.
     double best=F(0); int i=1; for(;i<=720;++i){ double v=F(i*M_PI/720); if(v>best) break; best=v; } if(i>720) continue; // never lowest
     double lo=(i-2)*M_PI/720,hi=i*M_PI/720; for(int q=0;q<50;++q){ double a=lo+(hi-lo)/3,b=hi-(hi-lo)/3; if(F(a)<F(b)) hi=b; else lo=a; } best=F((lo+hi)/2);
     // D = (r-s)^2 + 4rs sin^2(p/2) gives the angle back; the error is the height there less the
     // best.
     double D=m.f(f,r,s,n); double y=clamp((D-(r-s)*(r-s))/(4*r*s),0.,1.),p=2*asin(sqrt(y)); double e=h(min(R,sqrt(r*r+s*s-2*r*s*cos(p))))-k*r*p-best; if(e>w.e) w={e,R,c,r,k,s,(lo+hi)/2*57.3}; }
   bad.push_back(w); over+=w.e>.01; over3+=w.e>.001; }
  sort(bad.begin(),bad.end(),[](auto&a,auto&b){return a.e>b.e;}); printf("%s %d: over .01 %d, over .001 %d of 400\n",m.n,n,over,over3); for(int i=0;i<(n==4?4:1);++i) printf("   %.3f R %.2f c %.2f r %.2f k %.3f s %.2f at %.0f\n",bad[i].e,bad[i].R,bad[i].c,bad[i].r,bad[i].k,bad[i].s,bad[i].p); } }
