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
/// What parts of tools sweep beside an axis. All slices ask for the same in a move, and all parts that are checked for
/// what the others cut, so it is found once. Threads may share it.
class SweptRegions
{
public:
    using Region = cadcam::qd2dRegion;
    using Frame = MATH::Frame<float>;

    /// On a way in that move, with an offset. Other threads wait for the one that finds it.
    Region Get(std::int32_t move, const qdvToolElementId& element, float offset, const Frame& start, const Frame& end,
        const std::function<Region()>& find);

    /// To be called before moves or tools can be others than before.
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
