/*
 * Copies the settings folders of old roots into the current one. Files that exist there are
 * skipped, so newer values win and a repeated call does not undo them.
 */
#include "foundation/parameters/qdRegistryMigration.h"

#include "platform/qdConfigFolder.h"

#include <cstdlib>

namespace misc
{
namespace fs = std::filesystem;

void MigrateOldRegistryRoots()
{
    constexpr const char* kCurrentRoot = "QD";
    constexpr const char* kOldRoots[] = {"Quandor"};
    const fs::path settings = platform::GetConfigFolder();
    std::error_code ignored; // what can't be copied is as if it had never been set
    // The variable counts as soon as it exists, even when empty. Without a settings folder there
    // is nothing to copy.
    if (settings.empty() || (std::getenv("QD_KEEP_OLD_QD_REGISTRY") && fs::exists(settings / kCurrentRoot, ignored)))
        return;
    for (const char* const root : kOldRoots)
        if (fs::is_directory(settings / root, ignored))
            fs::copy(settings / root, settings / kCurrentRoot,
                fs::copy_options::recursive | fs::copy_options::skip_existing, ignored);
}
} // namespace misc
