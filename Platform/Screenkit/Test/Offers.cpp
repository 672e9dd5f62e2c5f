// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Screenkit/Application.h"
#include "Screenkit/Config.h"
#include "Screenkit/Controls/ComboBox.h"
#include "Screenkit/Controls/ComboLine.h"
#include "Screenkit/Controls/EditCtrl.h"
#include "Screenkit/Controls/List.h"
#include "Screenkit/Controls/ListIterator.h"
#include "Screenkit/Controls/ProgressBar.h"
#include "Screenkit/Controls/Slider.h"
#include "Screenkit/Desktop.h"
#include "Screenkit/DesktopTask.h"
#include "Screenkit/Drawing/Map.h"
#include "Screenkit/Drawing/Symbol.h"
#include "Screenkit/Host.h"
#include "Screenkit/MessageDialog.h"
#include "Screenkit/StandardDialog.h"

namespace Offers {
using namespace GUI;

void Use(AppBaseC& base)
{
    base.SetApplicationNumber(1);
}

void UseApplications()
{
    AppMgntC::Instance();
}

void Use(ConfigC& config)
{
    config.GetFormatAngleHorizSubject();
}

void Use(ComboBoxCtrlC& box)
{
    box.SetSelectedTok(box.GetSelectedTok());
}

void Use(ComboLineCtrlC& line)
{
    line.GetFloatInputCtrl();
    line.GetSubDistanceInputCtrl();
    line.GetAngleHzInputCtrl();
    line.GetAngleVInputCtrl();
    line.SetAutoColon(true);
    line.SetColonPosition(0);
}

void Use(const ExtendedComboLineCtrlC& line)
{
    line.GetSymbol();
}

void Use(EditIntegerCtrlC& input)
{
    input.SetValue(1);
}

void Use(EditFloatCtrlC& input)
{
    input.SetValue(input.GetValue());
}

void Use(ListMultiColCtrlC& table, ListConfigColsC& columns)
{
    columns.AddCol(90, ListConfigColsC::AL_LEFT, 0);
    table.AddColTok(1, 0, 0);
    table.AddColConfig(columns);
    table.SetSortMode(SM_None);
    table.RemoveItem(1);
}

void Use(const ListIteratorC& iterator)
{
    iterator.Clone();
}

void Use(RowListIteratorC<int>& rows)
{
    rows.SetSelectedId(0);
}

void Use(ProgressBarCtrlC& bar)
{
    bar.SetRange(0, 1);
}

void Use(SliderCtrlC& slider)
{
    slider.SetScale(1);
    slider.EnableKeyNavigation(true);
}

void UseDesktop()
{
    DesktopC::Instance();
    DesktopC::UpdateFunctionKeys();
    DesktopC::FKDefinitionGet(FunctionKeyEventI::F1);
    DesktopC::FKDisable(FunctionKeyEventI::F1);
}

void Use(StopFirmwareI& handler)
{
    handler.Suspend();
    handler.OnRestart();
}

void Use(const LayerC& layer)
{
    layer.GetId();
}

void Use(const MapViewC& view, GMP::EnvelopeC& extent)
{
    view.GetFilterExtent(extent);
    view.GetSpatialReference();
}

void Use(MapModelC& model)
{
    model.SetFocusPos(model.GetFocusPos());
}

void Use(MapDialogC& dialog)
{
    dialog.RedrawChanges();
    dialog.CheckTouchIconClicked(PointT());
}

void Use(ArrowDefC& arrow)
{
    arrow.SetColor(ColorT());
}

void Use(TextSymbolC& symbol)
{
    symbol.SetTextTok(1, 0);
    symbol.SetTextColor(0);
}

void UseHost()
{
    HostC::Type(L"1");
}

void Use(const MessageDialogC& dialog)
{
    dialog.GetResult();
}

void Use(StandardDialogC& dialog, BaseCtrlC* old)
{
    dialog.ReplaceCtrl(old, std::make_unique<TextCtrlC>());
}

void Use(const WidgetC& widget)
{
    widget.GetType();
}
} // namespace Offers
