#pragma once

#include "Appframe/Settings/Config.h"
#include "NimboCore/Settings/SystemConfigs.h"

namespace WBL {
// A remote instrument of another maker corrects for the atmosphere by itself.
bool IsAtmosphereSetOnInstrument();

// The corrections of distances. The record holds the geometric values as typed, also while they are computed.
class CorrectionsModelC : public ABL::ConfigModelC {
public:
    using ModeT = NCF::CorrectionConfigC::GeometricCalculationMode;

    // Scale of the grid at the station in force, ppm; all 0 where it cannot be computed
    struct StationScaleT {
        double projection = 0, height = 0, total = 0;
    };
    static StationScaleT ComputeStationScale();

    // Never null
    NCF::CorrectionConfigC* GetCorrectionData() { return &m_oRecord; }

    bool GetRefractionMode() const { return m_oRecord.GetRefractionMode(); }
    void SetRefractionMode(bool on) { m_oRecord.SetRefractionMode(on); }

    // The coefficient as typed; it counts only while the correction is on
    double GetRefractionCoefficientBackup() const { return m_oRecord.GetRefractionCoefficientBackup(); }
    void SetRefractionCoefficientBackup(double k) { m_oRecord.SetRefractionCoefficientBackup(k); }

    ModeT GetGeometricCalcMode() const { return m_oRecord.GetGeometricCalcMode(); }
    void SetGeometricCalcMode(ModeT mode) { m_oRecord.SetGeometricCalcMode(mode); }

    // Comes into force in the automatic mode
    float GetGeometricPPM() const { return m_fGeometricPPM; }
    void SetGeometricPPM(float ppm) { m_fGeometricPPM = ppm; }

    // Metres; 0: as the record's height reduction says
    float GetHtAboveRef() const { return m_fHtAboveRef; }
    void SetHtAboveRef(float height) { m_fHtAboveRef = height; }

    bool LoadConfigData() override;

    // Puts the corrections into force and into the measurement job when the set is in force, else they wait for it.
    // False: the instrument refused them
    bool StoreConfigData() override;

private:
    void LoadTypedGeometry();
    void StoreTypedGeometry() const;
    NCF::CorrectionConfigC GetEffectiveRecord() const;

    NCF::CorrectionConfigC m_oRecord;
    float m_fGeometricPPM = 0;
    float m_fHtAboveRef = 0;
};

// Command 234 and controller 209. Its dialog 0 has the tabs; it opens on the first.
class CorrectionsControllerC : public ABL::ConfigControllerC {
public:
    enum PageT : short { PG_Atmospheric = 0, PG_Geometric = 1, PG_Refraction = 2 };

    CorrectionsControllerC();

    // Once it runs
    void SelectPage(PageT);

    // Stays open when the scale is to be computed, cannot be, and the user wants to type it
    void OnF1Pressed() override;
};
} // namespace WBL
