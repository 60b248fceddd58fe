/*
 * Checks which differences between two builds count as a mismatch and what the user's answer does
 * about it. The tests copy kBuildSettings and alter single fields, so that only these can show up
 * in the text from DescribeMismatches. The checker is observed through a replaced message box,
 * whose answer decides whether Check returns or throws.
 */
#include "foundation/qdCompatibilityChecker.h"

#include "platform/qdMessageBox.h"

#include <gtest/gtest.h>

#include <stdexcept>

namespace
{
using misc::kBuildSettings;
using misc::qdBuildSettings;
using platform::MessageBoxAnswer;

TEST(DescribeMismatches, ListsWhatKeepsTwoModulesApart)
{
    qdBuildSettings library = kBuildSettings;
    // The revision alone doesn't count: the description stays empty.
    library.revision = 1;
    EXPECT_EQ(DescribeMismatches(kBuildSettings, library), "");

    library.revision = kBuildSettings.revision;
    // The expected text spells out the caller's side as RELEASE and 32, so it fits only a build
    // whose kBuildSettings hold these values.
    library.debugBuild = 1;
    library.stringSize = 48;
    EXPECT_EQ(DescribeMismatches(kBuildSettings, library),
        "DEBUG / RELEASE Mismatch!\nYour configuration is: RELEASE, Quandor compiled as: DEBUG\n\n"
        "Size of string Mismatch!\nYour setting: 32, Quandor compiled value: 48\n\n"
        "Make sure you are not mixing debug and release DLLs or Assemblies.\n"
        "Please contact Quandor Support if you need advice on how to resolve the incompatibilities, thank you!");
}

TEST(qdCompatibilityChecker, LetsTheUserDecide)
{
    std::vector<std::wstring> captions;
    auto answer = MessageBoxAnswer::Ok;
    // The box refers to local variables, so the previous one must be back before they go out of
    // scope. A later change of `answer` takes effect at the next Check.
    const auto previous = platform::SetMessageBox(
        [&](std::wstring_view caption, std::wstring_view)
        {
            captions.emplace_back(caption);
            return answer;
        });

    const misc::qdCompatibilityChecker checker;
    checker.Check(kBuildSettings);
    EXPECT_TRUE(captions.empty());

    qdBuildSettings other = kBuildSettings;
    other.vectorSize = 56;
    checker.Check(other);
    EXPECT_EQ(captions, std::vector<std::wstring>{L"Incompatible Quandor-Version!"});

    // The same mismatch that Ok let pass now ends in an exception.
    answer = MessageBoxAnswer::Cancel;
    EXPECT_THROW(checker.Check(other), std::runtime_error);
    platform::SetMessageBox(previous);
}

TEST(DescribeMismatches, TakesCompilersFrom1900OnForOne)
{
    const auto describe = [](std::int32_t caller, std::int32_t library)
    {
        qdBuildSettings settings[] = {kBuildSettings, kBuildSettings};
        settings[0].compilerVersion = caller;
        settings[1].compilerVersion = library;
        return DescribeMismatches(settings[0], settings[1]);
    };
    // 1910 and 1900 differ but give no mismatch, while 1600 and 1700 are told apart and shown as
    // 2010 and 2012.
    EXPECT_EQ(describe(1910, 1900), "");
    EXPECT_TRUE(describe(1600, 1700)
                    .starts_with("Compiler Version Mismatch!\nYour compiler: 2010, Quandor compiled with: 2012\n\n"));
}
} // namespace
