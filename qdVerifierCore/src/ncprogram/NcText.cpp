/*
 * Builds the text of a program piece in a wide string stream, with number formats that don't
 * depend on the user's locale. Floats pass through the overload for doubles, so both get the same
 * check. The overloads of Add write points and contours through these operators.
 */
#include "qdVerifierCore/src/ncprogram/NcText.h"

#include "foundation/qdException.h"
#include "geometry2d/qd2dArc.h"
#include "geometry2d/qd2dLine.h"
#include "qdVerifierUtil/src/log/LogLine.h"

#include <cmath>
#include <locale>

namespace Verifier
{
NcText::NcText()
{
    // Another locale could write a decimal comma or group the digits.
    m_text.imbue(std::locale::classic());
    // Nine significant digits are enough to restore any float exactly.
    m_text.precision(9);
}

NcText& NcText::operator<<(double value)
{
    // Infinity passes this check.
    if (std::isnan(value))
        misc::ThrowException("VerifierUtil::IsNumber: Attempted to write an invalid number to the NC log: nan");
    m_text << value;
    return *this;
}

NcText& NcText::Add(const cadcam::qdTPoint3d<float>& vector, const char* prefix)
{
    return *this << prefix << "X " << vector.x << " " << prefix << "Y " << vector.y << " " << prefix << "Z "
                 << vector.z;
}

template <class T>
NcText& NcText::Add(const cadcam::qd2dContour<T>& contour, T zero)
{
    // An element that is neither line nor arc is logged and left out, and the rest is still
    // written. With `zero` 5, a line from height 5 to 12 is written from 0 to 7.
    for (const auto& element : contour.GetElements())
        if (const auto* const line = dynamic_cast<const cadcam::qd2dLine<T>*>(&*element))
        {
            const auto start = line->GetStartPoint();
            const auto end = line->GetEndPoint();
            *this << "\n\tline ps " << start.x << " " << start.y - zero << " pe " << end.x << " " << end.y - zero;
        }
        else if (const auto* const arc = dynamic_cast<const cadcam::qd2dArc<T>*>(&*element))
            *this << "\n\tarc pc " << arc->GetCenter().x << " " << arc->GetCenter().y - zero << " ra "
                  << arc->GetRadius() << " astart " << arc->GetStartAngle() << " asweep " << arc->GetSweepAngle();
        else
            LogLine() << "qdvNcLogger::Contour_Serialize - Error: unknown shape within contour";
    return *this;
}

template NcText& NcText::Add(const cadcam::qd2dContour<float>&, float);
template NcText& NcText::Add(const cadcam::qd2dContour<double>&, double);
} // namespace Verifier
