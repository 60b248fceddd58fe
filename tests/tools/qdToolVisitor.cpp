/*
 * Checks how tools are told apart at run time: by visitors that handle single kinds or whole
 * families, by a query object, and by checked casts. Two small counting visitors and a tool class
 * without a kind of its own serve as probes. A tool passes itself to a visitor through
 * AcceptVisitor, and a visitor that has no handler for it throws error 2020, which the tests
 * collect with GetErrors.
 */
#include "tools/qdToolVisitor.h"

#include "qdverifiermath/qdMatrix.h"
#include "tests/tools/GetErrors.h"
#include "tools/drills/qdTap.h"
#include "tools/mills/qdFaceMill.h"
#include "tools/parts/qdRevolvedSolidDefinition.h"
#include "tools/parts/qdToolPartDefinition.h"
#include "tools/parts/qdWireSolidDefinition.h"
#include "tools/qdGenericTool.h"
#include "tools/qdToolBranchVisitor.h"
#include "tools/qdToolCaster.h"
#include "tools/qdToolKindQuery.h"

#include <gtest/gtest.h>

namespace
{
using namespace cadcam;

/// Of no kind of its own.
class Prototype : public qdTypedRevolvedTool
{
};

// Handles one kind and inherits the rest. The using declaration is needed because declaring one
// Visit here would otherwise hide the inherited overloads.
class TapCounter : public qdToolVisitor
{
public:
    using qdToolVisitor::Visit;
    void Visit(const qdTapLH&) override { ++taps; }

    int taps = 0;
};

// Overrides the overload for the family instead of a kind, so the branch visitor leads different
// revolved tools to the same counter.
class RevolvedToolCounter : public qdToolBranchVisitor
{
public:
    using qdToolBranchVisitor::Visit;
    void Visit(const qdRevolvedTool&) override { ++revolvedTools; }

    int revolvedTools = 0;
};

TEST(qdToolVisitor, ThrowsForKindsThatItDoesNotHandle)
{
    TapCounter counter;
    qdTapLH().AcceptVisitor(counter);
    EXPECT_EQ(counter.taps, 1);
    EXPECT_EQ(GetErrors([&] { qdFaceMill().AcceptVisitor(counter); }), std::vector<std::uint32_t>{2020});
    // A class without a kind of its own ends in the same error as a known kind that the visitor
    // leaves unhandled.
    EXPECT_EQ(GetErrors([&] { Prototype().AcceptVisitor(counter); }), std::vector<std::uint32_t>{2020});
}

TEST(qdToolBranchVisitor, SeesFamilies)
{
    RevolvedToolCounter counter;
    qdTapLH().AcceptVisitor(counter);
    Prototype().AcceptVisitor(counter);
    // Both the tap and the Prototype count, since the family is enough here. The generic tool
    // below belongs to another family and still throws.
    EXPECT_EQ(counter.revolvedTools, 2);
    EXPECT_EQ(GetErrors([&] { qdGenericTool().AcceptVisitor(counter); }), std::vector<std::uint32_t>{2020});
}

TEST(qdToolKindQuery, KnowsTheFamily)
{
    const qdToolKindQuery mill{qdFaceMill()};
    EXPECT_EQ(mill.GetToolClass(), qdToolClass::Revolved);
    EXPECT_TRUE(mill.IsTypedTool());

    const qdToolKindQuery generic{qdGenericTool()};
    EXPECT_EQ(generic.GetToolClass(), qdToolClass::Generic);
    EXPECT_FALSE(generic.IsTypedTool());
    EXPECT_FALSE(IsWireTool(qdGenericTool()));
    // The query needs a known kind: belonging to the typed revolved family is not enough for it,
    // although it was for the branch visitor.
    EXPECT_THROW(qdToolKindQuery{Prototype()}, misc::qdException);
    // Prototype does not override Clone, and the inherited one throws instead of returning a copy
    // of another type.
    EXPECT_EQ(GetErrors([] { Prototype().Clone(); }), std::vector<std::uint32_t>{2339});
}

// Wraps each solid in a new cutting part with an unchanged placement. Cutting parts are the fourth
// list of the constructor; the three before it stay empty.
qdGenericTool MakeGenericTool(std::initializer_list<const qdSolidDefinition<double>*> solids)
{
    qdGenericTool::CuttingParts parts;
    for (const auto* solid : solids)
        parts.emplace_back(misc::MakeAutoPointer<qdCuttingPartDefinition<double>>(*solid),
            misc::MakeAutoPointer<qdGenericTool::Placement>());
    return {{}, {}, {}, parts, measures::qdMeasurable::Units::Metric};
}

TEST(IsRevolvedTool, LooksAtTheOnlyCuttingPartOfGenericTools)
{
    const qdRevolvedSolidDefinition<double> bar(measures::qdMeasurable::Units::Metric);
    const qdWireSolidDefinition<double> wire(0.25, 10, measures::qdMeasurable::Units::Metric, false);
    const qdFaceMill mill;
    const qdGenericTool nothing;
    const qdGenericTool oneBar = MakeGenericTool({&bar});
    const qdGenericTool twoBars = MakeGenericTool({&bar, &bar});
    const qdGenericTool oneWire = MakeGenericTool({&wire});
    // A generic tool takes its nature from its cutting part only if it has exactly one: one bar
    // makes it revolved, two bars or none do not. A null tool is allowed and gives false and a
    // null definition.
    const std::tuple<const qdTool*, bool, bool> cases[] = {
        {nullptr, false, false},
        {&mill, true, false},
        {&nothing, false, false},
        {&oneBar, true, false},
        {&twoBars, false, false},
        {&oneWire, false, true},
    };
    for (const auto& [tool, isRevolved, hasWire] : cases)
    {
        EXPECT_EQ(IsRevolvedTool(tool), isRevolved);
        EXPECT_EQ(GetWireSolidDefinition(tool) != nullptr, hasWire);
    }
}

TEST(CastToTypedRevolvedTool, TakesOnlyTypedRevolvedTools)
{
    const qdFaceMill mill;
    // Comparing addresses shows that the cast returns the tool itself and not a copy.
    EXPECT_EQ(&qdToolCaster::CastToTypedRevolvedTool(mill), &mill);

    // Returns the message of the failed cast, or an empty string if the cast succeeds, which then
    // fails the comparison below.
    const auto getMessage = [](const qdTool& tool)
    {
        try
        {
            qdToolCaster::CastToTypedRevolvedTool(tool);
        }
        catch (const misc::qdException& exception)
        {
            return exception.GetMessage();
        }
        return misc::qdstring();
    };
    // The two refusals take different paths: the generic tool ends in the checker's Default, while
    // the Prototype is turned down in Visit although it derives from qdTypedRevolvedTool.
    EXPECT_EQ(getMessage(qdGenericTool()), L"cadcam::qdToolCaster::qdCasting2TypedRevolvedChecker::Default: "
                                           L"qdCasting2TypedRevolvedChecker: illegal casting");
    EXPECT_EQ(getMessage(Prototype()), L"cadcam::qdToolCaster::qdCasting2TypedRevolvedChecker::Visit: "
                                       L"Illegal casting of qdTool& to qdTypedRevolvedTool& type object");
}
} // namespace
