#include "qdVerifierUtil/src/log/qdvRuntime.h"

#include <gtest/gtest.h>

namespace
{
/// The library refuses work when the machine's memory is nearly full, whoever has filled it. Tests pass all the same;
/// those of the refusal set a limit of their own.
class IgnoreOtherPrograms : public testing::Environment
{
public:
    void SetUp() override { Verifier::qdvRuntime::SetMaxMemoryLoad(2); } // more than there can be
};

[[maybe_unused]] const testing::Environment* const kLimit =
    testing::AddGlobalTestEnvironment(new IgnoreOtherPrograms); // which deletes it
} // namespace
