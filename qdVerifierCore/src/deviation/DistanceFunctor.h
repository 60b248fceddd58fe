#pragma once

#include "meshes/TriangleTree.h"
#include "platform/qdProcess.h"
#include "qdVerifierUtil/src/interface/qdReportTypes.h"

#include <future>
#include <string>
#include <vector>

namespace Verifier::ge
{
/// How far a point of the stock lies from the nearest target: below 0 inside it.
struct Deviation
{
    float distance;
    std::int32_t target; ///< its index
};

/// Measures deviations from the targets. What it needs for that is built in the background, so `Prepare` returns at
/// once.
class DistanceFunctor
{
public:
    using Point = cadcam::qdTPoint3d<float>;
    using Crossing = cadcam::TriangleTree::Crossing;
    using Crossings = cadcam::TriangleTree::Crossings;

    /// One along an axis, and where it crosses the surface of the targets.
    struct Line
    {
        int axis;
        const Crossings& crossings;
    };

    enum class Model
    {
        None,
        HeightField, ///< only what can be seen of the targets from above counts
        NailBoards
    };

    /// With separate bodies a point may be inside several at once.
    DistanceFunctor(std::vector<VerifierUtil::TargetData> targets, bool hasSeparateBodies);
    ~DistanceFunctor() { LeaveLostWork(); }
    DistanceFunctor& operator=(DistanceFunctor&&) = delete;

    /// To be called before measuring. Only another model starts the work anew. The sign mode is the setting
    /// UseGECalculationMode: what tells inside from outside of nail boards. Returns whether it is another one.
    bool Prepare(Model model, bool pullDown, int signMode);

    /// Throws when the surface couldn't be built. Several threads may measure after it.
    void WaitForPreparation();

    /// Of all targets. Those that are pulled down are whole below the highest place.
    const cadcam::TriangleTree& GetSurface() const { return *m_surface; }
    bool IsPulledDown() const { return m_isPulledDown; }
    bool HasSeparateBodies() const { return m_hasSeparateBodies; }

    /// Of the top of a nail in a height field of that precision. With the Z gouge, points below the surface are
    /// measured along Z.
    Deviation GetDistanceAt3x(const Point& point, const Crossings& ofNail, float precision, bool hasZGouge) const;

    /// Of a point on a surface of the stock. Any line through it will do. The tool axis is that of the move that left
    /// the point, if any did.
    Deviation GetDistanceAt5x(const Point& point, const Line& line, const Point& normal, const Point* toolAxis) const;

private:
    using ExactPoint = cadcam::TriangleTree::ExactPoint;
    using Nearest = cadcam::TriangleTree::Nearest;

    struct Surface
    {
        cadcam::TriangleTree triangles;
        bool isClosed;                  ///< none of the targets has a hole
        std::vector<std::string> notes; ///< for the debug log
    };

    void LeaveLostWork();
    static Surface Build(const std::vector<VerifierUtil::TargetData>& targets, bool pullDown);

    Nearest FindNearest(const ExactPoint& place, const Line& line) const;
    Crossing FindTop(const ExactPoint& place) const; ///< the highest surface over or under a place
    bool IsBelowTop(const ExactPoint& place) const { return FindTop(place).height > place.z; }
    bool IsInside(const ExactPoint& place, const Line& line) const;

    std::vector<VerifierUtil::TargetData> m_targets;
    bool m_hasSeparateBodies;
    Model m_model = Model::None;
    bool m_isPulledDown = false;
    int m_signMode = 0;
    std::shared_future<Surface> m_preparation;
    int m_process = platform::GetProcessId();        ///< that has the thread of the preparation
    const cadcam::TriangleTree* m_surface = nullptr; ///< once it is ready
    bool m_isClosed = false;
};
} // namespace Verifier::ge
