#pragma once

#include "Appframe/Map/MapController.h"
#include "Applications/WMX/RefLine/RefLineModel.h"

// What the maps of the measuring screens show
namespace REF {
// Adds the point to those that the layer shows; it then shows no others.
void ShowAmongListed(ABL::SurveyPointLayerC&, const ODM::DbTechnicalPointRefC&);

// Both jobs in grey; in black the points of the reference and those that the screen stores
class ReferenceMapC {
public:
    // The controller has its map dialog.
    ReferenceMapC(ABL::MapControllerC&, const RefLineModelC&);

    void AddStoredPoint(const ODM::DbTechnicalPointRefC& point) { ShowAmongListed(*m_poStored, point); }

private:
    GMP::RefCountPtrC<ABL::SurveyPointLayerC> m_poStored;
};

// With its direction; dashed how it goes on
void DrawReference(ABL::GraphicsLayerC&, const ReferenceC&);

// From the reflector to its foot; there is none when one of them is empty
void ShowWayToFoot(ABL::MapDialogC&, const GMP::Point3DC& reflector, const GMP::Point3DC& foot);
void ShowWayToFoot(ABL::MapDialogC&, const GMP::Point3DC& reflector, const ReferenceC&);

// What a map is fitted to; empty points don't count
GMP::EnvelopeC GetExtentOf(std::initializer_list<GMP::Point3DC>, const ReferenceC* = nullptr);

// A line of text at the top of the map, beside its north arrow
GMP::RefCountPtrC<GUI::TextSymbolC> AddCaption(ABL::MapDialogC&, double pixelsDown = 0);
} // namespace REF
