#pragma once

namespace misc
{
/// Earlier versions kept the user's parameters under other names of the company. Copies what the current name doesn't
/// have yet, unless the environment variable QD_KEEP_OLD_QD_REGISTRY is set and the current name exists.
void MigrateOldRegistryRoots();
} // namespace misc
