/*
 * Converts settings between text and their types and keeps value, default and changed mark
 * consistent under the mutex that all settings share. Texts are parsed before the lock is taken,
 * so a bad one throws without touching the setting. The streams use the classic locale, so the
 * host's language doesn't alter the form of numbers.
 */
#include "settings/RegisteredSetting.h"

#include "foundation/ClassicStream.h"
#include "foundation/qdException.h"

#include <boost/core/demangle.hpp>

#include <limits>
#include <sstream>
#include <typeinfo>

namespace qdDebugSettings::detail
{
namespace
{
template <class T>
bool Extract(std::istream& stream, T& value)
{
    return static_cast<bool>(stream >> value);
}

// Takes 0 and 1 as well as "false" and "true"; another number, such as 2, is refused.
bool Extract(std::istream& stream, bool& value)
{
    int number = 0;
    if (stream >> number)
    {
        value = number == 1;
        return number == 0 || number == 1;
    }
    // The failed read of a number has set the fail bit and may have consumed characters, so the
    // word is read from the start with a clean state.
    stream.clear();
    stream.seekg(0);
    return static_cast<bool>(stream >> std::boolalpha >> value);
}

template <class T>
bool Extract(std::istream& stream, cadcam::qdTPoint3d<T>& point)
{
    return static_cast<bool>(stream >> point.x >> point.y >> point.z);
}

template <class T>
void Insert(std::ostream& stream, const T& value)
{
    // Seven digits for a float, so 0.1f appears as 0.1 and not as 0.100000001.
    stream.precision(std::numeric_limits<T>::digits10 + 1);
    stream << std::boolalpha << value;
}

template <class T>
void Insert(std::ostream& stream, const cadcam::qdTPoint3d<T>& point)
{
    // Separated by blanks, as `Extract` reads them back.
    stream << point.x << ' ' << point.y << ' ' << point.z;
}

template <class T>
[[noreturn]] void ThrowConversionFailure(const char* operation, const char* message)
{
    const std::string type = boost::core::demangle(typeid(RegisteredSetting<T>).name());
    misc::ThrowException((type + "::" + operation + ": " + message).c_str());
}
} // namespace

template <class T>
RegisteredSetting<T>::RegisteredSetting(
    const char* name, const T& defaultValue, const char* description, Registry& registry)
    : RegisteredSettingBase(name, description), m_value(defaultValue), m_default(defaultValue)
{
    // `emplace` leaves an existing entry alone, so of two settings with the same key the first
    // stays reachable by name.
    registry.emplace(ToLowerKey(GetName()), this);
}

template <class T>
void RegisteredSetting<T>::SetValue(const std::string& text)
{
    const T value = ConvertFromString(text);
    const std::lock_guard lock(s_mutex);
    m_value = value;
    m_isAtDefault = false;
}

template <class T>
void RegisteredSetting<T>::ResetToDefault()
{
    const std::lock_guard lock(s_mutex);
    m_value = m_default;
    m_isAtDefault = true;
}

template <class T>
void RegisteredSetting<T>::SetDefaultValue(const std::string& text)
{
    const T value = ConvertFromString(text);
    const std::lock_guard lock(s_mutex);
    m_default = value;
    // A value that was set explicitly stays, even if it equals the old default.
    if (m_isAtDefault)
        m_value = value;
}

template <class T>
std::string RegisteredSetting<T>::GetValueText() const
{
    // No lock here: `GetValue` takes the mutex itself for texts and points, and it can't be locked
    // twice by one thread.
    return ConvertToString(GetValue());
}

template <class T>
std::string RegisteredSetting<T>::GetDefaultText() const
{
    const std::lock_guard lock(s_mutex);
    return ConvertToString(m_default);
}

template <class T>
bool RegisteredSetting<T>::IsChanged() const
{
    const std::lock_guard lock(s_mutex);
    return !m_isAtDefault;
}

template <class T>
T RegisteredSetting<T>::ConvertFromString(const std::string& text)
{
    // A text is taken whole, with its blanks, and can't fail to parse.
    if constexpr (std::is_same_v<T, misc::qdstring>)
        return text;
    else
    {
        auto stream = misc::ClassicStream<std::istringstream>();
        stream.str(text);
        T value{};
        // Nothing but white space may follow the value: for an int, "12 " passes, while "1.5"
        // stops at the point and throws. An empty text throws too.
        if (!Extract(stream, value) || !(stream >> std::ws).eof())
            ThrowConversionFailure<T>("ConvertFromString", "Could not convert from string");
        return value;
    }
}

template <class T>
std::string RegisteredSetting<T>::ConvertToString(const T& value)
{
    if constexpr (std::is_same_v<T, misc::qdstring>)
        return value.WideToAnsi();
    else
    {
        auto stream = misc::ClassicStream<std::ostringstream>();
        Insert(stream, value);
        if (!stream)
            ThrowConversionFailure<T>("ConvertToString", "Could not convert to string");
        return stream.str();
    }
}

// The members are defined in this source file, so a further type needs its own line here to link.
template class RegisteredSetting<bool>;
template class RegisteredSetting<int>;
template class RegisteredSetting<float>;
template class RegisteredSetting<double>;
template class RegisteredSetting<misc::qdstring>;
template class RegisteredSetting<cadcam::qdTPoint3d<float>>;
template class RegisteredSetting<cadcam::qdTPoint3d<int>>;
} // namespace qdDebugSettings::detail
