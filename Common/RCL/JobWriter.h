#pragma once

#include "Jobstore/DbFeature.h"
#include "Shapecalc/Polycurve.h"

#include <cmath>
#include <vector>

// Puts a design into a job as the loader expects it; inside a write transaction
namespace RCL {
// With chainages that run on from the first, without equations
inline ODM::DbFeatureRefC WriteStringline(ODM::DbDatabaseC& job, const StringC& name,
                                          const GMP::RefCountPtrC<GMP::Polyline3DC>& polyline, double firstStation = 0)
{
    const ODM::DbFeatureRefC feature = ODM::DbFeatureC::CreateFeature(&job);
    feature->SetFeatureId(name);
    feature->SetGeometry(polyline);
    ODM::DbRoadStationingC* stationing = ODM::DbRoadStationingC::CreateRoadStationing(&job);
    stationing->SetPolyline(feature);
    stationing->SetStationFrom(std::lround(firstStation * 10000));
    stationing->SetStationTo(std::lround((firstStation + polyline->GetLength()) * 10000));
    return feature;
}

struct LayerLineT {
    ODM::DbFeatureRefC feature;

    // ODM::DbFeatureRelationC::RoleT
    unsigned long roles = 0;
};

// The lines get their sequence numbers in this order.
inline ODM::DbFeatureRefC WriteLayer(ODM::DbDatabaseC& job, const StringC& name, const std::vector<LayerLineT>& lines)
{
    const ODM::DbFeatureRefC layer = ODM::DbFeatureC::CreateFeature(&job);
    layer->SetFeatureId(name);
    layer->SetFeatureType(ODM::DbFeatureC::FT_Layer);
    for (const LayerLineT& line : lines) {
        ODM::DbFeatureRelationC* relation = ODM::DbFeatureRelationC::CreateFeatureRelation(&job);
        relation->SetParentFeature(layer);
        relation->SetChildFeature(line.feature);
        relation->SetChildSequenceNumber(&line - lines.data() + 1);
        relation->ModifyRolesOfChildFlag(line.roles, 0);
    }
    return layer;
}
} // namespace RCL
