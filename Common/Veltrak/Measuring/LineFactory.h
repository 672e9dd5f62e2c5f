#pragma once

#include "Appframe/Shell/ComboLineFactory.h"
#include "Common/Veltrak/Measuring/RoadLines.h"

namespace VK {
// A static object offers a line for a variant's value, under the number of that value.
class ValueLineC : public ABL::ComboLineFactoryI {
public:
    struct DefinitionT {
        unsigned long applId;
        long valueId;
        RoadComboLineC::KindT kind;

        // In lists, and on the line itself; both of that application
        unsigned short nameTok, captionTok = nameTok;
    };

    ValueLineC(const DefinitionT&);
    ~ValueLineC() override;

    // Only while a method is active
    bool IsAvailable() const override;
    std::unique_ptr<GUI::ComboLineCtrlC> Create() override;

private:
    const DefinitionT m_oDefinition;
};
} // namespace VK
