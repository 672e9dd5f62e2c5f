#pragma once

#include "Common/StationBase/MeasCtrl/MeasLine.h"

#include <functional>

namespace WBL {
// An azimuth typed once, then following the telescope
class EditAzimuthCtrlC : public MeasLineC {
public:
    EditAzimuthCtrlC();
    void SetAzimuth(double);
    double GetAzimuth() const;
    void ResetAzimuthOffset();

    // Reads the telescope into the model, whose direction may be 0.2 s old. Called before an azimuth is given to it
    void SetReader(std::function<void()> read) { m_fnRead = std::move(read); }

    // Shows the model's measurement now, before the news of it arrives
    void Follow() { ModelMessage(0, 0); }

    // True: measurements leave the typed value alone
    void SetEditing(bool);
    bool IsHeld() const { return m_bHeld; }

protected:
    void Show(const SurveyModelC&) override;
    void GuiCtrlMessage(unsigned short code, unsigned long) override;

private:
    // The shown azimuth holds for where the telescope points now.
    void KeepOffset();

    std::function<void()> m_fnRead;
    double m_dOffset = 0;
    bool m_bHeld = false;
    bool m_bTyping = false;
};
} // namespace WBL
