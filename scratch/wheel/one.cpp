/*
 * Times a thin wheel that grinds a helical groove into a bar of radius 3. Wheel gives the pose for
 * an angle around the bar, and main joins such poses into short cuts, each starting where the last
 * ended. The first argument is the wheel's corner radius, the second the height at which to stop.
 */
#include "shop.h"
#include <ctime>
#include <tools/mills/qdSlotMill.h>
// A helix at 30 degrees on radius 3 rises 18.85 / 0.577 = 32.65 a turn.
constexpr double R = 3, core = 0.6, wheelR = 20, wheelW = 2.5, beta = 30*kPi/180; const double lead = 2*kPi*R/std::tan(beta);
// The wheel's centre keeps 20.6 from the bar's axis, so its rim of radius 20 leaves a core of
// radius 0.6. The tip lies half the width back along the tilted axis.
F Wheel(double a) { const P axis{0,(float)-std::cos(beta),(float)std::sin(beta)}; const P tip=P{(float)(wheelR+core),0,0}-axis*(float)(wheelW/2); const Q c=Q::FromAxisAngle((float)(a*180/kPi),{0,0,1}); P p=c.Rotate(tip); p.z+=(float)(lead*a/(2*kPi)); return {p,c*Q::FromDirection(axis)}; }
int main(int n_, char** a_){ return Main([&]{
  const double corner = atof(a_[1]); const double to = n_>2 ? atof(a_[2]) : 25; auto e=NewEngine(); auto& v=*e; v.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); v.SetPrecision(0.05f); v.SetStockCylinder(40,R,{0,0,0},{0,0,1},{},{});
  v.SetTool(misc::MakeAutoPointer<cadcam::qdSlotMill>(2*wheelR,cadcam::MakeCylinderHolder(30,30,kMetric),wheelW,cadcam::MakeCylinderArbor(10,20,kMetric),corner,corner>0?cadcam::qdCornerRadiusType::Corner:cadcam::qdCornerRadiusType::None,kMetric),1);
  double c=std::clock(); int n=0; for (double a=-0.5, s=2*kPi/180; a<2*kPi*to/lead; a+=s,++n) v.Cut(Wheel(a),Wheel(a+s));
  std::printf("corner %.1f: %.3f s, %d moves, volume %.5f\n",corner,(std::clock()-c)/CLOCKS_PER_SEC,n,v.GetCurrentStockVolume());
}); }
