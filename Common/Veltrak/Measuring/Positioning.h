#pragma once

#include "Baselink/Loan.h"
#include "Common/Veltrak/Settings/ConfigModels.h"
#include "Shapecalc/Point3D.h"

namespace WBL {
class MeasuringControllerC;
}

namespace VK {
// Circle readings in the face that the telescope is in
struct PositAnglesT {
    double hz;

    // None: the point has no height
    std::optional<double> v;
};

// To the reflector on that point; straight above, the telescope only tilts. Empty: the point has no place, or lies at
// the station or straight below.
std::optional<PositAnglesT> CalcPositAngles(const GMP::Point3DC&);

// Single distances without reflector, until the loan is given back. False: the instrument cannot.
bool UseReflectorless(CCF::LoanC&);

// Turns the telescope to the design point for a measuring screen, which hands it what it needs to know. The iterated
// modes measure without reflector and turn again, until the spot is near enough.
class PositTelescopeC {
public:
    explicit PositTelescopeC(WBL::MeasuringControllerC& screen) : m_oScreen(screen) {}

    void Start(AutoPositionT);
    bool IsIterating() const { return m_bIterating; }

    // The screen still has the distance that an iteration ended with. It was measured without the pole, which is the
    // user's again: neither its height nor its offsets belong to the spot.
    bool HasSpot() const;

    // CTL_PositMenu or CTL_Posit
    void OnScreenClosed(long id, long code);

    // While iterating: the distance has ended, and its results are in the set-out model.
    void OnMeasured(bool isOk);

    // Gives the user's distance settings back.
    void Abort();

private:
    enum class ModeT { Plan = 1, Space = 2, IteratedPosition = 3, IteratedHeight = 5 };
    class MenuC;

    void Begin(ModeT);
    void TurnTo(const GMP::Point3DC&);
    void Measure();
    void Finish();

    WBL::MeasuringControllerC& m_oScreen;
    ModeT m_eMode = ModeT::Plan;
    bool m_bIterating = false;
    int m_iTurns = 0;
    unsigned long m_ulSpot = 0; // see MeasurementC::GetShotId()
    CCF::LoanC m_oLoan;
};
} // namespace VK
