#pragma once

#include "Common/Converters/BaseConverter.h"
#include "Common/Converters/RunController.h"

namespace EXP {
// The screen of an export: job, its coordinate system, file name, progress
class BaseControllerC : public RunControllerC {
protected:
    struct ExportT {
        TextsT run;
        unsigned short fileName;
        ABL::MessageIdT askOverwrite, exported;
        const wchar_t* extension;
        bool showsCoordSystem = true;
    };
    explicit BaseControllerC(const ExportT&);

    virtual std::unique_ptr<BaseConverterC> CreateConverter(ODM::DbDatabaseC&, RunC&) = 0;

private:
    void OnF1Pressed() override;
    void OnF2Pressed() override;
    void OnJobChanged();
    OutcomeT Convert(BaseConverterC&, const std::filesystem::path&) const;

    const ExportT m_oExport;
    GUI::ComboLineCtrlC* m_poCoordSystem = nullptr;
    GUI::ComboLineCtrlC* m_poFileName;
    StringC m_strOffered; // the file name that goes with the job
    OBS::ObserverC m_oJobObserver{&BaseControllerC::OnJobChanged, this};
};
} // namespace EXP
