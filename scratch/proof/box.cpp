/*
 * Turns a 20 by 14 by 8 box about z, far from the origin, hands it as mesh stock to a new engine
 * for each data model, precision and angle, and prints how the volumes of the resulting mesh and
 * of the nails compare with the true 2240.
 */
#include "qdVerifierCore/src/recording/qdvRecordedEngine.h"
#include "tests/meshes/MeshTesting.h"
#include "qdverifiermath/Frame.h"
#include "qdverifiermath/Quaternion.h"
#include <cstdio>
int main()
{
    using P = cadcam::FloatPoint; using Q = MATH::Quaternion<float>;
    for (auto model : {VerifierUtil::QDV_FM_FIELD, VerifierUtil::QDV_FM_EXTFIELD, VerifierUtil::QDV_FM_DEXELBLOCK})
    for (float h : {0.5f, 1.f}) for (float angle : {0.f, 7.f, 30.f, 45.f, 90.f})
    {
        auto own = std::make_unique<Verifier::qdvRecordedEngine>(); auto* e = own.get(); e->ForceDataModel(model); e->SetPrecision(h);
        const auto box = misc::MakeAutoPointer<cadcam::qdTMesh<float>>(cadcam::MakeBox<float>({}, {20, 14, 8}));
        const MATH::Frame<float> f{{431.7f, -1250.2f, 88.1f}, Q::FromAxisAngle(angle, P(0, 0, 1))};
        P lo(1e9f, 1e9f, 1e9f), hi = -lo; for (auto& p : box->GetPoints()) { p = f.Transform(p); for (int i = 0; i < 3; ++i) lo[i] = std::min(lo[i], p[i]), hi[i] = std::max(hi[i], p[i]); }
        box->UpdateAllTriangleNormals(); e->SetMeshes({box}, -1, lo, hi);
        // The signed tetrahedra start at the frame's origin instead of at zero, because float
        // products of coordinates near 1250 would lose the digits that matter here.
        const auto m = e->GetMesh(nullptr, 0, false); double v = 0; const P o(431.7f, -1250.2f, 88.1f); for (std::size_t i = 0; i < m->GetTrianglesCount(); ++i) v += Dot(m->GetTriangleVertex(i, 0) - o, Cross(m->GetTriangleVertex(i, 1) - o, m->GetTriangleVertex(i, 2) - o)) / 6;
        // The walls have an area of 68 * 8 = 544, so at h 0.5 a volume of 2512 gives 272 / 544 /
        // 0.5 = 1 h.
        std::printf("model %d h %g angle %g: mesh %.1f nails %.1f of 2240, walls off by %.3f h\n", int(model), h, angle, v, e->GetCurrentStockVolume(), (v - 2240) / (68 * 8) / h);
        
    }
}
