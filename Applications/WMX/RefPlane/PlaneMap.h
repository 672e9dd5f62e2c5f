#pragma once

#include "Appframe/Map/MapController.h"
#include "Applications/WMX/RefPlane/Model.h"

namespace REP {
// What one of the application's maps shows
struct MapLayersT {
    // None: there is no plane at present
    std::function<std::optional<REP_PlaneC>()> getPlane;

    // Both offsets of a point, as texts
    bool hasOffsets = false;
    bool arePointsSelectable = false;

    // Some points stand out and the others are grey. FIT R shows these places.
    std::function<std::vector<VecT>()> getResult{};
};

// Makes a map one of the application's: SHIFT F1 changes between the plan and the view onto the plane, for all maps.
class PlaneMapC {
public:
    // The controller has its map dialog.
    PlaneMapC(ABL::MapControllerC&, const RefPlaneModelC&, MapLayersT);

    // Takes the view chosen last, and the plane as it is now.
    void Refresh();

    void ShowOffsets(const std::optional<OffsetsT>&);

    // Of the points that stand out
    ABL::DMPointFilterSettingC& GetResultFilter() { return *m_poResult->GetFilterSetting(); }

    void AddResultExtent(GMP::EnvelopeC&) const;

private:
    void AddOffsetTexts();
    void AddResultLayer(ODM::DbDatabaseC& job);
    void SwitchView();
    void FitResult();

    ABL::MapControllerC& m_oController;
    const MapLayersT m_oLayers;

    // Of the local grid, in the coordinates of the plane that was seen last
    VecT m_oZero;

    GMP::RefCountPtrC<ABL::SurveyPointLayerC> m_poResult;
    GMP::RefCountPtrC<GUI::TextSymbolC> m_poDistance;
    GMP::RefCountPtrC<GUI::TextSymbolC> m_poHeightDiff;
};

// Such a map as a page
class RepMapControllerC : public ABL::MapControllerC {
public:
    RepMapControllerC(const RefPlaneModelC& model, MapLayersT layers)
        : MapControllerC(0), m_oMap(*this, model, std::move(layers))
    {}

    PlaneMapC& GetMap() { return m_oMap; }
    void OnTabActivated() override;

private:
    void GetApplicationDataExtent(GMP::EnvelopeC&) override;

    PlaneMapC m_oMap;
};

// "Δd  :     0.125", in metres or feet
StringC FormatMapOffset(StringC label, std::optional<double> metres);
} // namespace REP
