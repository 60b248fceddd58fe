/*
 * Checks the hits of qdvSolidSweep against plain sampling of the same motion. Each case moves a
 * solid along way while its axis turns, scans it row by row, and then places the tilted solid at
 * 101 instants over every column that was hit. What gets reported is how far a hit's lowest point
 * lies above the lowest sample.
 */
#include "qdVerifierCore/SolidIntersection/src/swept/qdvSolidSweep.h"
#include <cstdio>
using namespace Verifier::SI; using Vector=qdvSolidSweep::Vector;
int main(){
 struct C{double R;Vector way,axis,turn;}; C cs[]={{2.28464,{-1.50330019,0.494020045,0.796978235},{-0.130041107,0.612685327,0.779555002},{-0.00789840804,0.0372131491,-0.0305649609}},
 {4.27168,{0,0.230549991,0.171049982},{0.65242931,-0.757301501,-0.0288172149},{-0.0217830791,-0.0187393928,-0.000713080838}},
 {3,{0,0.25,0.2},{std::sqrt(.5),-std::sqrt(.5),0},{-0.02,-0.02,0}},
 {3,{-1.5,0.5,0.8},{0,0.6,0.8},{0,0.04,-0.03}}, {3,{-1.5,0.,0.8},{0,0.6,0.8},{0,0.04,-0.03}}, {3,{0,0.5,0.8},{0,0.6,0.8},{0,0.04,-0.03}}, {3,{0,1,1},{0,0.6,0.8},{0,-0.04,0.03}}};
 for (auto& c: cs){ qdvConvexSolid s({{c.R, 0}, {c.R, 15}}, {{0, 0}}); 
 qdvSolidSweep sweep(s); GridColumns columns({801,0.02f,8,-8});
 // The axis at time t is common + turn * (t - 0.5), normalized. With turn square to the axis, this
 // length of common makes it a unit vector at both ends: a turn of length 0.05 gives sqrt(1 -
 // 0.000625) = 0.99969.
 sweep.SetWay({c.axis,{},c.way,0,1,c.turn},true); const Vector common=c.axis*std::sqrt(1-Dot(c.turn,c.turn)/4);
 double worst=0, wx=0,wy=0; int n=0, all=0; 
 // Asks for the Middle part alone, so hits of other parts aren't compared.
 for(double y=-8;y<8;y+=0.0501){ std::vector<qdvSolidSweep::Hit> hits; RowStretches st{1,{y}}; qdvSolidSweep::Scan scan; scan.parts=qdvSolidSweep::Middle; sweep->FindStretches(scan,st); sweep->ScanRow(y,st.Get(0),columns,scan,hits);
 // The term with GetPivot keeps the pivot on its straight way while the solid leans about it. The
 // column is shifted by -m into the solid's own place, and m.z is added back to the height. low
 // stays at 1e9 if no instant covers the column.
 for(auto&h:hits){ double low=1e9; for(int k=0;k<=100;++k){ double t=k/100.; Vector now=cadcam::Normalized(common+c.turn*(t-0.5)); Vector m=c.way*t+(c.axis-now)*s.GetPivot(); auto in=qdvTiltedSolid(s,now).GetInterval(columns.GetPlace(h.column)-m.x,y-m.y); if(!in.IsEmpty()) low=std::min(low,in.low+m.z);} 
  // Samples can't lie below the true lowest point, so a hit above them is too high by at least
  // that much, but for rounding. Differences over 0.04 are counted, and the 1st, 151st, 301st and
  // so on are printed with the interval at 11 instants.
  ++all; if (low<1e8 && h.lowest-low>0.04 && ++n%150==1) { printf("  x %.3f y %.3f: hit %.4f at %.3f - %.4f at %.3f;",columns.GetPlace(h.column),y,h.lowest,h.lowTime,h.highest,h.highTime); for(int k=0;k<=10;++k){ double t=k/10.; Vector now=cadcam::Normalized(common+c.turn*(t-0.5)); Vector m=c.way*t+(c.axis-now)*s.GetPivot(); auto in=qdvTiltedSolid(s,now).GetInterval(columns.GetPlace(h.column)-m.x,y-m.y); in.IsEmpty()?printf(" -"):printf(" %.3f/%.3f",in.low+m.z,in.high+m.z);} puts(""); } if(low<1e8&&h.lowest-low>worst) worst=h.lowest-low,wx=columns.GetPlace(h.column),wy=y; } }
 printf("worst %.4f at %.4f %.4f; %d of %d\n",worst,wx,wy,n,all);} }
