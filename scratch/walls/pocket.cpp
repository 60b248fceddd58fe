/*
 * Measures how far the normals in a dump of points stray from the ideal wall of a pocket with
 * rounded corners. Each row holds a position, the shown normal and the known normal, and a set
 * drops repeated rows. The ideal normal follows from place and height alone; both normals are
 * compared with it and summed in bins half a unit high.
 */
#include <cstdio>
#include <cmath>
#include <map>
#include <set>
#include <array>
#include <algorithm>
int main(int c,char**v){
  FILE*f=fopen(v[1],"r"); std::array<double,9> r; std::set<std::array<double,9>> all;
  while(fscanf(f,"%lf%lf%lf%lf%lf%lf%lf%lf%lf",&r[0],&r[1],&r[2],&r[3],&r[4],&r[5],&r[6],&r[7],&r[8])==9) all.insert(r);
  struct S{int n=0;double a=0,b=0,ma=0,mb=0,bias=0,tot=0;}; std::map<int,S> bins;
  const double a1=atan(0.035);
  // Clamping to the inner rectangle leaves the offset from a corner's centre, and points beside a
  // straight wall have dx or dy zero and drop out. (50, 34) gives offsets 6 and 6 and R 8.49, so
  // it stays.
  for(auto&p:all){ double cx=std::clamp(p[0],16.,44.),cy=std::clamp(p[1],16.,28.); double dx=p[0]-cx,dy=p[1]-cy,R=hypot(dx,dy); if(R<8||R>12||p[2]>=13.99||dx==0||dy==0) continue;
    double z=p[2]; double tilt; 
    // Below the wall the tilt follows a fillet of radius 3: at z 4.65 it is asin(1.5 / 3) = 30
    // degrees. The switch height is where the fillet's tilt equals the wall's, so the two join
    // smoothly.
    double low=6.15; if(z<low-3*sin(a1)) tilt=asin(std::min(1.,(low-z)/3)); else tilt= a1;
    double n[3]={-dx/R*cos(tilt),-dy/R*cos(tilt),sin(tilt)};
    auto ang=[&](int k){double L=sqrt(p[k]*p[k]+p[k+1]*p[k+1]+p[k+2]*p[k+2]); double d=(p[k]*n[0]+p[k+1]*n[1]+p[k+2]*n[2])/L; return acos(std::clamp(d,-1.,1.))*57.2958;};
    auto side=[&](int k){ return std::abs(-dy*p[k]+dx*p[k+1])/R*57.3; };
    double a=ang(6),b=ang(3); if(a>30) continue; S&s=bins[(int)floor(z*2)]; s.n++; s.a+=a; s.b+=b; s.ma=std::max(s.ma,a); s.mb=std::max(s.mb,b); s.bias+=asin(p[5])*57.3-tilt*57.3; s.tot+=side(3);
    if(c>2 && b>atof(v[2])) printf("%.3f %.3f %.3f R %.4f tilt %.2f known %.2f -> %.2f side %.2f -> %.2f\n",p[0],p[1],z,R,tilt*57.3,asin(p[8])*57.3,asin(p[5])*57.3,side(6),side(3));
  }
  for(auto&[k,s]:bins) printf("z %.1f n %d known %.2f (%.1f) shown %.2f (%.1f) bias %.2f sideways %.2f\n",k/2.,s.n,s.a/s.n,s.ma,s.b/s.n,s.mb,s.bias/s.n,s.tot/s.n);
}
