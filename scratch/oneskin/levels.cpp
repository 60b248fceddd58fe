/*
 * Simulates a random program, takes the mesh of its stock and prints one level of it as
 * characters. Each character asks both the program's own material test and a tree of the mesh's
 * triangles whether the point is inside, so a difference shows as an o or m. Where a nail of the
 * last surface stands, its own record is shown instead.
 */
#include <bits/stdc++.h>
// Opens the engine's hidden members to this program. The standard headers come first, so their
// guards keep them from being read again under these macros.
#define private public
#define protected public
#include "qdVerifierCore/src/engine/qdvEngine.h"
#undef private
#undef protected
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "qdVerifierCore/src/workpiece/qdvExtFieldWorkpiece.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/qdVerifierCore/src/engine/programs/DrawProgram.h"
#include "tests/qdVerifierCore/src/engine/programs/JudgeSurface.h"
#include "meshes/TriangleTree.h"
using namespace Verifier; using namespace Verifier::Programs; using cadcam::TriangleTree;
// cmp NUMBER Z X0 X1 Y0 Y1 STEP: a picture of a level: '#' both, 'o' only the outline, 'm' only the mesh; nails marked N/n
int main(int c,char**w){ setvbuf(stdout,0,_IONBF,0);
 Program p=DrawProgram(strtoul(w[1],0,10)); 
 // With SHORT set, moves are left out from the last to the first, and one is put back if the fault
 // vanishes without it. Going backwards keeps the remaining indices valid.
 if (getenv("SHORT")) for (size_t i = p.moves.size(); i-- > 0;) { auto m = p.moves[i]; p.moves.erase(p.moves.begin() + i); if (FindFaultInSurface(p, strtoul(w[1], nullptr, 10)).empty()) p.moves.insert(p.moves.begin() + i, m); }
 qdvRecordedEngine e; p.Simulate(e,L"4"); e.SetTurningSpindleMode(VerifierUtil::TURNING_SPINDLE_OFF); if (p.pause==Pause::Zoom) e.DecreaseZoom(); e.MarkChunks();
 auto mesh=e.GetMesh(nullptr,0,false);
 std::vector<TriangleTree::Triangle> t; for(size_t i=0;i<mesh->GetTrianglesCount();++i) t.push_back({{mesh->GetTriangleVertex(i,0),mesh->GetTriangleVertex(i,1),mesh->GetTriangleVertex(i,2)},0});
 TriangleTree tree(t); const auto& b=e.GetActiveWorkpiece().FindExtended()->GetSurfaces().back();
 double z=atof(w[2]),x0=atof(w[3]),x1=atof(w[4]),y0=atof(w[5]),y1=atof(w[6]),h=atof(w[7]);
 // Rows run from the largest y down. The step in x is half of that in y, because a character is
 // about twice as high as wide. No answer from the program counts as no material.
 for(double y=y1;y>=y0;y-=h){ for(double x=x0;x<=x1;x+=h/2){ Vector q{x,y,z}; auto f=p.FindMaterial(q,0); bool o=f&&*f, m=tree.IsInside(p.origin+q,{0,1,2}); char ch=o&&m?'#':o?'o':m?'m':'.';
   int i=std::lround((x+p.origin.x-b.GetFirstAxis().GetCoordinate(0))/b.GetFirstAxis().spacing), j=std::lround((y+p.origin.y-b.GetSecondAxis().GetCoordinate(0))/b.GetSecondAxis().spacing);
   // A nail takes over the character if it lies within half a step of it both ways. Its points are
   // pairs of entry and exit above the base, and N means that the height falls within one pair.
   if(i>=0&&j>=0&&i<b.GetFirstAxis().count&&j<b.GetSecondAxis().count&&std::abs(b.GetFirstAxis().GetCoordinate(i)-x-p.origin.x)<=h/4&&std::abs(b.GetSecondAxis().GetCoordinate(j)-y-p.origin.y)<=h/2){ bool in=false; float zz=z+p.origin.z-b.GetBase(); auto&n=b.GetNail(i,j); for(size_t k=0;k+1<n.size();k+=2) in|=n.begin()[k].height<=zz&&zz<=n.begin()[k+1].height; ch=in?'N':'n';}
   putchar(ch);} puts("");}
}
