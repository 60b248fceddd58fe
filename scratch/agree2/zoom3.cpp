// zoom3: pictures of zoomed height fields against their meshes, for simple mills and tops of the part
#define main views_main
#include "/work/desk/agree2/views.cpp"
#undef main
int main()
{
  for (int kind = 0; kind < 3; ++kind) for (float top : {10.f, 15.f, 16.f}) { qdvRecordedEngine e; e.ForceDataModel(VerifierUtil::QDV_FM_FIELD); e.SetPrecision(0.5f); e.SetStockCube({0, 0, 0}, {16, 16, 16}, {}, {});
    e.SetTool(kind == 0 ? Mill().Line({3, 0}).Line({3, 13}).Line({0, 13}).Make() : kind == 1 ? Mill().Arc({0, 3}, {3, 3}, false).Line({3, 13}).Line({0, 13}).Make() : Mill().Line({3, 1.5}).Line({3, 13}).Line({0, 13}).Make(), 0);
    e.Cut({{8, 8, 20}, {}}, {{8, 8, 4}, {}}); e.IncreaseZoomToBB({4, 4, 1}, {12, 12, top}); Drawn d; e.Render(&d); std::printf("%d top %g: picture %.3f mesh %.3f\n", kind, top, Measure(d.Get(), D()).volume, Measure(Get(*e.GetMesh(nullptr, 0, false)), D()).volume); }
}
