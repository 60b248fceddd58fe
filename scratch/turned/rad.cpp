/*
 * Turns a cylinder, cuts a groove into it and measures in pictures how far a greenish surface
 * reaches from the axis. 48 close views, 7.5 degrees apart, go around the circle of radius 4.19.
 * Prints the least and the greatest radius and then a histogram.
 */
#include "shop.h"
using T = cadcam::qdTurningSolidDefinition<double>; using G = cadcam::qdGrooveTurningTool;
int main(int c,char**a){ return Main([&]{
  const Q fromX = Q::FromDirection({1,0,0},180);
  auto e=NewEngine(); auto& v=*e; v.ForceDataModel(VerifierUtil::QDV_FM_DEXELBLOCK); v.SetPrecision(0.05f); v.SetStockCylinder(20,6,{0,0,0},{0,0,1},{},{});
  v.SetTools({{misc::MakeAutoPointer<cadcam::qdDiamondTurningTool>(cadcam::qdHolderDefinition<double>{T(kMetric,T::InsertType::Diamond)},2.0,0.2,6.35,55.0),1},{misc::MakeAutoPointer<G>(cadcam::qdHolderDefinition<double>{T(kMetric,T::InsertType::Groove)},2.0,G::Type::A,0.1,G::Parameters{10,1.5,7,4,0}),2}});
  v.Cut({{4.2f,0,22},fromX},{{4.2f,0,10.2f},fromX}); v.Cut({{4.2f,0,10.2f},fromX},{{7,0,10.2f},fromX});
  v.SetCurrentCutTool(1); v.Cut({{8,0,10.1f},fromX},{{3.1f,0,10.1f},fromX}); v.Cut({{3.1f,0,10.1f},fromX},{{3.1f,0,11.1f},fromX}); v.Cut({{3.1f,0,11.1f},fromX},{{8,0,11.1f},fromX});
  std::map<int,int> hist; int n=0; double lo=9,hi=0;
  for (int k=0;k<48;++k) { const double t=(k+0.5)*kPi/24; const Picture p(0.6); glLoadIdentity(); glTranslated(-4.19*std::cos(t),-4.19*std::sin(t),-10); glDisable(GL_LIGHTING); v.Draw();
   // Rows are packed without padding, as the index below expects 3 * kWidth bytes for each.
   std::vector<unsigned char> px(3*Picture::kWidth*Picture::kHeight); glPixelStorei(GL_PACK_ALIGNMENT,1); glReadPixels(0,0,Picture::kWidth,Picture::kHeight,GL_RGB,GL_UNSIGNED_BYTE,px.data());
   const double s=Picture::kHeight/0.6;
   // Walks outwards from 4.1 along rays up to 0.27 of arc to either side, and keeps the last
   // radius whose pixel has green more than 40 above red.
   for (double u=-0.27;u<=0.27;u+=0.02) { double last=0; const double b=t+u/4.19; for (double r=4.1;r<4.25;r+=0.0005) { const int x=Picture::kWidth/2+(int)std::floor(s*(r*std::cos(b)-4.19*std::cos(t))), y=Picture::kHeight/2+(int)std::floor(s*(r*std::sin(b)-4.19*std::sin(t))); if(x<0||y<0||x>=Picture::kWidth||y>=Picture::kHeight) continue; const auto* q=&px[3*(y*Picture::kWidth+x)]; if (q[1]>q[0]+40) last=r; }
     // Bins are 0.002 wide: 4.1934 * 500 = 2096.7 falls into 2096, printed as 4.192.
     if(last>0){hist[(int)std::floor(last*500)]++;++n; lo=std::min(lo,last);hi=std::max(hi,last); if(c>1) printf("%.2f %.4f\n",b*180/kPi,last);} } }
  std::printf("%.4f %.4f\n",lo,hi); for(auto&[k,m]:hist) std::printf("%.3f %d\n",k/500.,m);
}); }
