/*
 * Holds the number of the rule to switch off, read from OFF at startup and 0 without it, and the
 * counts of rules used. A GoogleTest listener clears the counts before each test and afterwards
 * appends its name, time and used rules to the file named by USED.
 */
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <gtest/gtest.h>
#include "/tmp/thinner/src/Off.h"
namespace Trial { int off = std::getenv("OFF") ? std::atoi(std::getenv("OFF")) : 0; unsigned used[kMost]; }
namespace {
struct Listener : testing::EmptyTestEventListener
{
    void OnTestStart(const testing::TestInfo&) override { std::memset(Trial::used, 0, sizeof Trial::used); }
    void OnTestEnd(const testing::TestInfo& i) override
    {
        if (!std::getenv("USED")) return;
        FILE* f = std::fopen(std::getenv("USED"), "a");
        std::fprintf(f, "%s.%s %lld", i.test_suite_name(), i.name(), (long long)i.result()->elapsed_time());
        for (int k = 1; k < 250; ++k) if (Trial::used[k]) std::fprintf(f, " %d", k);
        std::fprintf(f, "\n"); std::fclose(f);
    }
};
// Initializing this constant registers the listener before main runs. GoogleTest then owns and
// deletes it.
const int known = (testing::UnitTest::GetInstance()->listeners().Append(new Listener), 0);
}
