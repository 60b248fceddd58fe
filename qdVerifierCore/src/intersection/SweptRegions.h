#pragma once

#include "geometry2d/regions/qd2dRegion.h"
#include "qdVerifierCore/src/tooltraces/qdvToolElementType.h"
#include "qdverifiermath/Frame.h"

#include <array>
#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

namespace Verifier
{
/// A cache for regions that tool parts sweep beside a turning axis. In each move, all slices need the same regions, and
/// so do parts that are checked for what others have cut before. Several threads may use it.
class SweptRegions
{
public:
    using Region = cadcam::qd2dRegion;
    using Frame = MATH::Frame<float>;

    /// The region for a movement of an element with an offset. If it isn't stored yet, it is computed by `find`, and
    /// other threads wait for that.
    Region Get(std::int32_t move, const qdvToolElementId& element, float offset, const Frame& start, const Frame& end,
        const std::function<Region()>& find);

    /// Must be called before a move number or a tool can get another meaning.
    void Clear();

private:
    using Key = std::array<double, 18>;
    struct Entry
    {
        std::once_flag isFound;
        Region region;
    };

    std::mutex m_mutex;
    std::map<Key, std::shared_ptr<Entry>> m_entries;
};
} // namespace Verifier
