#include "foundation/qdCompatibilityChecker.h"

#include "foundation/parameters/qdRegistryMigration.h"
#include "platform/qdMessageBox.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace misc
{
namespace
{
const bool kIsChecked = (qdCompatibilityChecker::CheckOnce(), true);

constexpr std::pair<const char*, std::int32_t qdBuildSettings::*> kPlainSettings[] = {
    {"_ITERATOR_DEBUG_LEVEL", &qdBuildSettings::iteratorDebugLevel},
    {"_SECURE_SCL", &qdBuildSettings::secureIterators},
    {"_HAS_ITERATOR_DEBUGGING", &qdBuildSettings::iteratorDebugging},
    {"Size of string", &qdBuildSettings::stringSize},
    {"Size of vector<double>", &qdBuildSettings::vectorSize},
    {"Size of vector<double>::iterator", &qdBuildSettings::iteratorSize},
};

bool AreCompilerVersionsCompatible(std::int32_t expected, std::int32_t recorded)
{
    constexpr std::int32_t kFirstStable = 1900; // from here on a hundred numbers share one binary interface
    return expected == recorded || (expected % kFirstStable <= 99 && recorded % kFirstStable <= 99);
}

const char* GetCompilerName(std::int32_t version)
{
    constexpr std::pair<std::int32_t, const char*> kNames[] = {{1200, "6.0"}, {1300, "2002"}, {1310, "2003"},
        {1400, "2005"}, {1500, "2008"}, {1600, "2010"}, {1700, "2012"}, {1800, "2013"}, {1900, "2015"}, {1910, "2017"},
        {1911, "2017"}};
    const auto* const known = std::ranges::find(kNames, version, [](const auto& name) { return name.first; });
    return known == std::end(kNames) ? "Unknown Version" : known->second;
}

bool AreCompatible(const qdBuildSettings& caller, const qdBuildSettings& library)
{
    return AreCompilerVersionsCompatible(caller.compilerVersion, library.compilerVersion) &&
           caller.debugBuild == library.debugBuild &&
           std::ranges::all_of(
               kPlainSettings, [&](const auto& setting) { return caller.*setting.second == library.*setting.second; });
}

const char* GetConfigurationName(std::int32_t debugBuild)
{
    return debugBuild == 1 ? "DEBUG" : "RELEASE";
}

bool UserGoesOn(const std::string& text)
{
    const qdstring question = text + "\n\nPress OK to ignore the error or Cancel to quit!";
    return platform::ShowMessageBox(L"Incompatible Quandor-Version!", question.ToWString()) ==
           platform::MessageBoxAnswer::Ok;
}
} // namespace

qdCompatibilityChecker::qdCompatibilityChecker() : m_library(kBuildSettings) {}

void qdCompatibilityChecker::Check(const qdBuildSettings& caller) const
{
    const std::string mismatches = DescribeMismatches(caller, m_library);
    if (!mismatches.empty() && !UserGoesOn(mismatches))
        throw std::runtime_error(mismatches);
}

void qdCompatibilityChecker::CheckOnce()
{
    static bool isDone = false;
    if (std::exchange(isDone, true))
        return;
    MigrateOldRegistryRoots();
    qdCompatibilityChecker().Check(kBuildSettings);
}

std::string DescribeMismatches(const qdBuildSettings& caller, const qdBuildSettings& library)
{
    if (AreCompatible(caller, library))
        return {};

    std::string text;
    const auto add = [&text](const std::string& what, const char* callersIs, const std::string& callers,
                         const char* librarysIs, const std::string& librarys)
    { text += what + "\n" + callersIs + callers + ", Quandor compiled " + librarysIs + librarys + "\n\n"; };
    if (caller.compilerVersion != library.compilerVersion)
        add("Compiler Version Mismatch!", "Your compiler: ", GetCompilerName(caller.compilerVersion),
            "with: ", GetCompilerName(library.compilerVersion));
    if (caller.debugBuild != library.debugBuild)
        add("DEBUG / RELEASE Mismatch!", "Your configuration is: ", GetConfigurationName(caller.debugBuild),
            "as: ", GetConfigurationName(library.debugBuild));
    for (const auto& [name, setting] : kPlainSettings)
        if (caller.*setting != library.*setting)
            add(std::string(name) + " Mismatch!", "Your setting: ", std::to_string(caller.*setting),
                "value: ", std::to_string(library.*setting));
    if (caller.revision != library.revision)
        add("Revision of Quandor-Library Mismatch! (Not critical)", "Expected: ", std::to_string(caller.revision),
            "with: ", std::to_string(library.revision));
    return text + "Make sure you are not mixing debug and release DLLs or Assemblies.\n"
                  "Please contact Quandor Support if you need advice on how to resolve the incompatibilities, thank "
                  "you!";
}
} // namespace misc
