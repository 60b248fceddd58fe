#pragma once

#include <utility>

namespace misc
{
template <class Signature>
class FunctionRef;

/// Anything that can be called, for parameters: costs no memory, but mustn't outlive what it refers to.
template <class Result, class... Arguments>
class FunctionRef<Result(Arguments...)>
{
public:
    template <class Function>
    FunctionRef(const Function& function)
        : m_function(&function),
          m_call([](const void* called, Arguments... arguments) -> Result
              { return (*static_cast<const Function*>(called))(std::forward<Arguments>(arguments)...); })
    {
    }

    Result operator()(Arguments... arguments) const { return m_call(m_function, std::forward<Arguments>(arguments)...); }

private:
    const void* m_function;
    Result (*m_call)(const void*, Arguments...);
};
} // namespace misc
