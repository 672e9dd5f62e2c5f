#pragma once

#include "Screenkit/StandardDialog.h"
#include "Toolbox/Observer.h"

#include <functional>

namespace WBL {
class SetupModelC;

// Page "Stn Coords": the computed station, and the choice of what is set, which goes into the model at once
class ResultsStationCoordsDialogC : public GUI::StandardDialogC {
public:
    explicit ResultsStationCoordsDialogC(SetupModelC&);

    // Offers what the result has, and chooses all of it
    void ShowResult();

    // The station's id
    void RefreshControls() override;

private:
    enum LineT : long {
        LI_StationId = 1,
        LI_NoOfPoints,
        LI_Set,
        LI_InstrumentHeight,
        LI_Easting,
        LI_Northing,
        LI_Height,
        LI_NewAzimuth
    };

    void OnLineChanged(unsigned short event, unsigned long line);
    void OfferParts();
    void TakeChoice();
    void TakeStationId();

    SetupModelC& m_oModel;
    OBS::MultipleObserverC m_oLineObserver;
};

// Page "Sigma": standard deviations and scale
class ResultsSigmaDialogC : public GUI::StandardDialogC {
public:
    explicit ResultsSigmaDialogC(const SetupModelC&);

    // With scale: it is one of the unknowns
    void ShowResult(bool withScale);

    // SetupModelC::ScaleSetAsT
    long GetScaleSetAs() const;

private:
    enum LineT : long {
        LI_SigmaEasting = 1,
        LI_SigmaNorthing,
        LI_SigmaHeight,
        LI_DeltaHeight,
        LI_SigmaOrientation,
        LI_CalcScale,
        LI_CalcPpm,
        LI_SetAs,
        LI_CurrentScale
    };

    const SetupModelC& m_oModel;
};
} // namespace WBL
