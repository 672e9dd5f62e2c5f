// What this library offers to callers outside this tree, as far as the program itself does not call it. Whoever takes
// one of these functions away or changes it breaks them. Nothing here runs: that it compiles and links is the check.
#include "Appframe/Codes/Codes.h"
#include "Appframe/Data/DMPointNewController.h"
#include "Appframe/Data/DMSettings.h"
#include "Appframe/Data/JobComboBox.h"
#include "Appframe/Data/PointListIterator.h"
#include "Appframe/Jobs/AppSystemInfo.h"
#include "Appframe/Jobs/CommonDbListIterator.h"
#include "Appframe/Jobs/GridConverter.h"
#include "Appframe/Jobs/JobHelper.h"
#include "Appframe/Jobs/TransactionManager.h"
#include "Appframe/Map/MapController.h"
#include "Appframe/Map/MapLayers.h"
#include "Appframe/Measuring/AutoLog.h"
#include "Appframe/Measuring/AverageHelper.h"
#include "Appframe/Measuring/ChildrenCommand.h"
#include "Appframe/Measuring/MeasCtrlBase.h"
#include "Appframe/Measuring/MeasResults.h"
#include "Appframe/Measuring/MeasurementGps.h"
#include "Appframe/Measuring/PointId.h"
#include "Appframe/Measuring/SensorOperation.h"
#include "Appframe/Measuring/SurveyModel.h"
#include "Appframe/Settings/AppConfig.h"
#include "Appframe/Settings/CommonPortCheck.h"
#include "Appframe/Settings/ConfigSets.h"
#include "Appframe/Settings/ConnectGsm.h"
#include "Appframe/Settings/DeviceScreens.h"
#include "Appframe/Shell/ComboLineFactory.h"
#include "Appframe/Shell/CommandFactory.h"
#include "Appframe/Shell/ControllerFactory.h"
#include "Appframe/Shell/Message.h"
#include "Appframe/Shell/SystemState.h"

