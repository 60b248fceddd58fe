#pragma once

#include "meshes/qdTMesh.h"

class qdKinetraVerifierProgressHandler;

/// Makes the surface at a distance from a closed mesh. All lengths are in the units of that mesh. A host gets one from
/// `CreateMeshOffsetter` and uses it from one thread at a time.
template <class T>
class QD_API qdMeshOffsetterExtInf
{
public:
    using Mesh = cadcam::qdTMesh<T>;
    using MeshPointer = misc::qdAutoPointer<Mesh>;
    using Point = cadcam::qdTPoint3d<T>;

    virtual ~qdMeshOffsetterExtInf() = default;

    /// Copies the mesh to start from.
    virtual void SetTargetMesh(const MeshPointer& mesh) = 0;

    virtual void SetOffset(T offset) = 0;       ///< below 0 to go inside
    virtual void SetPrecision(T precision) = 0; ///< this or `CalculatePrecision` is needed

    /// How far the result of mode 1 may stray, 0.01 at first.
    virtual void SetTolerance(T tolerance) = 0;

    /// Mode 1 takes smaller steps.
    virtual void SetExtraRefinement(bool enable) = 0;

    /// Sets and returns a precision, at most `factor` times the tolerance. More nails make it finer: 30,000 give a
    /// hundredth of a cube's side.
    virtual T CalculatePrecision(T nailCount, T factor) = 0;

    virtual void SetProgressHandler(qdKinetraVerifierProgressHandler* handler) = 0;

    /// 1 refines the surface until it keeps the tolerance; any other mode leaves it as exact as the precision.
    virtual void SetOffsetMode(int mode) = 0;

    virtual MeshPointer CalculateOffset() = 0;

    /// The distance to the mesh of the last `CalculateOffset`, with the nearest point and the way there. The second
    /// place isn't used.
    virtual T GetClosestPointOnTarget(const Point& place, const Point& second, Point& closest, Point& toClosest) = 0;
};
