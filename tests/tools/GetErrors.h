#pragma once

#include "foundation/qdException.h"

#include <gtest/gtest.h>

#include <cstdint>
#include <functional>
#include <vector>

/// The numbers of the exception that the call throws and of those inside it, outermost first; none when it doesn't.
template <class Call>
std::vector<std::uint32_t> GetErrors(const Call& call)
{
    std::vector<std::uint32_t> errors;
    try
    {
        call();
    }
    catch (const misc::qdException& exception)
    {
        errors.push_back(exception.GetCode());
        for (const auto& [code, text] : exception.GetNestedExceptions())
            if (code != 0) // or it is the refused value
                errors.push_back(code);
    }
    return errors;
}

/// A row of a table: a call, and the errors that it throws.
struct ErrorCase
{
    const char* name;
    std::function<void()> call;
    std::vector<std::uint32_t> errors;
};

inline void ExpectErrors(const std::vector<ErrorCase>& cases)
{
    for (const auto& [name, call, errors] : cases)
        EXPECT_EQ(GetErrors(call), errors) << name;
}
