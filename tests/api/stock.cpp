#include "foundation/qdKinetraVerifierProgressHandler.h"
#include "tests/GetError.h"
#include "tests/api/MillingHost.h"

#include <gtest/gtest.h>

namespace
{
/// A user who stops everything at once.
class ImpatientUser : public qdKinetraVerifierProgressHandler
{
public:
    bool IsAborted() override { return true; }
    void SetCount(std::int32_t) override {}
    void SetPosition(std::int32_t) override {}
    void SetOperationKind(std::int32_t) override {}
};

TEST(Stock, StaysWhenTheUserStopsMakingItAgain)
{
    MillingHost host;
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    for (int i = 0; i < 600; ++i) // he is asked now and then
        host.engine->Cut(host.At(0.1f * i, 30.25f, 30), host.At(0.1f * (i + 1), 30.25f, 30));
    const float volume = host.engine->GetCurrentStockVolume();
    ImpatientUser user;
    host.engine->SetProgressHandler(&user);
    EXPECT_EQ(GetError([&] { host.engine->ResimulateStock(); }), "USER_BREAK");
    host.engine->SetProgressHandler(nullptr);
    EXPECT_EQ(host.engine->GetCurrentStockVolume(), volume);
}

TEST(Stock, MayBeACylinder)
{
    MillingHost host;
    host.engine->SetStockCylinder(30, 20, {50, 50, 0}, {0, 0, 1}, {50, 50, 0}, {50, 50, 0});
    constexpr float kPi = 3.14159265f;
    EXPECT_NEAR(host.engine->GetCurrentStockVolume() / (kPi * 400 * 30), 1, 0.005);
    host.engine->SetTool(host.MakeEndMill(10, 20), 0);
    host.TakeFall();
    host.engine->Cut(host.At(50.25f, 10, 20), host.At(50.25f, 90, 20));
    EXPECT_NEAR(host.TakeFall() / (10 * 10 * 39.6f), 1, 0.01);
}
} // namespace
