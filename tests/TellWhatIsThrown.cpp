#include "foundation/qdException.h"

#include <gtest/gtest.h>

#include <exception>
#include <iostream>

namespace
{
/// GoogleTest calls all exceptions unknown that don't derive from `std::exception`. It reports them while it handles
/// them.
class TellWhatIsThrown : public testing::EmptyTestEventListener
{
public:
    void OnTestPartResult(const testing::TestPartResult& result) override
    {
        if (!result.failed() || !std::current_exception())
            return;
        try
        {
            throw;
        }
        catch (const misc::qdException& exception)
        {
            std::cout << "Thrown was: " << exception.GetFullMessage().ToUtf8() << std::endl;
        }
        catch (...)
        {
        }
    }
};

[[maybe_unused]] const bool isListening =
    (testing::UnitTest::GetInstance()->listeners().Append(new TellWhatIsThrown), true); // which deletes it
} // namespace
