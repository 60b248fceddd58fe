#include "tools/qdToolVisitor.h"

#include "tests/tools/GetErrors.h"
#include "tools/drills/qdTapLH.h"
#include "tools/mills/qdEndMill.h"
#include "tools/mills/qdFaceMill.h"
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

class TapCounter : public qdToolVisitor
{
public:
    using qdToolVisitor::Visit;
    void Visit(const qdTapLH&) override { ++taps; }

    int taps = 0;
};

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
    EXPECT_EQ(GetErrors([&] { Prototype().AcceptVisitor(counter); }), std::vector<std::uint32_t>{2020});
}

TEST(qdToolBranchVisitor, SeesFamilies)
{
    RevolvedToolCounter counter;
    qdTapLH().AcceptVisitor(counter);
    Prototype().AcceptVisitor(counter);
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
    EXPECT_THROW(qdToolKindQuery{Prototype()}, misc::qdException);
}

TEST(CastToTypedRevolvedTool, TakesOnlyTypedRevolvedTools)
{
    const qdFaceMill mill;
    EXPECT_EQ(&qdToolCaster::CastToTypedRevolvedTool(mill), &mill);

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
    EXPECT_EQ(getMessage(qdGenericTool()), L"cadcam::qdToolCaster::qdCasting2TypedRevolvedChecker::Default: "
                                           L"qdCasting2TypedRevolvedChecker: illegal casting");
    EXPECT_EQ(getMessage(Prototype()), L"cadcam::qdToolCaster::qdCasting2TypedRevolvedChecker::Visit: "
                                       L"Illegal casting of qdTool& to qdTypedRevolvedTool& type object");
}
} // namespace
