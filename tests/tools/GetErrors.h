#pragma once

#include "foundation/qdException.h"

#include <cstdint>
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
