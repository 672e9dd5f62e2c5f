#pragma once

#include "Appframe/Settings/SettingsPage.h"
#include "Appframe/Shell/MessageId.h"
#include "Applications/Common/DetermineCoordSys/Choices.h"
#include "Common/PointPairs/PointLine.h"

namespace DET {
using L = GUI::ComboLineCtrlC;

// How a parameter of a transformation is shown
enum class QuantityT { Shift, Seconds, Angle, Ppm };

template <class ParametersT>
struct ParameterT {
    int label;
    QuantityT quantity;
    long flag;
    double (ParametersT::*get)() const;
    void (ParametersT::*set)(double);
};

// In the order of the archive and of the accuracies
inline constexpr ParameterT<Helmert3dT> CLASSIC_PARAMETERS[] = {
    {TXT::ShiftDX, QuantityT::Shift, Helmert3dT::FIX_DX, &Helmert3dT::GetShiftDX, &Helmert3dT::SetShiftDX},
    {TXT::ShiftDY, QuantityT::Shift, Helmert3dT::FIX_DY, &Helmert3dT::GetShiftDY, &Helmert3dT::SetShiftDY},
    {TXT::ShiftDZ, QuantityT::Shift, Helmert3dT::FIX_DZ, &Helmert3dT::GetShiftDZ, &Helmert3dT::SetShiftDZ},
    {TXT::RotationX, QuantityT::Seconds, Helmert3dT::FIX_ROTATION_X, &Helmert3dT::GetRotX, &Helmert3dT::SetRotX},
    {TXT::RotationY, QuantityT::Seconds, Helmert3dT::FIX_ROTATION_Y, &Helmert3dT::GetRotY, &Helmert3dT::SetRotY},
    {TXT::RotationZ, QuantityT::Seconds, Helmert3dT::FIX_ROTATION_Z, &Helmert3dT::GetRotZ, &Helmert3dT::SetRotZ},
    {TXT::Scale, QuantityT::Ppm, Helmert3dT::FIX_SCALE, &Helmert3dT::GetScale, &Helmert3dT::SetScale}};

// A page of this application. What the user changes is in its variable at once, and all lines are shown anew. The
// variables outlive the page.
class PageC : public ABL::SettingsPageC {
public:
    using GetT = std::function<double()>;
    using SetT = std::function<void(double)>;
    using IfT = std::function<bool()>;

    PageC(GUI::ModelC& model, unsigned short help);

    L* AddList(int label, GUI::ValueT, const ChoicesT&, RuleT = {});
    L* AddName(int label, StringC& name, RuleT = {});

    // Display lines; NaN is an empty line.
    L* AddValue(int label, QuantityT, GetT, IfT visible = {});
    L* AddNumber(int label, L::InputControlT, short decimals, GetT, IfT visible = {});
    void AddShownText(int label, const StringC&);

    // Without setter a display line
    L* AddAzimuth(int label, int bearingLabel, GetT, SetT = {}, IfT visible = {});

    // F4 shows all scales of the page as factors or in ppm.
    void AddScale(int label, GetT, SetT = {}, IfT visible = {});
    void ShowScalesAsFactors(bool);

    // Parameters that a value in their line fixes; F4 fixes and frees.
    enum class FixAtT { Zero, LastValue };
    void AddFixable(Helmert3dT&, FixAtT);
    void AddFixable(Helmert2dT&);

    // It starts on the variable's point, when the job has it.
    PPR::PointLineC* AddPoint(int label, const PPR::PointSourceT&, PPR::PointT& point, IfT visible = {});

    // All points as their jobs have them now
    void ReadAnew();

    // A variable named a point that the job has no longer
    bool HasLostPoint() const { return m_bLostPoint; }

    // False: a visible line has no point; it has the focus, and the user was told
    bool CheckPoints(const ABL::MessageIdT&);

    // A line that is made by number; changed runs when the user has chosen
    L* AddChoiceLine(unsigned short number, std::function<void(L&)> changed, IfT visible = {});

    // Before the lines are shown anew
    void SetBeforeRefresh(std::function<void()> compute) { m_fnBeforeRefresh = std::move(compute); }

    void RefreshControls() override;
    void OnChildFocusGot(long id) override;

private:
    struct ChoiceLineT {
        L* line;
        std::function<void(L&)> changed;
        IfT visible;
    };
    struct FixableT {
        IfT isFixed;
        std::function<void()> toggle;
    };

    L* AddQuantity(int label, QuantityT, GetT, SetT, IfT visible);
    template <class ParametersT>
    void AddFixable(ParametersT&, const ParameterT<ParametersT>&, FixAtT);
    L* Watch(ChoiceLineT);
    void OnChoice(unsigned short event, unsigned long id);
    void ShowFixKey();
    void ToggleScales();

    std::vector<ChoiceLineT> m_vecChoiceLines;
    std::map<long, FixableT> m_mapFixable;
    std::map<const GUI::BaseCtrlC*, L*> m_mapScaleTwins;
    std::function<void()> m_fnBeforeRefresh;
    long m_lFocus = 0;
    bool m_bFactors = false;
    bool m_bLostPoint = false;
    OBS::MultipleObserverC m_oChoiceObserver{&PageC::OnChoice, this, OBS::UM_IMMEDIATE};
};
} // namespace DET
