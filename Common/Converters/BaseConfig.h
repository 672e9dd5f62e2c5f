#pragma once

#include "Appframe/Settings/AppConfig.h"
#include "Common/Converters/BaseConverter.h"
#include "Screenkit/Lines.h"

namespace EXP {
// The fields that the archives of both exports begin with: the content and the point filter
void BaseFields(ABL::FieldsC&, BaseSettingsT&);

// A line of No and Yes for one bit of a mask
GUI::LineT GetBitLine(const GUI::TextT& label, unsigned long& mask, unsigned long bit);

// The settings screen of an export. Only CONT keeps what was changed, also on the screens that open from it.
class BaseConfigControllerC : public ABL::AppConfigControllerC {
protected:
    explicit BaseConfigControllerC(ABL::AppConfigModelC&);

    GUI::StandardDialogC& AddLinesPage(unsigned short tab);

    // With FILT, which opens the point filter
    GUI::StandardDialogC& AddContentPage(unsigned short tab, BaseSettingsT&);

    // Over the pages
    void Open(std::unique_ptr<GUI::ControllerC>);

private:
    void OnControllerClosed(long code) override;
};
} // namespace EXP
