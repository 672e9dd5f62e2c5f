#pragma once

#include "Obsrecords/Position.h"
#include "Screenkit/Controller.h"
#include "Screenkit/FunctionKey.h"
#include "Screenkit/Map.h"
#include "Toolbox/Command.h"
#include "Toolbox/RefCounter.h"
#include "Toolbox/Text.h"

#include <memory>

namespace ABL {
class FeatureLayerC;
class GraphicsLayerC;
class MapCommandC;
class MapConfigC;
class MapControllerC;
class MapDialogC;
class MapModelC;
class SelectionC;
class StaticGraphicsLayerC;
class SurveyPointLayerC;
class TrackLayerC;
} // namespace ABL
namespace GMP {
class EnvelopeC;
class Point3DC;
class TransformationC;
} // namespace GMP
namespace OBS {
class SubjectC;
}
namespace ODM {
class DbDatabaseC;
}

namespace ABL {
// Layers, selection, spatial reference
class MapModelC : public GUI::MapModelC {
public:
    SelectionC* GetSelection();
};

class MapDialogC : public GUI::MapDialogC {
public:
    enum LayerIdT { LI_SurveyPoint = 1, LI_Feature = 2, LI_Graphics = 3, LI_StaticGraphics = 4, LI_Track = 5 };
    explicit MapDialogC(MapModelC*, bool withConfigKey = true);

    // Of its own point and feature layer
    void SetDatabase(ODM::DbDatabaseC*);

    GMP::RefCountPtrC<SurveyPointLayerC> GetSurveyPointLayer() const;
    GMP::RefCountPtrC<FeatureLayerC> GetFeatureLayer() const;
    GMP::RefCountPtrC<GraphicsLayerC> GetGraphicsLayer() const;
    GMP::RefCountPtrC<StaticGraphicsLayerC> GetStaticGraphicsLayer() const;
    GMP::RefCountPtrC<TrackLayerC> GetTrackLayer() const;

    // The next display fits the data
    void SetInitialRect();

    // Shows that extent again
    void GetInitialRect();

    // 2: fit
    void ConfigTouchIcon1(short icon, std::unique_ptr<UTL::CommandI>);

    // Tapping it switches the positioning state
    void ShowStationTouchIcon(bool);
};

class MapControllerC : public GUI::ControllerC {
public:
    enum MapEventT : unsigned short {
        ME_PointSelected = 1,
        ME_PositionSelected = 3,
        ME_LineSelected = 4,
        ME_AreaSelected = 5
    };
    static constexpr unsigned short NoMapId = 0xFFFF;

    explicit MapControllerC(long dialogId = -1, ODM::DbDatabaseC* = nullptr, GUI::ControllerC* parent = nullptr,
                            unsigned short mapId = NoMapId);

    // Owned here: shown as a page, AddPage(*GetMapDialog(), tab)
    MapDialogC* SetMapDialog(std::unique_ptr<MapDialogC>);

    // One already given to AddDialog
    bool SetMapDialog(MapDialogC*);

    // Null before
    MapDialogC* GetMapDialog() const;

    MapModelC* GetMapModel();
    GUI::MapViewC* GetMapView() const;

    // MapEventT
    OBS::SubjectC* GetDlgSubject();

    SelectionC* GetSelection();

    // Of the last ME_PositionSelected
    bool GetSelectedPosition(SDI::PositionC&) const;

    // On top of the others, takes the view's reference
    bool AddLayer(const GMP::RefCountPtrC<GUI::LayerC>&);

    bool RemoveLayer(const GMP::RefCountPtrC<GUI::LayerC>&);

    // And draws
    bool Center(const GMP::Point3DC&);

    // Marks the selection
    void DrawSelected();

    // Draw of the map dialog, if any
    virtual void RefreshMap();

    // Key 0 to 11: F1..F6, SHIFT F1..F6
    void SetMapFunctionKey(unsigned short key, const FKDef&);

    void HideMapFunctionKeys(unsigned short key);

    // All
    void HideMapFunctionKeys();

    // Shows them; the map page is on the screen
    void ActivateMapFunctionKeys();

    // A view onto another plane
    bool SetTrafo(const GMP::TransformationC&);

    void UseTrafo(bool);
    bool IsTrafoUsed() const;

    // Points farther from that plane are left out
    void SetSliceWidth(double metres);

    // True when it changed; then later:
    static bool SetConfigManuallyToLocalGrid();

    static void SetConfigManuallyToWGS84();

    // Calls InitController
    void OnInitController() override;

    // After the map configuration: OnDatumViewChanged
    void OnActiveControllerClosed(long id, long code) override;

    bool CanRun(WhereToRunFlagT) override;
    bool ConfirmClose(bool byUser) override;
    void OnTabActivated() override;

protected:
    // Layers of the dialog, keys
    virtual void InitController();

    virtual void OnMapF1Pressed();
    virtual void OnMapF2Pressed();
    virtual void OnMapF3Pressed();
    virtual void OnMapF4Pressed();
    virtual void OnMapF5Pressed();
    virtual void OnMapF6Pressed();
    virtual void OnMapSHF1Pressed();
    virtual void OnMapSHF2Pressed();
    virtual void OnMapSHF3Pressed();
    virtual void OnMapSHF4Pressed();
    virtual void OnMapSHF5Pressed();
    virtual void OnMapSHF6Pressed();
    virtual void OnEventArrived(unsigned short event, unsigned long datum);
    virtual void OpenCloseAllSelectedLinesAreas();

    // What FIT shows; base: the full extent
    virtual void GetApplicationDataExtent(GMP::EnvelopeC&);

    // Draw the own elements again; base: nothing
    virtual void RefreshApplicationData();

    void OnDatumViewChanged();
};

// What the map configuration screen sets
class MapConfigC {
public:
    static MapConfigC* Instance();

    // 0 current position, else station
    short GetCenterTo() const;

    // 0 point id, 1 code, 2 height
    class SurveyPointConfigC {
    public:
        bool GetTextItemVisibility(short item) const;
    };

    SurveyPointConfigC* GetSurveyPointConfig();
};

// What the map asks of the sensor's layer, command 966
class MapCommandC : public UTL::CommandI {
public:
    virtual StringC GetStationId() const = 0;
    virtual SDI::PositionC GetStationPosition() const = 0;
};
} // namespace ABL
