#pragma once

#include "geometry2d/qd2dContour.h"

#include <sstream>

namespace Verifier
{
/// One piece of a program, which reaches the file only when it is whole. Numbers have up to nine digits.
class NcText
{
public:
    NcText();

    /// Texts and integers.
    template <class T>
    NcText& operator<<(const T& value)
    {
        m_text << value;
        return *this;
    }

    /// Throws for what is no number.
    NcText& operator<<(float value) { return *this << static_cast<double>(value); }
    NcText& operator<<(double value);

    /// "X 1 Y 2 Z 3", with a prefix before each letter.
    NcText& Add(const cadcam::qdTPoint3d<float>& vector, const char* prefix = "");

    /// The line and arcs of a profile. Heights count from `zero`.
    template <class T>
    NcText& Add(const cadcam::qd2dContour<T>& contour, T zero);

    std::wstring Get() const { return m_text.str(); }

private:
    std::wostringstream m_text;
};
} // namespace Verifier
