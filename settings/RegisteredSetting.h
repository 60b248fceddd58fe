#pragma once

#include "foundation/qdstring.h"
#include "qdverifiermath/qdTPoint3d.h"
#include "settings/RegisteredSettingBase.h"
#include "settings/Registry.h"

#include <atomic>
#include <mutex>
#include <type_traits>

namespace qdDebugSettings::detail
{
/// A setting of type `T`: bool, int, float, double, a text, or a point of floats or ints.
/// Any thread may read it while others set it.
template <class T>
class RegisteredSetting final : public RegisteredSettingBase
{
public:
    /// Enters the setting in the registry, unless another one has its name already.
    RegisteredSetting(const char* name, const T& defaultValue, const char* description, Registry& registry);

    /// Numbers are a single load: the engine asks for them in its inner loops.
    T GetValue() const
    {
        if constexpr (std::is_arithmetic_v<T>)
            return m_value.load(std::memory_order_relaxed);
        else
        {
            const std::lock_guard lock(s_mutex);
            return m_value;
        }
    }

    void SetValue(const std::string& text) override;
    void ResetToDefault() override;
    void SetDefaultValue(const std::string& text) override;
    std::string GetValueText() const override;
    std::string GetDefaultText() const override;
    bool IsChanged() const override;

    static T ConvertFromString(const std::string& text);
    static std::string ConvertToString(const T& value);

private:
    std::conditional_t<std::is_arithmetic_v<T>, std::atomic<T>, T> m_value;
    T m_default;
    bool m_isAtDefault = true;
};
} // namespace qdDebugSettings::detail
