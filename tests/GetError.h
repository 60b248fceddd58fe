#pragma once

#include "foundation/qdException.h"

#include <cstdint>
#include <string>

/// The text of what the call throws.
template <class Call>
std::string GetError(const Call& call)
{
    try
    {
        call();
    }
    catch (const misc::qdException& exception)
    {
        return exception.GetMessage().ToUtf8();
    }
    return "nothing thrown";
}

/// Its number; 0 for nothing.
template <class Call>
std::uint32_t GetErrorCode(const Call& call)
{
    try
    {
        call();
    }
    catch (const misc::qdException& exception)
    {
        return exception.GetCode();
    }
    return 0;
}
