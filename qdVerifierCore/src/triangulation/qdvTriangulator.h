#pragma once

#include "foundation/qdAutoPointer.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/triangulation/FineParts.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierGeom/TAlignedBox3.h"

#include <array>
#include <functional>
#include <memory>
#include <span>

namespace Verifier
{
class qdvWorkpiece;

/// Turns a stock into triangles that close it. Seen from outside their corners run counter-clockwise. A triangulator
/// belongs to the state of the stock for which it was made.
class qdvTriangulator
{
public:
    using Point = cadcam::qdTPoint3d<float>;
    struct Triangle
    {
        std::array<Point, 3> corners;
        Dual::SurfaceKind kind = Dual::kAnyKind;
    };
    using TriangleHandler = std::function<void(std::span<const Triangle>)>;
    using SurfaceChange = std::function<void(Dual::Surface&)>;
    using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;

    virtual ~qdvTriangulator() = default;

    /// Hands on the triangles piece by piece, so that they never take memory all at once.
    virtual void Triangulate(const TriangleHandler& handler) const = 0;

    /// The same triangles in the same order, sharing their corners.
    virtual MeshPointer CreateMesh() const = 0;

    /// The triangulator for the stock's model. Besides what the surface strays from the nails anyway, it may do so by
    /// the tolerance if that saves triangles. Height fields have no kinds. Fine parts stand for what lies in their
    /// boxes. The change, if any, is made before triangles are saved; not for height fields.
    static std::unique_ptr<qdvTriangulator> Create(qdvWorkpiece& workpiece, float tolerance,
        const Dual::KindFinder& findKind = {}, std::span<const FineParts::Part> fineParts = {},
        const SurfaceChange& change = {});

    /// How far the surface strays in all for a tolerance that is asked for.
    static float GetWholeTolerance(const qdvWorkpiece& workpiece, float tolerance);

    /// The tolerance that goes with a quality chosen by the host: from 1, the finest one, to 5. Others count as 1.
    static float GetTolerance(const qdvWorkpiece& workpiece, int quality);

    /// How many threads the host and the settings allow.
    static std::int32_t GetThreadCount();

    /// At least for what lies in a part of space; the surface may be open elsewhere. That saves time.
    static std::unique_ptr<qdvTriangulator> CreateForPart(qdvWorkpiece& workpiece, float tolerance,
        const geom::TAlignedBox3<float>& part, const Dual::KindFinder& findKind = {});
};
} // namespace Verifier
