#pragma once

#include "qdVerifierGeom/qd3dBoundingBox.h"
#include "qdVerifierUtil/src/qdFieldCoordinateScaling.h"

#include <cstdint>

namespace Verifier
{
/// Is told which regions of the stock must be drawn anew.
class qdvChangedBoxListener
{
public:
    virtual void OnBoxChanged(const cadcam::qd3dBoundingBox<float>& box) = 0;

protected:
    ~qdvChangedBoxListener() = default;
};

/// Turns the changes on the nails of one board into boxes that must be drawn anew. The default proxy tells nobody.
class qdvExtFieldRenderUpdateProxy
{
public:
    qdvExtFieldRenderUpdateProxy() = default;

    /// The nails run along X (0), Y (1) or Z (2); the scalings are those of the board's two grid axes.
    qdvExtFieldRenderUpdateProxy(qdvChangedBoxListener& listener, const VerifierUtil::qdFieldCoordinateScaling& first,
        const VerifierUtil::qdFieldCoordinateScaling& second, std::uint32_t nailDirection);

    bool HasListener() const { return m_listener; }

    /// The nail (i, j) changes between the two heights, which are coordinates on the nail's axis.
    void MarkChanged(std::uint32_t i, std::uint32_t j, float low, float high) const;

private:
    qdvChangedBoxListener* m_listener = nullptr;
    VerifierUtil::qdFieldCoordinateScaling m_first;
    VerifierUtil::qdFieldCoordinateScaling m_second;
    std::uint32_t m_nailDirection = 0;
};
} // namespace Verifier
