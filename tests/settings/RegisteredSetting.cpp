/*
 * Checks how a setting takes texts for its type, tells a value set on purpose from its default,
 * and registers its name. The tests use registries of their own, declared before the settings so
 * that they outlive them.
 */
#include "settings/RegisteredSetting.h"

#include "tests/foundation/streams/StreamTesting.h"

#include <vector>

namespace
{
using qdDebugSettings::detail::RegisteredSetting;
using qdDebugSettings::detail::Registry;
using Point3f = cadcam::qdTPoint3d<float>;
using Point3i = cadcam::qdTPoint3d<int>;

/// Pairs of a text and the text that its value gives; an empty second one stands for a text that is refused.
using TextCases = std::vector<std::pair<std::string, std::string>>;

template <class T>
void ExpectTexts(const TextCases& cases)
{
    for (const auto& [given, expected] : cases)
    {
        SCOPED_TRACE("\"" + given + "\"");
        // A fresh registry and setting for each text keep a value set by one case from passing for
        // the result of the next.
        Registry registry;
        RegisteredSetting<T> setting("Setting", T{}, "", registry);
        const std::string before = setting.GetValueText();
        const std::wstring failure = MessageOf([&] { setting.SetValue(given); });

        // A refused text leaves the old value and the unchanged state, and the message must end
        // this way for refused texts alone.
        EXPECT_EQ(setting.GetValueText(), expected.empty() ? before : expected);
        EXPECT_EQ(setting.IsChanged(), !expected.empty());
        EXPECT_EQ(failure.ends_with(L"::ConvertFromString: Could not convert from string"), expected.empty());
    }
}

TEST(RegisteredSetting, TakesTextsOfItsTypeOnly)
{
    // Blanks around a value are fine, but the words are case-sensitive, and of the numbers just 0
    // and 1 will do.
    ExpectTexts<bool>({{" 1 ", "true"}, {"0", "false"}, {"true", "true"}, {"TRUE", ""}, {"yes", ""}, {"2", ""},
        {"2 true", ""}, {"1.0", ""}, {"-true", ""}, {"", ""}});
    // 2147483648 is one more than an int holds.
    ExpectTexts<int>({{"-2147483648", "-2147483648"}, {" +7\t", "7"}, {"2147483648", ""}, {"12abc", ""}, {"", ""}});
    // 3e38 still fits a float and 1e39 does not; 16777217 comes back with seven digits.
    ExpectTexts<float>({{"0.94", "0.94"}, {"3e38", "3e+38"}, {"16777217", "1.677722e+07"}, {"1e39", ""}, {"0,5", ""}});
    ExpectTexts<double>({{"0.1", "0.1"}, {"3.141592653589793", "3.141592653589793"}, {"1e999", ""}, {"nan", ""}});
    // A point needs exactly three numbers with blanks between them.
    ExpectTexts<Point3f>({{"  1.5 -2   3e2 ", "1.5 -2 300"}, {"1 2", ""}, {"1 2 3 4", ""}, {"1,2,3", ""}});
    ExpectTexts<Point3i>({{"-1 0 1", "-1 0 1"}, {"1 2 3.5", ""}});
    // Strings keep their blanks, quotes and UTF-8 bytes as given.
    ExpectTexts<misc::qdstring>({{"  a = \"b\"; ", "  a = \"b\"; "}, {"/home/m\xC3\xBCller/", "/home/m\xC3\xBCller/"}});
}

TEST(RegisteredSetting, FollowsItsDefaultUntilItIsSet)
{
    Registry registry;
    RegisteredSetting<int> setting("Setting", 1, "", registry);
    setting.SetDefaultValue("2");
    EXPECT_EQ(setting.GetValue(), 2);
    EXPECT_FALSE(setting.IsChanged());

    setting.SetValue("2"); // set on purpose, so it stays when the default moves
    EXPECT_TRUE(setting.IsChanged());
    setting.SetDefaultValue("3");
    EXPECT_EQ(setting.GetValue(), 2);
    EXPECT_EQ(setting.GetDefaultText(), "3");

    // The reset goes to the current default 3, not to the 1 given at the start.
    setting.ResetToDefault();
    EXPECT_EQ(setting.GetValue(), 3);
    EXPECT_FALSE(setting.IsChanged());
}

TEST(RegisteredSetting, KeepsANameThatIsTaken)
{
    Registry registry;
    RegisteredSetting<int> first("Setting", 1, "", registry);
    RegisteredSetting<int> second("SETTING", 2, "", registry);
    ASSERT_EQ(registry.size(), 1u);
    // The key is in lower case, so the two names collide; the first setting keeps the entry.
    EXPECT_EQ(registry.at("setting"), &first);
}
} // namespace
