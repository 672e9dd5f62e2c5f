#pragma once

#include "Screenkit/BaseCtrl.h"
#include "Screenkit/ComboBox.h" // every input that a line hands out
#include "Screenkit/EditUnits.h"
#include "Screenkit/ProgressBar.h"
#include "Screenkit/Slider.h"
#include "Toolbox/Text.h"

#include <functional>
#include <memory>

namespace GUI {
class ComboBoxCtrlC;
class ComboBoxDynCtrlC;
class ComboLineCtrlC;
class EditAngleCtrlC;
class EditAngleHzCtrlC;
class EditAngleVCtrlC;
class EditBearingCtrlC;
class EditDateCtrlC;
class EditDistanceCtrlC;
class EditFloatCtrlC;
class EditFractionCtrlC;
class EditGradeCtrlC;
class EditIntegerCtrlC;
class EditNumberCtrlC;
class EditStringCtrlC;
class EditSubDistanceCtrlC;
class EditTimeCtrlC;
class EditValueCtrlC;
class ExtendedComboLineCtrlC;
class ProgressBarCtrlC;
class SliderCtrlC;
class TextCtrlC;
struct TextT;
} // namespace GUI
namespace GUI {
// Label, colon, one input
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
        IC_Grade = 25,
        IC_Volume = 27
    };

    // 24 starts without input
    explicit ComboLineCtrlC(InputControlT);

    // The label
    TextCtrlC* GetTextCtrl();

    InputControlT GetInputControlType() const;

    // Another kind of input in the same line
    bool SetInputInputControlType(InputControlT);

    // An input of the caller's own class
    bool SetInputCtrl(std::unique_ptr<BaseCtrlC>, InputControlT);

    BaseCtrlC* GetInputCtrl();

    // Each: null when the line holds another kind
    EditStringCtrlC* GetStringInputCtrl();

    EditIntegerCtrlC* GetIntegerInputCtrl();
    EditFloatCtrlC* GetFloatInputCtrl();
    EditValueCtrlC* GetValueInputCtrl();
    EditSubDistanceCtrlC* GetSubDistanceInputCtrl();
    EditDistanceCtrlC* GetDistanceInputCtrl();

    // Also for the three kinds derived from it
    EditAngleCtrlC* GetAngleInputCtrl();

    EditBearingCtrlC* GetBearingInputCtrl();
    EditAngleHzCtrlC* GetAngleHzInputCtrl();
    EditAngleVCtrlC* GetAngleVInputCtrl();
    EditGradeCtrlC* GetGradeInputCtrl();
    EditFractionCtrlC* GetFractionInputCtrl();
    EditDateCtrlC* GetDateInputCtrl();
    EditTimeCtrlC* GetTimeInputCtrl();

    // Any numeric input
    EditNumberCtrlC* GetNumberInputCtrl();

    ComboBoxCtrlC* GetComboBoxInputCtrl();
    ComboBoxDynCtrlC* GetComboBoxDynInputCtrl();
    SliderCtrlC* GetSliderInputCtrl();
    ProgressBarCtrlC* GetProgressBarInputCtrl();

    // The same without fetching the input; false, NaN, -1 or "" when the kind does not have it
    bool SetValueStd(double);
    double GetValueStd() const;
    bool SetString(const StringC&);
    StringC GetString() const;
    bool SetSelectedId(long);
    long GetSelectedId() const;
    void SetEmpty();
    bool IsEmpty() const;

    // Model to line, line to model; see LineT::value
    void Bind(std::function<void(ComboLineCtrlC&)> load, std::function<void(ComboLineCtrlC&)> store);

    // The label while horizontal angles are shown as bearings
    void SetBearingLabel(const TextT&);

    // True: label and ":"; false: the label as it is
    void SetAutoColon(bool);

    // This line only; 0: right after the label
    void SetColonPosition(short x);
};

// With a one-character sign behind the value
class ExtendedComboLineCtrlC : public ComboLineCtrlC {
public:
    using ComboLineCtrlC::ComboLineCtrlC;

    // A blank: none
    bool SetSymbol(const StringC& oneCharacter);

    StringC GetSymbol() const;
};
} // namespace GUI
