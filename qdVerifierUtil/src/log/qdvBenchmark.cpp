/*
 * Sums seconds and calls by name in one table for the process, with a mutex around each access.
 * AddToProfile makes an entry at a name's first time and adds to it later. PrintProfile leaves the
 * table alone, so the sums grow until ResetProfile empties it.
 */
#include "qdVerifierUtil/src/log/qdvBenchmark.h"

#include "foundation/ClassicStream.h"
#include "platform/qdProcess.h"
#include "qdVerifierUtil/src/log/LogLine.h"
#include "settings/qdDebugSettings.h"

#include <algorithm>
#include <cstdint>
#include <iostream>
#include <mutex>
#include <sstream>
#include <string>
#include <vector>

namespace Verifier::qdvBenchmark
{
namespace
{
struct Entry
{
    std::string name;
    double seconds = 0;
    std::uint32_t calls = 0;
};

struct Profile
{
    std::mutex mutex;
    std::vector<Entry> entries; ///< in the order in which their names first came
};

Profile& GetProfile()
{
    return platform::GetOfProcess<Profile>(); // threads may still use it while the process ends
}

// Returns a copy, so the mutex is free again before PrintProfile writes; a reader of the lines
// that calls AddToProfile on the same thread would otherwise wait for a lock which that thread
// holds.
std::vector<Entry> GetEntries()
{
    Profile& profile = GetProfile();
    const std::lock_guard lock(profile.mutex);
    return profile.entries;
}
} // namespace

void AddToProfile(const char* name, double seconds)
{
    Profile& profile = GetProfile();
    const std::lock_guard lock(profile.mutex);
    auto entry = std::ranges::find(profile.entries, name, &Entry::name);
    if (entry == profile.entries.end())
        entry = profile.entries.insert(entry, {name});
    entry->seconds += seconds;
    ++entry->calls;
}

void PrintProfile()
{
    auto text = misc::ClassicStream<std::ostringstream>();
    text << "Profile:\n";
    for (const Entry& entry : GetEntries()) // who reads the lines may work with an engine
    {
        text << "     " << entry.seconds << " s, " << entry.calls << " Calls     " << entry.name << "\n";
        if (!qdDebugSettings::GetProfilingOnConsole())
            continue;
        // Takes what follows the last colon: "A::Cut" gives "Cut". Without a colon rfind returns
        // npos, and adding 1 wraps to 0, so the whole name stays.
        const std::string shortName = entry.name.substr(entry.name.rfind(':') + 1);
        std::cout << "PROFILE_T_" << shortName << ": " << entry.seconds << " s" << std::endl;
        std::cout << "PROFILE_N_" << shortName << ": " << entry.calls << std::endl;
    }
    LogLine() << text.str().c_str();
}

void ResetProfile()
{
    Profile& profile = GetProfile();
    const std::lock_guard lock(profile.mutex);
    profile.entries.clear();
}
} // namespace Verifier::qdvBenchmark
