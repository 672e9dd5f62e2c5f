#pragma once

#include "Screenkit/Controls/BaseCtrl.h"
#include "Screenkit/Controls/ComboBox.h" // every input that a line hands out
#include "Screenkit/Controls/EditUnits.h"
#include "Screenkit/Controls/ProgressBar.h"
#include "Screenkit/Controls/Slider.h"
#include "Toolbox/Text.h"

#include <functional>
#include <memory>

namespace GUI {
// Label, colon, one input. State, focus, validation and the changed mark are those of the input; observers stay with
// the line when the input is replaced.
class ComboLineCtrlC : public BaseCtrlC, public InputValidationC {
public:
    enum InputControlT {
        IC_None = 0,
        IC_String = 1,
        IC_Integer = 2,
        IC_Float = 3,
        IC_Value = 5,
        IC_Time = 6,
        IC_Date = 7,
        IC_SubDistance = 8,
        IC_Distance = 9,
        IC_Angle = 10,
        IC_Pressure = 16,
        IC_Temperature = 17,
        IC_Bearing = 13,
        IC_AngleHz = 14,
        IC_AngleV = 15,
        IC_Area = 18,
        IC_Fraction = 20,
        IC_Slider = 21,
        IC_ProgressBar = 22,
        IC_ComboBox = 23,
        IC_ComboBoxDyn = 24,
        IC_Grade = 25, // 0 is level
        IC_Volume = 27,
        IC_ZenithGrade = 28 // π/2 is level
    };

    // 24 starts without input
    explicit ComboLineCtrlC(InputControlT);
    ~ComboLineCtrlC() override;

    // The label
    TextCtrlC* GetTextCtrl() { return &m_oLabel; }

    // As shown now, without colon
    StringC GetLabelStr() const;

    InputControlT GetInputControlType() const { return m_eKind; }

    // Another kind of input in the same line, which starts new: 0 or empty, no range, to be edited
    bool SetInputInputControlType(InputControlT);

    // An input of the caller's own class. False: none was given
    bool SetInputCtrl(std::unique_ptr<BaseCtrlC>, InputControlT);

    BaseCtrlC* GetInputCtrl() { return m_poInput.get(); }

    // Each: null when the line holds another kind
    EditStringCtrlC* GetStringInputCtrl() { return As<EditStringCtrlC>(); }
    EditIntegerCtrlC* GetIntegerInputCtrl() { return As<EditIntegerCtrlC>(); }
    EditFloatCtrlC* GetFloatInputCtrl() { return As<EditFloatCtrlC>(); }
    EditValueCtrlC* GetValueInputCtrl() { return As<EditValueCtrlC>(); }
    EditSubDistanceCtrlC* GetSubDistanceInputCtrl() { return As<EditSubDistanceCtrlC>(); }
    EditDistanceCtrlC* GetDistanceInputCtrl() { return As<EditDistanceCtrlC>(); }

    // Also for the three kinds derived from it
    EditAngleCtrlC* GetAngleInputCtrl() { return As<EditAngleCtrlC>(); }

    EditBearingCtrlC* GetBearingInputCtrl() { return As<EditBearingCtrlC>(); }
    EditAngleHzCtrlC* GetAngleHzInputCtrl() { return GetBearingInputCtrl() ? nullptr : As<EditAngleHzCtrlC>(); }
    EditAngleVCtrlC* GetAngleVInputCtrl() { return As<EditAngleVCtrlC>(); }
    EditGradeCtrlC* GetGradeInputCtrl() { return As<EditGradeCtrlC>(); }
    EditFractionCtrlC* GetFractionInputCtrl() { return As<EditFractionCtrlC>(); }

    // Any numeric input
    EditNumberCtrlC* GetNumberInputCtrl() { return As<EditNumberCtrlC>(); }

    ComboBoxCtrlC* GetComboBoxInputCtrl() { return As<ComboBoxCtrlC>(); }
    ComboBoxDynCtrlC* GetComboBoxDynInputCtrl() { return As<ComboBoxDynCtrlC>(); }
    SliderCtrlC* GetSliderInputCtrl() { return As<SliderCtrlC>(); }
    ProgressBarCtrlC* GetProgressBarInputCtrl() { return As<ProgressBarCtrlC>(); }

    // The same without fetching the input; false, NaN, -1 or "" when the kind does not have it
    bool SetValueStd(double);
    double GetValueStd() const;
    bool SetString(const StringC&);
    StringC GetString() const;
    bool SetSelectedId(long);
    long GetSelectedId() const;
    void SetEmpty();
    bool IsEmpty() const;

    // Model to line, line to model; see LineT::value. The dialog calls them by way of Load and Store
    void Bind(std::function<void(ComboLineCtrlC&)> load, std::function<void(ComboLineCtrlC&)> store);
    void Load() override;

    // Only a line that the user can see and change
    void Store() override;

    // The label while horizontal angles are shown as bearings
    void SetBearingLabel(const TextT&);

    // True: label and ":"; false: the label as it is
    void SetAutoColon(bool);

    // This line only; 0: right after the label
    void SetColonPosition(short x);

    // Lines without a position of their own follow the dialog's
    void SetDialogColon(short x) override;

    bool SetCtrlState(CtrlStateT) override;
    CtrlStateT GetCtrlState() const override;
    bool CanTakeFocus() const override;
    short GetPreferredHeight() const override;
    bool IsEditing() const override { return m_poInput && m_poInput->IsEditing(); }
    bool EndEdit() override { return !m_poInput || m_poInput->EndEdit(); }

    ResultT Validate() override;
    bool SetEmptyAllowed(bool) override;
    bool GetEmptyAllowed() const override;
    bool GetChangedByUser() const override;
    void SetChangedByUser(bool) override;

    void OnShow() override;
    void OnHide() override;
    void OnFocusGot() override;
    void OnFocusLost() override;
    bool OnKeyPress(wchar_t key, bool pressed) override;
    bool OnMouseClick(bool inside, bool penDown, const PointT&) override;
    void OnPenMove(const PointT&) override;

protected:
    // Kept free at the right of the input
    virtual short GetSignWidth() const { return 0; }

    void Paint(CanvasC&) override;

private:
    template <class T>
    T* As() const
    {
        return dynamic_cast<T*>(m_poInput.get());
    }
    short GetColon() const;
    void PlaceInput();

    TextCtrlC m_oLabel;
    TextT m_oBearingLabel;
    std::unique_ptr<BaseCtrlC> m_poInput;
    InputControlT m_eKind = IC_None;
    std::function<void(ComboLineCtrlC&)> m_fnLoad;
    std::function<void(ComboLineCtrlC&)> m_fnStore;
    bool m_bAutoColon = true;
    short m_nColon = -1; // -1: the dialog's
    short m_nDialogColon;
};

// With a one-character sign behind the value
class ExtendedComboLineCtrlC : public ComboLineCtrlC {
public:
    using ComboLineCtrlC::ComboLineCtrlC;

    // A blank: none. False: not one character
    bool SetSymbol(const StringC& oneCharacter);
    StringC GetSymbol() const { return m_strSymbol; }

protected:
    short GetSignWidth() const override;
    void Paint(CanvasC&) override;

private:
    StringC m_strSymbol = L" ";
};
} // namespace GUI
