#pragma once

#include <mutex>
#include <string>

namespace qdDebugSettings::detail
{
/// A named setting, as those see it who know only its name and handle its value as text.
class RegisteredSettingBase
{
public:
    RegisteredSettingBase& operator=(RegisteredSettingBase&&) = delete;

    /// Sets the value. Like `SetDefaultValue`, it throws and changes nothing when the text is no value of the type.
    virtual void SetValue(const std::string& text) = 0;
    virtual void ResetToDefault() = 0;
    /// The value follows its default as long as the setting is unchanged.
    virtual void SetDefaultValue(const std::string& text) = 0;

    virtual std::string GetValueText() const = 0;
    virtual std::string GetDefaultText() const = 0;

    /// Whether a value has been set since the last reset, even one that equals the default.
    virtual bool IsChanged() const = 0;

    const std::string& GetName() const { return m_name; }
    const std::string& GetDescription() const { return m_description; }

    // Who reads texts or changes any setting waits from one to the other.
    static void Hold() { s_mutex.lock(); }
    static void GoOn() { s_mutex.unlock(); }

protected:
    RegisteredSettingBase(const char* name, const char* description) : m_name(name), m_description(description) {}
    ~RegisteredSettingBase() = default;

    static inline std::mutex s_mutex; ///< for the values and defaults of all settings; numbers are read without it

private:
    const std::string m_name;
    const std::string m_description;
};
} // namespace qdDebugSettings::detail
