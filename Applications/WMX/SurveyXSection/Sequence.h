#pragma once

#include <cstddef>

namespace SXS {
struct SettingsT;

// The way of a survey through the elements of a template, section after section. The settings may change on the way.
class SequenceC {
public:
    // Begins the first section; elements: at least one
    SequenceC(std::size_t elements, const SettingsT&);

    void NextElement(const SettingsT&);

    // Undoes a step; stops at the first one.
    void PreviousElement(const SettingsT&);

    // From 0
    std::size_t GetElement() const { return m_unElement; }

private:
    bool IsForward(const SettingsT&) const;

    std::size_t m_unLast;
    std::size_t m_unElement;
    unsigned long m_ulSection = 1; // the first
};
} // namespace SXS
