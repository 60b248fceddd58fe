#pragma once

#include "meshes/TriangleTree.h"
#include "qdVerifierCore/src/names/Declarations.h"
#include "qdVerifierUtil/src/interface/qdMeshOffsetterExtInf.h"

#include <memory>

namespace Verifier
{
/// Grows the target in a stock of its own, takes that stock's surface, and refines it on demand.
class qdMeshOffsetterExt : public qdMeshOffsetterExtInf<float>
{
public:
    void SetTargetMesh(const MeshPointer& mesh) override;
    void SetOffset(float offset) override { m_offset = offset; }
    void SetPrecision(float precision) override { m_precision = precision; }
    void SetTolerance(float tolerance) override { m_tolerance = tolerance; }
    void SetExtraRefinement(bool enable) override { m_extraRefinement = enable; }
    float CalculatePrecision(float nailCount, float factor) override;
    void SetProgressHandler(qdKinetraVerifierProgressHandler* handler) override { m_progressHandler = handler; }
    void SetOffsetMode(int mode) override { m_offsetMode = mode; }
    MeshPointer CalculateOffset() override;
    float GetClosestPointOnTarget(const Point& place, const Point& second, Point& closest, Point& toClosest) override;

private:
    static constexpr int kRefine = 1;

    /// Of a stock around the result with so many nails.
    float GetPrecision(double nailCount) const;

    /// At some distance from the target, which may be reduced.
    MeshPointer CreateSurface(const cadcam::TriangleTree& target, float precision, float distance) const;
    cadcam::TriangleTree ReduceTarget(float tolerance) const;
    MeshPointer CreateFineMesh(qdvExtFieldWorkpiece& stock) const;
    MeshPointer CreateRefinedSurface() const;

    /// Without those of cavities, with normals outside.
    MeshPointer TakeOuterShells(const Mesh& surface) const;

    float m_offset = 0;
    float m_precision = 0;
    float m_tolerance = 0.01f;
    bool m_extraRefinement = false;
    int m_offsetMode = 0;
    MeshPointer m_targetMesh;
    qdKinetraVerifierProgressHandler* m_progressHandler = nullptr;
    std::unique_ptr<const cadcam::TriangleTree> m_target; ///< of the last computation
};
} // namespace Verifier
