// [R=200] more FIRST COUNT: asks a random stock for its surface in more ways: oblique sections, boxes, heights, hidden chunks, tolerances, files, saved stocks
#include <bits/stdc++.h>
// Set only after the standard headers, which must keep their own access words, and undone right
// after the engine's header.
#define private public
#define protected public
#include "qdVerifierCore/src/engine/qdvEngine.h"
#undef private
#undef protected
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierUtil/src/interface/qdPolyLine3dTreeNode.h"
#include "foundation/streams/qdMemoryIOStream.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
using namespace Verifier; using namespace Verifier::Programs;
using V = cadcam::qdTPoint3d<double>; using P = cadcam::qdTPoint3d<float>; using Mesh = cadcam::FloatMesh;
struct M { double volume=0, area=0; };
// Adds the signed volumes of the tetrahedra between o and each triangle, which gives the enclosed
// volume only for a closed mesh of one orientation. Taking o off first keeps the numbers small.
static M Measure(const Mesh& m, const V& o) { M r; for (size_t i=0;i<m.GetTrianglesCount();++i){ V a=V(m.GetTriangleVertex(i,0))-o,b=V(m.GetTriangleVertex(i,1))-o,c=V(m.GetTriangleVertex(i,2))-o; r.volume+=Dot(a,Cross(b,c))/6; r.area+=Length(Cross(b-a,c-a))/2;} return r; }
using Poly=std::vector<V>;
// Keeps the part of a polygon where Dot(p, n) is at least d. An edge that changes sides gets a
// point at the crossing: with 1 above and 3 below, a quarter of the way along. The result is empty
// if all lies below.
static Poly Clip(const Poly& p,const V& n,double d){ Poly r; for(size_t i=0;i<p.size();++i){ V a=p[i],b=p[(i+1)%p.size()]; double x=Dot(a,n)-d,y=Dot(b,n)-d; if(x>=0) r.push_back(a); if((x>=0)!=(y>=0)) r.push_back(a+(b-a)*(x/(x-y))); } return r; }
// The area as a vector along the normal, from a fan around the first point. Fewer than three
// points add nothing.
static V AreaOf(const Poly& p){ V s; for(size_t i=2;i<p.size();++i) s+=Cross(p[i-1]-p[0],p[i]-p[0])/2; return s; }
// the section's area: what closes the part above
static double SectionArea(const Mesh& m,const V& o,const V& n,double d){ V s; for(size_t i=0;i<m.GetTrianglesCount();++i) s+=AreaOf(Clip({V(m.GetTriangleVertex(i,0))-o,V(m.GetTriangleVertex(i,1))-o,V(m.GetTriangleVertex(i,2))-o},n,d)); return Dot(s,n); }
// Area and outline length of nested regions. Each level takes off what its children cover, so
// holes subtract and islands in them add again: an outline of 10 with a hole of 4 and an island of
// 1 gives 10 - (4 - 1) = 7.
static std::pair<double,double> Region(const std::vector<VerifierUtil::qdPolyLine3dTreeNode>& r,const V& n){ double a=0,l=0; for(auto&x:r){ auto&p=x.polyLine.GetPoints(); V s; for(size_t i=1;i<p.size();++i){ s+=Cross(V(p[i-1]-p[0]),V(p[i]-p[0]))/2; l+=Length(p[i]-p[i-1]); } auto [ia,il]=Region(x.children,n); a+=std::abs(Dot(s,n))-ia; l+=il; } return {a,l}; }
// For each program the whole mesh is measured once, and every later block gets the same quantity
// by another way and reports a fault if they differ by more than a tolerance, mostly scaled by
// precision and surface. The order matters, since deleting a chunk changes the stock.
int main(int c,char**w){ setvbuf(stdout,0,_IOLBF,0); unsigned first=strtoul(w[1],0,10),count=strtoul(w[2],0,10),faults=0; const bool v=c>3;
 // The random numbers depend on n alone, so a reported number repeats the same questions.
 for(unsigned n=first;n<first+count;++n){ Program p=DrawProgram(n); if(p.moves.empty())continue; std::mt19937 r(n*3+5); auto pick=[&](double a,double b){return std::uniform_real_distribution(a,b)(r);};
  auto fault=[&](const char* what,double a,double b){ ++faults; printf("m %u model %d: %s: %.5g instead of %.5g\n",n,p.model,what,a,b); };
  try{
  qdvRecordedEngine e; p.Simulate(e,L"2"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if(p.pause==Pause::Zoom) e.DecreaseZoom(); e.MarkChunks();
  const bool field=p.model==VerifierUtil::QDV_FM_FIELD; const V o=p.origin; 
  // Even numbers are refined, except for the field model and programs that switch the cut history
  // off.
  const bool refine=!field && n%2==0 && std::ranges::none_of(p.switches,[](const Switch*s){return std::string(s->text).starts_with("SetNoCutHistory");});
  if(refine){ VerifierUtil::RefineBox b{{},{},int(pick(2,4)),0}; for(int i=0;i<3;++i){auto[l,h]=std::minmax({pick(-4,20),pick(-4,20)}); b.minimum[i]=o[i]+l;b.maximum[i]=o[i]+h;} if(p.precision<0.4) b.factor=2; e.Refine({b}); }
  // Read after refining, as the tolerances below follow from it.
  const double h=e.GetActiveWorkpiece().GetPrecision();
  const auto mesh=e.GetMesh(nullptr,0,false); const M whole=Measure(*mesh,o); if(mesh->GetTrianglesCount()==0) continue;
  // oblique section
  for(int k=0;k<3;++k){ V d(pick(-1,1),pick(-1,1),pick(-1,1)); if(Length(d)<0.2)continue; P nf(Normalized(d)); V nn=Normalized(V(nf)); P at(o+V(pick(2,14),pick(2,14),pick(2,14))); float level=Dot(nf,at); double lv=level/Length(V(nf))-Dot(o,nn);
   // The allowed difference grows with the outline, as an error of part of a cell along it would.
   // The root term is about the circumference of a circle of that area, which leaves some room
   // even if the answer has no outline.
   double a=SectionArea(*mesh,o,nn,lv); auto s=e.GetIntersectionPlanesStock(nf,{level}); auto[b,l]=Region(s->front(),nn); if(std::abs(std::abs(a)-b)>0.005+0.15*h*(l+2*std::sqrt(3.2*std::abs(a)))) fault("oblique section",b,std::abs(a)); }
  // cells between random planes
  { float cut[3]; for(int i=0;i<3;++i) cut[i]=float(o[i]+pick(1,15)); double sum=0; bool flat=false; for(size_t i=0;i<mesh->GetTrianglesCount();++i){ auto nrm=Normalized(Cross(V(mesh->GetTriangleVertex(i,1)-mesh->GetTriangleVertex(i,0)),V(mesh->GetTriangleVertex(i,2)-mesh->GetTriangleVertex(i,0)))); for(int a=0;a<3;++a) if(std::abs(nrm[a])>0.9&&std::abs(mesh->GetTriangleVertex(i,0)[a]-cut[a])<0.06*h+.01) flat=true; }
   // The bits of q choose the side of each cut: q = 5 starts at the cut in x and z and ends there
   // in y. The eight boxes fill the whole space without overlap, so their volumes must add up.
   // Skipped if a flat face lies close to a cut, where it could fall to either side.
   if(!flat){ for(int q=0;q<8;++q){ P lo(o+V(-50,-50,-50)),hi(o+V(70,70,70)); for(int i=0;i<3;++i) (q>>i&1?lo:hi)[i]=cut[i]; sum+=Measure(*e.GetMeshInBoundingBox(lo,hi,0),o).volume; }
    if(std::abs(sum-whole.volume)>4e-3*h*whole.area+1e-3) fault("eight boxes",sum,whole.volume); } }
  // height above a plane along a direction, over all: the highest vertex
  { V d(pick(-1,1),pick(-1,1),pick(-1,1)); if(n%3==0) d={0,0,1}; P nf(Normalized(d)); V nn=Normalized(V(nf)); float level=float(Dot(V(nf),o)); V u=Normalized(Cross(nn,std::abs(nn.z)<0.9?V(0,0,1):V(1,0,0))),ww=Cross(nn,u); VerifierUtil::qdPolyLine3dTreeNode node; V mid=o+V(8,8,8)-nn*Dot(V(8,8,8),nn); double R=getenv("R")?atof(getenv("R")):40; for(auto[x,y]:{std::pair(-1,-1),{1,-1},{1,1},{-1,1},{-1,-1}}) node.polyLine.GetPoints().push_back(P(mid+u*(x*R)+ww*(y*R)));
   // A plane's height over a mesh is greatest at a vertex, so looking at the points is enough.
   P where; double got=e.GetRemainingStockHeight(nf,level,{node},where); double top=-1e9; for(auto&q:mesh->GetPoints()) top=std::max(top,Dot(V(q),nn)); top-=level/Length(V(nf)); if(std::abs(got-top)>0.1*h+.005) fault("height",got,top); }
  // tolerance
  { double t=h*pick(0.02,0.5); const M red=Measure(*e.GetMesh(nullptr,t,false),o); if(std::abs(red.volume-whole.volume)>(t*.6+.2*h)*whole.area+.01) fault("reduced",red.volume,whole.volume);
    // Compared with the same cut at tolerance 0, so that only the reduction is judged and not the
    // cut itself.
    float z=float(o.z+pick(1,15)); const M up=Measure(*e.GetMeshAboveZLevel(z,t),o), up0=Measure(*e.GetMeshAboveZLevel(z,0),o); if(std::abs(up.volume-up0.volume)>(t*.6+.2*h)*whole.area+.01) fault("reduced above a level",up.volume,up0.volume); }
  // hidden chunks
  if(!field){ std::vector<int> ids; e.GetChunks(ids); std::vector<double> vol; double all=0; for(int id:ids){ vol.push_back(Measure(*e.GetChunkMesh(id,nullptr,0),o).volume); all+=vol.back(); } 
   // The chunk is shown again before anything else is measured. The rest and the chunk's own mesh
   // must make up the whole. The .01 keeps the index below the count.
   if(ids.size()>1) for(int k=0;k<2;++k){ size_t i=size_t(pick(0,ids.size()-.01)); e.SetChunkVisible(ids[i],false); const M rest=Measure(*e.GetMesh(nullptr,0,false),o); e.SetChunkVisible(ids[i],true); if(std::abs(rest.volume+vol[i]-whole.volume)>4e-3*h*whole.area+1e-3) fault("hidden chunk",rest.volume,whole.volume-vol[i]); }
   if(std::abs(all-whole.volume)>4e-3*h*whole.area+1e-3) fault("chunks",all,whole.volume); 
   // Last of the chunk checks, because the chunk does not come back and the whole no longer
   // describes the stock.
   if(ids.size()>1&&!refine){ size_t i=size_t(pick(0,ids.size()-.01)); double before=e.GetCurrentStockVolume(); e.DeleteChunk(ids[i]); const M rest=Measure(*e.GetMesh(nullptr,0,false),o); if(std::abs(rest.volume+vol[i]-whole.volume)>0.02*h*whole.area+1e-3) fault("deleted chunk",rest.volume,whole.volume-vol[i]); }
  }
  // Measures the stock anew, as a chunk may be gone by now. The stream is set back to its start
  // before a second engine reads it. The tolerance does not depend on precision, as both meshes
  // should come from the same stock.
  if(getenv("SAVED")&&!refine){ const M now=Measure(*e.GetMesh(nullptr,0,false),o); misc::qdMemoryIOStream s; e.SerializeCurrentStock(s); s.SetPosition(0); qdvRecordedEngine f; f.DeserializeCurrentStock(s); const M other=Measure(*f.GetMesh(nullptr,0,false),o); if(std::abs(now.volume-other.volume)>1e-3+1e-5*now.volume) fault("saved stock",other.volume,now.volume); }
  }catch(const std::exception&x){ printf("m %u: exception %s\n",n,x.what()); }
  }
 printf("done m %u +%u: %u faulty\n",first,count,faults);
}
