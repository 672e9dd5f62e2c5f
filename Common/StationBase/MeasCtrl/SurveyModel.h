#pragma once

#include "Appframe/Measuring/SurveyModel.h"
#include "Screenkit/Config.h"

#include <memory>

namespace OBS {
class SubjectC;
}
namespace SDI {
class PositionC;
}
namespace WBL {
class SurveyModelC;
}
namespace WPI {
class CorrectionC;
class InstrumentSetupC;
class MeasConfigC;
class MeasDataC;
class OffsetC;
} // namespace WPI

namespace WBL {
// SS_Continuous: distances are tracked
enum SurveyStateT { SS_Inactive = 0, SS_Ready = 1, SS_Continuous = 2, SS_Averaging = 3 };

// What a measuring screen shows. A new value notifies its subject with (NC_ON_VALUE_CHANGED, 0).
class SurveyModelC : public ABL::SurveyModelDecoratorC {
public:
    // Null: keeps point id, codes and results itself
    explicit SurveyModelC(ABL::SurveyModelC* decorated = nullptr);
    ~SurveyModelC() override;

    virtual const WPI::MeasDataC& GetMeas() const;
    virtual void SetMeas(const WPI::MeasDataC&);
    virtual OBS::SubjectC* GetMeasSubject();
    virtual const WPI::InstrumentSetupC& GetSetup() const;
    virtual void SetSetup(const WPI::InstrumentSetupC&);
    virtual OBS::SubjectC* GetSetupSubject();
    virtual const WPI::CorrectionC& GetCorrection() const;
    virtual void SetCorrection(const WPI::CorrectionC&);
    virtual OBS::SubjectC* GetCorrectionSubject();
    virtual const WPI::MeasConfigC& GetConfig() const;
    virtual OBS::SubjectC* GetConfigSubject();
    virtual const WPI::OffsetC& GetOffset() const;
    virtual OBS::SubjectC* GetOffsetSubject();

    // Temporary: the value held before the first such change is kept for Restore. Activate: in force in the instrument
    // at once; else the model alone has it. Neither: the model shows a value that was read elsewhere, what is kept
    // stays
    virtual void SetConfig(const WPI::MeasConfigC&, bool temporary, bool activate);
    virtual void SetOffset(const WPI::OffsetC&, bool temporary, bool activate);

    // The toolkit's format
    virtual GUI::ConfigC::FormatAngleVertT GetDisplayAngleV() const;

    virtual void SetDisplayAngleV(GUI::ConfigC::FormatAngleVertT, bool temporary);
    virtual OBS::SubjectC* GetDisplayAngleVSubject();

    // Puts back what was changed temporarily
    void Restore() override;

    // Makes the temporary changes final
    void DeleteBackups() override;

    // The plain value; screens use MeasurementC's
    SurveyStateT GetSurveyState() const;
    void SetSurveyState(SurveyStateT);

    // Of the serial records; from 1
    long GetQzfBlockNumber() const;
    void IncQzfBlockNumber();
    void ClearQzfBlockNumber();

    // Of the last record; -1 none
    double GetLastSlopeDistance() const;
    void SetLastSlopeDistance(double);

    const SDI::PositionC& GetLastPosition() const;
    void SetLastPosition(const SDI::PositionC&);

    // 0: none shown
    unsigned long getTickForErrorMessage() const;
    void setTickForErrorMessage(unsigned long);
    void clearTickForErrorMessage();

private:
    struct DataT;
    const std::unique_ptr<DataT> m_poData;
};
} // namespace WBL
