#include "Common/RCL/Loader.h"

#include "Jobstore/DbDatabase.h"
#include "Jobstore/DbFeature.h"
#include "Jobstore/DbFilter.h"
#include "Jobstore/DbTransaction.h"

namespace RCL {
using GMP::RefCountPtrC;

ODM::DbFilterT<ODM::DbFeatureC> IsLayer()
{
    return ODM::DbFeatureTypeFilterC(ODM::DbFeatureC::FT_Layer);
}

ODM::DbFilterT<ODM::DbFeatureC> IsDtm()
{
    constexpr unsigned long TERRAIN_MODELS = 0x4000; // the job's mask
    return ODM::DbFeatureGeometryTypeFilterC(TERRAIN_MODELS);
}

namespace {
// Reads in a transaction of its own, so that the callers' loops need none.
template <class Read>
auto InTransaction(Read read)
{
    ODM::DbTransactionC transaction;
    transaction.Begin(false, true);
    return read();
}

std::vector<ODM::DbFeatureRefC> FindFeatures(const ODM::DbDatabaseC* database,
                                             const ODM::DbFilterT<ODM::DbFeatureC>& filter)
{
    return InTransaction([&] {
        std::vector<ODM::DbFeatureRefC> features;
        for (const ODM::DbFeatureRefC& feature : ODM::DbFeatureExtentC(database).Select(filter))
            features.push_back(feature);
        return features;
    });
}
} // namespace

RefCountPtrC<StringlineC> LoaderC::LoadStringline(ODM::DbDatabaseC* database, const char* path,
                                                  const ODM::DbFeatureRefC& feature, unsigned long roles) const
{
    if (!database || feature.IsNull())
        return nullptr;
    RefCountPtrC<GMP::Polyline3DC> polyline;
    const RefCountPtrC<StringlineC> line = InTransaction([&]() -> RefCountPtrC<StringlineC> {
        polyline = feature->GetGeometry().Cast<GMP::Polyline3DC>();
        if (!polyline || polyline->IsEmpty())
            return nullptr;
        const RefCountPtrC<StringlineC> made = CreateStringline(roles);
        if (!made)
            return nullptr;
        made->SetStringlineName(feature->GetFeatureId());
        made->SetInLayerSurface((roles & ODM::DbFeatureRelationC::FR_OutsideSurface) == 0);
        made->SetDisplayAttributes(feature->GetDisplayAttributes());
        made->SetFeautreRef(feature);
        return made;
    });
    if (!line || !line->SetUniqueId(feature.GetUniqueId()) || !line->SetDatabase(database))
        return nullptr;
    line->SetDatabasePath(path ? path : "");
    line->SetPolyline(polyline);
    return line;
}

RefCountPtrC<LayerC> LoaderC::LoadLayer(ODM::DbDatabaseC* database, const ODM::DbFeatureRefC& feature,
                                        const char* path) const
{
    struct ChildC {
        ODM::DbFeatureRefC feature;
        unsigned long roles;
        unsigned long number;
    };
    if (!database || feature.IsNull())
        return nullptr;
    std::vector<ChildC> children;
    const RefCountPtrC<LayerC> layer = InTransaction([&]() -> RefCountPtrC<LayerC> {
        const RefCountPtrC<LayerC> made =
            feature->GetFeatureType() == ODM::DbFeatureC::FT_Layer ? CreateLayer() : nullptr;
        if (!made)
            return nullptr;
        made->SetLayerName(feature->GetFeatureId());
        made->SetFeatureRef(feature);
        made->SetUniqueId(feature.GetUniqueId());
        for (const ODM::DbFeatureRelationRefC& relation :
             ODM::DbFeatureRelationExtentC(database).Select(ODM::DbFeatureRelationParentFilterC(feature)))
            children.push_back({relation->GetChildFeature(), relation->GetRolesOfChildFlag(),
                                static_cast<unsigned long>(relation->GetChildSequenceNumber())});
        return made;
    });
    for (const ChildC& child : children) {
        const auto line = LoadStringline(database, path, child.feature, child.roles);
        if (!line)
            continue;
        line->SetSequenceNumber(child.number);
        layer->AddStringline(line);
        if (child.roles & ODM::DbFeatureRelationC::FR_Centreline)
            layer->SetCentrelineId(line->GetUniqueId());
    }
    return layer;
}

void LoaderC::LoadLayerCollection(ODM::DbDatabaseC* database, const char* path,
                                  CollectionC<RefCountPtrC<LayerC>>& layers) const
{
    layers.RemoveAll();
    if (!database)
        return;
    CollectionC<RefCountPtrC<LayerC>> loaded;
    for (const auto& feature : FindFeatures(database, IsLayer())) {
        if (const auto layer = LoadLayer(database, feature, path))
            loaded.Add(layer);
    }
    layers = loaded;
}

RefCountPtrC<DtmC> LoaderC::LoadDtm(const ODM::DbDatabaseC* database, const ODM::DbFeatureRefC& feature) const
{
    if (!database || feature.IsNull())
        return nullptr;
    return InTransaction([&] {
        const RefCountPtrC<DtmC> model = CreateDtm();
        if (model) {
            model->SetDtmName(feature->GetFeatureId());
            model->SetFeatureRef(feature);
            model->SetUniqueId(feature.GetUniqueId());
            model->SetTerrainModel(feature->GetGeometry().Cast<GMP::TerrainModelC>());
        }
        return model;
    });
}

void LoaderC::LoadDtmCollection(const ODM::DbDatabaseC* database, CollectionC<RefCountPtrC<DtmC>>& models) const
{
    models.RemoveAll();
    if (!database)
        return;
    CollectionC<RefCountPtrC<DtmC>> loaded;
    for (const auto& feature : FindFeatures(database, IsDtm())) {
        if (const auto model = LoadDtm(database, feature))
            loaded.Add(model);
    }
    models = loaded;
}
} // namespace RCL
