#include "settings/qdDebugSettings.h"

#include <gtest/gtest.h>

namespace
{
/// Arithmetic faults are exceptions in all engines of a test program. So each test also shows that ordinary work has
/// none: it either doesn't divide by zero, or says with a `float_mask_scope` that it means to.
class FaultsAreExceptions : public testing::Environment
{
public:
    void SetUp() override { qdDebugSettings::SetDefaultValue("EnableFPE", "1"); }
};

[[maybe_unused]] const testing::Environment* const kFaults =
    testing::AddGlobalTestEnvironment(new FaultsAreExceptions); // which deletes it
} // namespace
