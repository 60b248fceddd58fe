// an DUMP centre: radii profile: error of normals of the round wall (h102 by default) by height
#include <cstdio>
#include <cmath>
#include <map>
#include <set>
#include <vector>
#include <array>
#include <algorithm>
int main(int c,char**v){
  int job=atoi(v[2]); // 102 or 100
  FILE*f=fopen(v[1],"r"); std::array<double,9> r; std::set<std::array<double,9>> all;
  while(fscanf(f,"%lf%lf%lf%lf%lf%lf%lf%lf%lf",&r[0],&r[1],&r[2],&r[3],&r[4],&r[5],&r[6],&r[7],&r[8])==9) all.insert(r);
  struct S{int n=0;double a=0,b=0,ma=0,mb=0,bias=0,tot=0;}; std::map<int,S> bins;
  // The axis stands at (20, 20). Points near the axis, beyond radius 18 or at the top face are not
  // part of the wall.
  for(auto&p:all){ double dx=p[0]-20,dy=p[1]-20,R=hypot(dx,dy); if(R>18||R<1||p[2]>=13.99) continue;
    double z=p[2]; // ideal tilt (upwards) of the normal, pointing to the axis
    double tilt; 
    // From below, a fillet of radius 3 runs into a wall tilted 2.05 degrees, then one tilted
    // 12.75. With both sines the second switch comes at 10 - 3 * (0.036 + 0.221) / 2 = 9.62.
    if(job==102){ const double a1=atan(1/28.),a2=atan(1/5.25+1/28.); double low=3.15+3; if(z<low-3*sin(a1)) tilt=asin(std::min(1.,(low-z)/3)); else tilt= z<10-3*(sin(a1)+sin(a2))/2?a1:a2; }
    else { const double a2=atan(1/5.25); if(z<4.2+3) tilt=asin(std::min(1.,(7.2-z)/3)); else tilt=z<8.5-3*sin(a2)/2?0:a2; }
    double n[3]={-dx/R*cos(tilt),-dy/R*cos(tilt),sin(tilt)};
    // Dividing by the length lets normals be of any length but zero, and the clamp keeps rounding
    // from pushing acos out of its range.
    auto ang=[&](int k){double L=sqrt(p[k]*p[k]+p[k+1]*p[k+1]+p[k+2]*p[k+2]); double d=(p[k]*n[0]+p[k+1]*n[1]+p[k+2]*n[2])/L; return acos(std::clamp(d,-1.,1.))*57.2958;};
    auto side=[&](int k){ return std::abs(-dy*p[k]+dx*p[k+1])/R*57.3; };
    // Points whose known normal is over 30 degrees off are left out of the sums. A positive bias
    // means the shown normal points more upwards than the ideal one.
    double a=ang(6),b=ang(3); if(a>30) continue; S&s=bins[(int)floor(z*2)]; s.n++; s.a+=a; s.b+=b; s.ma=std::max(s.ma,a); s.mb=std::max(s.mb,b); s.bias+=asin(p[5])*57.3-tilt*57.3; s.tot+=side(3);
    if(c>3 && b>atof(v[3])) printf("%.3f %.3f %.3f R %.4f tilt %.2f known %.2f -> %.2f side %.2f -> %.2f\n",p[0],p[1],z,R,tilt*57.3,asin(p[8])*57.3,asin(p[5])*57.3,side(6),side(3));
  }
  for(auto&[k,s]:bins) printf("z %.1f n %d known %.2f (%.1f) shown %.2f (%.1f) bias %.2f sideways %.2f\n",k/2.,s.n,s.a/s.n,s.ma,s.b/s.n,s.mb,s.bias/s.n,s.tot/s.n);
}
