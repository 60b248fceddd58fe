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
    switch (version)
    {
    case 1200:
        return "6.0";
    case 1300:
        return "2002";
    case 1310:
        return "2003";
    case 1400:
        return "2005";
    case 1500:
        return "2008";
    case 1600:
        return "2010";
    case 1700:
        return "2012";
    case 1800:
        return "2013";
    case 1900:
        return "2015";
    case 1910:
    case 1911:
        return "2017";
    default:
        return "Unknown Version";
    }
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
