// What the gouge and excess lists say of targets that are pulled down: compare two libraries.
#include "tests/api/MillingHost.h"
#include "tests/meshes/MeshTesting.h"
#include "tests/api/Switched.h"
#include <cmath>
#include <filesystem>
#include <cstdio>
#include <functional>
using P = cadcam::qdTPoint3d<float>; using Mesh = cadcam::qdTMesh<float>;
// The mesh under construction: Grid and Box append to both lists, and main empties them before
// each shape.
static std::vector<P> pts; static std::vector<std::array<std::uint32_t,3>> tri;
// Samples f at (n+1) by (m+1) points, with u and v from 0 to 1, and joins each cell by two
// triangles. flip turns them over, which makes a body inside out or a cavity.
static void Grid(int n, int m, bool flip, const std::function<P(float,float)>& f)
{
    const auto b = std::uint32_t(pts.size());
    // The last column takes u = 0 instead of 1, so it lands exactly on the first one, without the
    // rounding of sin(2*kPi). The points are still stored twice.
    for (int i=0;i<=n;++i) for(int j=0;j<=m;++j) pts.push_back(f(float(i%n==0&&i?0:i)/n, float(j)/m));
    // a is the point at (i, j) and c its neighbour in the next column: with m = 12 the first cell
    // has a = 0 and c = 13.
    for (std::uint32_t i=0;i<std::uint32_t(n);++i) for(std::uint32_t j=0;j<std::uint32_t(m);++j){ auto a=b+i*(m+1)+j, c=a+m+1; 
        if(flip){tri.push_back({a,c,a+1});tri.push_back({c,c+1,a+1});} else {tri.push_back({a,a+1,c});tri.push_back({c,a+1,c+1});} }
}
// The box numbers its points from 0, so its indices are moved up by the points already there.
// Boxes that overlap are not merged.
static void Box(P a, P b){ auto m=cadcam::MakeBox(a,b); auto o=std::uint32_t(pts.size()); for(auto&p:m.GetPoints())pts.push_back(p); for(auto&t:m.GetTriangles())tri.push_back({t.vertexIndices[0]+o,t.vertexIndices[1]+o,t.vertexIndices[2]+o}); }
int main()
{
    constexpr float kPi = 3.14159265f;
    // Each function appends one shape to the shared lists. They cover closed, open, overlapping,
    // separate, hollow and inside-out meshes.
    const std::pair<const char*, std::function<void()>> shapes[] = {
        {"sphere", []{ Grid(24,12,false,[](float u,float v){ float a=2*kPi*u,b=kPi*v; return P{50+20*std::sin(b)*std::cos(a),30+20*std::sin(b)*std::sin(a),20+18*std::cos(b)};}); }},
        {"inside out", []{ Grid(24,12,true,[](float u,float v){ float a=2*kPi*u,b=kPi*v; return P{50+20*std::sin(b)*std::cos(a),30+20*std::sin(b)*std::sin(a),20+18*std::cos(b)};}); }},
        {"torus", []{ Grid(32,16,false,[](float u,float v){ float a=2*kPi*u,b=2*kPi*v; float r=20+7*std::cos(b); return P{50+r*std::cos(a),30+r*std::sin(a),20+7*std::sin(b)};}); }},
        {"leaning tube", []{ Grid(24,4,false,[](float u,float v){ float a=2*kPi*u; return P{30+40*v+8*std::cos(a),30+8*std::sin(a),10+20*v};}); }},
        {"table", []{ Box({20,10,25},{80,50,32}); Box({25,15,5},{30,20,25}); Box({70,40,5},{75,45,25}); }},
        {"overlapping boxes", []{ Box({20,10,25},{80,50,32}); Box({25,15,5},{60,20,28}); }},
        {"boxes apart", []{ Box({20,10,20},{40,50,32}); Box({60,15,5},{80,40,25}); }},
        {"sheet", []{ Grid(20,20,false,[](float u,float v){ return P{20+60*(u<0.5f?u:1-u),10+40*v,25+5*std::sin(9*u)*std::cos(7*v)};}); }},
        {"cup", []{ Grid(24,12,false,[](float u,float v){ float a=2*kPi*u,b=kPi/2+kPi/2*v; return P{50+20*std::sin(b)*std::cos(a),30+20*std::sin(b)*std::sin(a),32+22*std::cos(b)};}); }},
        {"dome", []{ Grid(24,12,false,[](float u,float v){ float a=2*kPi*u,b=kPi/2*v; return P{50+20*std::sin(b)*std::cos(a),30+20*std::sin(b)*std::sin(a),12+22*std::cos(b)};}); }},
        {"with cavity", []{ Box({20,10,5},{80,50,35}); Grid(16,8,true,[](float u,float v){ float a=2*kPi*u,b=kPi*v; return P{50+8*std::sin(b)*std::cos(a),30+8*std::sin(b)*std::sin(a),20+8*std::cos(b)};}); }},
    };
    for (const auto& [name, make] : shapes)
    {
        pts.clear(); tri.clear(); make();
        MillingHost host{{0, 0, 0}, {100, 60, 40}, 1};
        host.engine->SetTool(host.MakeEndMill(12, 40), 0);
        // Nine sloping passes, 12 apart in x. The first falls from z 36 to 6, the last rises from
        // 9.6 to 30, so the floor is twisted and differs from place to place.
        for (int i = 0; i < 9; ++i)
            host.engine->Cut(host.At(12.0f*i, -10, 36 - 3.3f*i), host.At(12.0f*i, 70, 6 + 3.0f*i));
        // OUT has to be defined as a string when building. A different one for each library keeps
        // their files apart.
        std::filesystem::create_directories(std::string("/tmp/pull/")+OUT+"/"+name);
        // Both are declared after host, so they are destroyed before the engine they refer to, and
        // they last over SetTarget and both lists.
        const Switched files(*host.engine, "PullDownMeshWriteDebugSTL"); const Switched location(*host.engine, "LogFilesLocation", misc::qdstring(std::string("/tmp/pull/")+OUT+"/"+name));
        host.engine->SetTarget(misc::MakeAutoPointer<Mesh>(cadcam::MakeMesh<float>(pts, tri)), true);
        for (const auto& r : host.engine->GetGougeList()) std::printf("%s gouge %.4f at %.2f %.2f %.2f\n", name, r.deviation, r.x, r.y, r.z);
        for (const auto& r : host.engine->GetExcessList()) std::printf("%s excess %.4f at %.2f %.2f %.2f\n", name, r.deviation, r.x, r.y, r.z);
        // Printed even when both lists are empty, so a shape without findings still shows up as
        // done.
        std::printf("%s\n", name);
    }
}
