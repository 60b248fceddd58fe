#pragma once

#include "foundation/qdAutoPointer.h"
#include "meshes/qdTMesh.h"
#include "qdVerifierCore/src/triangulation/Surface.h"
#include "qdVerifierCore/src/triangulation/blocks/FineParts.h"
#include "qdVerifierGeom/Everywhere.h"

#include <array>
#include <functional>
#include <memory>
#include <span>

namespace Verifier
{
class ToolWays;
class qdvWorkpiece;

/// What is wanted of the surface of a stock. Height fields have no kinds and no fine parts, and can't be changed.
struct SurfaceWish
{
    float tolerance = 0; ///< the surface may stray so much farther than it does anyway if that saves triangles
    Dual::KindFinder findKind{};
    FineParts fineParts{};
    const ToolWays* toolWays = nullptr; ///< if given, the moves tell what lies between the nails of a height field
    Dual::SweepFinder findSweep{};      ///< if given, it puts vertices exactly on the surfaces that tools have left
    int refineFactor = 1;               ///< of stocks that turn, see `CreateRotationalField`

    /// The surface is closed at least in this space. A small one saves time.
    geom::TAlignedBox3<float> space = kEverywhere;

    /// If given, it changes the surface before triangles are saved. It returns false if it needs more of the surface,
    /// and has set `space` to that.
    std::function<bool(Dual::Surface&, geom::TAlignedBox3<float>& space)> change{};
};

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
    using MeshPointer = misc::qdAutoPointer<cadcam::qdTMesh<float>>;

    virtual ~qdvTriangulator() = default;

    /// Hands on the triangles piece by piece, so that they never take memory all at once.
    virtual void Triangulate(const TriangleHandler& handler) const = 0;

    /// The same triangles in the same order, sharing their corners.
    virtual MeshPointer CreateMesh() const = 0;

    /// The triangulator for the stock's model.
    static std::unique_ptr<qdvTriangulator> Create(qdvWorkpiece& workpiece, const SurfaceWish& wish = {});

    /// How far the surface strays in all for a tolerance that is asked for.
    static float GetWholeTolerance(const qdvWorkpiece& workpiece, float tolerance);

    /// The tolerance that goes with a quality chosen by the host: from 1, the finest one, to 5. Others count as 1.
    static float GetTolerance(const qdvWorkpiece& workpiece, int quality);

    /// How many threads the host and the settings allow.
    static std::int32_t GetThreadCount();
};

/// For stocks with nails that hold intervals, and for surfaces that are finished already.
class qdvExtFieldTriangulator : public qdvTriangulator
{
public:
    explicit qdvExtFieldTriangulator(Dual::Surface surface) : m_surface(std::move(surface)) {}

    void Triangulate(const TriangleHandler& handler) const override;
    MeshPointer CreateMesh() const override;

private:
    Dual::Surface m_surface;
};
} // namespace Verifier