namespace Offers {
using namespace ABL;

void Use(const CodeConfigSetC& settings)
{
    settings.GetLinework();
}

void Use(AttributeCtrlInterfaceC& input)
{
    input.SetEmptyAllowed(true);
    input.GetAttributeValue();
}

void Use(DMPointNewModelC& model)
{
    model.SetNoHourGlasOnReturn(true);
}

void Use(DMPointFilterSettingC& filter, const unsigned long* ids)
{
    filter.SetReferencesToShow(ids);
}

void Use(DMLineFilterSettingC& filter, const unsigned long* ids)
{
    filter.SetSortOrder(0);
    filter.SetFunctionalityMode(0);
    filter.SetReferencesToShow(ids);
    filter.SetReferencesToShow(std::vector<unsigned long>());
}

void Use(DMSettingsC& settings, const DMPointFilterSettingC& filter)
{
    settings.SetPointFilterSettings(filter);
}

void Use(DatabaseDynListC& jobs)
{
    jobs.GetSelectedDBJob();
    jobs.GetSelectedDBConnection();
}

void UseJob(const ODM::DbDatabaseInfoC& job)
{
    JobComboBoxC::ActivateDataJob(job, AppSystemInfoC::eDevicesT());
}

void UsePoint(const ODM::DbTechnicalPointRefC& point)
{
    PointListIteratorC::CreateUniqueString(point);
}

void Use(GeometryPointIteratorC& corners, const GMP::Point3DC& place)
{
    corners.GetCurrentPointRef();
    corners.UpdateCurrentGeometryPoint(place);
    corners.RemovePoint();
}

void UseSystemInfo()
{
    AppSystemInfoC::Instance();
    AppSystemInfoC::GetMeasJobCount();
}

void Use(const CommonDbListIteratorC& records)
{
    records.GetState();
}

void Use(const GridConverterC& converter)
{
    converter.GetGeoTransformationSet();
}

void Use(JobHelperC& job, ODM::DbDatabaseC* database)
{
    job.AttachDatabase(database);
}

void Use(TransactionManagerC& transaction)
{
    transaction.IsActive();
    transaction.Checkpoint();
}

void Use(MapDialogC& dialog)
{
    dialog.GetInitialRect();
}

void Use(MapControllerC& controller, MapDialogC* dialog)
{
    controller.SetMapDialog(dialog);
    controller.SetConfigManuallyToLocalGrid();
    controller.SetConfigManuallyToWGS84();
}

void Use(const GraphicsSimpleElementC& element)
{
    element.GetGeometry();
}

void Use(GraphicsGroupElementC& group, const GMP::RefCountPtrC<GraphicsElementC>& element)
{
    group.AddElement(element);
}

void Use(GraphicsLayerC& layer)
{
    layer.BringElementToFront(1);
    layer.RemoveElement(1);
}

void Use(SurveyLayerC& layer)
{
    layer.GetFilterSetting();
}

void Use(TrackLayerC& layer, const GeometryPtrT& geometry, const SymbolPtrT& symbol)
{
    layer.AddTrackingObject(geometry, symbol, 1, SP_Position, FO_None);
    layer.AddTrackingPoint(1, geometry, symbol, SP_Position);
    layer.GetTrackedObjectCount();
}

void Use(AutoLogEngineC& engine)
{
    engine.ShowConfigPanel();
    engine.LeaveSurvey();
    engine.GetApplication();
}

void Use(AverageHelperC& averaging, ODM::DbDatabaseC* job)
{
    averaging.SetDatabase(job);
    averaging.SetPointId(L"1");
}

void Use(ChildrenCommandC& station, ODM::DbDatabaseC* job)
{
    station.GetWMXInstrumentSetupRef();
    station.SetSystemRamSetupData(station.GetSystemRamSetupData());
    station.HasOpenSetupSession(job);
    station.CheckCompensator(true);
    station.GetWmxAutState();
}

void Use(ConfigWizardCmdC& check, const CCF::ConfigSetPtrT& set)
{
    check.SetConfigSetProxy(set);
}

class MeasCtrlC : public MeasCtrlBaseC {
    void Use(OBS::SubjectC*);
};
void MeasCtrlC::Use(OBS::SubjectC* subject)
{
    AttachUtil(subject);
}

void Use(MeasResultsC& results)
{
    results.Load(0);
    results.GetApplicationSource();
    results.IsStoreBusy();
}

void Use(const TwoFaceMeasResultsAccessorC& record)
{
    record.GetDeltaHz();
    record.GetDeltaV();
    record.GetDeltaSlopeDist();
}

void Use(GPM::MeasurementGpsC& receiver)
{
    receiver.InitAmbKinematic();
}

void Use(PointIdModelC& model)
{
    model.SetPtIdCursorPos(model.GetPtIdCursorPos());
}

void Use(SensorOperationI& operation)
{
    operation.GetState();
    operation.SetOperationMode(operation.GetOperationMode());
}

void Use(SurveyModelC& model)
{
    model.SetStandardCodeValue(model.GetStandardCodeValue());
    model.SetCodeType(0);
    model.RefreshCode();
    model.GetCodeChangedSinceLastMeas();
    model.GetLastAnnotation(1);
    model.GetOccupyTimeStamp();
}

void Use(AppConfigModelC& settings)
{
    settings.LoadConfigData();
    settings.SetLogFilePath(L"");
    settings.SetFormatFilePath(L"");
    settings.SetAppSerialNo(L"");
}

void Use(CommonInterFaceCheckC& check, const CCF::ConfigSetPtrT& set)
{
    check.SetCommonConfigSetProxy(set);
}

void Use(const ConfigPanelFlowC& flow)
{
    flow.Clone();
}

void Use(const ConnectGsmImplC& connection)
{
    connection.GetUsedDevice();
}

void Use(DeviceModelC& model)
{
    model.SetNETPort(0);
}

void UseFactories()
{
    ComboLineFactoryContainerC::Instance();
    CommandFactoryContainerC::Instance();
    ControllerFactoryContainerC::Instance();
}

void Use(const CommandFactoryI& factory)
{
    factory.GetListTok();
}

void Use(const MsgDefC& message)
{
    message.GetMessageType();
    message.GetHelpText();
    message.GetResultMask();
}

void UseSystemState()
{
    SystemStateC::Instance();
}
} // namespace Offers
