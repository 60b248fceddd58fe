/*
 * Stores the host's refinement orders and still reads two older layouts. Version 2 has all the
 * orders; versions 0 and 1 have numbered boxes, which become the layout, and hasOnlyLayout tells
 * the caller that the other orders weren't in the file.
 */
#pragma once

#include "qdVerifierCore/src/persistence/StoredRefineBox.h"
#include "qdVerifierCore/src/persistence/StoredValues.h"
#include "qdVerifierCore/src/refine/StockRefine.h"

#include <boost/serialization/map.hpp>
#include <boost/serialization/vector.hpp>

namespace Verifier
{
/// Refinements that the host has ordered.
struct StoredRefinement
{
    static bool IsFinite(const VerifierUtil::RefineBox& box)
    {
        const auto isFinite = [](float value) { return std::isfinite(value); };
        return std::ranges::all_of(box.minimum, isFinite) && std::ranges::all_of(box.maximum, isFinite);
    }

    template <class Archive>
    void serialize(Archive& archive, unsigned int version)
    {
        if (version < 2)
            return LoadOldLayout(archive, version);
        SerializeAll(archive, orders.isActive, orders.delay, orders.boxes, orders.isAutomatic, orders.automaticDelay,
            orders.layout);
        // One NaN or infinite coordinate in either list rejects the whole record. The check runs
        // on saving too.
        CheckStored(std::ranges::all_of(orders.boxes, IsFinite) && std::ranges::all_of(orders.layout, IsFinite));
    }

    /// Only the layout goes on.
    template <class Archive>
    void LoadOldLayout(Archive& archive, unsigned int version)
    {
        using OldBox = std::pair<cadcam::qd3dBoundingBox<float>, std::int32_t>;
        hasOnlyLayout = true;
        std::int32_t unusedNumber = 0;
        std::map<std::int32_t, OldBox> boxes;
        OldBox unusedBox;
        // Version 0 has a number before the boxes and a single box after them, both read only to
        // get past them.
        SerializeAll(archive, When(version == 0, unusedNumber), boxes, When(version == 0, unusedBox));
        orders.layout.clear();
        // The keys are dropped but give the order: boxes 7 and 2 arrive as 2, then 7.
        for (const auto& [key, old] : boxes)
        {
            const auto& [low, high] = std::pair(old.first.GetMinimum(), old.first.GetMaximum());
            orders.layout.push_back({{low.x, low.y, low.z}, {high.x, high.y, high.z}, old.second, 0});
        }
    }

    StockRefine::Orders orders;
    bool hasOnlyLayout = false;
};
} // namespace Verifier

BOOST_CLASS_VERSION(Verifier::StoredRefinement, 2)
