#include "Applications/WMX/SurveyXSection/Sequence.h"

#include "Applications/WMX/SurveyXSection/Config.h"

namespace SXS {
SequenceC::SequenceC(std::size_t elements, const SettingsT& settings)
    : m_unLast(elements - 1), m_unElement(settings.m_eDirection == SxsDirectionT::Forward ? 0 : m_unLast)
{}

bool SequenceC::IsForward(const SettingsT& settings) const
{
    const bool isTurned = settings.m_eMethod == SxsMethodT::ZigZag && m_ulSection % 2 == 0;
    return (settings.m_eDirection == SxsDirectionT::Forward) != isTurned;
}

// In a zig-zag, the last element of a section is the first of the next.
void SequenceC::NextElement(const SettingsT& settings)
{
    const bool isForward = IsForward(settings);
    if (m_unElement != (isForward ? m_unLast : 0)) {
        isForward ? ++m_unElement : --m_unElement;
        return;
    }
    ++m_ulSection;
    if (settings.m_eMethod == SxsMethodT::SameDirection)
        m_unElement = isForward ? 0 : m_unLast;
}

void SequenceC::PreviousElement(const SettingsT& settings)
{
    const bool isForward = IsForward(settings);
    if (m_unElement != (isForward ? 0 : m_unLast)) {
        isForward ? --m_unElement : ++m_unElement;
        return;
    }
    if (m_ulSection == 1)
        return;
    --m_ulSection;
    if (settings.m_eMethod == SxsMethodT::SameDirection)
        m_unElement = isForward ? m_unLast : 0;
}
} // namespace SXS
