/*
 * Checks when tools share one definition. The maker goes by what the host's tool contains at the
 * time of the call, not by its address, and can also learn definitions from a finished tool.
 */
#include "qdVerifierCore/src/tooltraces/ToolMaker.h"

#include "qdVerifierCore/src/tooltraces/qdvTool.h"
#include "tools/mills/qdBullMill.h"

#include <gtest/gtest.h>

namespace Verifier
{
TEST(ToolMaker, SharesWhatEqualToolsAreMadeOf)
{
    ToolMaker maker;
    const auto mill = misc::MakeAutoPointer<cadcam::qdBullMill>();
    const auto first = maker.Make(mill, 0, 1);
    // Compares addresses: the definition has to be the same object, not merely an equal one.
    const auto isSame = [&](const misc::qdAutoPointer<qdvTool>& tool)
    { return &tool->GetToolDefinition() == &first->GetToolDefinition(); };

    const misc::qdAutoPointer<const cadcam::qdTool> copy = mill->Clone();
    const auto equal = maker.Make(copy, 7, 2);
    EXPECT_TRUE(isSame(equal));
    EXPECT_EQ(&*equal->GetHostTool(), &*copy);
    EXPECT_EQ(equal->GetCustomId(), 2);
    // Only the definition is shared. The elements must point to their own tool and carry its
    // index, 7 here.
    EXPECT_EQ(&equal->GetElements().front().GetTool(), &*equal);
    EXPECT_EQ(equal->GetElements().front().GetToolIndex(), 7);

    using enum measures::qdMeasurable::Units;
    mill->SetUnits(Inch, true); // the host's tool, which the engine knows already
    EXPECT_FALSE(isSame(maker.Make(mill, 8, 1)));
    // Back in metric units, the mill matches the first definition again, which the maker has kept.
    mill->SetUnits(Metric, true);
    EXPECT_TRUE(isSame(maker.Make(mill, 9, 1)));

    ToolMaker other;
    other.Make(mill, 0, 1);
    // The maker already has its own definition for an equal mill; the learned one must take its
    // place.
    other.Learn(*first);
    EXPECT_TRUE(isSame(other.Make(copy, 1, 1)));

    ToolMaker late;
    mill->SetUnits(Inch, true);
    late.Learn(*first); // which was made of a metric mill
    EXPECT_FALSE(isSame(late.Make(mill, 2, 1)));
}
} // namespace Verifier
